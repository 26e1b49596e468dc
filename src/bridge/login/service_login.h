// The login of the session of the user's services, on which the cloud and the log of use depend.
//
//   connect -> "ACL.checkuser" -> logged in;   after every reconnection: the same by the token, without the caller
//
// The caller hears the first answer. It also hears of a connection that can't be made ("CON_ERR" among the answer's
// values) and of a later login that fails; the session is quit then. Every success posts notice::kServiceLoggedIn.
#pragma once

#include <QDate>
#include <QString>
#include <QVariantMap>
#include <memory>

#include "bridge/answer.h"
#include "platform/callback.h"

class IXCommon;
class SessionMgr;
class SessionMgrBridge;
struct FirstLogin;

namespace notice {
inline constexpr QLatin1String kServiceLoggedIn("MSG_TPSER_LOGIN_OK");
}

class ServiceLogin {
 public:
  ServiceLogin(SessionMgr& sessions, SessionMgrBridge& bridge);
  ~ServiceLogin();

  // The session's type. 0 while a login exists, for a request that can't be sent and when no connection can be begun:
  // then nobody is called. "***wwipreplaceflag****" in the request stands for this machine's internet address.
  int TPSerLogin(const QString& name, const QString& request, const SessionCallParam& callback,
                 const QString& clusterId);
  // With "TOKEN", "OID", "MMINFO", "DEVICETOKEN".
  int TPSerLoginWithDict(const QVariantMap& login, const SessionCallParam& callback, const QString& clusterId);
  // With "Token", "OID". The session stays open.
  bool TPSerLogoutWithDict(const QVariantMap& login, const SessionCallParam& callback);
  void TPSerLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId, quint32 brokerId);
  // Answers of this login that are still to come reach nobody.
  void TPSerQuit();

  FirstLogin GetTPLoginInfo() const;
  // Of the first answer; null before it, and for another session.
  QString GetToken(int sessionType) const;
  QString GetLoginRetData(int sessionType) const;

  // Tell the server whether the user is looking.
  void EnterBackground() { tellUserState(true); }
  void EnterForeground() { tellUserState(false); }

 private:
  struct Login;

  void OnTPSerConnected(const QString& error);
  void OnTPSerLogin(const Answer& answer);
  void takeFirstAnswer(const IXCommon& record, const QString& text);
  void fail(const Answer& answer);
  bool hasLoggedIn() const;
  void tellUserState(bool isInBackground);

  SessionMgr& m_sessions;
  SessionMgrBridge& m_bridge;
  std::unique_ptr<Login> m_login;
  QDate m_lastLoginDay;
  bool m_bEnterBackground = false;
};
