/*
 * Turns a quote into the text of any one figure. showValue is the way in: it refuses a quote
 * without date and time, and otherwise figureText picks the field, the test for a known value and
 * the format. An empty text means the figure doesn't apply or has nothing to show, while
 * `kUnknownFigure` stands for one whose value is missing. What the quote alone can't tell, such as
 * the kind of security and the price of the underlying, comes in FigureContext. shownPriceOf and
 * changeOf serve the texts here and are open to other callers, so both use the same price.
 */
#include "ui/quotes/quotepanel/quote_figures.h"

#include <algorithm>
#include <cmath>

#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "settings/screen_texts.h"
#include "ui/quotes/quotepanel/listing_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/number_texts.h"

namespace {

using securities::Kind;

// `text` is built before `known` is looked at, so its expression must be harmless for missing
// values too. Where a division could fail, callers test first with a conditional instead.
QString ifKnown(bool known, const QString& text) { return known ? text : QString(kUnknownFigure); }
// A NaN fails the comparison and so counts as unknown.
QString ifPositive(double value, int decimals) { return ifKnown(value > 0, priceText(value, decimals)); }
QString knownPrice(double price, const EVyrSinHqInfo& quote) {
  return ifKnown(isPrice(price), priceText(price, quote.xsflag));
}

// The last price, or the previous close if the security hasn't traded yet.
float worthOf(const EVyrSinHqInfo& quote) { return isPrice(quote.nowP) ? quote.nowP : quote.closeP; }

// 100000 is still written out; 123456 becomes "12.3万".
QString lotsText(std::uint32_t lots) {
  return lots > 100'000 ? priceText(lots / 1e4, 1) + "万" : QString::number(lots);
}

QString levelVolumeText(const std::vector<std::uint32_t>& volumes) {
  return volumes.empty() || volumes.front() == 0 ? QString() : lotsText(volumes.front());
}

// Missing levels give an empty text, not the sign for an unknown figure.
QString levelPriceText(const std::vector<float>& prices, const EVyrSinHqInfo& quote) {
  return !prices.empty() && isPrice(prices.front()) ? priceText(prices.front(), quote.xsflag) : QString();
}

// Unlike a level's volume, a count of zero is shown as "0".
QString countText(const std::vector<std::uint32_t>& counts) {
  return counts.empty() ? QString() : QString::number(counts.front());
}

bool showsOpenInterest(int market) {
  constexpr int futuresClass = 3, optionsClass = 12;
  const int marketClass = securities::marketClass(market);
  return marketClass == futuresClass || marketClass == optionsClass;
}

QString changeText(QuoteColumn column, const EVyrSinHqInfo& quote, Kind kind) {
  const bool inPercent = column == QuoteColumn::percent;
  // Tested before the previous close, so a suspended security shows its state even without one.
  // The word stands in place of the change and the percentage stays empty.
  if (const Suspension suspension = suspensionOf(quote, kind); suspension != Suspension::none)
    return inPercent ? QString() : suspension == Suspension::allDay ? QString("停牌") : QString("临时停牌");
  if (!isPrice(quote.closeP)) return kUnknownFigure;
  return inPercent ? percentText(percentChange(shownPriceOf(quote), quote.closeP))
                   : priceText(changeOf(quote), quote.xsflag);
}

// Only the kinds KCB and CYB have after-hours trading here. For others `fphvol` is formatted as a
// price in the volume column, and the amount stays empty.
QString afterHoursText(QuoteColumn column, const EVyrSinHqInfo& quote, Kind kind) {
  const bool tradesAfterHours = kind == Kind::KCB || kind == Kind::CYB;
  if (column == QuoteColumn::afterHoursAmount)
    return tradesAfterHours ? amountText(quote.fphvol * quote.nowP) : QString();
  return tradesAfterHours ? volumeText(quote.fphvol / 100) : priceText(quote.fphvol, quote.xsflag);
}

enum class OptionKind { none, call, put };

// Read from the name alone. A name with neither character has no kind, and its intrinsic value,
// time value and break-even stay empty.
OptionKind optionKindOf(const EVyrSinHqInfo& quote) {
  return quote.gpname.contains(u'购')   ? OptionKind::call
         : quote.gpname.contains(u'沽') ? OptionKind::put
                                        : OptionKind::none;
}

QString optionKindText(const EVyrSinHqInfo& quote) {
  const OptionKind kind = optionKindOf(quote);
  return kind == OptionKind::call ? QString("认购") : kind == OptionKind::put ? QString("认沽") : QString();
}

// A call at 0.15 with strike 2.90 and underlying 3.00 has a leverage of 20, an intrinsic value of
// 0.10, a time value of 0.05 and a break-even of 0.05 / 3.00 = 1.67 percent.
QString optionValueText(QuoteColumn column, const EVyrSinHqInfo& quote, float underlying) {
  if (!isPrice(underlying)) return kUnknownFigure;
  const bool hasTraded = isPrice(quote.nowP);
  if (column == QuoteColumn::leverage) return hasTraded ? priceText(underlying / quote.nowP, 2) : kUnknownFigure;

  const OptionKind kind = optionKindOf(quote);
  if (kind == OptionKind::none) return {};
  const double gain = kind == OptionKind::call ? underlying - quote.qq_xqj : quote.qq_xqj - underlying;
  const double intrinsic = std::max(0.0, gain);
  if (column == QuoteColumn::intrinsicValue) return priceText(intrinsic, quote.xsflag);
  // The intrinsic value needs no trade, so it is answered above; the figures below need the
  // option's own price.
  if (!hasTraded) return kUnknownFigure;
  if (column == QuoteColumn::timeValue) return priceText(quote.nowP - intrinsic, quote.xsflag);
  // Uses `gain`, not `intrinsic`, because an option out of the money has further to go. A put at
  // 0.05 with strike 2.90 and underlying 3.00 gives (0.05 + 0.10) / 3.00 = 5 percent, here a fall.
  return priceText((quote.nowP - gain) / underlying * 100, 2);  // how far the underlying must move
}

// Column numbers come from the configuration, so one without a case is possible; it reaches the
// last return and gives an empty text.
QString figureText(QuoteColumn column, const EVyrSinHqInfo& q, const FigureContext& context) {
  using enum QuoteColumn;
  const float worth = worthOf(q);
  switch (column) {
    case name: return q.gpname;
    case date: return QString::number(q.hqdate);
    case boardLot: return QString::number(q.nmsgs);
    case industry: return q.hyname;
    case industryChange: return percentText(q.hyzaf);

    case previousClose:
    case previousValue: return knownPrice(q.closeP, q);
    case open: return knownPrice(q.openP, q);
    case high: return knownPrice(q.maxP, q);
    case low: return knownPrice(q.minP, q);
    case last: return knownPrice(shownPriceOf(q), q);
    case average: return knownPrice(q.fjj, q);
    case settlement:
    case previousSettlement: return knownPrice(q.clearPrice, q);
    case limitUp: return ifKnown(hasLimitUp(q), priceText(q.fztj, q.xsflag));
    case limitDown: return ifKnown(hasLimitDown(q), priceText(q.fdtj, q.xsflag));
    case bid: return levelPriceText(q.buyP, q);
    case ask: return levelPriceText(q.sellP, q);

    case change:
    case percent: return changeText(column, q, context.kind);
    case amplitude:
      if (!isPrice(q.closeP) || !isPrice(q.nowP) || !isPrice(q.maxP)) return kUnknownFigure;
      // A high of 10.5 and a low of 9.9 on a previous close of 10 give 6 percent.
      return percentText((double(q.maxP) - q.minP) * 100 / q.closeP);
    case riseSpeed: return percentText(q.fzangs);

    case volume: return volumeText(double(q.volume));
    case amount: return amountText(q.amount);
    case lastVolume:
      // With `zsflag` set, the last volume is scaled by the unit of its kind and shown as an
      // amount instead of lots.
      return q.zsflag ? amountText(double(q.nowVol) * securities::tradeVolumeUnit(context.kind)) : lotsText(q.nowVol);
    case soldAtBid: return lotsText(q.inside);
    case boughtAtAsk: return lotsText(q.outside);
    case bidVolume: return levelVolumeText(q.buyV);
    case askVolume: return levelVolumeText(q.sellV);
    // The first volume of each side doubles as a count of members, so these two columns read the
    // same fields as the bid and ask volumes.
    case risingMembers: return countText(q.buyV);
    case fallingMembers: return countText(q.sellV);
    case orderImbalance: return percentText(q.wb);
    case volumeRatio: return ifPositive(q.liangbi, 2);
    case turnoverRate: return ifKnown(q.ActiveCapital > 0, percentText(q.hsl));
    case afterHoursVolume:
    case afterHoursAmount: return afterHoursText(column, q, context.kind);
    // Widened to signed 64 bits before subtracting: a fall from 500 to 450 gives -50.
    case openInterestChange: return QString::number(std::int64_t{q.volInstock} - q.preVolInstock);

    case floatCapital: return ifKnown(q.ActiveCapital > 0, capitalText(q.ActiveCapital));
    case totalCapital: return ifKnown(q.J_zgb > 0, capitalText(q.J_zgb));
    case floatValue:
      // Before the first trade the value rests on the previous close, by way of `worth`.
      return ifKnown(!q.zsflag && isPrice(worth) && q.ActiveCapital > 0, marketValueText(q.ActiveCapital * worth));
    case totalValue: return ifKnown(q.J_zsz > 0, totalValueText(q.J_zsz));
    // Futures and options have no earnings, so this column shows their open interest.
    case priceEarnings: return showsOpenInterest(q.setcode) ? QString::number(q.volInstock) : ifPositive(q.J_syl, 2);
    case staticPriceEarnings: return ifPositive(q.J_syl_sta, 2);
    case trailingPriceEarnings: return ifPositive(q.J_syl_tim, 2);
    case trailingPriceToBook: return ifPositive(q.zs_sjl_ttm, 2);
    case priceToBook: return isPrice(q.J_jzc) ? ifPositive(worth / q.J_jzc, 2) : kUnknownFigure;
    // Losses are negative and must be shown, so only an exact zero counts as unknown.
    case earningsPerShare: return ifKnown(q.J_jly != 0, priceText(q.J_jly, 3));
    case netAssetsPerShare:
      // A NaN differs from 0 and would pass the test below as a known figure.
      if (std::isnan(q.J_jzc)) return {};
      return ifKnown(q.J_jzc != 0, priceText(q.J_jzc, context.kind == Kind::BGG ? 3 : 2));

    case fundPrice:
    case fundYield:
    case fundWeeklyYield: return priceText(q.nowP, q.xsflag);
    case fundNetValue:
    case fundTotalValue: return knownPrice(q.jjjz, q);
    case indicativeValue: return knownPrice(q.fiopv, q);
    // One unit of difference makes 100 BP: 2.35 against 2.30 gives "5 BP".
    case premium: return ifKnown(isPrice(q.fjj) && isPrice(q.fiopv), priceText((q.fjj - q.fiopv) * 100.0, 0) + " BP");

    case repurchaseDays: return ifPositive(q.zkts, 0);
    case QuoteColumn::repurchaseValue:
      // The leading colons are needed: inside this function the plain name means the enumerator,
      // not the function that calculates the value.
      return ifKnown(q.zkts > 0 && isPrice(worth), priceText(::repurchaseValue(worth, q.zkts), q.xsflag));
    // `zkts` holds days for a repurchase but accrued interest for a bond: 1.5 on a price of 101.2
    // gives 102.700.
    case fullPrice: return ifKnown(q.zkts > 0 && isPrice(worth), priceText(q.zkts + worth, 3));
    case accruedInterest: return ifPositive(q.zkts, 3);
    case bondReference:
      if (context.bondKind != Kind::ZQOTHER || q.setcode != securities::kShenzhen) return {};
      return ifKnown(isPrice(q.fiopv), priceText(q.fiopv, 3));

    case optionKind: return optionKindText(q);
    case exerciseStyle: return "欧式";
    case expiry: return ifKnown(q.qq_expiredate != 0, QString::number(q.qq_expiredate));
    case strike: return knownPrice(q.qq_xqj, q);
    case leverage:
    case intrinsicValue:
    case timeValue:
    case breakEven: return optionValueText(column, q, context.underlyingPrice);
  }
  return {};
}

}  // namespace

