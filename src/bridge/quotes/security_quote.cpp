#include "bridge/quote_calls.h"
#include "bridge/quotes/record_values.h"
#include "marketdata/order_book.h"

namespace {

// The keys "Cas_…" read the same bytes as the four before them; the trading phase says which set is valid.
QVariantMap blockValues(const marketdata::Quote& quote) {
  return {{"HQDate", quote.date},
          {"HQTime", quote.time},
          {"ItemNum", quote.snapshot},
          {"Close", quote.previousClose},
          {"Open", quote.open},
          {"Max", quote.high},
          {"Min", quote.low},
          {"Now", quote.last},
          {"Lead", quote.lead},
          {"Volume", qint64(quote.volume)},
          {"Amount", quote.amount},
          {"Inside", qint64(quote.soldAtBid)},
          {"Outside", qint64(quote.boughtAtAsk)},
          {"InOutFlag", quote.side},
          {"CJBS", quote.trades},
          {"LB", quote.volumeRatio},
          {"HSL", quote.turnoverRate},
          {"Average", quote.average},
          {"BuyAvp", quote.averageBid},
          {"SellAvp", quote.averageAsk},
          {"TotalBuyv", quote.allBids},
          {"TotalSellv", quote.allAsks},
          {"Cas_HintPx", quote.averageBid},
          {"Cas_LowerPx", quote.averageAsk},
          {"Cas_UpperPx", quote.auctionHighest()},
          {"Cas_ImbVol", quote.auctionImbalance()}};
}

QVariantMap blockValues(const marketdata::ExtendedQuote& more) {
  return {{"ZTPrice", more.upperLimit},    {"DTPrice", more.lowerLimit},    {"ZGB", more.totalCapital},
          {"LTGB", more.floatCapital},     {"MGSY", more.earningsPerShare}, {"MGJZC", more.netAssetsPerShare},
          {"MGGX", more.dividendPerShare}, {"ZSZ", more.totalValue},        {"SYL", more.priceEarnings},
          {"Addr", more.region},           {"BelongHY", more.industry},     {"HYZF", more.industryChange}};
}

QVariantMap blockValues(const marketdata::MoneyFlow& flow) {
  QVariantMap values;
  const auto add = [&](const marketdata::MoneyFlow::Period& period, const QString& ending) {
    QVariantList rows;
    for (auto at = period.shares.begin(); at != period.shares.end(); at += 4)
      rows.append(QVariant(QVariantList{int(at[0]), int(at[1]), int(at[2]), int(at[3])}));
    values.insert({{"AmoSum" + ending, period.amount},
                   {"Amo" + ending, rows},
                   {"ZF" + ending, period.change},
                   {"HSL" + ending, period.turnoverRate}});
  };
  add(flow.today, {});
  add(flow.fiveDays, "Day");
  return values;
}

QVariantMap blockValues(const marketdata::Finance& f) {
  return {{"LTGB", f.floatCapital},
          {"ZGB", f.totalCapital},
          {"Addr", f.region},
          {"BelongHY", f.industry},
          {"GXRQ", f.reportDate},
          {"Start", f.listingDate},
          {"BG", f.bShares},
          {"HG", f.hShares},
          {"MGSY2", f.earningsPerShare},
          {"ZZC", f.totalAssets},
          {"LDZC", f.currentAssets},
          {"GDZC", f.fixedAssets},
          {"WXZC", f.intangibles},
          {"GDRS", f.holders},
          {"LDFZ", f.currentDebts},
          {"CPFZ", f.longDebts},
          {"ZBGJJ", f.reserve},
          {"JZC", f.netAssets},
          {"YYSR", f.revenue},
          {"YYCB", f.cost},
          {"YSZK", f.receivables},
          {"YYLR", f.operatingProfit},
          {"TZSY", f.investmentIncome},
          {"JYXJL", f.operatingCashFlow},
          {"ZXJL", f.cashFlow},
          {"CH", f.stock},
          {"LYZE", f.totalProfit},
          {"SHLY", f.profitAfterTax},
          {"JLY", f.netProfit},
          {"WFPLY", f.undistributedProfit},
          {"MGJZC2", f.netAssetsPerShare}};
}

QVariantMap securityQuoteOf(const marketdata::OrderBookAnswer& answer) {
  QVariantMap result{{"Setcode", answer.security.market}, {"XSFlag", answer.decimals}};
  insertUnlessEmpty(result, "Code", answer.security.code);
  insertUnlessEmpty(result, "Name", answer.name);
  if (answer.quote) result.insert("HQInfo", blockValues(*answer.quote));
  if (answer.extended) result.insert("ExtInfo", blockValues(*answer.extended));
  if (answer.moneyFlow) result.insert("StatInfo", blockValues(*answer.moneyFlow));
  if (answer.finance) result.insert("CwInfo", blockValues(*answer.finance));
  QVariantList levels;
  for (const MmpInfo& level : answer.levels)
    levels.append(QVariantMap{{"BuyP", level.buyp},
                              {"BuyV", qint64(level.buyv)},
                              {"BuySeatNum", level.buyseatnum},
                              {"SellP", level.sellp},
                              {"SellV", qint64(level.sellv)},
                              {"SellSeatNum", level.sellseatnum}});
  if (!levels.isEmpty()) result.insert("BspInfo", levels);
  return result;
}

}  // namespace

bool QuoteCalls::GetHQInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                           const SessionCallParam& callback) {
  const marketdata::OrderBookRequest request{.security = securityKeyOf(param),
                                             .quote = intOf(param["HasHQinfo"]) != 0,
                                             .extended = intOf(param["HasExtinfo"]) != 0,
                                             .moneyFlow = intOf(param["HasStatinfo"]) != 0,
                                             .finance = intOf(param["HasCwinfo"]) != 0,
                                             .levels = intOf(param["Bspnum"]),
                                             .flowParameter = intOf(param["StatParam"])};
  return sendRecord(request.function, recordBytes(request), target, useBridge, sessionType,
                    convertedReply<marketdata::OrderBookAnswer>(callback, securityQuoteOf));
}
