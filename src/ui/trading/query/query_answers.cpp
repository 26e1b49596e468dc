// What the query list does with the answers of a round.
#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/account/credit_figures.h"
#include "ui/trading/query/account_summary.h"
#include "ui/trading/query/query_list.h"
#include "ui/trading/query/shareholder_list.h"

namespace {

// The indexes whose answers fill a panel, in their order.
QList<int> stepsOfPanel(int kind) {
  using namespace QueryKind;
  // A panel starts with its own kind and takeFigures walks on through the list, so the order is
  // the order of the requests. The two debt panels use the same pair in reverse. Interest stands
  // there twice because both of its requests carry one index.
  switch (kind) {
    case financingDebt: return {financingDebt, lendingDebt};
    case lendingDebt: return {lendingDebt, financingDebt};
    case debtManagement: return {debtManagement, lendingDebt, funds};
    case interest: return {interest, interest};
    default: return {kind};
  }
}

}  // namespace

// Takes the answers to the list's requests. A panel gets its answers before anything else looks at
// them, then come the lists in two steps, then the switch by index. Several branches send a
// further request and leave the waiting animation on; the last answer of such a chain stops it.
void ETradeUserInfoView::OnReceiveData(const TradeResult& result, int index, int round) {
  // Starting a new round makes the answers still on their way worthless; without this check they
  // would overwrite the newer list.
  if (round != m_round) return;
  if (m_panel) return takeFigures(result, index);
  if (takeFirstStep(result, index)) return;
  switch (index) {
    case QueryKind::shareholders:
    case QueryKind::shareholdersOfAnySide:
      // The list is shown even if the update fails: showGddm reads the shareholders that the
      // session holds, not this answer.
      if (!session()->UpdateGdInfos(result.table)) reportFailure(result);
      return showGddm();
    case QueryKind::fundsAndPositions: return takePositions(result);
    case QueryKind::creditFunds: return takeCreditFunds(result);
    case QueryKind::funds: return takeFunds(result);
    case QueryKind::fundsFlow: return takeFundsFlow(result);
    case QueryKind::quotas: return takeQuotas(result);
    case QueryKind::subscriptionNote:
      if (result.table.nrownum() > 0) barView()->UpdateSgdInfo2(result.field(TradeField::message));
      return resetToolbar();
    case QueryKind::extensionAllowed:
    case QueryKind::extensionNote:
    case QueryKind::extensionRisk:
    case QueryKind::extensionRiskConfirmed: return takeExtensionStep(result, index);
    default: takeRows(result);
  }
}

// Of the lists whose rows come with a second request. The first one may bring titles for the columns.
bool ETradeUserInfoView::takeFirstStep(const TradeResult& result, int index) {
  struct Steps {
    int first, second;
    QString dictionary;
  };
  // The third entry names the dictionary whose rows hold the titles. Index 262 has none: it is a
  // check that comes before 260 and brings no titles.
  static const Steps lists[] = {
      {252, 250, "13003"}, {253, 251, "13013"}, {257, 256, "10055"}, {259, 258, "10073"}, {262, 260, {}}};
  const auto* steps = std::ranges::find(lists, index, &Steps::first);
  if (steps == std::end(lists)) return false;
  if (result.isDone() && !steps->dictionary.isEmpty()) {
    m_fielddict.clear();
    // A row gives the dictionary in place 0, the column number in place 1 and the title in place
    // 3. A row "13003", "5", "x", "T" thus adds the title "T" for column 5 when index 252 is
    // answered.
    for (const QStringList& row : result.table.sData)
      if (row.value(0) == steps->dictionary) m_fielddict.insert(intOf(row.value(1)), row.value(3));
  }
  // The rows are requested even after a failed first step; the titles in m_fielddict then stay as
  // they were.
  sendTradeQueryData(steps->second);
  return true;
}

// --- rows ---

