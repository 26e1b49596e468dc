// The queries that ordinary and credit accounts share: money, positions, orders, fills, new shares, banks.
#include "trading/trade_fields.h"
#include "ui/trading/query/query_draft.h"

namespace {

using namespace edition;
using QueryField::subKind;

// Goes into the currency field where a query isn't narrowed to the currency chosen in the list.
constexpr int kAllCurrencies = -1;

// Brokers other than VUKA leave at the first line with function 1114, whatever the account type
// and withFunds say. The rest of the method, with its choice of feature and function, is for VUKA
// alone.
TradeQuery positionsQuery(QueryDraft& query, bool withFunds) {
  if (!query.isFor({VUKA})) return query.setFor({VUNTAR}, 1228, "HK").call(1114);
  const bool isCredit = query.list.isCredit();
  // Prefix and suffix are chosen separately: a credit account with funds gives "PC.Credit.zjgf",
  // an ordinary one without gives "PC.Stock.gfcx". One arm of each choice is a QString so that +
  // joins strings; two bare literals would turn into pointers, which can't be added.
  query.feature((isCredit ? QString("PC.Credit.") : "PC.Stock.") + (withFunds ? QString("zjgf") : "gfcx"));
  return query.call(isCredit ? 1230 : 1114);
}

TradeQuery fundsQuery(QueryDraft& query) {
  query.set(QueryField::currency, kAllCurrencies).setFor({VOLK}, subKind, "2").setFor({VUKA}, subKind, "0");
  // VOBE is named by neither setFor above, so for its credit accounts this is where subKind gets
  // its value.
  if (query.list.isCredit() && query.isFor({VOBE})) query.set(subKind, 1).set(1228, 2).feature("CHROM,XYZJGF");
  return query.call(104);
}

// Builds one of two requests: the plain statement, function 1118, or the paged one for ordinary
// accounts at VUGE. takeFundsFlow builds the query again and looks at its function to learn which
// of the two was sent, so the choice must depend on nothing that changes between request and
// answer.
TradeQuery fundsFlowQuery(QueryDraft& query) {
  const bool isCredit = query.list.isCredit();
  query.set(QueryField::currency, query.input.currency).range().setFor({VUKA}, subKind, isCredit ? QString("1") : "2");
  if (isCredit && query.isFor({VOBE})) query.feature("CHROM,XYCX");
  if (query.list.m_nhostype != HostType::ordinary || !query.isFor({VUGE})) return query.call(1118);
  // startIndex counts from 0 and field 1287 from 1: 0 is sent as 1, and 200 as 201. Field 1288
  // carries the same constant that takeFundsFlow uses to recognise a full page; if the two
  // differed, the statement could stop early or ask for a page too many.
  query.set(TradeField::nextPage, "").set(1287, query.input.startIndex + 1).set(1288, kFundsFlowPageRows);
  return query.set(TradeField::totalRows, 900000).set(TradeField::paging, "").call(kPagedFundsFlow);
}

TradeQuery todaysFillsQuery(QueryDraft& query) {
  // VOGI and VUKA leave the sub-kind empty for both account types, VUGE just for credit accounts.
  // An ordinary account at VUGE therefore sends "1", as do the brokers not named here.
  const bool hasNoSubKind = query.isFor({VOGI, VUKA}) || (query.isFor({VUGE}) && query.list.isCredit());
  return query.set(subKind, hasNoSubKind ? QString("") : "1").call(1108);
}

// The bank has three states. Not given at all, the request goes out with an empty bank field;
// given but empty, no request is built and the result carries the hint whyNoBank; given with a
// code, that code is sent.
TradeQuery bankTransfersQuery(QueryDraft& query) {
  const std::optional<QString>& bank = query.input.bank;
  if (bank && bank->isEmpty()) return {.hint = query.input.whyNoBank};
  query.set(TradeField::paging, 0).range().set(1101, bank.value_or(""));
  // VOLK gets the currency chosen in the list, the other brokers -1.
  query.set(QueryField::currency, query.isFor({VOLK}) ? query.input.currency : kAllCurrencies);
  return query.call(query.isFor({VUGE}) && query.list.m_nhostype == HostType::ordinary ? 952 : 902);
}

// An empty optional means that the index belongs to another table, and cashQuery goes on looking.
// It differs from a returned TradeQuery that has just a hint: there the index is known and the
// search ends.
std::optional<TradeQuery> accountQuery(int queryIndex, QueryDraft& query) {
  switch (queryIndex) {
    case QueryKind::shareholders:
    case QueryKind::shareholdersOfAnySide:
      return query.set(TradeField::abilities, "1,KCB,GZ,CYBXG,BJS,#0300000100#,").call(TradeFunction::shareholders);
    case QueryKind::positions: return positionsQuery(query, false);
    case QueryKind::fundsAndPositions: return positionsQuery(query, true);
    case QueryKind::funds: return fundsQuery(query);
    case QueryKind::fundsList:
      // For VUTE this is the function that fundsQuery calls too, without the sub-kind and feature
      // settings made there.
      return query.set(QueryField::currency, kAllCurrencies).call(query.isFor({VUTE}) ? 104 : 1176);
    case QueryKind::fundsFlow: return fundsFlowQuery(query);
    case QueryKind::bankTransfers: return bankTransfersQuery(query);
    case 142: return query.set(QueryField::currency, query.input.currency).range().call(1120);  // deliveries
    case 144: return query.set(QueryField::currency, query.input.currency).range().call(1132);  // details of orders
    case QueryKind::textStatement:
      return query.rangeOfHistory().set(QueryField::currency, query.input.currency).call(122);
    case QueryKind::byMarket: return query.call(1418);
    case 246: return query.range().call(944);
    case 247: return query.set(QueryField::currency, kAllCurrencies).call(1508);
    case 248: return query.range().call(1222);
    case 249: return query.range().call(1234);
    // The second step of index 262 in credit_queries.cpp: takeFirstStep sends 260 once the answer
    // to 262 has come.
    case 260: return query.lastDays(100).call(946);
    default: return std::nullopt;
  }
}

std::optional<TradeQuery> ordersAndFillsQuery(int queryIndex, QueryDraft& query) {
  switch (queryIndex) {
    case 57: return query.range().call(1104);  // past orders
    case 58: return query.range().call(1110);  // past fills
    // Both arms give a reference to the same draft, so call() sees the sub-kind if setFor has set
    // it. Ordinary accounts send none.
    case QueryKind::fillsToSum: return (query.list.isCredit() ? query.setFor({VUKA}, subKind, "1") : query).call(1138);
    case QueryKind::todaysFills: return todaysFillsQuery(query);
    case 162: return query.call(1174);
    case 192: return query.range().call(1184);
    // After hours on the STAR board, then on ChiNext: today's fills, past fills, past orders.
    case 134: return query.feature("PC.Stock.Drcjcx_kcb").call(1548);
    case 136: return query.range().call(1550);
    case 137: return query.feature("PC.Stock.Lswtcx_kcb").range().call(1546);
    case 171: return query.feature("PC.Stock.drcjcx_cybph").call(1564);
    case 172: return query.range().call(1566);
    case 173: return query.feature("PC.Stock.lswtcx_cybph").range().call(1562);
    default: return std::nullopt;
  }
}

std::optional<TradeQuery> newSharesQuery(int queryIndex, QueryDraft& query) {
  // Wider than query.list.isCredit(), which the queries above use: a host type other than ordinary
  // counts as credit here. It decides just the feature text of index 122.
  const bool isCredit = query.list.m_nhostype != HostType::ordinary;
  switch (queryIndex) {
    case 61: return query.range().setFor({VUJI}, 234, "0").call(1116);
    case QueryKind::allotmentNumbers:
    case QueryKind::quotas:
      // VUGE has the two functions the other way round. Its quotas and allotment numbers come from
      // 1156 and its new shares from 1340, while the other brokers use 1340 for the former and
      // 1156 for the latter.
      if (query.isFor({VUGE})) return query.today().feature("PC.Credit.IpoLbcx").call(1156);
      // Both indexes share function 1340; the date range goes with the allotment numbers and is
      // left out for the quotas.
      return query.rangeIf(queryIndex != QueryKind::quotas).call(1340);
    case 122:
      query.range().setFor({VUJI}, 234, "0").feature(isCredit ? QString("PC.Credit.Ipolszqcx") : "PC.Stock.Ipolszqcx");
      return query.call(query.isFor({VOBE, VUKA}) ? 1372 : 1370);
    case QueryKind::newShares:
      if (query.isFor({VUGE})) return query.call(1340);
      return query.today().setFor({VAKE, VETU}, 234, "0").setFor({VOBE}, subKind, "1").call(1156);
    case 194: return query.today().call(1376);
    case 231: return (query.isFor({VUKA}) ? query.lastDays(730) : query).call(1370);
    case QueryKind::subscriptions: return query.call(query.isFor({VUKA}) ? 1156 : 1380);
    // takeQuotas sends this for VUKA as the last request of a subscription list, after the quotas
    // have arrived.
    case QueryKind::subscriptionNote: return query.call(1158);
    default: return std::nullopt;
  }
}

// Lists in two steps: function 180 gives the titles of the columns that function 182 fills.
std::optional<TradeQuery> dictionaryQuery(int queryIndex, QueryDraft& query) {
  // The return type is spelled out because a lambda would otherwise return a copy of the draft.
  // The calls chained after it would then change the copy, not the caller's draft.
  const auto of = [&](const QString& code) -> QueryDraft& {
    return query.setFor({VUKA}, QueryField::dictionary, code);
  };
  switch (queryIndex) {
    // The pairs are 252 and 250, 253 and 251, 257 and 256, 259 and 258. takeFirstStep sends the
    // second index of a pair when the first is answered, so a new pair needs a row in its table as
    // well.
    case 252: return of("13002").call(180);
    case 250:
      of("13002").setFor({VUKA}, TradeField::shareholder, "").setFor({VUKA}, TradeField::category, "");
      return query.set(subKind, 1).range().call(182);
    case 253: return of("13012").call(180);
    case 251: return of("13012").range().call(182);
    case 257: return of("10054").call(180);
    case 256: return of("10054").set(subKind, 1).range().call(182);
    case 259: return of("10072").call(180);
    case 258:
      // Without a code the list isn't narrowed. A whole code goes into field 391; a partly typed
      // one sends no list request but returns what codeWanted() gives.
      if (!query.input.code) return of("10072").call(182);
      return query.hasWholeCode() ? of("10072").set(391, *query.input.code).call(182) : query.codeWanted();
    default: return std::nullopt;
  }
}

}  // namespace

// Asks the four tables in turn, and the first that knows the index wins. A table that doesn't know
// it returns before touching the draft, so the next one starts from the same state; a new table
// must keep to that. The four need identical signatures, or the type of the braced list can't be
// deduced.
std::optional<TradeQuery> cashQuery(int queryIndex, QueryDraft& query) {
  for (const auto part : {accountQuery, ordersAndFillsQuery, newSharesQuery, dictionaryQuery})
    if (auto found = part(queryIndex, query)) return found;
  return std::nullopt;
}
