/*
 * Collects from the rows each contract's parameter, its priority in the answer and the one now
 * shown, makes one text of entries from them, and sends it as a single request. The pressed button
 * decides which of the three text builders runs; these depend on nothing but the contracts given
 * to them. A refresh is asked for after the run is started, since the old values are the base of
 * the next comparison.
 */
#include "ui/trading/query/repayment_priority.h"

#include "platform/base/values.h"
#include "trading/ordering/order_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/query/query_list.h"

namespace {

QString priorityEntry(const ContractPriority& contract, int priority) {
  return contract.xtparam + QString::number(priority);
}

}  // namespace

// If C12 goes from 1 to 2 and C14 from 2 to 1, each takes the other's old number, so both are set
// to 0 before either gets its new one: "C14=0;C12=0;C12=2;C14=1".
QString SaveYxjSz(const QList<ContractPriority>& contracts) {
  QStringList displaced, changes;
  for (const ContractPriority& contract : contracts) {
    if (contract.newvalue == contract.oldvalue) continue;
    changes << priorityEntry(contract, contract.newvalue);
    // A contract changed to 0 takes no number from another; without the test for 0 it would match
    // those that have none.
    for (const ContractPriority& other : contracts)
      if (other.oldvalue == contract.newvalue && other.oldvalue != 0) displaced << priorityEntry(other, 0);
  }
  return (displaced + changes).join(u';');
}

QString ClearAllYxjSz(const QList<ContractPriority>& contracts) {
  QStringList entries;
  for (const ContractPriority& contract : contracts)
    if (contract.oldvalue != 0) entries << priorityEntry(contract, 0);
  return entries.join(u';');
}

QString SxYxjSz(const QList<ContractPriority>& contracts) {
  QStringList zeros, numbered;
  for (const ContractPriority& contract : contracts) {
    zeros << priorityEntry(contract, 0);
    // The list of zeros already holds this contract, so its size is the number, starting at 1. Two
    // contracts give "A=0;B=0;A=1;B=2".
    numbered << priorityEntry(contract, int(zeros.size()));
  }
  return (zeros + numbered).join(u';');
}

void ETradeUserInfoView::changePriorities(BarButton button) {
  constexpr int changeSetting = 170, ofPriorities = 13, prioritiesField = 1285;
  if (isSubmitting() || !session()) return;
  QList<ContractPriority> contracts;
  for (const TradeRowPtr& row : showDataArray())
    contracts.append(
        {row->text(m_fields.parameter), intOf(row->text(m_fields.priority)), intOf(row->shown(m_fields.priority))});

  const bool saves = button == BarButton::next, numbers = button == BarButton::first;
  // A button other than next and first clears all priorities.
  const QString text = saves ? SaveYxjSz(contracts) : numbers ? SxYxjSz(contracts) : ClearAllYxjSz(contracts);
  const QString business = saves ? QString("保存优先级调整") : numbers ? QString("顺序优先级设置") : "优先级全部清空";
  if (text.isEmpty()) {
    if (saves) tell("请先设置还款顺序,然后提交保存!");
    return;
  }
  // An entry without its parameter would be a bare number that names no contract. One such
  // contract stops the whole run, even if its own priority is unchanged.
  if (std::ranges::any_of(contracts, &QString::isEmpty, &ContractPriority::xtparam))
    return tell(business + "失败,证券系统未返回合约参数!");

  auto request = VyrJyCoreV2::sharedInstance().Create5XCommon(session()->sessionid, side());
  if (!request) return;
  request->set(OrderField::variant, ofPriorities).set(prioritiesField, text);
  const auto summary = [business](const RunResult& result) -> QString {
    if (result.end != TradeOutcome::done) return stoppedRunText(business, result);
    return result.m_nfail ? refusalText(business, result.m_errinfo) : business + "已提交!";
  };
  startRun({{{*request, changeSetting, rawDataArray()}}, summary, m_account});
  refreshWhenFree();  // after a refusal, too
}
