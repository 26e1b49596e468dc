/*
 * Holds the rules for quantities: how far a stepper moves, what counts as a whole lot, how a wish
 * is cut down and how much one order may carry. The steppers and the checks use separate tables,
 * because a stepper may move by 100 where every single share is allowed. Both express a rule as
 * Lots, picked by board, kind of ticket, unit and broker.
 */
#include "trading/ordering/quantity_rules.h"

#include "platform/base/values.h"

namespace {

constexpr qint64 kRoundLot = 100, kBlockLot = 1000, kUsualConnectLot = 1000, kLeastOnStar = 200;
constexpr qint64 kLargestOrder = 1000000, kNoCeiling = std::numeric_limits<qint64>::max();

// Quantities begin at `least` and go on by `step`.
struct Lots {
  qint64 least = 0, step = 0;
  qint64 ceiling = kNoCeiling;  // of a step up

  // With least 200 and step 1, up goes 0, 200, 201, and down from 200 goes straight to 0, as
  // nothing between is allowed. The ceiling limits steps up alone.
  qint64 after(qint64 quantity, Step direction) const {
    if (direction == Step::up) return std::clamp<qint64>(quantity < least ? least : quantity + step, 0, ceiling);
    return quantity - step < least ? 0 : quantity - step;
  }
};

qint64 usualCeiling(const TicketSecurity& security, int priceType) {
  // Asked first, so that after-hours orders of STAR and ChiNext have the large ceiling too.
  if (priceType == PriceType::kAfterHours) return kLargestOrder;
  const bool isLimit = priceType == PriceType::kLimit;
  if (security.isStar) return isLimit ? 100000 : 50000;
  if (security.isChiNext) return isLimit ? 300000 : 150000;
  return kLargestOrder;
}

// A maximum given for a STAR security replaces the usual one for every price type.
qint64 orderCeiling(const TicketSecurity& security, int priceType) {
  return security.isStar && security.mostQuantity > 0 ? security.mostQuantity : usualCeiling(security, priceType);
}

// Never 0, which tradable relies on when it divides by it.
qint64 connectLot(const TicketSecurity& security) { return security.lot > 0 ? security.lot : kUsualConnectLot; }

qint64 leastOnStar(const QuantityRules& rules) {
  if (rules.kind.is(TradeType::collateralTransfer) && rules.kind.atBroker(edition::VOLK)) return 0;
  // The security can raise the minimum of 200 but not lower it.
  return std::max(kLeastOnStar, rules.security.leastQuantity);
}

qint64 givenQuantityStep(const QuantityRules& rules) {
  return rules.kind.IsBuyGn() ? rules.security.buyQuantityStep : rules.security.sellQuantityStep;
}

Lots starSteps(const QuantityRules& rules) {
  const qint64 ceiling = orderCeiling(rules.security, rules.priceType);
  // Subscriptions start from 0 and move by their unit; the ceiling holds on older tickets only.
  if (rules.kind.is(TradeType::subscription))
    return {.step = rules.security.subscriptionUnit, .ceiling = rules.kind.isOlder() ? ceiling : kNoCeiling};
  return {leastOnStar(rules), std::max<qint64>(1, givenQuantityStep(rules)), ceiling};
}

Lots equitiesSteps(const TicketKind& kind, const TicketSecurity& security) {
  const bool atVumo = kind.atBroker(edition::VUMO), buys = kind.IsBuyGn();
  const bool byHundreds = security.isBeijing && (kind.is(TradeType::subscription) ||
                                                 (atVumo && kind.is(TradeType::beijingBuy, TradeType::beijingSell)));
  // The usual rule begins at 100 and goes on by single shares: 100, 101. Where byHundreds holds it
  // goes 100, 200.
  const Lots usual{kRoundLot, byHundreds ? kRoundLot : 1}, thousands{kBlockLot, kBlockLot}, single{1, 1};
  if (!kind.isBlockTrade()) return usual;
  // Late block trades go by thousands except buys at VUMO; the earlier ones go by thousands for
  // buys and by the usual rule for sales.
  if (kind.IsBjsGn()) return (kind.isLateBlockTrade() ? !(atVumo && buys) : buys) ? thousands : usual;
  if (!kind.isLateBlockTrade()) return single;
  return atVumo ? thousands : buys ? usual : single;
}

qint64 stepOfUnit(const QuantityRules& rules) {
  const qint64 given = givenQuantityStep(rules);
  switch (rules.security.unit) {
    case QuantityUnit::shares:
      return rules.kind.is(TradeType::subscription) ? rules.security.subscriptionUnit : kRoundLot;
    case QuantityUnit::hands:
      // The given step is turned into hands: 50 becomes 5. One below 10 is kept as it is, at VUNE
      // any is, and a missing one becomes 1.
      return given < 1 ? 1 : given < 10 || rules.kind.atBroker(edition::VUNE) ? given : given / 10;
    case QuantityUnit::sheets: break;
  }
  return given > 0 ? given : 10;
}

// The grid for checking and cutting, apart from the steppers: a STAR quantity begins at 200 and is
// then free to the single share. Older connect tickets start at a full lot but go on by 100.
Lots wholeLots(const QuantityRules& rules) {
  const auto [kind, security, priceType] = rules;
  if (kind.isOddLots()) return {1, 1};
  if (kind.isConnect()) return {connectLot(security), kind.isOlder() ? kRoundLot : connectLot(security)};
  if (kind.is(TradeType::subscription)) return {security.subscriptionUnit, security.subscriptionUnit};
  if (security.isStar) return {leastOnStar(rules), 1};
  if (kind.isBlockTrade() || security.unit == QuantityUnit::shares) return {kRoundLot, kRoundLot};
  return security.unit == QuantityUnit::hands ? Lots{1, 1} : Lots{10, 10};
}

}  // namespace

