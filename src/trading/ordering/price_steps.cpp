/*
 * Moves prices and repayment amounts one step up or down and names the currency or unit shown with
 * them. On Hong Kong connect the step comes from the tier that the price lies in, elsewhere from
 * the security's own steps and decimals. The result is held at 0 or above and formatted again as
 * text.
 */
#include "trading/ordering/price_steps.h"

#include <cmath>

#include "platform/base/values.h"
#include "securities/security_kinds.h"

namespace {

constexpr double kFinestConnectTick = 0.001, kFen = 0.01;
constexpr int kMostPriceDecimals = 6;

double priceStepOf(const TicketKind& kind, const TicketSecurity& security) {
  const double lastDecimal = std::pow(10.0, -security.decimals);
  const double given = kind.IsBuyGn() ? security.buyPriceStep : security.sellPriceStep;
  // A given step counts only if it is coarser than the last decimal. Compared as float, a 0.01
  // that came in single precision equals the 0.01 of two decimals and isn't taken for a different
  // step.
  if (float(given) > float(lastDecimal)) return given;
  return security.decimals >= 0 && security.decimals <= 4 ? lastDecimal : kFen;
}

}  // namespace

QString priceText(const TicketSecurity& security, double price) {
  return QString::number(price, 'f', std::clamp(security.decimals, 0, kMostPriceDecimals));
}

QString priceCurrency(const TicketKind& kind, const TicketSecurity& security) {
  if (kind.isConnect()) return "港元";
  if (securities::kindOf(security.market, security.code.toStdString()) == securities::Kind::BGG)
    return security.market == securities::kShanghai ? "美元" : "港元";
  // On this market the currency is read from the code: those beginning with 42 are in dollars.
  if (security.market == securities::kEquitiesExchange && security.code.startsWith(u"42")) return "美元";
  return "元";
}

QString priceUnit(const TicketKind& kind, const TicketSecurity& security) {
  return security.isRepurchase && !security.isPledge ? QString("%") : priceCurrency(kind, security);
}

double GetUnitPrice(const TicketSecurity& security, double price) {
  const QList<PriceTier>& tiers = security.priceTiers;
  if (tiers.isEmpty()) return kFinestConnectTick;
  const auto at = float(price);  // quotes are in single precision, and must still compare equal to a bound
  // The lower bound is excluded and the upper included, so a price on a bound has one tier only.
  for (const PriceTier& tier : tiers)
    if (float(tier.lower) < at && at <= float(tier.upper)) return tier.step;
  // Prices outside the table take the step of the nearest end, which relies on tiers in ascending
  // order. A gap between tiers gives the finest tick.
  if (at <= float(tiers.first().lower)) return tiers.first().step;
  return at > float(tiers.last().upper) ? tiers.last().step : kFinestConnectTick;
}

QString steppedPrice(const TicketKind& kind, const TicketSecurity& security, const QString& price, Step step) {
  const double before = doubleOf(price);
  // Say the step is 0.01 up to 10 and 0.02 above. From 10, a step up looks at 10.0005 and gives
  // 10.02, while a step down looks at 10 and gives 9.99.
  const double beyond = step == Step::up ? kFinestConnectTick / 2 : 0;  // a bound belongs to the tier below it
  const double size = kind.isConnect() ? GetUnitPrice(security, before + beyond) : priceStepOf(kind, security);
  return priceText(security, std::max(0.0, before + int(step) * size));
}

QString steppedAmount(const TicketKind& kind, const QString& amount, Step step) {
  double after = std::max(0.0, doubleOf(amount) + int(step) * kFen);
  // At this broker a step up ends at 10000.00; a step down isn't limited by it.
  if (step == Step::up && kind.atBroker(edition::VUKA)) after = std::min(after, 10000.0);
  return QString::number(after, 'f', 2);
}
