#include "bridge/core_options.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "bridge/notices/notices.h"
#include "bridge/requests.h"
#include "bridge/servers/server_list.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "foundation/config/ini/ini_cache.h"
#include "foundation/config/keys.h"
#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "sessions/core.h"
#include "settings/secrets/text_ciphers.h"

namespace {

// The cloud service, working for the logged-in user. Null when there is none.
std::shared_ptr<vyr::mobile::IDataService> userCloud(SessionMgr& sessions) {
  const auto cloud = sessions.service("CloudSvc");
  const auto user = cloud ? sessions.core().FindClientBySessionName(kServiceSession) : nullptr;
  if (!user) return nullptr;
  cloud->SetCurClient(user);
  return cloud;
}

QString phoneToken(const QString& phone) {
  const auto client = foundation::Keys().find("TokenClientNumber");
  return client ? VyrUtil::BlowfishCrypto(phone + "__" + QString::fromStdString(*client) + "_") : QString();
}

QVariantMap unlessEmpty(const QString& key, const QVariant& value) {
  const bool isEmpty = value.toString().isEmpty() && value.toList().isEmpty();
  return isEmpty ? QVariantMap() : QVariantMap{{key, value}};
}

QVariantList clusterIds(const SessionMgr& sessions) {
  QVariantList ids;
  for (const qint64 id : sessions.serverList().clusterIds()) ids.append(id);
  return ids;
}

QString asText(std::string_view text) { return QString::fromUtf8(text.data(), qsizetype(text.size())); }

}  // namespace

void CoreOptions::AddCloudUserGS(const QString& formula) {
  if (formula.isEmpty()) return;
  if (const auto cloud = userCloud(m_sessions)) cloud->Set("SetDataInfoMB", {coreText(formula)});
}

void CoreOptions::DelCloudUserGS(const QString& name) {
  if (name.isEmpty()) return;
  const QByteArray record =
      QJsonDocument(QJsonObject{{"Title", name}, {"DataType", "0"}}).toJson(QJsonDocument::Compact);
  if (const auto cloud = userCloud(m_sessions)) cloud->Set("AddSyncTask", {coreText(QString::fromUtf8(record)), 3});
}

void CoreOptions::UpDownAllCloud(bool isUp, qint64 syncType, bool isMerging) {
  const auto cloud = userCloud(m_sessions);
  if (!cloud) return;
  if (isUp)
    cloud->Set("UpAllData", {1, 1});
  else if (syncType == 0)
    cloud->Set("DownAllData", {0, 1, "0,"});
  else
    cloud->Set("DownAllData", {1, isMerging, syncType == 1 ? "2,3," : ""});
}

QString CoreOptions::GetFileFromDataService(const QString& fileName) {
  const auto files = m_sessions.service("FileSecurityMagSvc");
  const std::string content = files ? vyr::textAt(files->Get("GetFile", {fileName.toStdString()}), 0) : "";
  // An enciphered file may be filled up to whole blocks with zero bytes.
  const std::string_view text = std::string_view(content).substr(0, content.find('\0'));
  return text.empty() ? QString() : QString::fromUtf8(text.data(), qsizetype(text.size()));
}

void CoreOptions::SetOption(const QVariantMap& option) {
  const QString type = option["MSGTYPE"].toString();
  if (type == "ZXGAUTOSYNC_CHANGE") {
    // Only stores a flag: it doesn't select the user for whom the cloud service works.
    const auto cloud = m_sessions.service("CloudSvc");
    if (cloud && m_sessions.core().FindClientBySessionName(kServiceSession))
      cloud->Set("SetPriInfo", {"zxg", 1, 0, "zxg.blk"});
  } else if (type == "SETFORCETARGETL1" || type == "UNSETFORCETARGETL1") {
    m_requests.setForceTargetL1(type == "SETFORCETARGETL1");
  } else if (type == "CLEARCACHE") {
    m_sessions.core().ClearCache();
  } else if (type == "SETLOGLEVEL") {
    m_sessions.core().SetV("SetLogLevel", {intOf(option["LEVEL"])});
  }
}

QVariantMap CoreOptions::GetOption(const QVariantMap& option) const {
  const QString type = option["MSGTYPE"].toString();
  const QVariant first = option["PARAM0"];
  const int market = qint16(intOf(first));
  if (type == "GETSCJC") return {{"SCJC", asText(securities::marketShortCode(market))}};
  if (type == "GETBIGSCTYPE") return {{"TYPE", uint(securities::marketClass(market))}};
  if (type == "GETBREEDTYPESTR") {
    const std::string code = option["PARAM1"].toString().toStdString();
    return code.empty() ? QVariantMap()
                        : unlessEmpty("TYPE", asText(kindWord(m_folds.folded(securities::coreKindOf(market, code)))));
  }
  if (type == "GETTOKENBYPHONE") return unlessEmpty("TOKEN", phoneToken(first.toString()));
  if (type == "ISSUPPORTPELNO") return {{"ISSUPPORTPELNO", "1"}};
  if (type == "GETLASTSUBSCRIBESTOCK") {
    const auto& [code, setcode] = m_notices.lastSubscribedStock();
    return code.isEmpty() ? QVariantMap() : QVariantMap{{"ZQCODE", code}, {"ZQSETCODE", setcode}};
  }
  if (type == "GETALLCLUSTERID") return unlessEmpty("CLUSTERID", clusterIds(m_sessions));

  const auto session = m_sessions.session(intOf(first));
  if (type == "GETIFLOGINED") return {{"RESULT", session && session->IsLoggedIn()}};
  if (type == "GETIFCONNECTED") return {{"RESULT", session && session->IsConnected()}};
  if (type == "GETIFLOGINONCE") return {{"RESULT", session && session->HasLoggedIn()}};
  return {};
}

void CoreOptions::LoadBreedTypeMap() {
  const auto file = foundation::readIni("config/breedtypemap.ini");
  m_folds.load([&](std::string_view word) { return file->value("TYPE", word) == "1"; });
}
