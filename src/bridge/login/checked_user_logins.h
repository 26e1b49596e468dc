// Logins to servers that test the user's rights: general sessions, numbered from 5000, and the quote session at a
// cluster of level 2.
//
//   connect -> "ACL.checkuser" -> rights -> logged in;   after every reconnection the same by the token
//
// Options are those of `rightsCheckRecord`. The caller hears every answer and every failure; those of a numbered
// session carry "KEY_SESSIONID". Each failure but `connectionLost` has quit the session.
#pragma once

#include <QString>
#include <QVariantMap>
#include <memory>

#include "platform/base/callback.h"

class LoginTable;
class SessionMgr;
class SessionMgrBridge;

// As `errType` and as `errCode`.
namespace CheckedUserError {
inline constexpr int notConnected = 400600, kickedOut = 400601, noRights = 400602, connectionLost = 400603;
}

class CheckedUserLogins {
 public:
  CheckedUserLogins(SessionMgr& sessions, SessionMgrBridge& bridge);
  ~CheckedUserLogins();

  int GetVyrMultiSessionTyppe() const;  // the number that the next one gets
  // The session's number; 0 when no connection can be begun. Any later answer that says "用户没有权限" ends it.
  int VyrMultiSessionLogin(const QVariantMap& options, const SessionCallParam& callback, const QString& clusterId);
  // The same, unless that session is there already.
  int VyrMultiSessionLogin2(const QVariantMap& options, const SessionCallParam& callback, const QString& clusterId,
                            int sessionId);
  void VyrMultiSessionQuit(int sessionId);

  // False without options, and while the quote session is open: `HQQuit` comes first.
  bool HQL2Login(const QVariantMap& options, const SessionCallParam& callback, const QString& clusterId);
  void HQL2Quit();

 private:
  const std::unique_ptr<LoginTable> m_checkedUsers;
};
