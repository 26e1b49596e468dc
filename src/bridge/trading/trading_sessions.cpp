/*
 * Keeps one session for each trading account and passes calls on to the session manager and
 * `TradeCalls`. The entries that take a number first check that it lies in the range of the
 * centres and has a session. Callbacks of requests are wrapped in a `KickOutWatch`, which hands on
 * the answer and then may post the notice that the session was ended. The switch for that notice
 * is shared with the answers still awaited, so a change also reaches requests already sent.
 */
#include "bridge/trading/trading_sessions.h"

#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "bridge/trading/trade_outcome.h"
#include "platform/base/notifications.h"
#include "sessions/session.h"

namespace {

// Outlives the call that made it, so it owns what it needs. The session is held weakly: a waiting
// answer must not keep a session alive that was quit.
struct KickOutWatch {
  SessionCallParam callback;
  int sessionId = 0;
  std::weak_ptr<vyr::mobile::ISession> session;
  std::shared_ptr<const bool> isOn;

  void deliver(const Answer& answer) const {
    // The receiver hears the answer before the notice goes out. The switch is read after that, so
    // a receiver that turns it off stops the notice for this very answer.
    callback(answer);
    if (!*isOn || !isKickOut(answer)) return;
    // The receiver may have quit the session, and another account may have its number by now.
    if (const auto live = session.lock(); !live || live->IsClosed()) return;
    QVariantMap information{{notice::kKickedOutSessionKey, sessionId}};
    // This text only says that the error is unknown, which is no reason to show, so the key is
    // left out.
    if (answer.errInfo != "未知错误") information.insert("ERR_INFO", answer.errInfo);
    NotificationCenter::shared().post(notice::kTradeKickedOut, nullptr, information);
  }
};

// The upper bound is excluded. The check keeps these functions from using or quitting sessions of
// other kinds, even if a caller passes their number.
bool isCentreNumber(int sessionId) {
  return sessionId >= SessionType::firstCentre && sessionId < SessionType::firstSecondService;
}

std::shared_ptr<vyr::ulmex::IClient> centreClient(const SessionMgr& sessions, int sessionId) {
  const auto session = isCentreNumber(sessionId) ? sessions.session(sessionId) : nullptr;
  return session ? session->GetClient() : nullptr;
}

}  // namespace

bool TradingSessions::isLive(int sessionId) const { return isCentreNumber(sessionId) && m_sessions.session(sessionId); }

int TradingSessions::GetTCMultiSessionType() const {
  // Takes the lowest free number, so gaps are filled: with 2000 and 2002 live the result is 2001.
  // When the whole range is taken, the loop stops at the first number behind it, since that is
  // never live here; `TCJYConnectSession` then refuses it.
  int sessionId = SessionType::firstCentre;
  while (isLive(sessionId)) ++sessionId;
  return sessionId;
}

int TradingSessions::TCJYConnectSession(const CentreCallback& connected, const QString& clusterId) {
  const int sessionId = GetTCMultiSessionType();
  // The number is bound behind the text, so one receiver can serve several sessions and still tell
  // them apart.
  const ConnectedCallback numbered(std::make_shared<CentreCallback>(connected), &CentreCallback::operator(), sessionId);
  return isCentreNumber(sessionId) && m_sessions.ConnectSession(sessionId, clusterId, numbered) ? sessionId : 0;
}

void TradingSessions::TCJYSessionQuit(int sessionId) {
  if (isLive(sessionId)) m_sessions.QuitSession(sessionId);
}

void TradingSessions::TCJYSetBranchID(int branchId, int sessionId) {
  if (const auto client = centreClient(m_sessions, sessionId)) client->Set("BranchID", {branchId});
}

void TradingSessions::TCJYSetCliType(int clientType, int sessionId) {
  const auto client = centreClient(m_sessions, sessionId);
  if (!client) return;
  client->Set("CliType", {clientType});
  client->Set("FuncID_KHJY", {100});
  client->Set("InitQueryOn", {0});
}

void TradingSessions::TCJYLoginSuccess(const QString& id, const QString& userId, const QString& branchId, int brokerId,
                                       int sessionId) {
  if (isLive(sessionId)) m_sessions.SetLoginIdentity(sessionName(sessionId), id, userId, branchId, brokerId);
}

SessionCallParam TradingSessions::watchedForKickOut(const SessionCallParam& callback, int sessionId) const {
  // An empty callback stays empty. A wrapper around it would look like a receiver to `TradeCalls`
  // and then call nothing.
  if (!callback) return {};
  // The session is looked up now, before sending, so the watch stays tied to the one that carries
  // the request and not to a later one with the same number.
  return {std::make_shared<KickOutWatch>(
              KickOutWatch{callback, sessionId, m_sessions.session(sessionId), m_bCheckAnsIXErrorType}),
          &KickOutWatch::deliver};
}

bool TradingSessions::TCJYCall5xHCheck(int functionNo, const RequestFields& fields, int sessionId,
                                       const SessionCallParam& callback, CheckStage stage) {
  return isLive(sessionId) &&
         m_calls.Call5xHCheck(functionNo, fields, sessionId, watchedForKickOut(callback, sessionId), stage);
}

bool TradingSessions::TCJYCall5xHJob(int functionNo, const RequestFields& fields, int sessionId,
                                     const SessionCallParam& callback) {
  return isLive(sessionId) && m_calls.Call5xHJob(functionNo, fields, sessionId, watchedForKickOut(callback, sessionId));
}
