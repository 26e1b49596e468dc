#include "trading/ordering/order_in_flight.h"

#include "platform/base/notifications.h"
#include "trading/login_notices.h"
#include "trading/ordering/batch_order.h"
#include "trading/ordering/order_check.h"
#include "trading/ordering/order_fields.h"
#include "trading/ordering/order_request.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "trading/ordering/risk_notices.h"
#include "trading/ordering/suitability.h"
#include "trading/request_fields.h"
#include "trading/trading_core.h"

namespace {

constexpr int kAgreed = 0;

QString acceptanceText(const TicketKind& kind, const TradeResult& result) {
  const auto saysSomething = [&](int field) {
    return !result.field(field).isEmpty() && result.field(field) != "(null)";
  };
  if (saysSomething(TradeField::message)) return result.field(TradeField::message);
  if (kind.atBroker(edition::VETU) && !kind.isRepayment() && saysSomething(OrderField::secondMessage))
    return result.field(OrderField::secondMessage);
  if (kind.is(TradeType::feeRepayment) || (kind.isRepayment() && kind.atBroker(edition::VOLK)))
    return "还款操作请求已提交";
  const bool isApplication = kind.atBroker(edition::VOBE) && !kind.isRepayment();
  const QString number = result.field(OrderField::contractNumber);
  return (isApplication ? QString("您的申请已提交") : QString("委托已提交")) +
         (number.isEmpty() ? ",合同号请在当日委托中查看" : ",合同号是" + number);
}

QString outcomeText(const TicketKind& kind, const TradeResult& result) {
  switch (result.outcome) {
    case TradeOutcome::done: return acceptanceText(kind, result);
    case TradeOutcome::notSent: return "委托未发送:\r" + result.reason;
    case TradeOutcome::unknown: return kOutcomeUnknownText.toString();
    case TradeOutcome::refused: break;
  }
  if (kind.atBroker(edition::VOBE)) return "您的申请处理失败,原因是:\r" + result.reason;
  return "委托失败,证券系统返回的原因:\r" + result.reason;
}

// Includes the order's figures: by now the ticket may hold the next order for the same security.
QString orderInOneLine(const OrderDraft& draft) {
  QStringList words{operationName(draft)};
  if (draft.kind.isRepayment()) return words.first() + " " + draft.repayment.amount + draft.repayment.unit();
  words << draft.security.code << draft.security.name << draft.quantity + GetStrGpdw(draft.security);
  if (isMarketOrder(draft.kind, draft.priceType.code))
    words << draft.priceType.name;
  else if (!draft.kind.IsSpecialView())
    words << "价格" + draft.price;
  return words.join(u' ').simplified();
}

}  // namespace

// One order in progress. It is kept alive by the callback that it waits for: a question's or the broker's.
class OrderInFlight : public std::enable_shared_from_this<OrderInFlight> {
 public:
  OrderInFlight(OrderDraft draft, std::shared_ptr<TicketServices> services, Weak<OrderForm> form)
      : m_draft(settled(std::move(draft))),
        m_head(ticketRequest(m_draft.kind, m_draft.session, m_draft.shareholder)),
        m_services(std::move(services)),
        m_form(form) {}

  bool hasEnded() const { return m_hasEnded; }

  void check() {
    send(m_form, &OrderForm::OnBusyChanged);
    if (VyrJyCoreV2::sharedInstance().isLocked()) return OnTradeRecv({.reason = kTradingLockedText.toString()});
    if (!m_head) return reportInactiveAccount();
    if (const auto fault = PredoBuySell(m_draft))
      return m_services->tell(fault->message, {shared_from_this(), &OrderInFlight::OnFaultRead, fault->field});
    checkSuitability(m_draft, m_services, m_form, {shared_from_this(), &OrderInFlight::OnSuitability});
  }

 private:
  void OnFaultRead(int, TicketField field) {
    end();
    send(m_form, &OrderForm::focusField, field);
  }

  void OnSuitability(bool mayOrder) {
    if (!mayOrder) return end();
    m_services->ask(confirmationOf(m_draft), {shared_from_this(), &OrderInFlight::OnConfirmation});
  }

