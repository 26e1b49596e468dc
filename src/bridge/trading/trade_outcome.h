// How a trading request ended. Ask this, not the error numbers: those of the connection and those of the broker
// overlap, and a broker's refusal of a function call is an answer without any error number.
#pragma once

#include "bridge/answer.h"

enum class TradeOutcome {
  notSent,  // nothing was sent; also when the bridge's call returned false
  done,     // the broker answered with return code 0
  refused,  // the broker said no: `errInfo`, or without an error the head line of the table, has its reason
  unknown,  // sent, but no answer could be read: the broker may have acted. Never send it again unasked
};

// The broker has acted, or may have: what was sent doesn't stay ready to be sent again.
constexpr bool mayHaveActed(TradeOutcome outcome) {
  return outcome == TradeOutcome::done || outcome == TradeOutcome::unknown;
}

// What senders of orders, cancels and transfers show for `TradeOutcome::unknown`.
inline constexpr QStringView kOutcomeUnknownText = u"请求超时,请先查询确认是否已成功,不要重复提交!";
// And for `refused`; `what` is what failed, such as "委托".
inline QString refusalText(const QString& what, const QString& reason) {
  return what + "失败,证券系统返回的原因:\n" + reason;
}

// Among the `values` of an answer.
inline constexpr QLatin1String kTradeOutcomeKey("TRADE_OUTCOME");

inline TradeOutcome tradeOutcomeOf(const Answer& answer) {
  return TradeOutcome(answer.values.value(kTradeOutcomeKey, int(TradeOutcome::unknown)).toInt());
}

// The server couldn't show that it is the broker's: its key isn't signed by the installed root certificate. It got no
// login.
inline bool isUnverifiedServer(const Answer& answer) {
  constexpr int kClientError = 7, kNoSignature = 10015, kBadSignature = 10016;
  return answer.errType == kClientError && (answer.errCode == kNoSignature || answer.errCode == kBadSignature);
}

// The centre has ended the session, mostly for a login elsewhere.
inline bool isKickOut(const Answer& answer) {
  constexpr int kCentreNotice = 4, kKickedOut = -5;
  return answer.errType == kCentreNotice && answer.errCode == kKickedOut;
}
