/*
 * Decides which price types a ticket offers. A list from the broker comes first, then the kinds
 * with a fixed choice, and what remains gets the market orders of its board, with the after-hours
 * type added where it may be shown.
 */
#include "trading/ordering/price_types.h"

namespace {

// The codes run from 1 without a gap, and limitAnd uses them as index: fiveLevelsAndCancel is 4
// and finds kNames[3]. A new code needs its name at the same place.
enum MarketOrderCode { bestOpposite = 1, bestOwn, fillAndCancel, fiveLevelsAndCancel, fillOrKill, fiveLevelsToLimit };

QList<PriceType> limitAnd(std::initializer_list<MarketOrderCode> codes) {
  static constexpr const char* kNames[] = {"对方最优价格", "本方最优价格",   "即时成交剩余撤销",
                                           "五档即成剩撤", "全额成交或撤销", "五档即成转限价"};
  // The default type, to which settled also falls back, leads each of these lists.
  QList<PriceType> types{PriceType{}};
  for (const MarketOrderCode code : codes) types.append({code, QString::fromUtf8(kNames[code - bestOpposite])});
  return types;
}

}  // namespace

PriceType afterHoursPriceType() { return {PriceType::kAfterHours, "盘后定价委托"}; }

QList<PriceType> priceTypesOf(const TicketKind& kind, const TicketSecurity& security) {
  if (!security.brokerPriceTypes.isEmpty()) return security.brokerPriceTypes;
  if (kind.isOddLots()) return {{PriceType::kLimit, "限价盘"}};
  if (kind.isConnect()) return {{3, "增强限价盘"}, {2, "竞价限价盘"}};
  if ((security.isNeeq && kind.IsXsbGn()) || (security.isBeijing && kind.IsBjsGn())) return limitAnd({});
  if (kind.isAfterHours()) return {afterHoursPriceType()};
  // No market orders for these kinds, nor for anything at VUJI.
  if (kind.is(TradeType::shortSale) || kind.isConversionOrPutBack() || kind.atBroker(edition::VUJI))
    return limitAnd({});

  QList<PriceType> types;
  // Comes before the test for registered securities, so a registered one on Shenzhen gets this
  // list.
  if (IsSzBjfsflag(kind, security))
    types = limitAnd({bestOpposite, bestOwn, fillAndCancel, fiveLevelsAndCancel, fillOrKill});
  else if (security.isStar || security.isRegistered)
    types = limitAnd({bestOpposite, bestOwn, fiveLevelsAndCancel, fiveLevelsToLimit});
  else
    types = limitAnd({fiveLevelsAndCancel, fiveLevelsToLimit});
  // With the flash rule in IsPhBjShowFlag this leaves, at VUGE, just flash orders of STAR
  // securities with the type added.
  const bool brokerLists = kind.isFlash || !kind.atBroker(edition::VUGE);
  if ((security.isStar || security.isChiNext) && brokerLists && IsPhBjShowFlag(kind, security))
    types.append(afterHoursPriceType());
  return types;
}

bool IsSzBjfsflag(const TicketKind& kind, const TicketSecurity& security) {
  // ChiNext counts whatever the market field says; STAR is ruled out next.
  if (kind.isConnect() || security.isChiNext) return true;
  return !security.isStar && (security.market == securities::kShenzhen || security.market == securities::kBeijing ||
                              security.market == securities::kEquitiesExchange);
}

bool IsPhBjShowFlag(const TicketKind& kind, const TicketSecurity& security) {
  using namespace edition;
  if (kind.atBroker(VETU, VUNE, VUTE, VAKE, VUJI) || (kind.atBroker(VOBE) && !security.brokerOffersAfterHours))
    return false;
  if (!kind.tagIs(TradeType::buy, TradeType::sell) && !kind.isAfterHours()) return false;
  if (kind.is(TradeType::shortSale) || kind.isConversionOrPutBack()) return false;
  if (kind.isFlash && kind.atBroker(VUGE) && security.isChiNext) return false;
  // A registered security is refused unless it is also a STAR one.
  return !security.isRegistered || security.isStar;
}