qint64 QuantityRules::stepped(qint64 quantity, Step step, qint64 maximum) const {
  const qint64 lot = connectLot(security), most = tradable(maximum);
  qint64 after = 0;
  // Odd lots stay below a full lot: with a lot of 500 the stepper ends at 499.
  if (kind.isOddLots())
    after = Lots{1, 1, lot - 1}.after(quantity, step);
  else if (kind.isConnect())
    after = Lots{step == Step::up ? lot : 0, lot}.after(quantity, step);
  else
    after = steppedPart(quantity, step);
  // A maximum of 0 or less doesn't limit the step.
  return most > 0 ? std::min(after, most) : after;
}

qint64 QuantityRules::steppedPart(qint64 quantity, Step step) const {
  if (security.isStar) return starSteps(*this).after(quantity, step);
  if (security.IsBjsOrXsbFlag() && !kind.isOlder()) return equitiesSteps(kind, security).after(quantity, step);
  // A block trade begins at 1000 and then moves by the step of its unit: in shares 0, 1000, 1100.
  const qint64 after = Lots{kind.isBlockTrade() ? kBlockLot : 0, stepOfUnit(*this)}.after(quantity, step);
  return security.isChiNext ? std::min(after, usualCeiling(security, priceType)) : after;
}

qint64 QuantityRules::leastPart() const {
  const qint64 least = wholeLots(*this).least;
  return security.unit == QuantityUnit::shares && kind.atBroker(edition::VUKA) ? std::max(kBlockLot, least) : least;
}

qint64 QuantityRules::leastRest() const {
  return security.isStar ? leastOnStar(*this) : security.IsBjsOrXsbFlag() ? kRoundLot : 0;
}

bool QuantityRules::isWholeLot(qint64 quantity) const {
  const Lots lots = wholeLots(*this);
  // A step of 0, as with a subscription unit of 0, accepts any quantity and avoids dividing by it.
  return lots.step <= 0 || (quantity >= lots.least && quantity % lots.step == 0);
}

qint64 QuantityRules::ProcessWtNum(qint64 wished, bool isWholePosition) const {
  const Lots lots = wholeLots(*this);
  qint64 quantity = std::max<qint64>(0, wished);
  // A whole position skips the rounding, so that an odd remainder can go with it: 350 stays 350,
  // where lots of 100 would make it 300. Otherwise a cut below the minimum gives 0, as 150 does on
  // STAR.
  if (!isWholePosition && lots.step > 0) {
    const qint64 cut = quantity - quantity % lots.step;
    quantity = cut >= lots.least ? cut : 0;
  }
  // For these the ceiling of a single order isn't applied to the result.
  if (kind.isConnect() || kind.isBlockTrade() || kind.atBroker(edition::VUKA)) return quantity;
  return std::min(quantity, orderCeiling(security, priceType));
}

qint64 QuantityRules::leastToCover(qint64 wanted) const {
  const Lots lots = wholeLots(*this);
  // Rounds up: 250 with lots of 100 is (250 + 99) / 100 * 100 = 300. On STAR, 150 becomes the
  // minimum of 200.
  return wanted > 0 ? std::max(lots.least, (wanted + lots.step - 1) / lots.step * lots.step) : 0;
}

qint64 QuantityRules::tradable(qint64 maximum) const {
  // Only what is left over from full lots: of 2300 with a lot of 1000, it is 300.
  return kind.isOddLots() ? maximum % connectLot(security) : maximum;
}

bool QuantityRules::IsAllSellGn() const {
  using enum TradeType;
  return kind.is(sell, afterHoursSell, neeqSell, neeqAuctionSell, beijingSell, beijingAuctionSell,
                 beijingDeclaredSell) ||
         kind.is(shortSale, sellToRepay, buyToReturn, returnSecurities) || kind.atBroker(edition::VUKA);
}

qint64 QuantityRules::GetRightSl(qint64 maximum) const {
  if (!kind.atBroker(edition::VIBU)) return maximum;
  // A limit order respects the security's own maximum; other types get the usual one of the board,
  // even where the security gave its own.
  const bool isLimit = priceType == PriceType::kLimit;
  return std::clamp<qint64>(maximum, 0,
                            isLimit ? orderCeiling(security, priceType) : usualCeiling(security, priceType));
}

qint64 QuantityRules::GetRightSl2(qint64 maximum) const {
  const qint64 shown = GetRightSl(maximum);
  // Block trades are rounded down to hundreds: 1250 becomes 1200.
  return kind.isBlockTrade() ? shown - shown % kRoundLot : shown;
}

QString AutoCheckWtsl(const QString& quantity) {
  const qint64 value = quantity.contains(u'.') ? 0 : longOf(quantity);  // it was meant for a price
  return value > 0 ? QString::number(value) : QString();
}

QString GetStrGpdw(const TicketSecurity& security) {
  if (!security.unitWord.isEmpty()) return security.unitWord;
  // Tested before the bond mark, so a bond counted in hands is named by its unit.
  if (security.unit == QuantityUnit::hands) return "手";  // also a pledge that is no bond: the order goes out tenfold
  return security.isBond || security.unit == QuantityUnit::sheets ? "张" : "股";
}
