// Folders, files, hosts and the network of the core.
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/text/numbers.h"
#include "sessions/core/app_core.h"

using namespace vyr::mobile;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

constexpr const char* kCarriers[] = {"ChinaMobile", "ChinaUnicom", "ChinaTelecom"};  // network kinds 3 to 5

}  // namespace

// --- folders and texts ---

std::string CAppCore::publicSetting(std::string_view key) const {
  return systemCfg_ ? std::string(systemCfg_->GetString("Public", key).view()) : std::string();
}

std::string CAppCore::GetUserPath() const { return foundation::appDirectories().user() + "/"; }
std::string CAppCore::homeFolder(std::string_view key) const { return GetHomePath() + publicSetting(key) + "/"; }
std::string CAppCore::GetHQCfgPath() const { return homeFolder("hqcfg"); }
std::string CAppCore::GetSystemFilePath() const { return homeFolder("SystemFilePath"); }

std::int32_t CAppCore::GetQSID() const { return std::int32_t(clibAtol(publicSetting("QSID"))); }

std::string CAppCore::GetDeviceName() const {
  const std::string name = publicSetting("DeviceName_IMAC");
  return name.empty() ? publicSetting("DeviceName") : name;
}

// --- files ---

std::shared_ptr<ILocalCfg> CAppCore::GetLocalCfg(std::string_view fileName, CfgKind kind, std::string_view folder,
                                                 bool readOnly) {
  if (!folder.empty()) return services_.GetLocalCfg(std::string(folder) + std::string(fileName), kind, readOnly);
  const auto shipped = foundation::homeFile(fileName);
  const std::string path = shipped ? *shipped : foundation::appDirectories().home() + "/" + std::string(fileName);
  return services_.GetLocalCfg(path, kind, true);
}

// A list that an administrator put beside the settings of this machine holds over the shipped one.
std::shared_ptr<ILocalCfg> CAppCore::GetUlmexCfg() {
  const std::string own = foundation::appDirectories().config("ulmex.xml");
  if (clibFileExists(own)) {
    const auto list = services_.GetLocalCfg(own, CfgKind::xml, true);
    if (!list || list->GetItemCount("TAEngine", "ClusterGroup") > 0) return list;
    if (!started_) XLog::shared().write(1, "The server list of this machine can't be read: the shipped one is used");
  }
  const bool isEnciphered = systemCfg_ && systemCfg_->GetInt("Public", "CfgEncrypt") == 1;
  return GetLocalCfg(isEnciphered ? "syscfg/ulmex.dax" : "syscfg/ulmex.xml", CfgKind::xml);
}

std::shared_ptr<ILocalCfg> CAppCore::GetMemCacheCfg() {
  return GetLocalCfg("memcache.json", CfgKind::jsonInMemory, GetUserPath());
}

std::shared_ptr<ILocalCfg> CAppCore::GetDataCacheCfg() {
  return GetLocalCfg("datacache.json", CfgKind::json, GetUserPath());
}

// datacache.json isn't just a cache, despite its name: it holds the sync status and the user's choices.
void CAppCore::ClearCache() {
  if (const auto cache = GetService(nullptr, "DataCache")) cache->Set("ClearCache");
  const std::string downloads = GetAppInfo().GetDownloadPath(), temporary = GetTmpPath();
  clibDeleteFiles(downloads, "*.zip");
  clibDeleteFiles(downloads, "*.ZIP");
  clibEmptyDirectory(temporary + "HQFileCache/");
  clibDeleteFiles(temporary, "HQFileInfo.json");
}

// --- network ---

void CAppCore::SetV(std::string_view key, const Values& arguments) {
  if (key == "SetNetworkStatus") {
    const auto kind = std::int32_t(numberAt(arguments, 0));
    const bool isCarrier = kind >= 3 && kind <= 5;
    sessions_.SetNetwork({kind, isCarrier ? kCarriers[kind - 3] : textAt(arguments, 1)});
    ChangeNet(kind);
  } else if (key == "SetLogLevel") {
    const auto level = std::int32_t(numberAt(arguments, 0));
    XLog::SetLogLevel(level);
    if (sessions_.isRunning()) sessions_.GetEngine().Set("LogLv", {level < 2 ? 0 : 4});
  } else if (key == "MachineInfoItem" || key == "MobMachineInfo") {
    const auto client = engineClient(textAt(arguments, 1));
    if (client) client->Set(key == "MobMachineInfo" ? "MobileMachineInfo" : key, {textAt(arguments, 0)});
  }
}

Values CAppCore::GetV(std::string_view key, const Values& arguments) const {
  if (key == "GetNetworkStatus") {
    const Network network = sessions_.network();
    return {network.kind, network.name};
  }
  if (key != "MachineInfo" && key != "MobMachineInfo" && key != "MobileMachineInfoFmt") return {};
  const auto client = engineClient(textAt(arguments, 0));
  return client ? client->Get(key == "MobMachineInfo" ? "MobileMachineInfo" : key) : Values{};
}

void CAppCore::ChangeNet(std::int32_t networkKind) {
  Network network = sessions_.network();
  network.kind = networkKind;
  sessions_.SetNetwork(network);
  for (const auto& client : GetClients()) client->GetSession()->Set("ChangeNet", {networkKind});
}

// --- hosts ---

void CAppCore::SelectHost(std::string_view clusterId, std::string_view hostId, bool balance) {
  const HostChoice choice{std::string(hostId), balance};
  const HostCheck check = checkHostChoice(serverList(), clusterId, choice);
  if (check == HostCheck::refused) return;
  hostChoices_.set(clusterId, choice);
  if (check == HostCheck::allowed && started_) {
    const std::string section = "UlmexSet/HostSet/" + std::string(clusterId);
    const auto file = GetDataCacheCfg();
    file->SetString(section, "DefHost", hostId);
    file->SetInt(section, "Balance", balance, ILocalCfg::kNoIndex, true);
  }
  for (const auto& client : GetClients()) {
    const auto session = client->GetSession();
    if (session->Get("ClusterID") != clusterId) continue;
    if (balance)
      session->Set("UseBalance", {1});
    else
      session->Set("HostID", {choice.hostId});
  }
}

std::optional<IAppCore::HostChoice> CAppCore::GetSelectedHost(std::string_view clusterId) const {
  return hostChoices_.find(clusterId);
}

void CAppCore::ReloadServerList() {
  if (sessions_.isRunning()) sessions_.GetEngine().Set("ConfigXml", {serverList()});
}
