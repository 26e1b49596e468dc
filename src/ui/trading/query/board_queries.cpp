// The queries of Hong Kong connect, the NEEQ and the Beijing exchange. Lists of these boards ask some common indexes,
// such as the positions, with functions of their own; what isn't named here they ask like any other list.
#include "trading/trade_fields.h"
#include "ui/trading/query/query_draft.h"

namespace {

using namespace edition;

// --- Hong Kong connect ---

struct ConnectQuery {
  int queryIndex;
  int function;
  const char* feature;  // null: none
  bool hasRange;
  bool isOfAnyList;  // lists of other boards use the same function for this index
  bool namesMarket = true;
};

constexpr ConnectQuery kConnectQueries[] = {
    {6, 1458, "GFCX", false, false},
    {146, 1458, "GFCX", false, false},
    {10, 1456, nullptr, false, false},
    {57, 1466, "LSWTCX", true, false},
    {58, 1468, "LSCJCX", true, false},
    {142, 1474, "GFHZCX", true, false},
    {144, 1470, "WTMXCX", true, false},
    {145, 1472, nullptr, false, false},
    {211, 1464, "DRCJCX", false, false},
    {204, 1494, "EDCX", false, true},              // quotas
    {205, 1482, "HLCX", false, true},              // exchange rates
    {206, 1498, "TZXXCXEX", true, true},           // notices
    {207, 1448, nullptr, true, true},              //
    {243, 1478, "GFJSMXCX", true, true, false},    // settlement of shares
    {244, 1488, "TPLSWTCX", true, true, false},    // votes
    {245, 1492, "GSXWLSSBCX", true, true, false},  // corporate actions
};

std::optional<TradeQuery> connectQuery(int queryIndex, QueryDraft& query) {
  const auto* entry = std::ranges::find(kConnectQueries, queryIndex, &ConnectQuery::queryIndex);
  if (entry == std::end(kConnectQueries)) return std::nullopt;
  if (query.list.IsGGTFlag()) {
    const bool isShanghai = query.list.board == QueryBoard::shanghaiConnect;
    if (entry->namesMarket) query.set(QueryField::connectMarket, isShanghai ? 8 : 12);
    if (entry->feature)
      query.feature((isShanghai ? QString("PC.StockHGT.") : "PC.StockSGT.") + QLatin1String(entry->feature));
  } else if (!entry->isOfAnyList) {
    return std::nullopt;
  }
  return query.rangeIf(entry->hasRange).call(entry->function);
}

// --- NEEQ and Beijing ---

// The flags of the orders that a list of offers is for.
constexpr int kBlockBuy = 91, kBlockSale = 92, kAfterHoursBuy = 94, kAfterHoursSale = 95;
constexpr int kAuctionOffers = 99, kAuctionOrders = 100;

// The Beijing exchange has the features of the NEEQ with an ending, and for some of them a credit side.
QueryDraft& boardFeature(QueryDraft& query, const QString& name, bool hasCreditSide = false) {
  const bool isBeijing = query.list.isBeijing();
  const QString side = hasCreditSide && isBeijing && query.list.isCredit() ? QString("PC.Credit.") : "PC.Stock.";
  return query.feature(side + name + (isBeijing ? QString("_bjs") : ""));
}

bool isAfterHoursBlock(const QuerySetup& list) {
  return list.board == QueryBoard::neeqAfterHoursBlock || list.board == QueryBoard::beijingAfterHoursBlock;
}
QString afterHoursFeature(const QuerySetup& list) { return list.m_bbsflag ? QString("bj_phdzjymc") : "bj_phdzjymr"; }
int afterHoursFlag(const QuerySetup& list) { return list.m_bbsflag ? kAfterHoursSale : kAfterHoursBuy; }

QueryDraft& ofNoShareholder(QueryDraft& query, const QString& category = "") {
  return query.set(TradeField::category, category).set(TradeField::shareholder, "");
}
QString categoryOfSide(const QuerySetup& list) { return list.m_bbsflag ? QString("0") : "-1"; }

TradeQuery boardPositions(QueryDraft& query) {
  const QuerySetup& list = query.list;
  const int function = query.isFor({VUKA}) && list.isCredit() ? 1230 : 1114;
  const bool isAfterHours = isAfterHoursBlock(list);
  boardFeature(query,
               isAfterHours     ? afterHoursFeature(list)
               : list.m_bbsflag ? QString("NEWGZSell")
                                : "NEWGZBuy",
               true);
  if (!isAfterHours || !query.isFor({VEPU})) return ofNoShareholder(query).setFor({VUNTAR}, 1228, "HK").call(function);

  query.set(QueryField::subKind, list.m_bbsflag ? kAfterHoursSale : 2).set(QueryField::business, afterHoursFlag(list));
  if (list.isNeeq()) ofNoShareholder(query, categoryOfSide(list));
  return query.call(function);
}

TradeQuery boardOfferings(QueryDraft& query) {
  const QueryBoard board = query.list.board;
  ofNoShareholder(query);
  if (board != QueryBoard::neeqOfferingInquiry && board != QueryBoard::beijingOfferingInquiry)
    return boardFeature(query, "NewGZIPO").call(1396);
  return boardFeature(query, query.isFor({VUMO}) ? QString("GzPLXJ") : "NewGZXJWT").call(1394);
}

TradeQuery boardFills(QueryDraft& query) {
  if (query.isFor({VEPU, VUKA})) return boardFeature(query, "NewGZDrcjcx").call(1108);
  return boardFeature(query, "XSBCJCX").lastDays(100).call(1416);
}

TradeQuery boardOffers(QueryDraft& query) {
  const QuerySetup& list = query.list;
  if (query.isFor({VEPU, VETU})) return query.call(1408);
  int flag = kAuctionOffers;
  if (isAfterHoursBlock(list)) {
    boardFeature(query, afterHoursFeature(list), true);
    flag = afterHoursFlag(list);
  } else if (list.IsBjsOrXsbFlag() && !list.m_bbsflag) {
    const bool isInquiry = list.board == QueryBoard::beijingInquiryTrading;
    boardFeature(query, isInquiry ? QString("bj_yxmr") : "bj_jhjjmr", true);
    if (isInquiry) flag = 0;
  }
  return query.set(QueryField::subKind, flag).set(QueryField::business, flag).call(1408);
}

TradeQuery boardOrders(QueryDraft& query) {
  const QuerySetup& list = query.list;
  const bool sells = list.m_bbsflag;
  int flag = kAuctionOrders;
  if (list.board == QueryBoard::neeqBlock || list.board == QueryBoard::beijingBlock) {
    boardFeature(query, sells ? QString("bj_hbqrmc") : "bj_hbqrmr");
    flag = sells ? kBlockSale : kBlockBuy;
  } else if (isAfterHoursBlock(list)) {
    boardFeature(query, afterHoursFeature(list));
    flag = afterHoursFlag(list);
  } else if (list.board == (sells ? QueryBoard::neeqAuction : QueryBoard::beijingAuction)) {
    boardFeature(query, sells ? QString("bj_jhjjmc") : "bj_jhjjmr");
  } else if (list.board == QueryBoard::beijingInquiryTrading && sells) {
    boardFeature(query, "bj_yxmc");
    flag = 1;
  }
  if (list.board != QueryBoard::beijingInquiryTrading) ofNoShareholder(query, categoryOfSide(list));
  return query.set(QueryField::subKind, flag).set(QueryField::business, flag).call(1404);
}

}  // namespace

