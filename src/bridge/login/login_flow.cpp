#include "bridge/login/login_flow.h"

#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "platform/base/values.h"
#include "sessions/session.h"
#include "settings/broker_config.h"

LoginFlow::LoginFlow(LoginTable& table, int sessionType, SessionCallParam caller)
    : m_table(table), m_sessionType(sessionType), m_caller(std::move(caller)) {}

SessionMgr& LoginFlow::sessions() const { return m_table.sessions; }
SessionMgrBridge& LoginFlow::bridge() const { return m_table.bridge; }

bool LoginFlow::hasLoggedIn() const {
  const auto session = sessions().session(m_sessionType);
  return session && session->HasLoggedIn();
}

QString LoginFlow::withAddress(QString request) const {
  return request.replace("***wwipreplaceflag****", bridge().GetInternetIP(m_sessionType));
}

bool LoginFlow::sendLogin(const QString& name, const QString& request, const SessionCallParam& answered) const {
  return bridge().LoginTQLGBK(name, withAddress(request), m_sessionType, answered);
}

bool LoginFlow::readAgreed(const Answer& answer, const QString& structure, IXCommon& record) {
  if (!answer.usable() || !record.ReadInitIXStr(structure, answer.keyData.toString()) || record.GetReturnNo() != 0)
    return false;
  record.MoveToFirst();
  return true;
}

Answer LoginFlow::notConnected(const QString& error) const {
  return {.errType = vyr::ulmex::kEngineError,
          .errCode = vyr::ulmex::kNotConnected,
          .errInfo = error.isNull() ? QString("登录请求无法发送") : error,
          .values = {{"CON_ERR", m_sessionType}}};
}

bool LoginFlow::mayReconnect(QDate lastLoginDay) {
  const bool resetsDaily = intOf(VyrQsCfg::sharedInstance().GetValue("Frame", "UseResetReconnectFlag", "0")) > 0;
  return !resetsDaily || !lastLoginDay.isValid() || lastLoginDay == QDate::currentDate();
}

void LoginFlow::fail(const Answer& answer) {
  const SessionCallParam caller = m_caller;
  quit();
  caller(answer);
}

void LoginFlow::quit() { m_table.quit(m_sessionType); }

int LoginTable::firstFree(int sessionType) const {
  while (m_logins.contains(sessionType)) ++sessionType;
  return sessionType;
}

bool LoginTable::start(std::unique_ptr<LoginFlow> login, const QString& clusterId) {
  const int type = login->sessionType();
  if (m_logins.contains(type) || sessions.session(type)) return false;
  if (!sessions.ConnectSession(type, clusterId, ConnectedCallback(login.get(), &LoginFlow::OnConnected))) return false;
  m_logins[type] = {std::move(login), sessions.session(type)};
  return true;
}

void LoginTable::quit(int sessionType) {
  const auto entry = m_logins.extract(sessionType);
  // The session may have been closed without this login knowing, and another one opened under its number.
  if (entry && entry.mapped().session.lock() == sessions.session(sessionType)) sessions.QuitSession(sessionType);
}
