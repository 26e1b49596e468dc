/*
 * Shows a list of orders and cancels those the user picks. A refresh builds a query from the mode
 * and the dates in the bar, and the answer comes back to `OnReceiveData`, which shows either the
 * rows or the failure. Cancelling starts from the checked rows or from a double click; both end in
 * `myWtCancel`, which prepares every submission before it asks. `DoWtCancel` then sends exactly
 * these, whatever the list shows by then.
 */
#include "ui/trading/cancel/cancel_grid.h"

#include <algorithm>

#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/cancel/order_cancel.h"
#include "ui/trading/forms/ticket_colours.h"
#include "ui/trading/trade_alerts.h"

ETradeWTCancelView::ETradeWTCancelView(const CancelMode& mode) : TradeGrid(mode.m_nhostype), m_mode(mode) {}

void ETradeWTCancelView::viewDidAppear() {
  // The view can appear many times but is built once, before the base class handles its first
  // appearance.
  if (!isBuilt())
    build({.showType = m_mode.GetQueryindexFromTag(),
           .hasCheckBoxes = !m_mode.m_bdrwtcx,
           .refusalsOutdateRows = true,  // mostly the order was filled meanwhile
           .keyFields = {OrderListField::orderNumber, TradeField::code, TradeField::shareholder},
           .timeFields = {OrderListField::date, OrderListField::time}});
  TradeGrid::viewDidAppear();
}

void ETradeWTCancelView::getButtonClick(BarButton button) {
  // The grid gives two paging tags of the bar a meaning of its own: `first` cancels all and
  // `previous` selects all.
  switch (button) {
    case BarButton::first: return OnCancelAll();
    case BarButton::previous: return OnSelAll();
    case BarButton::refresh: return sendTradeQueryData(true);
    case BarButton::cancel: return myWtCancel(checkedRows());
    default: TradeGrid::getButtonClick(button);
  }
}

// --- the list ---

void ETradeWTCancelView::sendTradeQueryData(bool isOfUser) {
  if (!IsCanQueryOther()) return;
  const DateSave& dates = barView()->saveDate;
  // The bar's dates are checked even if this list doesn't send them. A refresh that the user
  // didn't ask for reports the fault in the grid instead of an alert.
  if (dates.nEndDate < dates.nStartDate)
    return isOfUser ? showAlert(tradeFault("时间设置错误", window())) : showOutdated("时间设置错误");
  const std::optional<OrderListQuery> query = orderListQuery(m_mode, dates, exchangeDate());
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  std::optional<TradeRequest> request = m_mode.category()
                                            ? core.Create5XCommon6(session()->sessionid, side(), *m_mode.category())
                                            : core.Create5XCommon(session()->sessionid, side());
  // There is no query when the mode's `WTtag` isn't 0. Returning here, before `startanimate`,
  // matters because only an answer stops the animation.
  if (!query || !request) return;
  request->set(query->fields);
  // Set after the fields of the query, which may already carry a feature from the mode.
  if (!menuFeatureID.isEmpty()) request->set(OrderListField::feature, menuFeatureID);
  const std::pair days(dates.nStartDate, dates.nEndDate);
  // Rows of another range must not stand under the new dates while the answer is awaited. A
  // refresh with the same dates keeps the old rows until then.
  if (std::exchange(m_dates, days) != days) cleardsdata();
  startanimate();
  sendQuery(*request, query->function, {this, &ETradeWTCancelView::OnReceiveData, isOfUser});
}

void ETradeWTCancelView::OnReceiveData(const TradeResult& result, bool isOfUser) {
  stopanimate();
  // An answer that merely says there is nothing to list counts as a success and goes through
  // `showAnswer` as well.
  if (result.isDone() || saysNothingToList(result)) return showAnswer(result.table);
  const QString failure = "查询失败:" + result.reason;
  result.outcome == TradeOutcome::refused ? showTip(failure) : showOutdated(failure);
  if (isOfUser) alertOfFailure(result);
}

void ETradeWTCancelView::showAnswer(const ParseRecv& answer) { showRows(columnsOf(answer), getCXInfo(answer, m_mode)); }

void ETradeWTCancelView::singleClick(const TradeRowPtr& row, int) {
  if (row->has(TradeField::code))
    send(vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({.code = row->text(TradeField::code), .setcode = -1}));
}

// --- cancelling ---

// An old transfer among the marked ones would keep all of them from being cancelled.
bool ETradeWTCancelView::canCheck(const TradeRow& row) const { return mayBeCancelled(row, m_mode, exchangeDate()); }

void ETradeWTCancelView::myWtCancel(const TradeRows& rows) {
  if (showDataArray().empty() || isSubmitting()) return;
  Alert alert = rows.empty() ? tradeFault("请先勾选要撤销的委托!", window())
                             : tradeQuestion(cancelQuestion(rows, m_mode), window());
  alert.text = VyrUtil::F("撤单确认");
  if (rows.empty()) return showAlert(alert);
  const TicketColours colours = TicketColours::now();
  // `rows` can't be empty here, since that case has returned above. The accent follows a side only
  // if all rows share its tone: two buys and one sell give a count of 2 against 3 rows, hence the
  // neutral colour.
  const RowTone side = rows[0]->tone;
  const bool hasOneSide = std::ranges::count(rows, side, &TradeRow::tone) == std::ssize(rows);
  alert.accent = hasOneSide && side == RowTone::up     ? colours.fillOf(TicketTone::buy)
                 : hasOneSide && side == RowTone::sell ? colours.fillOf(TicketTone::sell)
                                                       : colours.neutralFill;

  std::vector<Submission> cancels;
  for (const TradeRowPtr& row : rows) {
    // A double click doesn't depend on check boxes, so the rule is applied again here. One row
    // that fails it stops the whole batch before the question is shown.
    if (!canCheck(*row)) return showAlert(tradeFault("该记录不允许撤单!", window()));
    std::optional<Submission> cancel = cancelOf(row, m_mode, session(), menuFeatureID);
    if (!cancel) return showAlert(tradeFault("请登录交易系统!", window()));
    cancels.push_back(std::move(*cancel));
  }
  showAlert(alert, this, &ETradeWTCancelView::DoWtCancel, cancels);
}

void ETradeWTCancelView::DoWtCancel(int button, const std::vector<Submission>& confirmed) {
  if (button != 0) return;
  VyrJyCoreV2::UpdateOperTime();
  // The mode is captured by value, so the summary doesn't reach back into the view for it.
  submit(confirmed, [mode = m_mode](const RunResult& result) { return cancelSummary(result, mode); });
}
