#include "trading/trade_request.h"

#include "bridge/session_bridge.h"
#include "foundation/text/gbk.h"
#include "settings/user_settings.h"
#include "trading/request_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"

namespace {

// Lives until the bridge has answered.
struct AwaitedAnswer {
  TradeReply receiver;
  ClientInfoPtr session;
  QString brokerCode;
  ParseOptions options;
  std::shared_ptr<const void> awaitedOutcome;

  void take(const Answer& answer) const {
    if (!receiver) return;
    TradeResult result = TradeResult::of(answer, brokerCode, options);
    result.session = session;
    receiver(result);
  }
};

// Orders, cancels and transfers: the user has to hear what became of them.
bool movesSomething(int functionNo) {
  static constexpr int kOrders[] = {200, 202, 204, 1384, 1450}, kTransfers[] = {132, 134, 900};
  return std::ranges::count(kOrders, functionNo) + std::ranges::count(kTransfers, functionNo) > 0;
}

bool lacksGbkForm(const RequestField& field) { return !foundation::firstOutsideGbk(field.value.toStdString()).empty(); }

}  // namespace

TradeResult TradeResult::of(const Answer& answer, const QString& brokerCode, const ParseOptions& options) {
  TradeResult result{.outcome = tradeOutcomeOf(answer),
                     .table = ParseRecv(brokerCode),
                     .isUnverified = isUnverifiedServer(answer),
                     .isKickOut = ::isKickOut(answer)};
  if (result.table.parseit(answer, options)) return result;
  if (result.isDone()) {  // only an answer from the broker counts as a refusal
    const bool isRefusal = result.table.psErrorSign == "S2" && result.table.psErrorNum == "0";
    result.outcome = isRefusal ? TradeOutcome::refused : TradeOutcome::unknown;
  }
  result.reason = result.table.psErrorData.isEmpty() ? QString("未知错误") : result.table.psErrorData;
  // What the connection says of an answer that it can't read is meant for developers.
  if (result.isUnverified)
    result.reason = "无法确认交易服务器的身份,账号和密码没有发送!";
  else if (result.outcome == TradeOutcome::unknown && !answer.usable())
    result.reason = result.table.IsTimeOut() ? QString("请求超时") : "未收到有效的应答";
  return result;
}

TradeRequest::TradeRequest(VyrJyCoreV2& core, ClientInfoPtr session, const RequestFields& accounts)
    : m_core(&core),
      m_session(std::move(session)),
      m_fields(commonFields(*m_session, accounts, core.settings().m_qsjc, core.bridge().GetMachFlag2())) {}

TradeRequest& TradeRequest::set(int fieldId, const QString& value, bool secure) {
  setRequestField(m_fields, {fieldId, value.isNull() ? QString("") : value, secure});
  return *this;
}

TradeRequest& TradeRequest::set(const RequestFields& fields) {
  for (const RequestField& field : fields) set(field.fieldId, field.value, field.secure);
  return *this;
}

void TradeRequest::send(int functionNo, const TradeReply& receiver, const ParseOptions& options) const {
  if (::send(m_core, &VyrJyCoreV2::isLocked)) return keepBack(receiver, kTradingLockedText.toString());
  submit(functionNo, receiver, options);
}

void TradeRequest::submit(int functionNo, const TradeReply& receiver, const ParseOptions& options) const {
  VyrJyCoreV2* core = m_core.get();
  if (!core || m_session->hasEnded) return keepBack(receiver, "请登录交易系统!");

  // The core itself holds a request back while the session isn't logged in, and reconnects at once.
  RequestFields fields = m_fields;
  for (RequestField& field : fields)
    if (field.fieldId == TradeField::password && field.value.isNull())
      field.value = m_session->inputsave.password.reveal();
  const auto awaited =
      std::make_shared<AwaitedAnswer>(AwaitedAnswer{receiver, m_session, core->settings().m_qsjc, options,
                                                    movesSomething(functionNo) ? core->awaitOutcome() : nullptr});
  if (!core->bridge().TCJYCall5xHJob(functionNo, fields, m_session->sessionid, {awaited, &AwaitedAnswer::take}))
    keepBack(receiver,
             std::ranges::any_of(m_fields, lacksGbkForm) ? QString("输入的内容含有不支持的字符!") : "请求发送失败!");
  wipeRequestFields(fields);
}

void TradeRequest::keepBack(const TradeReply& receiver, const QString& reason) const {
  onMainThread(receiver, TradeResult{.outcome = TradeOutcome::notSent, .reason = reason, .session = m_session});
}
