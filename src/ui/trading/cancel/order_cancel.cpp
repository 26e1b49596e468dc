/*
 * Turns one row of an order list into a cancel request, and words the question before a run and
 * the report after it. The mode picks the function number and which fields the request carries,
 * while nearly all the values come from the row itself. cancelOf doesn't repeat the test in
 * mayBeCancelled, so filtering rows is left to its caller. Nothing here keeps state or sends the
 * request.
 */
#include "ui/trading/cancel/order_cancel.h"

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"

namespace {

constexpr int kCancelOrder = 200, kCancelStarAfterHours = 1384, kConnectOrder = 1450;

// Connect boards are decided by the mode alone. After hours the list can mix accounts, so the
// row's shareholder is looked up among the session's accounts: category shanghaiA gives 1384,
// while another category or a number that isn't found gives 200.
int cancelFunctionOf(const TradeRow& row, const CancelMode& mode, const VyrTC50ClientInfo& session) {
  if (mode.IsGGTFlag()) return kConnectOrder;
  if (mode.m_ncdType != CancelKind::afterHours) return kCancelOrder;
  const QList<GDInfo> accounts = session.GetGdInfos(mode.m_nhostype);
  const auto account = std::ranges::find(accounts, row.text(TradeField::shareholder), &GDInfo::gddm);
  return account != accounts.end() && account->zhlb == AccountCategory::shanghaiA ? kCancelStarAfterHours
                                                                                  : kCancelOrder;
}

}  // namespace

bool mayBeCancelled(const TradeRow& row, const CancelMode& mode, const QDate& today) {
  const QDate enteredOn = QDate::fromString(row.text(OrderListField::date), "yyyyMMdd");
  // A date that is empty or can't be read doesn't exclude the row; it passes on to the test of its
  // state.
  if (mode.hasPastOrders() && enteredOn.isValid() && enteredOn < today) return false;
  const QString state = row.text(OrderListField::state);
  // The state matters only in the list of all of today's orders. "撤" matches anywhere, so "已报待撤"
  // is refused as well as "已撤", while "部分成交" matches nothing here and can still be cancelled.
  return !mode.m_bdrwtcx || !(state.contains("撤") || state.contains("全部成交") || state == "已成" || state == "废单");
}

std::optional<Submission> cancelOf(const TradeRowPtr& row, const CancelMode& mode, const ClientInfoPtr& session,
                                   const QString& menuFeatureID) {
  using namespace OrderListField;
  if (!session || session->hasEnded) return std::nullopt;
  // The row's own shareholder and category go into the common fields, not the account that is
  // current on the screen.
  std::optional<TradeRequest> request = VyrJyCoreV2::sharedInstance().Create5XCommon5(
      session->sessionid, mode.m_nhostype, row->text(TradeField::shareholder), intOf(row->text(TradeField::category)));
  if (!request) return std::nullopt;

  const int function = cancelFunctionOf(*row, mode, *session);
  request->set(orderNumber, row->text(orderNumber)).set(TradeField::code, row->text(TradeField::code));
  if (mode.IsGGTFlag()) {
    // Side and scope are fixed here and not read from the row. The order type changes its field on
    // the way: it is read from 333 and sent as 234.
    request->set(side, 2).set(scope, 1).set(orderType, row->text(connectOrderType));
    request->set(quantity, row->text(quantity)).set(price, row->text(price));
    // Cancelling on a Connect board goes through kConnectOrder, and this selector is what names
    // the request a cancellation.
    request->set(selector, "CANCEL").set(feature, mode.featureId());
  } else {
    request->set(side, row->text(side)).set(market, row->text(market));
    const bool isOfBoard = mode.m_ncdType == CancelKind::neeq || mode.m_ncdType == CancelKind::beijing;
    if (isOfBoard && !mode.m_bdrwtcx) request->set(feature, mode.featureId());
    if (function == kCancelStarAfterHours) request->set(feature, "PC.Stock.KCB_wtcd");
  }
  // This has to stay after both branches, as it replaces the feature id that either of them may
  // have set.
  if (!menuFeatureID.isEmpty()) request->set(feature, menuFeatureID);
  return Submission{*request,
                    function,
                    {row},
                    QString("%1 %2 合同编号%3")
                        .arg(row->text(TradeField::code), row->text(TradeField::securityName), row->text(orderNumber))};
}

// Needs at least one row: with none the code would go on to rows.front(). Several rows become a
// list with one entry each, a single row a table of its facts.
AlertText cancelQuestion(const TradeRows& rows, const CancelMode& mode) {
  using namespace OrderListField;
  // One broker's lists give the side's name in 5503 instead of 131, except after hours.
  const bool hasOwnName = mode.broker == edition::VETU && mode.m_ncdType != CancelKind::afterHours;
  const int sideName = hasOwnName ? businessName : business;
  if (rows.size() > 1) {
    Facts orders;
    for (const TradeRowPtr& row : rows)
      orders.push_back({row->text(sideName), QString("%1 %2 价格%3 数量%4")
                                                 .arg(row->text(TradeField::code), row->text(TradeField::securityName),
                                                      row->text(price), row->text(quantity))});
    return AlertText(QString("共有%1笔委托需要撤单,请确认").arg(rows.size())).list(orders);
  }
  const TradeRow& row = *rows.front();
  Facts facts{{"操作类别", "股票撤单"},
              {"买卖方向", row.text(sideName), true},
              {"证券代码", row.text(TradeField::code)},
              {"证券名称", row.text(TradeField::securityName)},
              {"委托价格", row.text(price)},
              {"委托数量", row.text(quantity)},
              {"合同编号", row.text(orderNumber)}};
  std::erase_if(facts, [](const Fact& fact) { return fact.value.isEmpty(); });  // not every broker sends all
  return AlertText("请确认以下信息:").list(facts);
}

// A run that didn't end as done is worded by stoppedRunText. Otherwise the failures decide: none,
// all of them, or a part, and the last two quote m_errinfo.
QString cancelSummary(const RunResult& result, const CancelMode& mode) {
  if (result.end != TradeOutcome::done) return stoppedRunText("撤单", result);
  // A single order cancelled after hours gets the bare sentence, without either broker's own
  // wording.
  const bool isPlain = result.confirmed == 1 && mode.m_ncdType == CancelKind::afterHours;
  if (mode.broker == edition::VOBE) {
    if (result.m_nfail == 0) return isPlain ? QString("撤单已提交!") : "您的申请已提交!";
    return (result.m_nsuc == 0 ? QString("您的申请处理失败") : "您的申请已提交,部分申请处理失败") + ",原因是:\n" +
           result.m_errinfo;
  }
  const QString tip = mode.broker == edition::VERU && !isPlain
                          ? QString("\n\n温馨提示：如属于集合竞价时段或委托已成交，\n交易所将不允许撤单")
                          : QString();
  // The count is shown from two orders on: 3 confirmed without a failure give "3笔撤单已提交!", 1 gives
  // "撤单已提交!".
  const QString count = result.confirmed > 1 ? QString("%1笔").arg(result.confirmed) : QString();
  if (result.m_nfail == 0) return count + "撤单已提交!" + tip;
  if (result.m_nsuc == 0) return "撤单失败!\n\n证券系统返回的原因:\n" + result.m_errinfo + tip;
  return QString("撤单已提交%1笔,失败%2笔,原因是:\n").arg(result.m_nsuc).arg(result.m_nfail) + result.m_errinfo + tip;
}