std::optional<TradeQuery> boardQuery(int queryIndex, QueryDraft& query) {
  if (auto ofConnect = connectQuery(queryIndex, query)) return ofConnect;
  switch (queryIndex) {
    case 212: return boardFeature(query, "GZZHXXCX").call(1424);  // the account
    case 213: return boardFeature(query, "GZDMCX").call(1426);    // codes
    case 220: return boardOffers(query);
    case 221: return boardOrders(query);
    case 222: return query.range().call(1726);
    case 223: return query.range().call(1730);
    case 224: return (query.list.IsBjsOrXsbFlag() ? boardFeature(query, "GzIpoDrXJcx") : query).call(1728);
    case 225: return boardFeature(query, "GzIpoXJcx").range().call(1398);  // inquiries of offerings
  }
  if (!query.list.IsBjsOrXsbFlag()) return std::nullopt;
  switch (queryIndex) {
    case QueryKind::positions:
    case QueryKind::fundsAndPositions: return boardPositions(query);
    case 57: return boardFeature(query, "XSBLSWTCX").range().call(1414);
    case QueryKind::newShares: return boardOfferings(query);
    case 142: return boardFeature(query, "GZjgd").set(QueryField::currency, query.input.currency).range().call(1120);
    case QueryKind::todaysFills: return boardFills(query);
    default: return std::nullopt;
  }
}
