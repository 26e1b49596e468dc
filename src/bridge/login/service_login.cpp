#include "bridge/login/service_login.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "bridge/login/check_user_record.h"
#include "bridge/login/login_flow.h"
#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "sessions/core.h"
#include "settings/device_identity.h"

class ServiceLogin::Login final : public LoginFlow {
 public:
  Login(ServiceLogin& owner, int sessionType, const SessionCallParam& caller)
      : LoginFlow(*owner.m_logins, sessionType, caller), m_owner(owner) {}

  void OnConnected(const QString& error) override {
    if (!error.isNull()) {
      if (!hasLoggedIn()) fail(notConnected(error));  // else the session connects again by itself
    } else if (!sendLogin(name, nextRequest(), {this, &Login::OnAnswer})) {
      fail(notConnected({}));
    }
  }

  QString name, request;
  QString token, oid, answerText;

 private:
  bool isMain() const { return sessionType() == SessionType::service; }
  bool isOfDevice() const { return sessionSetup(sessionType())->kind == SessionKind::secondService; }
  void quit() override { isMain() ? m_owner.TPSerQuit() : LoginFlow::quit(); }

  QString nextRequest() const {
    if (isOfDevice()) return checkUserRecord(deviceLoginOf(request), VyrKeychain::getVyrIDFV(), token, oid);
    if (token.isEmpty()) return request;
    const bool isReconnecting = isMain() && hasLoggedIn() && mayReconnect(m_owner.m_lastLoginDay);
    return checkUserRecord(firstLoginOf(request), token, oid, isReconnecting);
  }

  void OnAnswer(Answer answer) {
    const bool isSecond = sessionType() == SessionType::secondService;
    if (isOfDevice() && !isSecond) answer.values["KEY_SESSIONID"] = sessionType();
    IXCommon record;
    if (!readAgreed(answer, kCheckUser, record)) return fail(answer);

    const bool isTold = !isMain() || !hasLoggedIn();
    if (isTold) keep(record, answer.keyData.toString());
    identify(record);
    if (isSecond) bridge().SelectCloudSyncClient(0);
    if (!isOfDevice() && m_owner.m_bEnterBackground) m_owner.EnterBackground();
    const QLatin1String news = isMain()   ? notice::kServiceLoggedIn
                               : isSecond ? notice::kSecondServiceLoggedIn
                                          : QLatin1String();
    if (!news.isEmpty()) bridge().SetBehaviorLogininfo("1", "", "");
    if (isTold) tell(answer);
    if (!news.isEmpty()) NotificationCenter::shared().post(news, nullptr);
  }

  void keep(const IXCommon& record, const QString& text) {
    // An answer may leave out what the session already knows.
    if (const QString given = record.GetItemValue("Token"); !given.isEmpty()) token = given;
    if (const QString given = record.GetItemValue("OID"); !given.isEmpty()) oid = given;
    answerText = text;
    const auto cloud = isMain() && !oid.isEmpty() ? sessions().service("CloudSvc") : nullptr;
    if (cloud) cloud->Set("OID", {coreText(oid)});
  }

  void identify(const IXCommon& record) {
    QString serviceId = record.GetItemValue("VYRID");
    if (serviceId.isEmpty() && isOfDevice()) serviceId = VyrKeychain::getVyrIDFV();
    const QString userId = isOfDevice() ? QString() : firstLoginOf(request).account;
    const QString branchId = record.GetItemValue("YYB");
    const auto brokerId = quint32(longOf(record.GetItemValue("QSID")));
    if (isMain())
      m_owner.TPSerLoginSuccess(serviceId, userId, branchId, brokerId);
    else
      sessions().SetLoginIdentity(sessionName(sessionType()), serviceId, userId, branchId, int(brokerId));
  }

  ServiceLogin& m_owner;
};

static bool isFurtherSession(int sessionId, int first) {
  const SessionSetup* setup = sessionSetup(sessionId);
  return setup && setup->first == first;
}

ServiceLogin::ServiceLogin(SessionMgr& sessions, SessionMgrBridge& bridge)
    : m_sessions(sessions), m_bridge(bridge), m_logins(std::make_unique<LoginTable>(sessions, bridge)) {}
ServiceLogin::~ServiceLogin() = default;

int ServiceLogin::begin(int sessionType, const QString& name, const QString& request, const SessionCallParam& callback,
                        const QString& clusterId) {
  const bool needsRequest = sessionSetup(sessionType)->kind == SessionKind::service;
  if (name.isEmpty() || (needsRequest && request.isEmpty())) return 0;
  auto login = std::make_unique<Login>(*this, sessionType, callback);
  login->name = name;
  login->request = request;
  return m_logins->start(std::move(login), clusterId) ? sessionType : 0;
}

