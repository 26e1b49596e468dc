#include "ui/trading/cancel/cancel_grid.h"

#include <algorithm>

#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/cancel/order_cancel.h"
#include "ui/trading/forms/ticket_colours.h"
#include "ui/trading/trade_alerts.h"

ETradeWTCancelView::ETradeWTCancelView(const CancelMode& mode) : TradeGrid(mode.m_nhostype), m_mode(mode) {}

void ETradeWTCancelView::viewDidAppear() {
  if (!isBuilt())
    build({.showType = m_mode.GetQueryindexFromTag(),
           .hasCheckBoxes = !m_mode.m_bdrwtcx,
           .refusalsOutdateRows = true,  // mostly the order was filled meanwhile
           .keyFields = {OrderListField::orderNumber, TradeField::code, TradeField::shareholder},
           .timeFields = {OrderListField::date, OrderListField::time}});
  TradeGrid::viewDidAppear();
}

void ETradeWTCancelView::getButtonClick(BarButton button) {
  switch (button) {
    case BarButton::first: return OnCancelAll();
    case BarButton::previous: return OnSelAll();
    case BarButton::refresh: return sendTradeQueryData(true);
    case BarButton::cancel: return myWtCancel(checkedRows(), true);
    default: TradeGrid::getButtonClick(button);
  }
}

// --- the list ---

void ETradeWTCancelView::sendTradeQueryData(bool isOfUser) {
  if (!IsCanQueryOther()) return;
  const DateSave& dates = barView()->saveDate;
  if (isOfUser && dates.nEndDate < dates.nStartDate) return showAlert(tradeFault("时间设置错误", window()));
  const std::optional<OrderListQuery> query = orderListQuery(m_mode, dates, exchangeDate());
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  std::optional<TradeRequest> request = m_mode.category()
                                            ? core.Create5XCommon6(session()->sessionid, side(), *m_mode.category())
                                            : core.Create5XCommon(session()->sessionid, side());
  if (!query || !request) return;
  request->set(query->fields);
  if (!menuFeatureID.isEmpty()) request->set(OrderListField::feature, menuFeatureID);
  startanimate();
  sendQuery(*request, query->function,
            {this, &ETradeWTCancelView::OnReceiveData, isOfUser, std::pair(dates.nStartDate, dates.nEndDate)});
}

void ETradeWTCancelView::OnReceiveData(const TradeResult& result, bool isOfUser, std::pair<int, int> dates) {
  stopanimate();
  if (result.isDone() || saysNothingToList(result)) {
    if (m_mode.m_bdrwtcx) session()->unknownOrders.clear();
    m_shownDates = dates;
    return showAnswer(result.table);
  }
  const QString failure = "查询失败:" + result.reason;
  result.outcome == TradeOutcome::refused || dates != m_shownDates ? showTip(failure) : showOutdated(failure);
  if (isOfUser) alertOfFailure(result);
}

void ETradeWTCancelView::showAnswer(const ParseRecv& answer) { showRows(columnsOf(answer), getCXInfo(answer, m_mode)); }

void ETradeWTCancelView::singleClick(const TradeRowPtr& row, int) {
  if (row->has(TradeField::code))
    send(vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({.code = row->text(TradeField::code), .setcode = -1}));
}

// Dates that can't be yet are still being entered.
bool ETradeWTCancelView::holdsUserInput() const {
  const DateSave& dates = barView()->saveDate;
  return TradeGrid::holdsUserInput() || (!showDataArray().empty() && dates.nEndDate < dates.nStartDate);
}

// --- cancelling ---

void ETradeWTCancelView::doubleClick(const TradeRowPtr& row) {
  if (isSubmitting()) return;
  checkOnly(row);
  myWtCancel({row}, false);
}

void ETradeWTCancelView::myWtCancel(const TradeRows& rows, bool isMarked) {
  if (showDataArray().empty() || isSubmitting()) return;
  Alert alert = rows.empty() ? tradeFault("请先勾选要撤销的委托!", window())
                             : tradeQuestion(cancelQuestion(rows, m_mode), window());
  alert.text = VyrUtil::F("撤单确认");
  if (rows.empty()) return showAlert(alert);
  const TicketColours colours = TicketColours::now();
  const RowTone side = rows[0]->tone;
  const bool hasOneSide = std::ranges::count(rows, side, &TradeRow::tone) == std::ssize(rows);
  alert.accent = hasOneSide && side == RowTone::up     ? colours.fillOf(TicketTone::buy)
                 : hasOneSide && side == RowTone::sell ? colours.fillOf(TicketTone::sell)
                                                       : colours.neutralFill;

  std::vector<Submission> cancels;
  for (const TradeRowPtr& row : rows) {
    if (!mayBeCancelled(*row, m_mode, exchangeDate())) return showAlert(tradeFault("该记录不允许撤单!", window()));
    std::optional<Submission> cancel = cancelOf(row, m_mode, session(), menuFeatureID);
    if (!cancel) return showAlert(tradeFault("请登录交易系统!", window()));
    cancels.push_back(std::move(*cancel));
  }
  showAlert(alert, this, &ETradeWTCancelView::DoWtCancel, cancels, isMarked);
}

void ETradeWTCancelView::DoWtCancel(int button, const std::vector<Submission>& confirmed, bool isMarked) {
  // A double click has marked its order. Left marked, it would be cancelled along with the next one.
  if (button != 0) {
    if (!isMarked) OnCancelAll();
    return;
  }
  VyrJyCoreV2::UpdateOperTime();
  submit(confirmed, [mode = m_mode](const RunResult& result) { return cancelSummary(result, mode); });
}
