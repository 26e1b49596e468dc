// `CAppCore`: makes the parts of the core, ticks them, and takes them down.
//
//   Init   settings, sessions with the access engine, global services, the user's hosts
//   Exit   services give up what is under way; sessions and engine end; services and files go
//
// No lock is held while a session, a service, a hook or a timer is called.
#pragma once

#include <atomic>
#include <mutex>

#include "sessions/core.h"
#include "sessions/core/client_context.h"
#include "sessions/core/host_choices.h"
#include "sessions/core/service_registry.h"
#include "sessions/core/timers.h"
#include "sessions/link/session_manager.h"

class CAppCore final : public vyr::mobile::IAppCore {
 public:
  // Without a factory it takes the real engine.
  explicit CAppCore(vyr::mobile::EngineFactory makeEngine = {});
  ~CAppCore() override;

  // 0, or why the engine doesn't run (session_results.h). Once in the core's life.
  std::int32_t Init(vyr::mobile::IAppInfo& appInfo) override;
  // Sessions and contexts that are still referenced are unusable afterwards, and must be released before the core.
  void Exit() override;
  void OnTimer(std::int64_t now) override;

  vyr::mobile::IAppInfo& GetAppInfo() override { return *appInfo_; }
  std::string GetHomePath() const override { return appInfo_->GetHomePath(); }
  std::string GetUserPath() const override;
  std::string GetTmpPath() const override { return appInfo_->GetTmpPath(); }
  std::string GetLogPath() const override { return appInfo_->GetLogPath(); }
  std::string GetDataPath() const override { return appInfo_->GetDataPath(); }
  std::string GetHQCfgPath() const override;
  std::string GetSystemFilePath() const override;
  std::int32_t GetQSID() const override;
  std::string GetAppTitle() const { return publicSetting("AppTitle"); }
  std::string GetAppName() const override { return publicSetting("AppName"); }
  std::string GetDeviceName() const override;
  std::uint32_t GetMachFlag() const override { return machineFlag_; }

  std::shared_ptr<vyr::mobile::ILocalCfg> GetSystemCfg() override { return systemCfg_; }
  std::shared_ptr<vyr::mobile::ILocalCfg> GetUlmexCfg() override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetMemCacheCfg() override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetDataCacheCfg() override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetLocalCfg(std::string_view fileName, vyr::mobile::CfgKind kind,
                                                      std::string_view folder = {}, bool readOnly = false) override;
  void ReleaseLocalCfg(const std::string& path) override { services_.ReleaseLocalCfg(path); }
  void AddCfgHook(const std::shared_ptr<vyr::mobile::ICfgHook>& hook) override { services_.AddCfgHook(hook); }
  void RemoveCfgHook(const vyr::mobile::ICfgHook* hook) override { services_.RemoveCfgHook(hook); }

  void RegisterService(vyr::mobile::ServiceClass serviceClass) override;
  std::shared_ptr<vyr::mobile::IDataService> GetService(const std::shared_ptr<vyr::mobile::IMBClient>& client,
                                                        std::string_view name) override;
  std::shared_ptr<vyr::mobile::IDataService> GetServiceBySession(const vyr::mobile::ISession& session,
                                                                 std::string_view name) {
    return GetService(FindClientBySession(session), name);
  }

  // A context of that name is given as it is.
  std::shared_ptr<vyr::mobile::IMBClient> CreateClient(std::int32_t kind, std::string_view name) override;
  void RemoveClient(std::string_view name) override;
  std::shared_ptr<vyr::mobile::IMBClient> FindClientBySession(const vyr::mobile::ISession& session) const override;
  std::shared_ptr<vyr::mobile::IMBClient> FindClientBySessionName(std::string_view name) const override;
  std::shared_ptr<vyr::mobile::IMBClient> FindClientByUserKey(std::string_view userKey) const override;
  std::shared_ptr<vyr::mobile::IMBClient> FindClientByUserID(std::string_view userId) const;
  std::shared_ptr<vyr::mobile::IMBClient> GetCurrentClient() const override;
  void SetCurrentClient(std::string_view userKey);
  std::string GetCurrentClientKey() const;
  std::vector<std::shared_ptr<vyr::mobile::IMBClient>> GetClients() const override;

  std::int32_t RouteCfgData(const std::shared_ptr<vyr::mobile::IMBClient>& client, std::string_view serviceName,
                            const std::string& data, const vyr::Values& further) override;

  void AddEventHook(const std::shared_ptr<vyr::mobile::IEventHook>& hook) override;
  void RemoveEventHook(const vyr::mobile::IEventHook* hook) override;

  std::uint32_t SetTimer(std::int32_t seconds, std::weak_ptr<vyr::mobile::IMBTimer> callback) override;
  void KillTimer(std::uint32_t timerId) override { timers_.kill(timerId); }

  // SetV: "SetNetworkStatus" (kind, name), "SetLogLevel" (level), "MachineInfoItem" and "MobMachineInfo" (text,
  // session name). GetV: "GetNetworkStatus" gives kind and name; "MachineInfo", "MobMachineInfo" and
  // "MobileMachineInfoFmt" (session name) give a text. Without such a session the current context's is meant.
  void SetV(std::string_view key, const vyr::Values& arguments) override;
  vyr::Values GetV(std::string_view key, const vyr::Values& arguments = {}) const override;
  void ChangeNet(std::int32_t networkKind);

  void SelectHost(std::string_view clusterId, std::string_view hostId, bool balance) override;
  std::optional<HostChoice> GetSelectedHost(std::string_view clusterId) const override;
  void ReloadServerList() override;
  std::int32_t NextSequence() override { return ++sequence_; }
  void ClearCache() override;

  vyr::mobile::ISessionManager& GetSessionManager() override { return sessions_; }
  CSysRSManager& GetRSManager() override { return sessions_.GetEngine().resourceManager(); }

 private:
  template <typename Matches>
  std::shared_ptr<vyr::mobile::IMBClient> findClient(Matches matches) const;
  std::shared_ptr<vyr::ulmex::IClient> engineClient(const std::string& sessionName) const;
  std::string publicSetting(std::string_view key) const;
  std::string homeFolder(std::string_view key) const;
  void openSettings();
  void setUpEngineLog();
  std::string serverList();
  void makeGlobalServices();
  void loadHostChoices();

  vyr::mobile::IAppInfo* appInfo_ = nullptr;
  std::shared_ptr<vyr::mobile::ILocalCfg> systemCfg_;
  std::int64_t logLimit_ = 0;
  std::uint32_t machineFlag_ = 0;
  std::atomic<bool> started_ = false;
  std::atomic<std::int32_t> sequence_ = 0;
  vyr::mobile::Timers timers_;
  vyr::mobile::HostChoices hostChoices_;

  mutable std::mutex lock_;  // guards the contexts; nothing is called under it
  std::vector<std::shared_ptr<vyr::mobile::IMBClient>> clients_;
  std::string currentUserKey_;

  CVYRSSManager sessions_;
  CDataModel services_;
};
