#include "trading/ordering/order_flags.h"

#include <map>

#include "trading/ordering/price_types.h"

namespace {

template <class Value>
Value valueForType(const std::map<TradeType, Value>& table, TradeType type, Value otherwise) {
  const auto found = table.find(type);
  return found == table.end() ? otherwise : found->second;
}

int plainSideFlag(bool buys, bool atMarket) {
  if (atMarket) return buys ? OrderFlag::marketBuy : OrderFlag::marketSell;
  return buys ? OrderFlag::buy : OrderFlag::sell;
}

int GetPtBsflag(const TicketKind& kind, int priceType) {
  const bool buys = kind.IsBuyGn();
  const int afterHours = buys ? OrderFlag::afterHoursBuy : OrderFlag::afterHoursSell;
  if (kind.isAfterHours()) return afterHours;
  if (kind.isConversionOrPutBack()) return kind.is(TradeType::conversion) ? OrderFlag::conversion : OrderFlag::putBack;
  if (!kind.tagIs(TradeType::buy, TradeType::sell)) return plainSideFlag(buys, false);

  const bool flagsAfterHours =
      kind.atBroker(edition::VOBE, edition::VIBU, edition::VUGE) || (kind.isOlder() && kind.atBroker(edition::VUKA));
  if (priceType == PriceType::kAfterHours && flagsAfterHours) return afterHours;
  return plainSideFlag(buys, isMarketOrder(kind, priceType));
}

// The ticket's board function, unless the security belongs to another board.
const BoardFunction* functionInForce(const TicketKind& kind, const TicketSecurity& security) {
  const BoardFunction* function = kind.boardFunction();
  if (!function) return nullptr;
  if (security.isNeeq) return function->board == BoardFunction::neeq ? function : nullptr;
  if (security.isBeijing) return function->board == BoardFunction::beijing ? function : nullptr;
  return kind.isConnect() ? function : nullptr;
}

bool subscribesOnItsBoard(const TicketKind& kind, const TicketSecurity& security) {
  if (!kind.isBoardSubscription()) return false;
  const bool forNeeq = kind.subscription >= SubscriptionKind::neeq;
  return security.isNeeq ? forNeeq : security.isBeijing && !forNeeq;
}

QString GetPtFeatureID(const TicketKind& kind) {
  using enum TradeType;
  if (kind.isConversionOrPutBack()) return QLatin1String(kind.is(conversion) ? "Kzzzg" : "Zqhs");
  if (kind.isOlder() && kind.tagIs(batchBuy, batchSell))
    return QLatin1String(kind.tagIs(batchBuy) ? "SingleBuyLots" : "SingleSellLots");
  return valueForType<QString>({{buy, "Buy"},
                                {subscription, "singlexgsg"},
                                {afterHoursBuy, "Kcb_phdjmr"},
                                {afterHoursSell, "Kcb_phdjmc"},
                                {bondBuy, "ppcjmr_sz"},
                                {bondSell, "ppcjmc_sz"}},
                               kind.tag, "Sell");
}

QString GetXyFeatureID(const TicketKind& kind) {
  using enum TradeType;
  if (kind.tagIs(buy, sell, bondBuy, bondSell)) {
    if (kind.tagIs(bondBuy, bondSell)) return kind.tagIs(bondBuy) ? "ppcjmr_sz" : "ppcjmc_sz";
    if (kind.atBroker(edition::VETU)) return kind.tagIs(buy) ? QString("Buy") : QString("Sell");
    return kind.tagIs(buy) ? "dbpmr" : "dbpmc";
  }
  const auto ofTag = valueForType<QString>(
      {{subscription, "singlexgsg"}, {afterHoursBuy, "Kcb_phdjmr"}, {afterHoursSell, "Kcb_phdjmc"}}, kind.tag, "dbpmr");
  return valueForType<QString>({{marginBuy, "Rzbuy"},
                                {shortSale, "Rqsell"},
                                {collateralTransfer, "Dbphz"},
                                {sellToRepay, "mqhk"},
                                {buyToReturn, "Mqhq"},
                                {cashRepayment, "hk"},
                                {returnSecurities, "Xqhq"},
                                {conversion, "Kzzzg"},
                                {putBack, "Zqhs"}},
                               kind.tradeType, ofTag);
}

bool IsQsFeatureIDNULL(const TicketKind& kind) {
  using enum TradeType;
  return kind.atBroker(edition::VETU) && !kind.isCredit() && kind.tagIs(buy, sell, bondBuy, bondSell);
}

bool IsPcKcbMode(const TicketKind& kind, const TicketSecurity& security) {
  return security.IsBjsOrXsbFlag() ? kind.atBroker(edition::VUKA) : kind.atBroker(edition::VOLK) || kind.isBond();
}

}  // namespace

