// The single sessions whose logins are made by their callers: sending the login, saying who has logged in, quitting.
// They are connected by `SessionMgrBridge::ConnectSession`; calls give and are answered as in requests.h. Many of these
// operations are called by plug-ins and editions only.
#pragma once

#include <QString>
#include <memory>

#include "platform/base/callback.h"

class CWtCache;
class Requests;
class SessionMgr;

class SessionIdentity {
 public:
  SessionIdentity(SessionMgr& sessions, Requests& requests) : m_sessions(sessions), m_requests(requests) {}

  // --- the trading centres of ordinary and of credit accounts; other types are ignored ---

  void JYLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId, quint32 brokerId,
                      int sessionType);
  void JYSetBranchID(quint32 branchId, int sessionType);
  void JYQuit(int sessionType);

  // --- named calls of the extended quotes ---

  bool CallTQCheck(const QString& name, const QString& request, const SessionCallParam& callback);
  void TQLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId, quint32 brokerId);
  void TQQuit();

  // --- as a guest, at the servers of quotes and of information ---

  bool TPHqLogin(const SessionCallParam& callback);
  bool TPZxLogin(const SessionCallParam& callback);

  // --- unified trading ---

  bool TPJYLogin(const QString& name, const QString& request, const SessionCallParam& callback);
  void TPJYSerLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId, quint32 brokerId);
  void TPJYQuit();
  // What a session's requests repeat of its answers, for `IXCommon`; null when it keeps nothing.
  std::shared_ptr<CWtCache> GetTPJYCData(int sessionType) const;
  void ResetTPJYCData(int sessionType);

 private:
  SessionMgr& m_sessions;
  Requests& m_requests;
};
