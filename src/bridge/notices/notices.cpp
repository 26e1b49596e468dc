/*
 * Stores the receivers of unsolicited messages and hands requests about upgrades, quotes and rates
 * to services of the core. Each service is looked up by name when it is needed, and a missing one
 * makes the call do nothing or return a failure value. Subscriptions of securities pass through
 * `maintain`; those of Shanghai may go to the cloud feed as well. `m_targets` is the shared state:
 * registrations fill it, and the calls to the feed and to the core's receiver read it.
 */
#include "bridge/notices/notices.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "bridge/servers/host_information.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "platform/base/values.h"
#include "sessions/core.h"
#include "settings/broker_config.h"

namespace {

constexpr std::string_view kQuoteSession = "HQSession";
constexpr qint64 kShanghai = 1;
// Subscribing and unsubscribing below pass the same target, so that the feed can match the two.
constexpr quint64 kFeedTarget = 4;

std::string jsonText(const QJsonDocument& document) { return coreText(compactJson(document)); }

// "6.5" as "6.05"; "0.00" for a version of one part.
std::string versionText() {
  // Parts after the second are ignored: "6.12.3" gives "6.12".
  const QStringList parts = QCoreApplication::applicationVersion().split('.');
  const bool isWhole = parts.size() >= 2;
  return QString::asprintf("%d.%02d", isWhole ? intOf(parts[0]) : 0, isWhole ? intOf(parts[1]) : 0).toStdString();
}

}  // namespace

void Notices::SetHQStreamNotify(PushNotifyParam target) {
  // Copied rather than moved, because the feed gets the same target next. A feed that is
  // registered later isn't told by this call, so the feed has to be set first.
  setPushTarget(PushSource::quoteStream, target);
  send(m_targets.cloudFeed, &VyrSZCloudeSDKProtocol::DelegateHQStreamSetNotify, target);
}

void Notices::OnIOCtrlNotify(int kind, const QString& text) {
  if (m_sessions.isExiting()) return;
  // Kinds other than 100 and 101 are dropped, and a toast gets only the text.
  if (kind == 100) send(m_targets.core, &IOCtrlNotifyProtocol::OnIOCtrlNotify, kind, text);
  if (kind == 101) send(m_targets.core, &IOCtrlNotifyProtocol::OnShowToast, text);
}

bool Notices::Update(UpdateNotifyParam target, int sessionType) {
  // Registered before the check starts, so that even the first progress finds its receiver. It
  // stays registered when the check can't be started and false is returned.
  m_targets.update = std::move(target);
  return startUpgradeCheck(sessionType, false, VyrQsCfg::sharedInstance().GetValue("Public", "UpdateModule", "apple"));
}

bool Notices::Update(UpdateNotifyParam target, int sessionType, const QString& moduleName) {
  m_targets.update = std::move(target);
  return startUpgradeCheck(sessionType, true, moduleName);
}

bool Notices::startUpgradeCheck(int sessionType, bool isNamed, const QString& moduleName) {
  // The session must exist already; it isn't opened for the check.
  if (moduleName.isEmpty() || !m_sessions.session(sessionType)) return false;
  const auto upgrades = m_sessions.service("UpgradeService", sessionName(sessionType));
  if (!upgrades) return false;
  // Both sets of parameters must be in place before `Execute`, which itself carries only zeros and
  // an empty text.
  upgrades->Set("Param", {isNamed, coreText(moduleName), versionText()});
  upgrades->Set("ExpandParam", {!m_sessions.usesOldUpgrade(), 0});
  upgrades->Execute(0, "", 0);
  return true;
}

void Notices::maintain(std::string_view command, const vyr::Values& arguments) {
  // Without the service the command is lost, and the caller isn't told.
  if (const auto quotes = m_sessions.service("HQDataMaintainSvr")) quotes->Set(command, arguments);
}

void Notices::HQDataMaintainSubscribeStock(const QString& code, qint64 setcode, int serverType) {
  if (!code.isEmpty()) maintain("SubscribeStock", {coreText(code), setcode, serverType});
}

