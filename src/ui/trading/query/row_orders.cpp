// What all actions of the query list's rows share, and the change of a position's cost price.
#include <cmath>

#include "platform/base/values.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/query/query_list.h"
#include "ui/trading/trade_alerts.h"

void ETradeUserInfoView::tell(const QString& text) { showAlert(tradeFault(text, window())); }

// The run is copied into the callback because the answer comes later. Only button 0 starts it, and
// startRun then checks the state anew.
void ETradeUserInfoView::confirm(const QString& question, const PreparedRun& run) {
  showAlert(tradeQuestion(question, window()), this, [this, run](int button) {
    if (button == 0) startRun(run);
  });
}

void ETradeUserInfoView::startRun(const PreparedRun& run) {
  VyrJyCoreV2::UpdateOperTime();
  if (isSubmitting()) return;
  OnUserLogin();
  // A run carries the account it was prepared for, so a question that is answered after a change
  // of account submits nothing.
  if (run.account != m_account || run.submissions.empty()) return tell("未登录或连接已断开,未提交");
  submit(run.submissions, run.summary);
}

void ETradeUserInfoView::keepEdit(const TradeRowPtr& row, const QString& text, int field) {
  // Typing the answer's own text again removes the edit, so what is left in edits differs from the
  // answer. The comparison is of texts: "2" and "2.0" differ.
  if (text == row->text(field))
    row->edits.remove(field);
  else
    row->edits[field] = text;
  rowsChanged();
}

// --- the cost price ---

void ETradeUserInfoView::OnXgCbj2(const TradeRowPtr& row) {
  if (!row->has(TradeField::costPrice) || isSubmitting()) return;
  editCell(row, TradeField::costPrice, {.maxLength = 10, .showDot = true, .ndotnum = 3},
           {this, &ETradeUserInfoView::askAboutCostPrice});
}

void ETradeUserInfoView::askAboutCostPrice(const TradeRowPtr& row, const QString& typed) {
  constexpr int changeCostPrice = 1128;
  const QString old = row->text(TradeField::costPrice), code = row->text(m_fields.code);
  bool isNumber = false;
  const double wanted = typed.toDouble(&isNumber);
  // The tolerance absorbs rounding in the two conversions; the smallest change that three decimals
  // allow, 0.001, is still well above it. Text that isn't a number ends the edit without a
  // message.
  if (!isNumber || std::abs(wanted - doubleOf(old)) < 0.0001 || !session() || !hasAppeared()) return;

  auto request = VyrJyCoreV2::sharedInstance().Create5XCommon5(
      session()->sessionid, side(), row->text(TradeField::shareholder), intOf(row->text(TradeField::category)));
  if (!request) return;
  // The same text goes into the request and the question, so the user confirms what is sent: a
  // typed 12.5 becomes "12.500" in both.
  const QString price = QString::number(wanted, 'f', 3);
  // A negative market in the row is sent as 0.
  request->set(TradeField::market, std::max(0, intOf(row->text(TradeField::market))))
      .set(TradeField::code, code)
      .set(TradeField::costPrice, price)
      .set(TradeField::seat, row->text(TradeField::seat));

  const auto summary = [](const RunResult& result) -> QString {
    // A run can end as done and still have been refused, so m_nfail is looked at separately.
    if (result.end != TradeOutcome::done) return stoppedRunText("修改成本价", result);
    return result.m_nfail ? refusalText("修改成本价", result.m_errinfo) : QString("修改成本价申请已提交");
  };
  // One arg call fills all four places at once; with chained calls a "%1" inside a name would
  // itself be replaced.
  confirm(QString("确定要把 %1 %2 的成本价从 %3 修改为 %4 吗?").arg(row->text(m_fields.name), code, old, price),
          {{{*request, changeCostPrice, {}, code + ' ' + row->text(m_fields.name)}}, summary, m_account});
}
