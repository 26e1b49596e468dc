#include "bridge/quote_calls.h"
#include "bridge/quotes/record_values.h"
#include "marketdata/level_queues.h"

namespace {

QVariantMap depthHeadOf(const marketdata::SecurityKey& security) {
  QVariantMap head{{"Setcode", security.market}};
  insertUnlessEmpty(head, "Code", security.code);
  return head;
}

QVariantMap priceLevelOf(const marketdata::PriceLevel& level) {
  return {{"Price", level.price}, {"Volume", level.volume}, {"HasBig", level.hasBig}, {"TkNum", level.orders}};
}

QVariantMap priceLevelsOf(const marketdata::PriceLevelsAnswer& answer) {
  QVariantMap result = depthHeadOf(answer.security);
  result.insert({{"MaxSeq1", answer.highestNumber},
                 {"MaxSeq2", answer.highestNumber2},
                 {"Buy", listOf(answer.bids, priceLevelOf)},
                 {"Sell", listOf(answer.asks, priceLevelOf)}});
  return result;
}

QVariantMap orderQueueOf(const marketdata::OrderQueueAnswer& answer) {
  QVariantMap result = depthHeadOf(answer.security);
  result.insert({{"nTkBlockNo", answer.block}, {"SIM_TMGTK", listOf(answer.volumes, [](int volume) {
                                                  return QVariantMap{{"Tk_Volume", volume}};
                                                })}});
  return result;
}

}  // namespace

bool QuoteCalls::GetTMGPX(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                          const SessionCallParam& callback) {
  return ask(marketdata::PriceLevelsRequest{.security = securityKeyOf(param), .wanted = intOf(param["NUM"])},
             priceLevelsOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetTMGTK(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                          const SessionCallParam& callback) {
  const marketdata::OrderQueueRequest request{
      .security = securityKeyOf(param), .buying = intOf(param["ISBUY"]) != 0, .price = float(doubleOf(param["PRICE"]))};
  return ask(request, orderQueueOf, {target, useBridge, sessionType, callback});
}
