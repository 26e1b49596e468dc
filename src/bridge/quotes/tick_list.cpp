#include "bridge/quote_calls.h"
#include "bridge/quotes/record_values.h"
#include "marketdata/list_answers.h"
#include "marketdata/trades.h"

namespace {

QVariantMap tickListOf(const marketdata::TradesAnswer& answer) {
  QVariantList ticks;
  for (const TickInfo& tick : answer.trades)
    ticks.append(QVariantMap{{"second", qint64(tick.second)},
                             {"now", tick.nowPrice},
                             {"nowVol", qint64(tick.nowVol)},
                             {"volInStock_dif", qint64(tick.volinstock_dif)},
                             {"inOutFlag", tick.inOutFlag},
                             {"hkttFlag", tick.hkttflag},
                             {"hkInOutFlag", tick.hkinoutflag}});
  QVariantMap list{{"setcode", answer.security.market},
                   {"ldate", answer.date},
                   {"num", int(ticks.size())},
                   {"attachinfo", answer.trailer ? 1 : 0},
                   {"startxh", answer.start},
                   {"totalnum", answer.all},
                   {"array", ticks}};
  insertUnlessEmpty(list, "code", answer.security.code);
  return list;
}

QVariantMap newSharesOf(const marketdata::NewSharesAnswer& answer) {
  QVariantList shares;
  for (const marketdata::NewShare& share : answer.shares) {
    QVariantMap entry{{"setcode", share.security.market},
                      {"SGDate", share.subscriptionDate},
                      {"SGPrice", share.price},
                      {"PE_Issue", share.priceEarnings},
                      {"PublicDate", share.publicationDate},
                      {"SuccessRate", share.successRate},
                      {"SGCode", share.subscriptionCode},
                      {"MaxSG", share.mostShares},
                      {"SuccessDate", share.drawDate},
                      {"SGPrice_Maybe", share.expectedPrice},
                      {"MaxSG_Maybe", share.expectedMostShares},
                      {"PE_Issue_Maybe", share.expectedPriceEarnings}};
    insertUnlessEmpty(entry, "code", share.security.code);
    insertUnlessEmpty(entry, "name", share.name);
    shares.append(entry);
  }
  QVariantMap result{{"lCurDate", answer.date}};
  if (!shares.isEmpty()) result.insert("XGSG_Cfg", shares);
  return result;
}

}  // namespace

bool QuoteCalls::GetTickInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                             const SessionCallParam& callback) {
  const marketdata::TradesRequest request{.security = securityKeyOf(param),
                                          .start = intOf(param["Startxh"]),
                                          .wanted = intOf(param["WantNum"]),
                                          .trailer = intOf(param["Attachinfo"]) != 0};
  return sendRecord(request.function, recordBytes(request), target, useBridge, sessionType,
                    convertedReply<marketdata::TradesAnswer>(callback, tickListOf));
}

bool QuoteCalls::GetXGSG2(quint64 target, quint64 useBridge, int sessionType, const SessionCallParam& callback) {
  const marketdata::NewSharesRequest request;
  return sendRecord(request.function, recordBytes(request), target, useBridge, sessionType,
                    convertedReply<marketdata::NewSharesAnswer>(callback, newSharesOf));
}