QString ServiceLogin::firstRequest(int sessionType) const {
  const auto* login = m_logins->find<Login>(sessionType);
  return login ? login->request : QString();
}

// --- the user's services ---

int ServiceLogin::TPSerLogin(const QString& name, const QString& request, const SessionCallParam& callback,
                             const QString& clusterId) {
  return begin(SessionType::service, name, request, callback, clusterId);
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

void ServiceLogin::TPSerLoginSuccess(const QString& serviceId, const QString& userId, const QString& branchId,
                                     quint32 brokerId) {
  m_sessions.SetLoginIdentity(kServiceSession, serviceId, userId, branchId, int(brokerId));
  m_bridge.SelectCloudSyncClient();
  m_lastLoginDay = QDate::currentDate();
}

void ServiceLogin::TPSerQuit() {
  for (const char* name : {"CloudSvc", "SelfStockDS", "BehaviorAnalysisSvc"})
    if (const auto service = m_sessions.service(name)) service->SetCurClient(nullptr);
  m_logins->quit(SessionType::service);
  m_sessions.QuitSession(SessionType::service);
  m_bridge.SelectCloudSyncClient(0);
}

FirstLogin ServiceLogin::GetTPLoginInfo() const { return firstLoginOf(firstRequest(SessionType::service)); }

const ServiceLogin::Login* ServiceLogin::singleLogin(int sessionType) const {
  return sessionType < SessionType::firstAccount ? m_logins->find<Login>(sessionType) : nullptr;
}

QString ServiceLogin::GetToken(int sessionType) const {
  const Login* login = singleLogin(sessionType);
  return login ? login->token : QString();
}

QString ServiceLogin::GetLoginRetData(int sessionType) const {
  const Login* login = singleLogin(sessionType);
  return login ? login->answerText : QString();
}

void ServiceLogin::tellUserState(bool isInBackground) {
  m_bEnterBackground = isInBackground;
  const QString name = "NsSvc:ChangeUserState";
  IXCommon record;
  if (record.WriteInit(name, 2048) && record.SetItemValue("State", QString::number(isInBackground ? 0 : 1)) &&
      record.AddEOL() && record.SetEOR())
    m_bridge.CallTQL(name, record.GetIXStr(), SessionType::service, {});
}

// --- the second session ---

int ServiceLogin::TPSer2Login(const QString& request, const SessionCallParam& callback, const QString& clusterId) {
  return begin(SessionType::secondService, kCheckUser, request, callback, clusterId);
}

void ServiceLogin::TPSer2Quit() { m_logins->quit(SessionType::secondService); }
DeviceLogin ServiceLogin::GetTPLogin2Info() const { return deviceLoginOf(firstRequest(SessionType::secondService)); }

// --- further ones ---

int ServiceLogin::GetTPSerMultiSessionTyppe() const { return m_logins->firstFree(SessionType::firstService); }

int ServiceLogin::TPSerMultiLogin(const QString& name, const QString& request, const SessionCallParam& callback,
                                  const QString& clusterId) {
  const int sessionId = GetTPSerMultiSessionTyppe();
  return isFurtherSession(sessionId, SessionType::firstService) ? begin(sessionId, name, request, callback, clusterId)
                                                                : 0;
}

void ServiceLogin::TPSerMultiLoginSuccess(int sessionId, const QString& serviceId, const QString& userId,
                                          const QString& branchId, quint32 brokerId) {
  if (isFurtherSession(sessionId, SessionType::firstService))
    m_sessions.SetLoginIdentity(sessionName(sessionId), serviceId, userId, branchId, int(brokerId));
}

void ServiceLogin::TPSerMultiQuit(int sessionId) {
  if (isFurtherSession(sessionId, SessionType::firstService)) m_logins->quit(sessionId);
}

FirstLogin ServiceLogin::GetTPSerMultiLoginInfo(int sessionId) const { return firstLoginOf(firstRequest(sessionId)); }

int ServiceLogin::GetTPSer2MultiSessionTyppe() const { return m_logins->firstFree(SessionType::firstSecondService); }

int ServiceLogin::TPSer2MultiLogin(const QString& request, const SessionCallParam& callback, const QString& clusterId) {
  const int sessionId = GetTPSer2MultiSessionTyppe();
  if (!isFurtherSession(sessionId, SessionType::firstSecondService)) return 0;
  return begin(sessionId, kCheckUser, request, callback, clusterId);
}

void ServiceLogin::TPSer2MultiQuit(int sessionId) {
  if (isFurtherSession(sessionId, SessionType::firstSecondService)) m_logins->quit(sessionId);
}

DeviceLogin ServiceLogin::GetTPSer2MutilLoginInfo(int sessionId) const {
  return deviceLoginOf(firstRequest(sessionId));
}
