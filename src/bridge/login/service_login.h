// The logins of the sessions of the user's services.
//
//   connect -> "ACL.checkuser" -> logged in;   after every reconnection: the same by the token
//
//   session type                logs in as    its caller hears    posts
//   service                     a user        the first answer    notice::kServiceLoggedIn
//   secondService               this device   every answer        notice::kSecondServiceLoggedIn
//   firstService + n            a user        every answer
//   firstSecondService + n      this device   every answer, with "KEY_SESSIONID"
//
// The cloud and the log of use depend on the first. A caller also hears of a first connection that can't be made
// ("CON_ERR" among the answer's values) and of a later login that fails; the session is quit then.
//
// Each login gives the session's type. It gives 0 while that login exists, for a request that can't be sent and when no
// connection can be begun: then nobody is called. "***wwipreplaceflag****" in a request stands for this machine's
// internet address. After a quit, answers that are still to come reach nobody. Many of these operations are called by
// plug-ins and editions only.
#pragma once

#include <QDate>
#include <QString>
#include <QVariantMap>
#include <memory>

#include "bridge/answer.h"
#include "platform/base/callback.h"

class LoginTable;
class SessionMgr;
class SessionMgrBridge;
struct DeviceLogin;
struct FirstLogin;

namespace notice {
inline constexpr QLatin1String kServiceLoggedIn("MSG_TPSER_LOGIN_OK");
inline constexpr QLatin1String kSecondServiceLoggedIn("MSG_TPSER2_LOGIN_OK");
}  // namespace notice

class ServiceLogin {
 public:
  ServiceLogin(SessionMgr& sessions, SessionMgrBridge& bridge);
  ~ServiceLogin();

  // --- the user's services ---

  int TPSerLogin(const QString& name, const QString& request, const SessionCallParam& callback,
                 const QString& clusterId);
  // With "TOKEN", "OID", "MMINFO", "DEVICETOKEN".
  int TPSerLoginWithDict(const QVariantMap& login, const SessionCallParam& callback, const QString& clusterId);
  // With "Token", "OID". The session stays open.
  bool TPSerLogoutWithDict(const QVariantMap& login, const SessionCallParam& callback);
  void TPSerLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId, quint32 brokerId);
  void TPSerQuit();
  FirstLogin GetTPLoginInfo() const;

  // Of the sessions `service` and `secondService`; null before their answer, and for another session.
  QString GetToken(int sessionType) const;
  QString GetLoginRetData(int sessionType) const;

  // Tell the server whether the user is looking.
  void EnterBackground() { tellUserState(true); }
  void EnterForeground() { tellUserState(false); }

  // --- the second session; of `request` only the items of `DeviceLogin` count ---

  int TPSer2Login(const QString& request, const SessionCallParam& callback, const QString& clusterId);
  void TPSer2Quit();
  DeviceLogin GetTPLogin2Info() const;

  // --- any number of further ones ---

  int GetTPSerMultiSessionTyppe() const;  // the type that the next one gets
  int TPSerMultiLogin(const QString& name, const QString& request, const SessionCallParam& callback,
                      const QString& clusterId);
  void TPSerMultiLoginSuccess(int sessionId, const QString& serviceId, const QString& userId, const QString& branchId,
                              quint32 brokerId);
  void TPSerMultiQuit(int sessionId);
  FirstLogin GetTPSerMultiLoginInfo(int sessionId) const;

  int GetTPSer2MultiSessionTyppe() const;
  int TPSer2MultiLogin(const QString& request, const SessionCallParam& callback, const QString& clusterId);
  void TPSer2MultiQuit(int sessionId);
  DeviceLogin GetTPSer2MutilLoginInfo(int sessionId) const;

 private:
  class Login;

  int begin(int sessionType, const QString& name, const QString& request, const SessionCallParam& callback,
            const QString& clusterId);
  QString firstRequest(int sessionType) const;
  const Login* singleLogin(int sessionType) const;
  void tellUserState(bool isInBackground);

  SessionMgr& m_sessions;
  SessionMgrBridge& m_bridge;
  const std::unique_ptr<LoginTable> m_logins;
  QDate m_lastLoginDay;
  bool m_bEnterBackground = false;
};
