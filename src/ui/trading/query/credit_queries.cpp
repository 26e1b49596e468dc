// The queries of credit accounts, and those around the extension of their contracts.
#include <QHash>

#include "trading/trade_fields.h"
#include "ui/trading/query/query_draft.h"

namespace {

using namespace edition;
using QueryField::business, QueryField::service, QueryField::subKind;

// Without a code the whole list is requested, with a whole code that one security. For a partly
// typed code VETU still gets a request, with "a" as the code; for the others codeWanted() takes
// the place of the request.
TradeQuery oneSecurityQuery(QueryDraft& query) {
  query.range();
  if (!query.input.code) return query.call(3220);
  if (query.hasWholeCode()) return query.set(TradeField::code, *query.input.code).call(3220);
  return query.isFor({VETU}) ? query.set(TradeField::code, "a").call(3220) : query.codeWanted();
}

TradeQuery shortSalesQuery(QueryDraft& query) {
  query.range();
  // Of these four brokers just VOSU sends a business flag. Further down it is the other way round:
  // the flag 70 goes to the brokers that remain, except VOBE.
  if (query.isFor({VUTE, VOMI, VUJI, VOSU})) return query.setFor({VOSU}, business, "70").call(3202);
  if (query.isFor({VUNE})) return query.call(3226);
  return (query.isFor({VOBE}) ? query : query.set(business, 70)).call(3232);
}

// The function of the first row that names the broker.
struct BrokersFunction {
  // An initializer_list doesn't own its elements, so a row lives no longer than the call it is
  // written in. Rows kept in a variable for later would point to arrays that are gone.
  std::initializer_list<QLatin1String> brokers;
  int function;
};
// Takes the draft as const, so the fields must be set before this call. Rows are tried from the
// top and a broker named twice would get the first; one that no row names gets otherwise. In index
// 110, VIBU leads to 3248 and VOLK, which isn't listed, to 3204.
TradeQuery callByBroker(const QueryDraft& query, std::initializer_list<BrokersFunction> rows, int otherwise) {
  for (const BrokersFunction& row : rows)
    if (query.isFor(row.brokers)) return query.call(row.function);
  return query.call(otherwise);
}

// The lists below the repayment tickets: what can be sold to repay, bought to return, and returned.
std::optional<TradeQuery> repaymentQuery(int queryIndex, QueryDraft& query) {
  switch (queryIndex) {
    case 110:
      query.setFor({VUTE, VAKE, VUKA}, business, "76");
      // The two brokers without dates are the ones that the table below sends to 3248; the two
      // places must change together.
      if (!query.isFor({VIBU, VETU})) query.dates(0, 0);
      return callByBroker(query,
                          {{{VUNE}, 3226},
                           {{VUMO}, 3234},
                           {{VUKA}, 3246},
                           {{VIBU, VETU}, 3248},
                           {{VUJI, VERU, VUGE}, 1114},
                           {{VOBE}, 1230}},
                          3204);
    case 112:
      query.setFor({VUTE, VUJI, VAKE, VOBE, VUKA}, business, "71");
      // Here just VIBU goes without dates, although VETU calls the same function 3234. The
      // condition therefore can't be read off the function.
      if (!query.isFor({VIBU})) query.dates(0, 0);
      return callByBroker(query, {{{VUNE}, 3226}, {{VUMO, VUGE, VIBU, VETU}, 3234}}, 3204);
    case 114:
      query.setFor({VUTE, VUJI}, business, "71")
          .setFor({VAKE}, business, "73")
          .dates(0, 0)
          .setFor({VUGE}, subKind, "2");
      return callByBroker(query, {{{VUNE}, 3226}, {{VUMO}, 3234}, {{VOBE}, 1230}, {{VUJI, VETU, VUKA}, 3238}}, 3204);
    case QueryKind::contractChoice: {
      // Turns the ticket type into the business flag: type 20 gives 76, type 21 gives 71, the
      // flags that indexes 110 and 112 send too. A type that isn't in the table gives 0, the
      // default of value().
      static const QHash<int, int> flagOfTicket = {{20, 76}, {21, 71}, {22, 75}, {23, 73}};
      return query.set(business, flagOfTicket.value(query.list.m_nzdhy_tradetype))
          .call(query.isFor({VUKA}) ? 3246 : 3204);
    }
    case QueryKind::priorities: return query.call(3286);
    case 255: return query.range().call(3286);
    default: return std::nullopt;
  }
}

// The direction field is set for all brokers, and the order of the checks decides the rest. VOLK
// uses 3202 both ways, VUKA and VOSU just on the way back; forward, those two fall through to
// 3240. VOBE is left for the last two lines, with 3244 back and 3242 forward.
TradeQuery collateralQuery(QueryDraft& query) {
  const bool goesBack = query.input.m_nHZFX != 0;
  query.set(QueryField::direction, goesBack ? 1 : 0);
  if (query.isFor({VOLK}) || (query.isFor({VUKA}) && goesBack)) return query.set(business, 74).call(3202);
  if (query.isFor({VOSU}) && goesBack) return query.set(business, 70).call(3202);
  if (!query.isFor({VOBE})) return query.call(3240);
  if (goesBack) return query.call(3244);
  const QString& counterpart = query.input.m_strdbpdfkhh;
  // Without a counterpart the result is a default TradeQuery, which is still a value. creditQuery
  // therefore stops looking, and the caller gets a query with no function set.
  return counterpart.isEmpty() ? TradeQuery() : query.set(298, counterpart).call(3242);
}

std::optional<TradeQuery> creditSecuritiesQuery(int queryIndex, QueryDraft& query) {
  switch (queryIndex) {
    case 106: return query.isFor({VUNE}) ? query.call(1114) : query.setFor({VOBE}, business, "74").range().call(3216);
    case QueryKind::oneSecurity: return oneSecurityQuery(query);
    case QueryKind::allSecurities: return query.range().call(3220);
    case 109: return shortSalesQuery(query);
    case QueryKind::collateral: return collateralQuery(query);
    case 156:
      // Business is 0 for VETU and VUKA and 70 for the others. The range follows another grouping:
      // VUKA and VOSU go without it, so VETU sends 0 together with a range.
      query.set(business, query.isFor({VETU, VUKA}) ? 0 : 70).rangeIf(!query.isFor({VUKA, VOSU}));
      return query.feature("PC.Credit.xybdzq").call(query.isFor({VUKA}) ? 3232 : 3216);
    case QueryKind::lendableSecurities:
      return query.set(business, 69).rangeIf(!query.isFor({VUKA, VOSU})).feature("PC.Credit.xybdzq").call(3216);
    case 216: return query.setFor({VOBE}, service, "CHROM,XYDBP").range().call(3260);
    case 254:
      query.set(business, 0);
      // The code is sent as it was typed; unlike oneSecurityQuery, this case doesn't ask whether
      // it is whole.
      return (query.input.code ? query.set(TradeField::code, *query.input.code) : query).call(3226);
    case 263: return query.setFor({VOSU}, business, "0").call(3202);
    default: return std::nullopt;
  }
}

std::optional<TradeQuery> creditFiguresQuery(int queryIndex, QueryDraft& query) {
  switch (queryIndex) {
    case 102:
    case QueryKind::creditAccount: return query.setFor({VAKE, VUKA}, business, "0").call(3200);
    case 105: return query.set(QueryField::currency, -1).call(3210);
    case 174: return query.call(3214);
    case 177: return query.setFor({VAKE, VOSU}, business, "0").call(3208);
    case 181: return query.call(3212);
    case 197: return query.call(3284);
    // Both indexes build the same request. The index that comes back with the answer tells them
    // apart: the one continues the summary of an account, the other fills a panel.
    case QueryKind::creditFunds:
    case QueryKind::lendingDebt: return query.setFor({VOBE}, service, "CHROM,XYFZGL").call(3218);
    case 215: return query.call(3256);
    case QueryKind::interest:
      // The interest panel sends this index twice. The flag is unset the first time, which gives
      // 3218; takeFigures sets it when that answer arrives, and the second request goes to 3262.
      return query.setFor({VOBE}, QueryField::feature, "CHROM,XYFZGL").call(query.input.m_bzhxxcxflag ? 3262 : 3218);
    case QueryKind::financingDebt:
    case QueryKind::debtManagement: return query.setFor({VOBE}, service, "CHROM,XYFZGL").call(3258);
    default: return std::nullopt;
  }
}

std::optional<TradeQuery> creditContractsQuery(int queryIndex, QueryDraft& query) {
  switch (queryIndex) {
    case 103:
      // VUKA gets business 75, no range and function 3204; VOBE gets 0, a range and 3274. VUTE,
      // VUJI, VUMO and VOMI share VUKA's function but keep the range.
      query.setFor({VOBE}, business, "0").setFor({VUKA}, business, "75").rangeIf(!query.isFor({VUKA}));
      return query.call(query.isFor({VUTE, VUJI, VUMO, VOMI, VUKA}) ? 3204 : 3274);
    case 104:
      query.setFor({VOBE}, business, "0").setFor({VUKA}, business, "71").range();
      return query.call(query.isFor({VUKA}) ? 3204 : 3276);
    case 108: return query.range().call(1126);
    case 164:
      // For brokers other than VIBU, sub-kind 0 goes with the range of history. Index 165 calls
      // the same function with sub-kind 1 and without a range.
      return query.isFor({VIBU}) ? query.set(subKind, 3).call(3204) : query.set(subKind, 0).rangeOfHistory().call(3316);
    case 165: return query.set(subKind, 1).call(3316);
    case 167: return query.set(subKind, 3).call(3318);
    case 175: return query.set(business, 0).feature("PC.Credit.xyhycx").call(3204);
    case 176: return query.set(business, 0).range().call(3206);
    case 198: return query.set(business, 0).call(3228);
    case 217: return query.set(subKind, 1).feature("CHROM,XYRQ").call(3276);
    case 226: return query.set(subKind, 1).setFor({VOBE}, QueryField::feature, "CHROM,XYFZGL").call(3274);
    case 227: return query.set(subKind, 1).setFor({VOBE}, QueryField::feature, "CHROM,XYFZGL").call(3276);
    default: return std::nullopt;
  }
}

std::optional<TradeQuery> extensionQuery(int queryIndex, QueryDraft& query) {
  // The steps of the suitability check share function 198 and are told apart by the service text.
  // The lambda returns a reference to the caller's draft, so the fields chained behind it end up
  // in the same request.
  const auto suitability = [&](const QString& step) -> QueryDraft& {
    return query.set(service, step).set(TradeField::shareholder, "").set(TradeField::category, -1);
  };
  switch (queryIndex) {
    case QueryKind::extensions:
      if (query.isFor({VOBE})) return query.rangeOfHistory().set(subKind, 0).feature("CHROM,XYHYZQ").call(3324);
      // Set after VOBE has left, since its branch uses sub-kind 0. Brokers other than VIBU, VETU
      // and VOSU need nothing more.
      query.set(subKind, 3);
      if (!query.isFor({VIBU, VETU, VOSU})) return query.call(3318);
      // A whole code narrows the list. A partly typed one is left out of the request, so the full
      // list comes; the user isn't asked to complete it as in oneSecurityQuery.
      return (query.hasWholeCode() ? query.set(TradeField::code, *query.input.code) : query).call(3204);
    case QueryKind::extensionsWithDays:
      return query.rangeOfHistory().set(subKind, 1).feature("CHROM,XYHYZQ").call(3326);
    // VOBE's check of the account, sent by OnRecvNoticeXz after the rules are ticked. The note
    // below uses the same function 140; the service text decides which answer comes.
    case QueryKind::extensionAllowed: return query.set(service, "HYZQCXZG").call(140);
    case QueryKind::extensionNote: return query.set(service, "RZRQZQ").call(140);
    case 262: return suitability("SDX.CHECK_RISK_ACCOUNT,").set(QueryField::direction, 0).call(198);
    case QueryKind::extensionRisk: return suitability("SDX.CHECK_RISK_ACCOUNT,").set(subKind, 70).call(198);
    // Sent by OnRecvNoticeQr when a VETU user has confirmed the risk notice. The answer brings
    // takeExtensionStep to request the list itself.
    case QueryKind::extensionRiskConfirmed: return suitability("SDX.RZRQZQ.CONFIRM.MEM,").set(subKind, 70).call(198);
    default: return std::nullopt;
  }
}

}  // namespace

// Works like cashQuery: the first table that knows the index wins, and the others leave the draft
// untouched.
std::optional<TradeQuery> creditQuery(int queryIndex, QueryDraft& query) {
  for (const auto part :
       {repaymentQuery, creditSecuritiesQuery, creditFiguresQuery, creditContractsQuery, extensionQuery})
    if (auto found = part(queryIndex, query)) return found;
  return std::nullopt;
}
