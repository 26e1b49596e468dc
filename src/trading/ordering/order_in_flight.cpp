#include "trading/ordering/order_in_flight.h"

#include "platform/base/activity.h"
#include "platform/base/notifications.h"
#include "securities/security_kinds.h"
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
  return refusalText("委托", result.reason);
}

// By now the ticket may hold the next order, even for the same security.
QString orderInOneLine(const OrderDraft& draft) {
  QStringList words{operationName(draft)};
  if (draft.kind.isRepayment()) return words.first() + " " + draft.repayment.amount + draft.repayment.unit();
  words << draft.security.code << draft.security.name << draft.quantity + GetStrGpdw(draft.security);
  if (isMarketOrder(draft.kind, draft.priceType.code))
    words << draft.priceType.name;
  else if (draft.kind.hasPrice() && !draft.kind.IsSpecialView())
    words << "价格" + draft.price;
  return words.join(u' ').simplified();
}

// Alike for an order that is typed again, maybe at another price.
QString subjectOf(const OrderDraft& draft) {
  return operationName(draft) + ' ' + draft.security.code + ' ' + draft.quantity + draft.repayment.amount;
}

// Shares of Shanghai and bonds will trade under another code.
bool isForSubscriptionOnly(const OrderDraft& draft) {
  const auto kind = securities::coreKindOf(draft.security.market, draft.security.code.toStdString());
  return draft.kind.is(TradeType::subscription) && kind == securities::Kind::ABOTHER;
}

// One talk with the user: what is asked or told belongs to the press that began the talk, or that answered it last.
class OrderTalk : public TicketServices, public std::enable_shared_from_this<OrderTalk> {
 public:
  explicit OrderTalk(std::shared_ptr<TicketServices> services) : m_services(std::move(services)) {}

  void ask(const TicketQuestion& question, Callback<int> answer) override {
    TicketQuestion asked = question;
    asked.press = m_press;
    m_services->ask(asked, heard(answer));
  }
  void showRiskNotice(const RiskNotice& notice, Callback<int> answer) override {
    m_services->showRiskNotice(notice, heard(answer));
  }
  void report(TradeReport outcome) override {
    outcome.press = m_press;
    m_services->report(outcome);
  }
  void addToWatchList(const TicketSecurity& security) override { m_services->addToWatchList(security); }

 private:
  Callback<int> heard(const Callback<int>& answer) {
    return {shared_from_this(), [this, answer](int button) {
              m_press = lastPress();
              answer(button);
            }};
  }

  const std::shared_ptr<TicketServices> m_services;
  int m_press = lastPress();
};

// Each order holds it until its question opens or it has ended.
const auto awaitedQuestions = std::make_shared<int>();

}  // namespace

// One order in progress. It is kept alive by the callback that it waits for: a question's or the broker's.
class OrderInFlight : public std::enable_shared_from_this<OrderInFlight> {
 public:
  OrderInFlight(OrderDraft draft, std::shared_ptr<TicketServices> services, Weak<OrderForm> form)
      : m_draft(settled(std::move(draft))),
        m_head(ticketRequest(m_draft.kind, m_draft.session, m_draft.shareholder)),
        m_fundsAccount(m_draft.session ? m_draft.session->GetCurZjzh(m_draft.kind.host) : QString()),
        m_talk(std::make_shared<OrderTalk>(std::move(services))),
        m_form(form) {}

  bool hasEnded() const { return m_hasEnded; }

  bool withdraw() {
    const bool isWaiting = m_question && !m_isInsistedOn;
    if (isWaiting) end();
    return isWaiting;
  }
  bool insist() { return m_question && !std::exchange(m_isInsistedOn, true); }

  void check() {
    send(m_form, &OrderForm::OnBusyChanged);
    const QString obstacle = accountObstacle();
    if (const auto fault = obstacle.isEmpty() ? PredoBuySell(m_draft) : InputFault{obstacle, TicketField::code})
      return ask({.text = fault->message, .mustBeRead = true},
                 {shared_from_this(), &OrderInFlight::OnFaultRead, fault->field});
    const auto isWanted = [order = shared_from_this()] {
      return order->m_question && (order->m_isInsistedOn || order->isShown());
    };
    checkSuitability(m_draft, m_talk, m_form, isWanted, {shared_from_this(), &OrderInFlight::OnSuitability});
  }