  void OnConfirmation(int button) {
    if (button != kAgreed) return end();
    const TicketSecurity& security = m_draft.security;
    const QString warning = needsRiskNotices(m_draft)
                                ? riskWarningFor(m_draft.session->m_straxinfo, security.code, security.name)
                                : QString();
    if (warning.isEmpty()) return OnLastQuestion(kAgreed);
    m_services->ask({.text = warning, .buttons = {"确定", "取消"}},
                    {shared_from_this(), &OrderInFlight::OnLastQuestion});
  }

  void OnLastQuestion(int button) {
    if (button != kAgreed) return end();
    if (!IsCurClient(m_draft.kind, m_draft.session)) return reportInactiveAccount();
    if (m_draft.kind.isBatch()) m_batch.emplace(m_draft);
    submit(m_batch ? m_batch->nextQuantity() : sentQuantity(m_draft, m_draft.quantity));
  }

  void submit(qint64 quantity) {
    OrderRequest order = orderRequestOf(m_draft, quantity);
    TradeRequest(*m_head).set(order.fields).send(order.function, {shared_from_this(), &OrderInFlight::OnTradeRecv});
    wipeRequestFields(order.fields);
  }

  void OnTradeRecv(const TradeResult& result) {
    if (!m_batch) return report(outcomeText(m_draft.kind, result), result.outcome, result.isDone());
    m_batch->count(result);
    if (const qint64 quantity = m_batch->nextQuantity()) return submit(quantity);
    report(m_batch->report(), m_batch->outcome(), m_batch->hasAcceptedParts());
  }

  void reportInactiveAccount() {
    const bool isLoggedIn = m_draft.session && !m_draft.session->hasEnded;
    OnTradeRecv({.reason = isLoggedIn ? QString("当前交易账户已切换,请重新委托!") : QString("请登录交易系统!")});
  }

  // When the ticket holds something else by now, the report names the order that it is about.
  void report(const QString& text, TradeOutcome outcome, bool isAccepted) {
    m_services->ask({.text = isStillShown() ? text : orderInOneLine(m_draft) + "\r" + text},
                    {shared_from_this(), &OrderInFlight::OnReportRead, outcome, isAccepted});
  }

  void OnReportRead(int, TradeOutcome outcome, bool isAccepted) {
    end();
    if (!VyrJyCoreV2::exists()) return;  // the program is ending
    if (isAccepted || outcome == TradeOutcome::unknown) NotificationCenter::shared().post(notice::kOrderSent);
    if (isAccepted && !m_draft.kind.isRepayment()) m_services->addToWatchList(m_draft.security);
    send(m_form, &OrderForm::OnOrderReported, m_draft, outcome);
    if (isAccepted && isStillShown()) send(m_form, &OrderForm::OnOrderAccepted, m_draft);
  }

  bool isStillShown() const {
    if (!m_form || send(m_form, &OrderForm::hasNewInput)) return false;
    return m_draft.kind.isRepayment() || send(m_form, &OrderForm::shownCode) == m_draft.security.code;
  }

  void end() {
    m_hasEnded = true;
    send(m_form, &OrderForm::OnBusyChanged);
  }

  const OrderDraft m_draft;
  const std::optional<TradeRequest> m_head;  // the accounts, as they were when the button was pressed
  const std::shared_ptr<TicketServices> m_services;
  const Weak<OrderForm> m_form;
  std::optional<BatchOrder> m_batch;
  bool m_hasEnded = false;
};

OrderFlow::OrderFlow(std::shared_ptr<TicketServices> services, Weak<OrderForm> form)
    : m_services(std::move(services)), m_form(form) {}

void OrderFlow::start(OrderDraft draft) {
  Q_ASSERT(!draft.kind.isExtension());
  VyrJyCoreV2::UpdateOperTime();
  if (isBusy()) return;
  const auto order = std::make_shared<OrderInFlight>(std::move(draft), m_services, m_form);
  m_order = order;
  order->check();
}

bool OrderFlow::isBusy() const {
  const auto order = m_order.lock();
  return order && !order->hasEnded();
}