// The price of the underlying isn't filled in; whoever shows option values has to add it.
FigureContext figureContextOf(const EVyrSinHqInfo& quote) {
  return {.kind = VyrCore::sharedInstance().kindOf(quote.setcode, quote.gpcode),
          .bondKind = securities::bondKindOf(quote.setcode, quote.gpcode.toStdString())};
}

QString showValue(QuoteColumn column, const EVyrSinHqInfo& quote, const FigureContext& context) {
  // No record has arrived yet, so the place stays blank instead of showing unknown figures or
  // zeros.
  if (quote.hqdate == 0 && quote.hqtime == 0) return {};
  return VyrUtil::F(figureText(column, quote, context));
}

// A very large number also means that there is no upper limit; the lower limit needs no such
// bound.
bool hasLimitUp(const EVyrSinHqInfo& quote) { return quote.fztj > 0.00009 && quote.fztj < 99999.99; }
bool hasLimitDown(const EVyrSinHqInfo& quote) { return quote.fdtj > 0.00009; }

// With no trade yet but equal first bid and ask, that common price is shown. At 10.20 on both
// sides and a previous close of 10.00, changeOf gives 0.20 instead of 0.
float shownPriceOf(const EVyrSinHqInfo& quote) {
  const bool isMatched = !quote.buyP.empty() && isPrice(quote.buyP.front()) && !quote.sellP.empty() &&
                         quote.buyP.front() == quote.sellP.front();
  return isMatched && !isPrice(quote.nowP) ? quote.buyP.front() : worthOf(quote);
}

// Gives 0 both for no change and for a missing price, so a caller that must tell them apart has to
// test the previous close itself, as `changeText` does.
float changeOf(const EVyrSinHqInfo& quote) {
  const float price = shownPriceOf(quote);
  return isPrice(price) && isPrice(quote.closeP) ? price - quote.closeP : 0;
}
