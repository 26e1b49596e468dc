// The interface of the application core: starts, ticks and stops everything below the screens.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "access/values.h"
#include "foundation/config/config_file.h"
#include "sessions/event_hook.h"
#include "sessions/service.h"
#include "sessions/session.h"

class CSysRSManager;

namespace vyr::mobile {

// What the core asks of the program around it. Paths are UTF-8 and end in "/". Any thread may ask.
class IAppInfo {
 public:
  virtual ~IAppInfo() = default;
  virtual std::string GetHomePath() const = 0;
  virtual std::string GetLogPath() const = 0;
  virtual std::string GetDataPath() const = 0;
  virtual std::string GetTmpPath() const = 0;
  virtual std::string GetUserPath() const = 0;
  virtual std::string GetDownloadPath() const = 0;
  virtual std::string GetServerListText() const = 0;   // empty: the core reads its own server list
  virtual std::string GetMachineInfoText() const = 0;  // GBK, sent with logins
  // Notices for the screens: 100 the watch lists changed, 101 a text to show. GBK; returns at once.
  virtual void ShowMessage(std::int32_t kind, std::string_view text) = 0;
};

class IMBTimer {
 public:
  virtual ~IMBTimer() = default;
  virtual void OnTimer(std::uint32_t timerId) = 0;
};

// One user's context of one session: its services, folder and files.
class IMBClient {
 public:
  virtual ~IMBClient() = default;
  virtual std::shared_ptr<ISession> GetSession() const = 0;
  virtual std::int32_t GetKind() const = 0;
  virtual std::string GetName() const = 0;

  virtual void SetUserInfo(std::string_view userKey, std::string_view userId, std::string_view branchId,
                           std::int32_t brokerId) = 0;
  virtual std::string GetUserKey() const = 0;
  virtual std::string GetUserID() const = 0;
  virtual std::string GetBranchID() const = 0;
  virtual std::int32_t GetBrokerID() const = 0;

  virtual std::string GetUserPath() const = 0;
  virtual std::shared_ptr<ILocalCfg> GetUserCfg(std::string_view fileName, CfgKind kind, bool readOnly = false) = 0;
  virtual std::shared_ptr<ILocalCfg> GetUserSetCfg() = 0;   // userset.json
  virtual std::shared_ptr<ILocalCfg> GetCacheCfg() = 0;     // cache.json
  virtual std::shared_ptr<ILocalCfg> GetMemCacheCfg() = 0;  // shared between services, never written
  virtual std::shared_ptr<IDataService> GetService(std::string_view name) = 0;
};

class IAppCore {
 public:
  virtual ~IAppCore() = default;

  // 0 when the core runs. A failed start leaves nothing running.
  virtual std::int32_t Init(IAppInfo& appInfo) = 0;
  // Takes everything down in order; returns when nothing runs any more.
  virtual void Exit() = 0;
  // One tick a second, on the main thread: the only driver of all core timers. `now` is in seconds.
  virtual void OnTimer(std::int64_t now) = 0;

  virtual IAppInfo& GetAppInfo() = 0;
  virtual std::string GetHomePath() const = 0;
  virtual std::string GetUserPath() const = 0;
  virtual std::string GetTmpPath() const = 0;
  virtual std::string GetLogPath() const = 0;
  virtual std::string GetDataPath() const = 0;
  virtual std::string GetHQCfgPath() const = 0;
  virtual std::string GetSystemFilePath() const = 0;
  virtual std::int32_t GetQSID() const = 0;
  virtual std::string GetAppName() const = 0;
  virtual std::string GetDeviceName() const = 0;
  virtual std::uint32_t GetMachFlag() const = 0;

  virtual std::shared_ptr<ILocalCfg> GetSystemCfg() = 0;
  virtual std::shared_ptr<ILocalCfg> GetUlmexCfg() = 0;
  virtual std::shared_ptr<ILocalCfg> GetMemCacheCfg() = 0;
  // datacache.json: host choices, best hosts, rates, what is synchronised.
  virtual std::shared_ptr<ILocalCfg> GetDataCacheCfg() = 0;
  // `folder` empty: a shipped file, never written. One object for each path, whoever asks.
  virtual std::shared_ptr<ILocalCfg> GetLocalCfg(std::string_view fileName, CfgKind kind, std::string_view folder = {},
                                                 bool readOnly = false) = 0;
  virtual void ReleaseLocalCfg(const std::string& path) = 0;  // empties an open file
  // For the files that are open.
  virtual void AddCfgHook(const std::shared_ptr<ICfgHook>& hook) = 0;
  virtual void RemoveCfgHook(const ICfgHook* hook) = 0;
  // Hands configuration data to "CfgService", "HQDataService" or "SelfStockDS"; 0 for any other service.
  virtual std::int32_t RouteCfgData(const std::shared_ptr<IMBClient>& client, std::string_view serviceName,
                                    const std::string& data, const Values& further) = 0;

  virtual void RegisterService(ServiceClass serviceClass) = 0;
  // `client` null: a global service. Null for a name that nobody registered.
  virtual std::shared_ptr<IDataService> GetService(const std::shared_ptr<IMBClient>& client, std::string_view name) = 0;

  virtual std::shared_ptr<IMBClient> CreateClient(std::int32_t kind, std::string_view name) = 0;
  virtual void RemoveClient(std::string_view name) = 0;
  virtual std::shared_ptr<IMBClient> FindClientBySession(const ISession& session) const = 0;
  virtual std::shared_ptr<IMBClient> FindClientBySessionName(std::string_view name) const = 0;
  virtual std::shared_ptr<IMBClient> FindClientByUserKey(std::string_view userKey) const = 0;
  virtual std::shared_ptr<IMBClient> GetCurrentClient() const = 0;
  virtual std::vector<std::shared_ptr<IMBClient>> GetClients() const = 0;

  virtual void AddEventHook(const std::shared_ptr<IEventHook>& hook) = 0;
  virtual void RemoveEventHook(const IEventHook* hook) = 0;

  // Fires on the first tick at which more than `seconds` have passed. The callback is kept weakly.
  virtual std::uint32_t SetTimer(std::int32_t seconds, std::weak_ptr<IMBTimer> callback) = 0;
  virtual void KillTimer(std::uint32_t timerId) = 0;

  virtual void SetV(std::string_view key, const Values& arguments) = 0;
  virtual Values GetV(std::string_view key, const Values& arguments = {}) const = 0;

  // The user's choice of a host for a cluster; `balance`: the program chooses.
  virtual void SelectHost(std::string_view clusterId, std::string_view hostId, bool balance) = 0;
  struct HostChoice {
    std::string hostId;
    bool balance = false;
  };
  virtual std::optional<HostChoice> GetSelectedHost(std::string_view clusterId) const = 0;
  virtual void ReloadServerList() = 0;
  virtual std::int32_t NextSequence() = 0;
  virtual void ClearCache() = 0;

  virtual ISessionManager& GetSessionManager() = 0;
  virtual CSysRSManager& GetRSManager() = 0;
};

}  // namespace vyr::mobile