void ETradeUserInfoView::takeRows(const TradeResult& result) {
  const bool isForTicket = kind() == QueryKind::newShares, isToSubscribe = kind() == QueryKind::subscriptions;
  const bool needsQuotas = result.isDone() && session() && (isForTicket || isToSubscribe);
  // A ticket takes the quota along with the row, and this broker's rows of subscriptions show it.
  if (needsQuotas && result.table.nrownum() > 0 && (isForTicket || isFor(edition::VUKA))) {
    // Kept back until takeQuotas shows it. Drawn now, the rows would appear without the quotas
    // that belong with them.
    m_heldAnswer = result.table;
  } else {
    showResult(result);
    stopanimate();
  }
  if (needsQuotas) sendTradeQueryData(QueryKind::quotas);
}

// Runs after the rows of new shares or subscriptions. Rows kept back by takeRows are shown whether
// or not the quotas arrived, so a failure here doesn't cost the user the list.
void ETradeUserInfoView::takeQuotas(const TradeResult& result) {
  if (!hasFailedAloud(result)) readQuotas(result.table, barView()->saveDate);
  reportFailure(result);
  if (isFor(edition::VOBE)) barView()->UpdateSgdInfo();
  if (m_heldAnswer) {
    // Has to come before showAnswer, which copies the table into m_pParsers and draws it.
    if (kind() == QueryKind::subscriptions) updateSged(*m_heldAnswer, barView()->saveDate);
    showAnswer(*std::exchange(m_heldAnswer, std::nullopt));
  }
  resetToolbar();
  if (kind() == QueryKind::subscriptions && isFor(edition::VUKA)) sendTradeQueryData(QueryKind::subscriptionNote);
  stopanimate();
}

// One broker's statement comes in pages: after a full page, request the next one.
void ETradeUserInfoView::takeFundsFlow(const TradeResult& result) {
  // The answer doesn't say whether it is paged, so the query is built again and its function
  // compared. Failed and unpaged answers go the usual way.
  if (!result.isDone() || tradeQuery(QueryKind::fundsFlow, m_setup, queryInput()).function != kPagedFundsFlow)
    return takeRows(result);
  const ParseRecv& page = result.table;
  if (m_heldAnswer)
    m_heldAnswer->sData += page.sData;
  else
    m_heldAnswer = page;
  const int received = m_heldAnswer->nrownum();
  // Both conditions must hold. With pages of 200 and a total of 450, requests follow at 200 and
  // 400 rows, and the last page of 50 ends the chain. A short page ends it even if the total
  // promises more, so a wrong total can't cause endless requests.
  if (page.nrownum() >= kFundsFlowPageRows && received < page.ntotalnum)
    return sendTradeQueryData(QueryKind::fundsFlow, received);
  showAnswer(*std::exchange(m_heldAnswer, std::nullopt));
  stopanimate();
}

void ETradeUserInfoView::showResult(const TradeResult& result) {
  if (!hasFailedAloud(result)) return showAnswer(result.table);
  const QString failure = "查询失败:" + result.reason;
  // A refusal replaces the list with a tip; other failures go to showOutdated with the same text.
  result.outcome == TradeOutcome::refused ? showTip(failure) : showOutdated(failure);
  reportFailure(result);
}

void ETradeUserInfoView::showAnswer(const ParseRecv& answer) {
  m_pParsers = answer;
  // The field numbers depend on the answer, and later steps such as extensionRun read rows through
  // them, so they are renewed together with the table.
  m_fields = QueryFields::of(m_setup, answer);
  showRowsOf(answer);
}

void ETradeUserInfoView::showRowsOf(const ParseRecv& answer) {
  RowFilter filter;
  if (barView()->kind().IsHasBzComboBox()) filter.currency = barView()->saveDate.nzjlsBZ;
  if (m_strfilter == "ZQ") filter.bondsOf = &VyrJyCoreV2::sharedInstance();
  TradeColumns columns = queryColumns(m_setup, answer);
  const TradeRows rows = queryRows(m_setup, answer, filter);
  if (m_setup.IsHasBotViewBar()) addBatchActions(columns, rows);
  showRows(columns, rows);
  // The row of the ticket's security is selected if showRows has left none selected; a selection
  // that is still there stays.
  if (!m_inTicket.code.isEmpty() && !selectedRow()) selectRow(rowOf(m_inTicket.code, m_inTicket.shareholder));
}

void ETradeUserInfoView::showGddm() {
  showRows(shareholderColumns(), GetGdInfo(*session(), side(), brokerCode()));
  stopanimate();
}