 private:
  // Why nothing can be ordered for its account; empty when something can.
  QString accountObstacle() const {
    if (VyrJyCoreV2::sharedInstance().isLocked()) return kTradingLockedText.toString();
    if (IsCurClient(m_draft.kind, m_draft.session)) return {};
    if (!m_draft.session || m_draft.session->hasEnded) return "请登录交易系统!";
    return "当前交易账户已切换,请重新委托!";
  }

  void ask(const TicketQuestion& question, Callback<int> answer) {
    m_question.reset();
    m_talk->ask(question, std::move(answer));
  }

  void OnFaultRead(int, TicketField field) {
    end();
    if (isShown()) send(m_form, &OrderForm::focusField, field);
  }

  void OnSuitability(bool mayOrder, const QString& refusal) {
    if (hasEnded()) return;
    if (!mayOrder) return refusal.isEmpty() ? end() : report(refusal, TradeOutcome::notSent, false);
    OrderDraft shown = m_draft;
    if (isStillShown()) shown.maximum = send(m_form, &OrderForm::maximum);  // that of this price may have come since
    TicketQuestion question = confirmationOf(shown);
    if (m_draft.session->unknownOrders.contains(subjectOf(m_draft))) {
      question.text.warn("上一笔相同委托结果未知,请先查询当日委托!");
      question.mustBeRead = true;  // a quick second Return would agree to it unread
    }
    ask(question, {shared_from_this(), &OrderInFlight::OnConfirmation});
  }

  void OnConfirmation(int button) {
    if (button != kAgreed) return end();
    const TicketSecurity& security = m_draft.security;
    const QString warning = needsRiskNotices(m_draft)
                                ? riskWarningFor(m_draft.session->m_straxinfo, security.code, security.name)
                                : QString();
    if (warning.isEmpty()) return OnLastQuestion(kAgreed);
    ask({.text = warning, .buttons = {"确定", "取消"}, .buys = m_draft.kind.looksLikeBuying()},
        {shared_from_this(), &OrderInFlight::OnLastQuestion});
  }

  void OnLastQuestion(int button) {
    if (button != kAgreed) return end();
    if (const QString obstacle = accountObstacle(); !obstacle.isEmpty()) return OnTradeRecv({.reason = obstacle});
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

  void report(const QString& text, TradeOutcome outcome, bool isAccepted) {
    if (outcome == TradeOutcome::unknown) m_draft.session->unknownOrders.insert(subjectOf(m_draft));
    if (outcome == TradeOutcome::done) m_draft.session->unknownOrders.remove(subjectOf(m_draft));
    end();
    const bool isSent = isAccepted || outcome == TradeOutcome::unknown;
    if (isSent) NotificationCenter::shared().post(notice::kOrderSent);
    if (isAccepted && !m_draft.kind.isRepayment() && !isForSubscriptionOnly(m_draft))
      m_talk->addToWatchList(m_draft.security);
    send(m_form, &OrderForm::OnOrderReported, m_draft, outcome);
    if (isSent && isStillShown()) send(m_form, &OrderForm::OnOrderSent, m_draft);
    m_talk->report({.text = orderInOneLine(m_draft) + "\r" + text,
                    .isDone = outcome == TradeOutcome::done && !(m_batch && m_batch->lacksParts()),
                    .fundsAccount = m_fundsAccount});
  }

  bool isShown() const {
    return m_form && (m_draft.kind.isRepayment() || send(m_form, &OrderForm::shownCode) == m_draft.security.code);
  }

  bool isStillShown() const { return isShown() && !send(m_form, &OrderForm::hasNewInput); }

  void end() {
    m_question.reset();
    m_hasEnded = true;
    send(m_form, &OrderForm::OnBusyChanged);
  }

  const OrderDraft m_draft;
  const std::optional<TradeRequest> m_head;  // the accounts, as they were when the button was pressed
  const QString m_fundsAccount;              // likewise
  const std::shared_ptr<OrderTalk> m_talk;
  const Weak<OrderForm> m_form;
  std::optional<BatchOrder> m_batch;
  std::shared_ptr<const void> m_question = awaitedQuestions;
  bool m_hasEnded = false;
  bool m_isInsistedOn = false;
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

bool OrderFlow::awaitsQuestion() { return awaitedQuestions.use_count() > 1; }

bool OrderFlow::withdraw() {
  const auto order = m_order.lock();
  return order && order->withdraw();
}

bool OrderFlow::insist() {
  const auto order = m_order.lock();
  return order && order->insist();
}
