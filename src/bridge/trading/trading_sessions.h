// One session for each account that trades through a trading centre, numbered from 2000.
//
//   id = TCJYConnectSession(connected, "102");                   // `connected` hears a null text
//   TCJYSetBranchID(1, id);  TCJYSetCliType(0, id);
//   TCJYCall5xHCheck(100, {{125, "8"}, {120, account}, {134, password}}, id, loggedIn);
//   TCJYLoginSuccess(customer, account, "1", 999, id);           // after a good answer; until then calls give false
//   TCJYCall5xHJob(202, order, id, answered);
//   TCJYSessionQuit(id);                                         // the number is free again
//
// A broken connection is restored by the core, and `connected` hears a null text again. The login has to be repeated
// then, from `TCJYSetBranchID` on; meanwhile calls end as not sent. A number that isn't live does nothing and gives
// false. What calls give and how they are answered stands in trade_calls.h.
#pragma once

#include <QLatin1String>
#include <memory>

#include "bridge/trading/trade_calls.h"

namespace notice {

// The broker has ended a session. User information: `kKickedOutSessionKey`, and "ERR_INFO" when it gave a reason.
inline constexpr QLatin1String kTradeKickedOut("MSG_TC_KICKOUT");
inline constexpr QLatin1String kKickedOutSessionKey("TC_KICKOUT_KEY_SESSIONID");

}  // namespace notice

// At every event of the connection: a null text when it stands, else why it doesn't; and the session's number.
using CentreCallback = Callback<const QString&, int>;

class TradingSessions {
 public:
  TradingSessions(SessionMgr& sessions, TradeCalls& calls) : m_sessions(sessions), m_calls(calls) {}
  TradingSessions(const TradingSessions&) = delete;
  TradingSessions& operator=(const TradingSessions&) = delete;

  // The number that the next session gets.
  int GetTCMultiSessionType() const;
  // The new session's number; 0, with the number still free, when it can't be started.
  int TCJYConnectSession(const CentreCallback& connected, const QString& clusterId);
  // Whoever still waits for an answer is told from the event loop that its outcome is unknown.
  void TCJYSessionQuit(int sessionId);

  void TCJYSetBranchID(int branchId, int sessionId);
  void TCJYSetCliType(int clientType, int sessionId);
  void TCJYLoginSuccess(const QString& id, const QString& userId, const QString& branchId, int brokerId, int sessionId);

  bool TCJYCall5xHCheck(int functionNo, const RequestFields& fields, int sessionId, const SessionCallParam& callback,
                        CheckStage stage = CheckStage::whole);
  bool TCJYCall5xHJob(int functionNo, const RequestFields& fields, int sessionId, const SessionCallParam& callback);

  // While it is on, an answer with error type 4 and code -5 is followed by `notice::kTradeKickedOut`.
  void TCJYSetCheckAnsIXErrorType(bool on) { *m_bCheckAnsIXErrorType = on; }

 private:
  bool isLive(int sessionId) const;
  SessionCallParam watchedForKickOut(const SessionCallParam& callback, int sessionId) const;

  SessionMgr& m_sessions;
  TradeCalls& m_calls;
  const std::shared_ptr<bool> m_bCheckAnsIXErrorType = std::make_shared<bool>(false);  // shared with waiting answers
};
