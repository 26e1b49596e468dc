#include "bridge/login/service_login.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "bridge/login/check_user_record.h"
#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "platform/notifications.h"
#include "platform/values.h"
#include "sessions/core.h"
#include "settings/broker_config.h"

// The receiver of its own callbacks, so that they end with it.
struct ServiceLogin::Login final : Receiver {
  QString name, request;
  SessionCallParam callback;
  QString token, oid, firstAnswer;
};

ServiceLogin::ServiceLogin(SessionMgr& sessions, SessionMgrBridge& bridge) : m_sessions(sessions), m_bridge(bridge) {}
ServiceLogin::~ServiceLogin() = default;

int ServiceLogin::TPSerLogin(const QString& name, const QString& request, const SessionCallParam& callback,
                             const QString& clusterId) {
  if (m_login || name.isEmpty() || request.isEmpty()) return 0;
  auto login = std::make_unique<Login>();
  login->name = name;
  login->request = request;
  login->callback = callback;
  const ConnectedCallback connected(login.get(), [this](const QString& error) { OnTPSerConnected(error); });
  if (!m_sessions.ConnectSession(SessionType::service, clusterId, connected)) return 0;
  m_login = std::move(login);
  return SessionType::service;
}

int ServiceLogin::TPSerLoginWithDict(const QVariantMap& login, const SessionCallParam& callback,
                                     const QString& clusterId) {
  return TPSerLogin(kCheckUser, checkUserRecord(login), callback, clusterId);
}

bool ServiceLogin::TPSerLogoutWithDict(const QVariantMap& login, const SessionCallParam& callback) {
  const QJsonObject user{{"Token", login["Token"].toString()}, {"OID", login["OID"].toString()}};
  const QByteArray json = QJsonDocument(QJsonArray{user}).toJson(QJsonDocument::Compact);
  return m_bridge.CallTQL("ACL.logout", QString::fromUtf8(json), SessionType::service, callback);
}

bool ServiceLogin::hasLoggedIn() const {
  const auto session = m_sessions.session(SessionType::service);
  return session && session->HasLoggedIn();
}

void ServiceLogin::OnTPSerConnected(const QString& error) {
  const Answer notConnected{.errType = vyr::ulmex::kEngineError,
                            .errCode = vyr::ulmex::kNotConnected,
                            .errInfo = error.isNull() ? QString("登录请求无法发送") : error,
                            .values = {{"CON_ERR", SessionType::service}}};
  if (!error.isNull()) {
    if (!hasLoggedIn()) fail(notConnected);  // else the session connects again by itself
    return;
  }
  QString request = m_login->request;
  if (!m_login->token.isEmpty()) {
    // Some servers want the first login of a day to be a new one.
    const bool resetsDaily = intOf(VyrQsCfg::sharedInstance().GetValue("Frame", "UseResetReconnectFlag", "0")) > 0;
    const bool isNewDay = m_lastLoginDay.isValid() && m_lastLoginDay != QDate::currentDate();
    request =
        checkUserRecord(GetTPLoginInfo(), m_login->token, m_login->oid, hasLoggedIn() && !(resetsDaily && isNewDay));
  }
  request.replace("***wwipreplaceflag****", m_bridge.GetInternetIP(SessionType::service));
  const SessionCallParam answered(m_login.get(), [this](const Answer& answer) { OnTPSerLogin(answer); });
  if (!m_bridge.LoginTQLGBK(m_login->name, request, SessionType::service, answered)) fail(notConnected);
}

void ServiceLogin::OnTPSerLogin(const Answer& answer) {
  IXCommon record;
  const QString text = answer.keyData.toString();
  if (!answer.usable() || !record.ReadInitIXStr(kCheckUser, text) || record.GetReturnNo() != 0) return fail(answer);
  record.MoveToFirst();
  const SessionCallParam callback = hasLoggedIn() ? SessionCallParam() : m_login->callback;
  if (!hasLoggedIn()) takeFirstAnswer(record, text);
  TPSerLoginSuccess(record.GetItemValue("VYRID"), GetTPLoginInfo().account, record.GetItemValue("YYB"),
                    quint32(longOf(record.GetItemValue("QSID"))));
  if (m_bEnterBackground) EnterBackground();
  m_bridge.SetBehaviorLogininfo("1", "", "");
  callback(answer);
  NotificationCenter::shared().post(notice::kServiceLoggedIn, nullptr);
}

void ServiceLogin::takeFirstAnswer(const IXCommon& record, const QString& text) {
  m_login->token = record.GetItemValue("Token");
  m_login->oid = record.GetItemValue("OID");
  m_login->firstAnswer = text;
  const auto cloud = m_login->oid.isEmpty() ? nullptr : m_sessions.service("CloudSvc");
  if (cloud) cloud->Set("OID", {coreText(m_login->oid)});
}

// The login ends first, so that the caller may begin another one when it hears of it.
void ServiceLogin::fail(const Answer& answer) {
  const SessionCallParam callback = m_login->callback;
  TPSerQuit();
  callback(answer);
}

void ServiceLogin::TPSerLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId,
                                     quint32 brokerId) {
  m_sessions.SetLoginIdentity(kServiceSession, serviceId, userId, branchId, int(brokerId));
  m_bridge.SelectCloudSyncClient();
  m_lastLoginDay = QDate::currentDate();
}

void ServiceLogin::TPSerQuit() {
  m_login.reset();
  for (const char* name : {"CloudSvc", "SelfStockDS", "BehaviorAnalysisSvc"})
    if (const auto service = m_sessions.service(name)) service->SetCurClient(nullptr);
  m_sessions.QuitSession(SessionType::service);
  m_bridge.SelectCloudSyncClient(0);
}

FirstLogin ServiceLogin::GetTPLoginInfo() const { return m_login ? firstLoginOf(m_login->request) : FirstLogin(); }

QString ServiceLogin::GetToken(int sessionType) const {
  return sessionType == SessionType::service && m_login ? m_login->token : QString();
}

QString ServiceLogin::GetLoginRetData(int sessionType) const {
  return sessionType == SessionType::service && m_login ? m_login->firstAnswer : QString();
}

void ServiceLogin::tellUserState(bool isInBackground) {
  m_bEnterBackground = isInBackground;
  const QString name = "NsSvc:ChangeUserState";
  IXCommon record;
  if (record.WriteInit(name, 2048) && record.SetItemValue("State", QString::number(isInBackground ? 0 : 1)) &&
      record.AddEOL() && record.SetEOR())
    m_bridge.CallTQL(name, record.GetIXStr(), SessionType::service, {});
}