int GetBsFlag(const TicketKind& kind, const TicketSecurity& security, int priceType) {
  if (!kind.isOlder() && subscribesOnItsBoard(kind, security)) {
    const bool inquires = security.inquiryFlag >= 0 ? security.inquiryFlag != 0 : kind.isInquiry();
    return inquires ? OrderFlag::inquiry : OrderFlag::subscription;
  }
  const BoardFunction* function = functionInForce(kind, security);
  if (function && !kind.isOlder()) return function->flag;
  if (function && (kind.isConnect() || function->manner == BoardFunction::plain))
    return plainSideFlag(function->flag == OrderFlag::buy, isMarketOrder(kind, priceType));
  return GetPtBsflag(kind, priceType);
}

int getMRMCFlag(const TicketKind& kind, const TicketSecurity& security, int priceType) {
  using enum TradeType;
  const int ordinary = GetBsFlag(kind, security, priceType);
  if (kind.is(buy, sell, starBuy, starSell) || kind.isBatch()) {
    const bool buys = kind.is(buy, starBuy, batchBuy);
    if (ordinary == (buys ? OrderFlag::afterHoursBuy : OrderFlag::afterHoursSell)) return ordinary;
    if (kind.isCredit() && priceType == PriceType::kLimit && kind.atBroker(edition::VERU))
      return buys ? OrderFlag::collateralBuy : OrderFlag::collateralSell;
    return plainSideFlag(buys, kind.isCredit() && priceType != PriceType::kLimit);
  }
  if (kind.is(subscription)) return ordinary == OrderFlag::inquiry ? ordinary : OrderFlag::subscription;
  return valueForType<int>({{marginBuy, OrderFlag::marginBuy},
                            {shortSale, OrderFlag::shortSale},
                            {collateralTransfer, OrderFlag::collateralTransfer},
                            {sellToRepay, OrderFlag::sellToRepay},
                            {buyToReturn, OrderFlag::buyToReturn},
                            {returnSecurities, OrderFlag::returnSecurities},
                            {afterHoursBuy, OrderFlag::afterHoursBuy},
                            {afterHoursSell, OrderFlag::afterHoursSell}},
                           kind.tradeType, ordinary);
}

OrderSide sideOfFlag(int flag) {
  using namespace OrderFlag;
  static constexpr int kBuying[] = {buy,         collateralBuy, subscription, inquiry,    marketBuy,    marginBuy,
                                    buyToReturn, blockBuy,      lateBlockBuy, auctionBuy, afterHoursBuy};
  static constexpr int kSelling[] = {sell,      collateralSell, marketSell,  shortSale,     sellToRepay,
                                     blockSell, lateBlockSell,  auctionSell, afterHoursSell};
  if (std::ranges::count(kBuying, flag)) return OrderSide::buy;
  return std::ranges::count(kSelling, flag) ? OrderSide::sell : OrderSide::none;
}

bool contradictsSide(const TicketKind& kind, int flag) {
  return sideOfFlag(flag) == (kind.IsBuyGn() ? OrderSide::sell : OrderSide::buy);
}

QString GetFeatureID(const TicketKind& kind, const TicketSecurity& security) {
  const QString account = kind.isCredit() ? QString("Credit.") : QString("Stock.");
  if (subscribesOnItsBoard(kind, security)) {
    if (security.isNeeq) return account + (kind.isInquiry() ? QString("NewGZXJWT") : QString("NewGZIPOex"));
    return account + (kind.isInquiry() ? QString("NewGZXJWT_bjs") : QString("NewGZIPO_bjs"));
  }
  const BoardFunction* function = functionInForce(kind, security);
  if (!function) return account + (kind.isCredit() ? GetXyFeatureID(kind) : GetPtFeatureID(kind));
  const QString feature = QString::fromLatin1(function->feature);
  if (kind.isConnect()) return feature;
  const bool isExtended = kind.atBroker(edition::VETU) && kind.is(TradeType::neeqBuy, TradeType::neeqSell);
  return account + feature + (isExtended ? QString("Ex") : QString());
}

QString prefixedFeature(const TicketKind& kind, const TicketSecurity& security, const QString& feature) {
  return (IsPcKcbMode(kind, security) ? QString("PC.") : QString("MAC.")) + feature;
}

QString featureField(const TicketKind& kind, const TicketSecurity& security, FeatureForm form) {
  if (kind.menuFeatureID.isEmpty()) return prefixedFeature(kind, security, GetFeatureID(kind, security));
  return form == FeatureForm::blanking && IsQsFeatureIDNULL(kind) ? QString("") : kind.menuFeatureID;
}

QString suitabilityFeature(const TicketKind& kind, const TicketSecurity& security) {
  if (kind.menuFeatureID.isEmpty()) return GetFeatureID(kind, security);
  for (const QString& prefix : {QString("MAC."), QString("PC.")})
    if (const auto at = kind.menuFeatureID.indexOf(prefix); at >= 0) return kind.menuFeatureID.mid(at + prefix.size());
  return kind.menuFeatureID;
}
