#include "bridge/stored_values.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "bridge/servers/host_information.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "platform/base/values.h"
#include "sessions/core.h"
#include "settings/secrets/text_ciphers.h"

using vyr::textAt;

void StoredValues::SetOEMData(const QVariantMap& data) {
  m_OEMDataDict = data;
  if (intOf(data["OEM_KEY_USE_OLD_UPDATE_FLAG"]) > 0) m_sessions.useOldUpgrade();
}

void StoredValues::SetMultiQsInfo(const QString& shortName, int qsid) { m_sessions.setBroker(shortName, qsid); }
void StoredValues::SetBrokerCode(const QString& code) { m_sessions.setBrokerCode(code); }

QString StoredValues::GetSystemCfg(const QString& section, const QString& key) const {
  if (section.isEmpty() || key.isEmpty() || !m_sessions.isRunning()) return {};
  const QString value =
      screenText(m_sessions.core().GetSystemCfg()->GetString(coreText(section), coreText(key)).view());
  return value.isEmpty() ? QString() : value;
}

QString StoredValues::GetZxgPath() const { return QString::fromStdString(m_sessions.appInfo().GetUserPath()); }

void StoredValues::VYRSetNetworkStatus(int status) {
  constexpr int wireless = 1, mobile = 2;
  const char* name = status == mobile ? "ReachableViaWWAN" : status == wireless ? "unknown" : "Unknow";
  m_sessions.core().SetV("SetNetworkStatus", {status == mobile ? getTelecomOperators() : status, name});
}

QString StoredValues::GetUlmexXML() const {
  const auto list = m_sessions.core().GetUlmexCfg();
  return list ? QString::fromStdString(list->GetData()) : QString("");
}

void StoredValues::SetUlmexXML(const QString& xml) {
  if (const auto list = m_sessions.core().GetUlmexCfg()) list->SetText(coreText(xml));
}

void StoredValues::SetUlmexXML2(const QString& xml) {
  SetUlmexXML(xml);
  m_sessions.core().ReloadServerList();
}

QVariantMap StoredValues::GetUlmexSetJson() const {
  const auto cache = m_sessions.core().GetDataCacheCfg();
  if (!cache) return {};
  return QJsonDocument::fromJson(QByteArray::fromStdString(cache->GetData()))
      .object()
      .value("UlmexSet")
      .toObject()
      .toVariantMap();
}

void StoredValues::SetCloudSyncType(int type) {
  m_cloudSyncType = type;
  SelectCloudSyncClient();
}

void StoredValues::SelectCloudSyncClient() { SelectCloudSyncClient(m_cloudSyncType); }

void StoredValues::SelectCloudSyncClient(int type) {
  const auto cloud = m_sessions.service("CloudSvc");
  const bool isForUser = type == 1 || type == 2;
  const auto user = cloud && isForUser ? m_sessions.core().FindClientBySessionName(kServiceSession) : nullptr;
  if (!cloud || (isForUser && !user)) return;
  cloud->SetCurClient(user);
  cloud->Set("AnonyClient", {!isForUser});
  if (isForUser)
    cloud->Set("AutoSyncPriData", {type == 2});
  else
    cloud->Set("ConnectExit", {1});
}

void StoredValues::SetCloudSyncUserID(const QString& userId) {
  const auto cloud = m_sessions.service("CloudSvc");
  if (cloud && !userId.isEmpty() && m_sessions.core().FindClientBySessionName(kServiceSession))
    cloud->Set("UserID", {coreText(userId)});
}

QString StoredValues::GetCloudLastSyncTime() const {
  const auto cloud = m_sessions.service("CloudSvc");
  return cloud ? screenText(textAt(cloud->Get("LastSyncTime"), 0)) : QString("");
}

void StoredValues::InvalidZXGCacheData() {
  if (const auto lists = m_sessions.service("SelfStockDS")) lists->Set("InvalidZXGCacheData");
}

void StoredValues::SavePassword(const QString& name, const QString& password) {
  const auto store = m_sessions.service("CryptoSvr");
  const auto typed = foundation::utf8ToGbkExactly(password.toStdString());
  if (store && typed && !name.isEmpty() && !password.isEmpty())
    store->Set("TradeCrypto", {coreText(name), std::string(typed->view())});
}

QString StoredValues::GetPassword(const QString& name, bool isSec) const {
  const auto store = m_sessions.service("CryptoSvr");
  if (!store || name.isEmpty()) return {};
  const std::string password = textAt(store->Get("TradeCrypto", {coreText(name), isSec ? 0 : 1}), 0);
  return password.empty() ? QString() : screenText(password);
}

QString StoredValues::Encrypt(const QString& password) {
  static const QString scratch = "#PASSWORD#";
  SavePassword(scratch, password);
  const QString enciphered = password.isEmpty() ? QString() : GetPassword(scratch, true);
  if (const auto store = m_sessions.service("CryptoSvr")) store->Set("TradeCrypto", {coreText(scratch), ""});
  return enciphered;
}

QString StoredValues::GetMNTradePassword(const QString& password) const {
  return password.isEmpty() ? QString() : MNTradePasswordCrypt(password);
}
