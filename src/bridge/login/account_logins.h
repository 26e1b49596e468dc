// Unified trading with several accounts: one session each, numbered from 1000 and known by a name of the caller's.
//
//   "X" or "X:100"   connect -> X:100 -> X:112 -> logged in; after a reconnection with the token of field 1248
//   "X:login"        connect -> X:login -> logged in
//   "X:200"          another function: its answer is told, and the session doesn't count as logged in
//
// The caller hears the end of every attempt, with "KEY_SESSIONNAME" and "KEY_SESSIONID" among the values; after X:112
// `keyData` is the answer of X:100. A failure before the first success, also of the connection ("CON_ERR"), quits the
// session; a later one only closes its connection. The request holds the password: it is kept masked, in memory. Many
// of these operations are called by plug-ins and editions only.
#pragma once

#include <QString>
#include <QVariantMap>
#include <memory>

#include "platform/base/callback.h"

class CWtCache;
class LoginTable;
class SessionMgr;
class SessionMgrBridge;

class AccountLogins {
 public:
  AccountLogins(SessionMgr& sessions, SessionMgrBridge& bridge);
  ~AccountLogins();

  int GetTPMultiSessionTyppe() const;  // the number that the next one gets
  // The session's number; 0 for a name that is empty or taken, and when no connection can be begun. `furtherFields`
  // go with X:112, by their numbers.
  int TPJYLogin_M(const QString& prefix, const QString& request, const SessionCallParam& callback,
                  const QString& clusterId, const QString& name, const QVariantMap& furtherFields = {});
  void TPJYSerLoginSuccess_M(int sessionId, const QString& serviceId, const QString& userId, const QString& branchId,
                             quint32 brokerId);
  void TPJYQuit_M(const QString& name) { TPJYQuit_M2(GetSessionID_M(name)); }
  void TPJYQuit_M2(int sessionId);

  int GetSessionID_M(const QString& name) const;  // -1: none
  // The funds account; null while the session isn't logged in.
  QString GetZJZH_M(const QString& name) const { return GetZJZH_M2(GetSessionID_M(name)); }
  QString GetZJZH_M2(int sessionId) const;
  std::shared_ptr<CWtCache> GetTPJYCData2(const QString& name) const;

  // As in requests.h; false for an unknown session.
  bool CallTQL_M(const QString& function, const QString& request, const QString& name,
                 const SessionCallParam& callback);
  bool CallTQLGBK_M(const QString& function, const QString& request, const QString& name,
                    const SessionCallParam& callback);

 private:
  const std::unique_ptr<LoginTable> m_accounts;
};
