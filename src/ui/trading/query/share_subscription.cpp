// The list of today's new shares: the user marks rows, may change their quantities, and subscribes to all at once.
#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/ordering/order_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/query/query_list.h"

namespace {

int categoryOfNewShare(const TradeRow& row) {
  if (row.has(TradeField::category)) return intOf(row.text(TradeField::category));
  const QString market = row.text(TradeField::marketName);
  return market.startsWith("深圳") || market.endsWith("创业板") ? AccountCategory::shenzhenA
                                                                : AccountCategory::shanghaiA;
}

}  // namespace

qint64 ETradeUserInfoView::quotaOf(const TradeRow& row) const {
  if (!isFor(edition::VUKA)) return longOf(row.text(m_fields.quantity));
  return std::min(longOf(row.text(TradeField::subscriptionQuota)), longOf(row.text(m_fields.mostQuantity)));
}

bool ETradeUserInfoView::canCheck(const TradeRow& row) const {
  if (kind() != QueryKind::subscriptions || isFor(edition::VUKA) || !row.has(m_fields.quantity)) return true;
  return quotaOf(row) > 0 && (!isFor(edition::VOBE) || longOf(row.shown(m_fields.quantity)) > 0);
}

// One broker's quantities are empty until their rows are marked.
void ETradeUserInfoView::checkChanged(const TradeRowPtr& row) {
  if (kind() != QueryKind::subscriptions || !isFor(edition::VUKA)) return;
  ClearInputView();
  keepEdit(row, row->isChecked ? QString::number(quotaOf(*row)) : QString(), m_fields.quantity);
}

std::optional<Submission> ETradeUserInfoView::SendYjXgsg(const TradeRowPtr& row) const {
  constexpr int fromSubscriptionList = 39, newShareBusiness = 67, purchase = 0, subscription = 58;
  if (!session()) return std::nullopt;
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  const int id = session()->sessionid, category = categoryOfNewShare(*row);
  const QString shareholder = isFor(edition::VUKA) ? barView()->getGddm(category) : QString();
  auto request = shareholder.isEmpty() ? core.Create5XCommon6(id, side(), category)
                                       : core.Create5XCommon5(id, side(), shareholder, category);
  if (!request) return std::nullopt;

  const QString code = row->text(m_fields.code), price = row->text(m_fields.issuePrice);
  const QString name = (code + ' ' + row->text(m_fields.name)).trimmed();
  const int quantity = intOf(row->shown(m_fields.quantity));
  request->set(OrderField::orderSource, fromSubscriptionList);
  if (isFor(edition::VUKA)) {
    request->set(OrderField::bondBusiness, newShareBusiness).set(TradeField::code, code).set(OrderField::price, price);
    return Submission{request->set(OrderField::quantity, quantity), OrderFunction::order, {row}, name};
  }

  const QString usualFeature =
      QString("%1.%2.singlexgsg").arg(isFor(edition::VOLK) ? u"PC" : u"MAC", m_setup.isCredit() ? u"Credit" : u"Stock");
  request->set(OrderField::flag, isFor(edition::VUTE) ? subscription : purchase)
      .set(TradeField::code, code)
      .set(OrderField::price, price)
      .set(OrderField::bondMark, 0)
      .set(OrderField::quantity, quantity)
      .set(OrderField::priceType, 0)
      .set(OrderField::feature, menuFeatureID.isEmpty() ? usualFeature : menuFeatureID);
  return Submission{*request, OrderFunction::order, {row}, name};
}

void ETradeUserInfoView::OnYjxgsg() {
  if (isSubmitting()) return;
  for (const TradeRowPtr& row : checkedRows()) row->isChecked = canCheck(*row);
  rowsChanged();
  const TradeRows rows = checkedRows();
  if (rows.empty()) return tell("请选择要申购的新股!");

  PreparedRun run{.summary = std::bind_front(runSummary, QString("新股申购申请")), .account = m_account};
  for (const TradeRowPtr& row : rows)
    if (const auto submission = SendYjXgsg(row)) run.submissions.push_back(*submission);
  confirm(QString("共有%1笔新股需要申购,请确认!").arg(rows.size()), run);
}