void Notices::HQDataMaintainUnSubscribeStock(const QString& code, qint64 setcode) {
  if (code.isEmpty()) return;
  maintain("UnSubscribeStock", {coreText(code), setcode});
  // The server type of the subscription isn't known here, so the feed is told for every Shanghai
  // security, even one that was subscribed with server type 0 and never reached it.
  if (setcode == kShanghai) HQStreamUnSubscribeStock(code, setcode, kFeedTarget, SessionType::quotes, {});
}

void Notices::HQDataMaintainMoreSubscribeStock(const QString& code, const QVariantList& param) {
  if (!code.isEmpty())
    maintain("MoreSubscribeStock", {coreText(code), jsonText(QJsonDocument(QJsonArray::fromVariantList(param)))});
}

void Notices::HQDataMaintainSubscribeStockEx(const QString& code, qint64 setcode, int serverType,
                                             const QVariantMap& param) {
  if (code.isEmpty()) return;
  // Remembered before the command is sent, so it changes even if the service is missing. The plain
  // `HQDataMaintainSubscribeStock` leaves it alone.
  m_lastSubscribed = {code, setcode};
  maintain("SubscribeStockEx",
           {coreText(code), setcode, serverType, jsonText(QJsonDocument(QJsonObject::fromVariantMap(param)))});
  // Both conditions count: server type 1 with setcode 1 also goes to the feed, server type 1 with
  // setcode 0 only to the service. The feed's result is ignored.
  if (serverType == 1 && setcode == kShanghai)
    HQStreamSubscribeStock(code, setcode, kFeedTarget, SessionType::quotes, {});
}

bool Notices::HQStreamSubscribeStock(const QString& code, qint64 setcode, quint64 target, int sessionType,
                                     const SessionCallParam& callback) {
  return send(m_targets.cloudFeed, &VyrSZCloudeSDKProtocol::DelegateHQStreamSubscribeStock, code, setcode, target,
              sessionType, callback);
}

bool Notices::HQStreamUnSubscribeStock(const QString& code, qint64 setcode, quint64 target, int sessionType,
                                       const SessionCallParam& callback) {
  return send(m_targets.cloudFeed, &VyrSZCloudeSDKProtocol::DelegateHQStreamUnSubscribeStock, code, setcode, target,
              sessionType, callback);
}

void Notices::SetSZClodeData(const QString& answer) {
  if (answer.isEmpty()) return;
  // The way back from the feed: the service's notice of the same name reaches `DelegateCall`, and
  // the text that answers it is handed to the service here.
  if (const auto converter = m_sessions.service("ProtocolSZSDK2VYRSrc"))
    converter->Set("SetAnsData", {coreText(answer)});
}

void Notices::SetSZClodePushData(const QString& data, const QString& code, qint64 setcode) {
  // A push needs its security as well, so an empty code drops the data.
  if (data.isEmpty() || code.isEmpty()) return;
  if (const auto converter = m_sessions.service("ProtocolSZSDK2VYRSrc"))
    converter->Set("SetPushData", {coreText(data), coreText(code), setcode});
}

void Notices::HQSetNeedInfo(const QString& serviceId, const QString& userId, const QString& branchId,
                            quint32 brokerId) {
  // The directory is "guest" whatever `userId` says; with an empty service id it stays as it was.
  if (!serviceId.isEmpty()) m_sessions.appInfo().SetUserDir("guest");
  m_sessions.SetLoginIdentity(kQuoteSession, serviceId, userId, branchId, int(brokerId));
}

void Notices::CheckLevel2ConnectStat() {
  // Only starts the test; no result is returned from here.
  if (const auto test = m_sessions.service("TPConTestSvc", kQuoteSession)) test->Execute(0, "", 0);
}

QString Notices::GetHK2RMBRate() {
  const auto rates = m_sessions.service("ExchangeRateSvc");
  // The first value of the reply is read as text and turned into a number, then rounded to four
  // decimals: 0.91234 gives "0.9123". A missing service counts as 0.
  const double rate = rates ? doubleOf(screenText(vyr::textAt(rates->Get("GetHK2RMBRate"), 0))) : 0;
  return QString::number(rate, 'f', 4);
}
