/*
 * Passes the login steps of the single sessions on to two shared objects: requests go out through
 * `m_requests`, while identities, quits and the trade cache belong to `m_sessions`. Nothing here
 * joins these steps. A caller sends the login, reads the answer in its own callback and then calls
 * the matching success method itself. The class has no state besides its two references.
 */
#include "bridge/login/session_identity.h"

#include "bridge/login/check_user_record.h"
#include "bridge/requests.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "sessions/session.h"

static bool isSingleCentre(int sessionType) {
  return sessionType == SessionType::tradingCentre || sessionType == SessionType::creditCentre;
}

void SessionIdentity::JYLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId,
                                     quint32 brokerId, int sessionType) {
  // For other session types the call ends here without a sign to the caller.
  if (isSingleCentre(sessionType))
    m_sessions.SetLoginIdentity(sessionName(sessionType), serviceId, userId, branchId, int(brokerId));
}

void SessionIdentity::JYSetBranchID(quint32 branchId, int sessionType) {
  // A type that isn't a trading centre becomes a null session, so the next line handles it like a
  // session that isn't there.
  const auto session = isSingleCentre(sessionType) ? m_sessions.session(sessionType) : nullptr;
  // Without a client the branch is dropped, not kept for later, so this has to be called once the
  // session has one.
  if (const auto client = session ? session->GetClient() : nullptr) client->Set("BranchID", {branchId});
}

void SessionIdentity::JYQuit(int sessionType) {
  if (isSingleCentre(sessionType)) m_sessions.QuitSession(sessionType);
}

bool SessionIdentity::CallTQCheck(const QString& name, const QString& request, const SessionCallParam& callback) {
  return m_requests.LoginTQL(name, request, SessionType::tql, callback);
}

void SessionIdentity::TQLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId,
                                     quint32 brokerId) {
  m_sessions.SetLoginIdentity(sessionName(SessionType::tql), serviceId, userId, branchId, int(brokerId));
}

void SessionIdentity::TQQuit() { m_sessions.QuitSession(SessionType::tql); }

bool SessionIdentity::TPHqLogin(const SessionCallParam& callback) {
  // A guest has nothing to enter: name and record are fixed, and only the session type differs
  // from `TPZxLogin`.
  return m_requests.LoginTQLGBK(kCheckUser, guestRecord(), SessionType::quotes, callback);
}

bool SessionIdentity::TPZxLogin(const SessionCallParam& callback) {
  return m_requests.LoginTQLGBK(kCheckUser, guestRecord(), SessionType::information, callback);
}

bool SessionIdentity::TPJYLogin(const QString& name, const QString& request, const SessionCallParam& callback) {
  return m_requests.LoginTQLGBK(name, request, SessionType::unifiedTrading, callback);
}

void SessionIdentity::TPJYSerLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId,
                                          quint32 brokerId) {
  m_sessions.SetLoginIdentity(sessionName(SessionType::unifiedTrading), serviceId, userId, branchId, int(brokerId));
}

void SessionIdentity::TPJYQuit() { m_sessions.QuitSession(SessionType::unifiedTrading); }

std::shared_ptr<CWtCache> SessionIdentity::GetTPJYCData(int sessionType) const {
  // The caller shares ownership, so the cache it holds stays alive even if the session lets go of
  // it.
  return m_sessions.connection(sessionType).tradeCache;
}

void SessionIdentity::ResetTPJYCData(int sessionType) { m_sessions.ResetTradeCache(sessionType); }