void ETradeUserInfoView::reportFailure(const TradeResult& result) {
  // Failures are announced when m_buserrefflag is set; otherwise the text in the list or summary
  // has to do.
  if (m_buserrefflag && hasFailedAloud(result)) alertOfFailure(result);
}

// --- positions and money ---

// When the positions fail, the sums stay as they are: new money and old holdings would make wrong assets.
void ETradeUserInfoView::takePositions(const TradeResult& result) {
  showResult(result);
  // An empty strawzjgf tells takeFunds that the positions failed, so the value from the last round
  // has to go first.
  strawzjgf.reset();
  if (hasFailedAloud(result)) {
    FundsSummary& shown = barView()->funds;
    shown.failure = "持仓查询失败:" + result.reason;
    // Complete figures are already on display, so the chain ends here and the money isn't
    // requested. With no complete figures the chain goes on, and takeFunds shows the money marked
    // as lacking positions.
    if (shown.hasFigures() && !shown.lacksPositions) {
      barView()->UpdateZjgfInfo();
      return stopanimate();
    }
  } else {
    AccountSummary{*session(), side(), IsGGTFlag()}.GetGfcxInfo(result.table, strawzjgf.emplace());
  }
  // Credit accounts, apart from those at VUJI and VUKA, fetch the credit figures first;
  // takeCreditFunds then asks for the funds, so both ways end in takeFunds.
  const bool IsNeedKybzjQs = m_setup.isCredit() && !isFor(edition::VUJI) && !isFor(edition::VUKA);
  sendTradeQueryData(IsNeedKybzjQs ? QueryKind::creditFunds : QueryKind::funds);
}

void ETradeUserInfoView::takeCreditFunds(const TradeResult& result) {
  barView()->funds.stzjgfex = creditFundsOf(result.table);
  sendTradeQueryData(QueryKind::funds);
}

void ETradeUserInfoView::takeFunds(const TradeResult& result) {
  FundsSummary& shown = barView()->funds;
  shown.m_strzjye_info = balanceTexts(result.table);
  // A failure of the funds replaces the earlier text. When the funds succeed, the text is cleared
  // just if the positions are there too; otherwise the message from takePositions must stay
  // visible.
  if (hasFailedAloud(result))
    shown.failure = "资金查询失败:" + result.reason;
  else if (strawzjgf)
    shown.failure.clear();
  // Without rows the old sums and their lacksPositions mark stay. With rows but no positions, the
  // sums start from an empty st_zjgfinfo and are marked.
  if (result.table.nrownum() > 0) {
    shown.stzjgf =
        AccountSummary{*session(), side(), IsGGTFlag()}.getCXInfo(result.table, strawzjgf.value_or(st_zjgfinfo{}));
    shown.lacksPositions = !strawzjgf;
  }
  barView()->UpdateZjgfInfo();
  resetToolbar();
  reportFailure(result);
  stopanimate();
}

// --- panels ---

void ETradeUserInfoView::takeFigures(const TradeResult& result, int index) {
  const QList<int> steps = stepsOfPanel(kind());
  // The two interest answers have the same index, so the flag counts them: the exchange returns
  // false for the first, step 0, and true for the second, step 1. It also sets the flag that
  // selects the second function.
  const qsizetype step = kind() == QueryKind::interest ? std::exchange(m_bzhxxcxflag, true) : steps.indexOf(index);
  m_panel->showStep(int(step), result.table);
  // Step 0 sets or clears the message. Later steps touch it just when they fail, so a success
  // can't wipe out the failure of an earlier step.
  if (step == 0 || hasFailedAloud(result))
    m_panel->setFailure(hasFailedAloud(result) ? "查询失败:" + result.reason : QString());
  reportFailure(result);
  if (step + 1 < steps.size()) return sendTradeQueryData(steps[step + 1]);

  // The ids -1 and -2 are made up for caption and value and must match the two columns passed to
  // showRows below.
  TradeRows rows;  // for the export
  for (const auto& [caption, value] : m_panel->figures())
    rows.push_back(std::make_shared<TradeRow>(TradeRow{{-1, caption}, {-2, value}}));
  showRows({{.ncolid = -1, .title = "项目"}, {.ncolid = -2, .title = "数值"}}, rows);
  stopanimate();
}
