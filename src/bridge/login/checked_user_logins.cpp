#include "bridge/login/checked_user_logins.h"

#include <algorithm>

#include "bridge/login/check_user_record.h"
#include "bridge/login/login_flow.h"
#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "platform/base/values.h"

namespace {

class CheckedUserLogin final : public LoginFlow {
 public:
  CheckedUserLogin(LoginTable& table, int sessionType, const SessionCallParam& caller, QVariantMap options)
      : LoginFlow(table, sessionType, caller), m_options(std::move(options)) {}

  void OnConnected(const QString& error) override {
    if (error.isNull()) return SendCheckUser();
    if (error == "E_PKickout") return fail(failure(CheckedUserError::kickedOut, error));
    if (hasLoggedIn()) return tell(failure(CheckedUserError::connectionLost, error));
    fail(failure(CheckedUserError::notConnected, error, {.values = {{"CON_ERR", 0}}}));
  }

 private:
  bool isLevel2() const { return sessionType() == SessionType::quotes; }

  void SendCheckUser() {
    const QString request = rightsCheckRecord(m_options, m_token, m_oid, mayReconnect(m_loginDay));
    const SessionCallParam answered(this, &CheckedUserLogin::OnLogin);
    // The quote session is a guest's as soon as it is connected.
    const bool isSent = isLevel2() ? bridge().CallTQL(kCheckUser, withAddress(request), sessionType(), answered)
                                   : sendLogin(kCheckUser, request, answered);
    if (!isSent) return fail(numbered(notConnected({})));
    if (!isLevel2()) sessions().watchNamedAnswers(sessionType(), {this, &CheckedUserLogin::AuthCheck});
  }

  void OnLogin(const Answer& answer) {
    IXCommon record;
    if (!readAgreed(answer, "checkuser", record)) return fail(numbered(answer));
    if (const QString token = record.GetItemValue("Token"); !token.isEmpty()) m_token = token;
    if (const QString oid = record.GetItemValue("OID"); !oid.isEmpty()) m_oid = oid;

    const QString rights = record.GetItemValue("RightEx");
    const bool hasRights =
        m_options.value("LOGINTYPE").toString() == "99" ||
        std::ranges::any_of(rights, [](QChar right) { return QLatin1String("SZKOG").contains(right); });
    if (!hasRights) return fail(failure(CheckedUserError::noRights, "没有权限", answer));
    if (const QString user = record.GetItemValue("VYRID"); !isLevel2())
      sessions().SetLoginIdentity(sessionName(sessionType()), user, user, record.GetItemValue("YYB"),
                                  intOf(record.GetItemValue("QSID")));
    m_loginDay = QDate::currentDate();
    tell(numbered(answer));
  }

  void AuthCheck(const Answer& answer) {
    if (answer.errInfo.contains("用户没有权限")) fail(failure(CheckedUserError::noRights, answer.errInfo));
  }

  Answer numbered(Answer answer) const {
    if (!isLevel2()) answer.values["KEY_SESSIONID"] = sessionType();
    return answer;
  }
  Answer failure(int code, const QString& text, Answer answer = {}) const {
    answer.errType = answer.errCode = code;
    answer.errInfo = text;
    return numbered(std::move(answer));
  }

  const QVariantMap m_options;
  QString m_token, m_oid;
  QDate m_loginDay;
};

}  // namespace

CheckedUserLogins::CheckedUserLogins(SessionMgr& sessions, SessionMgrBridge& bridge)
    : m_checkedUsers(std::make_unique<LoginTable>(sessions, bridge)) {}
CheckedUserLogins::~CheckedUserLogins() = default;

int CheckedUserLogins::GetVyrMultiSessionTyppe() const {
  return m_checkedUsers->firstFree(SessionType::firstCheckedUser);
}

int CheckedUserLogins::VyrMultiSessionLogin(const QVariantMap& options, const SessionCallParam& callback,
                                            const QString& clusterId) {
  const int sessionId = GetVyrMultiSessionTyppe();
  auto login = std::make_unique<CheckedUserLogin>(*m_checkedUsers, sessionId, callback, options);
  return m_checkedUsers->start(std::move(login), clusterId) ? sessionId : 0;
}

int CheckedUserLogins::VyrMultiSessionLogin2(const QVariantMap& options, const SessionCallParam& callback,
                                             const QString& clusterId, int sessionId) {
  const bool isLive = sessionId >= SessionType::firstCheckedUser && m_checkedUsers->find<LoginFlow>(sessionId);
  return isLive ? sessionId : VyrMultiSessionLogin(options, callback, clusterId);
}

void CheckedUserLogins::VyrMultiSessionQuit(int sessionId) {
  if (sessionId >= SessionType::firstCheckedUser) m_checkedUsers->quit(sessionId);
}

bool CheckedUserLogins::HQL2Login(const QVariantMap& options, const SessionCallParam& callback,
                                  const QString& clusterId) {
  return !options.isEmpty() &&
         m_checkedUsers->start(
             std::make_unique<CheckedUserLogin>(*m_checkedUsers, SessionType::quotes, callback, options), clusterId);
}

void CheckedUserLogins::HQL2Quit() {
  m_checkedUsers->quit(SessionType::quotes);
  m_checkedUsers->bridge.HQQuit();
}
