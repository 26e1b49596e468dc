/*
 * Brings the application core up, passes on its ticks and takes it down again. Init works in a
 * fixed order: settings, engine log, sessions, global services, host choices, each step using what
 * the earlier ones opened. A failed session start and the destructor both go through Exit, which
 * therefore has to cope with a core that is only partly up. Between the two, each tick reaches the
 * sessions first and the timers after them.
 */
#include "sessions/core/app_core.h"

#include <utility>

#include "access/engine/access_engine.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/directories.h"
#include "sessions/services/core_services.h"
#include "sessions/watchlists/group_commands.h"

using namespace vyr::mobile;

namespace {

constexpr std::int64_t kUsualLogLimit = std::int64_t{1} << 30;

void note(const std::string& text) { XLog::shared().write(1, text); }

// Any value switches them on, an empty one, too.
bool hasQuoteRights(ILocalCfg& settings) {
  // Settings from the ini file never switch the rights on. In JSON only a missing or null entry
  // counts as off.
  if (settings.GetKind() != CfgKind::json) return false;
  const JsonHandle root = clibJsonParseText(settings.GetText());
  return clibJsonGetType(clibJsonGetChild(root, "HQRightCtrl")) != JT_NULL;
}

}  // namespace

// Service classes are registered here, before Init, because makeGlobalServices looks them up by
// name. An empty factory falls back to the real engine.
CAppCore::CAppCore(EngineFactory makeEngine)
    : sessions_(*this, makeEngine ? std::move(makeEngine) : CTAEngine::CreateInstance), services_(*this) {
  services_.RegisterClass(CSelfStockDS::serviceClass());
  registerServicesOnDemand(*this);
}

CAppCore::~CAppCore() { Exit(); }

// --- start ---

std::int32_t CAppCore::Init(IAppInfo& appInfo) {
  // Kept as a pointer, so the object must outlive the core's run. It is set first because
  // serverList already asks it.
  appInfo_ = &appInfo;
  openSettings();
  setUpEngineLog();
  if (const auto result = sessions_.Start(serverList()); result != CVYRSSManager::started) {
    Exit();
    return result;
  }
  makeGlobalServices();
  loadHostChoices();
  started_ = true;
  return 0;
}

void CAppCore::openSettings() {
  if (foundation::homeFile("syscfg.json")) {
    systemCfg_ = GetLocalCfg("syscfg.json", CfgKind::json, {}, true);
    // The machine flag is read only from the JSON settings; the log limit below is read from
    // either form.
    machineFlag_ = std::uint32_t(systemCfg_->GetInt("Public", "MachInfo"));
  } else {
    systemCfg_ = GetLocalCfg("syscfg/qscfg.ini", CfgKind::ini, {}, true);
  }
  logLimit_ = systemCfg_->GetInt("Public", "MaxLogSize");
}

// The engine reads its log's settings from the server list. They stay in memory.
void CAppCore::setUpEngineLog() {
  // This must happen before the sessions start, since serverList may hand them the text of this
  // very configuration. A log limit of 0 becomes 1 << 30, or 1073741824.
  const auto list = GetUlmexCfg();
  const std::pair<const char*, std::string> settings[] = {
      {"Path", "ulmex.log"},  // below the log folder, which the engine knows
      {"On", "1"},           {"Level", "0"},
      {"Flush", "YES"},      {"MaxSize", std::to_string(logLimit_ ? logLimit_ : kUsualLogLimit)},
  };
  for (const auto& [key, value] : settings) list->SetString("TAEngine/Log", key, TClibStr::FromUTF8(value));
}

std::string CAppCore::serverList() {
  const std::string given = GetAppInfo().GetServerListText();
  return given.empty() ? std::string(GetUlmexCfg()->GetText().view()) : given;
}

// Their order is that of the hooks: of one kind, an earlier one sees a request first and its answer last.
void CAppCore::makeGlobalServices() {
  std::vector<std::string> names = {"HQDataMaintainSvr", "ExchangeRateSvc", "PushMsgBackSvc"};
  // Inserted at this point rather than appended at the end, as its place decides its hook order. A
  // service that can't be had is only logged and doesn't stop the start.
  if (hasQuoteRights(*systemCfg_)) names.push_back("HQRightCtrl");
  names.insert(names.end(), {"DataCache", "PageReqPartitionSvc", "MoreLinkSvc"});
  if (systemCfg_->GetInt("Public", "RunThreadTime") == 1) names.push_back("CacheUserInfo");
  for (const std::string& name : names)
    if (!GetService(nullptr, name)) note("There is no service " + name);
}

void CAppCore::loadHostChoices() {
  const JsonHandle root = clibJsonParseText(GetDataCacheCfg()->GetText());
  const JsonHandle set = clibJsonGetChild(clibJsonGetChild(root, "UlmexSet"), "HostSet");
  // Each key is a cluster's id. Any Balance other than 0 leaves the choice of host to the program.
  for (const JsonHandle& cluster : clibJsonChildren(set))
    SelectHost(clibJsonGetKey(cluster), clibJsonGetString(clibJsonGetChild(cluster, "DefHost")),
               clibJsonGetInt(clibJsonGetChild(cluster, "Balance")) != 0);
}

// --- end ---

void CAppCore::Exit() {
  started_ = false;
  // Timers go first, so that none fires into a service being shut down, and services shut down
  // while the sessions still exist.
  timers_.killAll();
  services_.ShutdownServices();
  sessions_.Stop();
  // The clients are moved out under the lock but released only when this list goes out of scope,
  // so their destructors don't run while it is held.
  std::vector<std::shared_ptr<IMBClient>> ended;
  {
    const std::lock_guard held(lock_);
    ended.swap(clients_);
    currentUserKey_.clear();
  }
  services_.Clear();
  systemCfg_.reset();
}

// --- time ---

void CAppCore::OnTimer(std::int64_t now) {
  sessions_.OnTimer(now);
  timers_.tick(now);
}

std::uint32_t CAppCore::SetTimer(std::int32_t seconds, std::weak_ptr<IMBTimer> callback) {
  return timers_.set(seconds, std::move(callback));
}
