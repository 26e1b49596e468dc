// `CDataModel`: the services of the core by name, and its configuration files by path.
//
// A service is made when it is first asked for, once for each client context (none: the global services). Two names
// lead to a class, each to a service of its own. Any thread may call; no lock is held while a service is made,
// told or destroyed.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "sessions/core.h"

class CDataModel {
 public:
  explicit CDataModel(vyr::mobile::IAppCore& core) : core_(core) {}

  // One that was registered earlier under the same name is replaced.
  void RegisterClass(vyr::mobile::ServiceClass serviceClass);
  // Null for a name that nobody registered.
  std::shared_ptr<vyr::mobile::IDataService> GetService(const std::shared_ptr<vyr::mobile::IMBClient>& client,
                                                        std::string_view name);
  // The services of a client context end with it.
  void RemoveClient(const std::shared_ptr<vyr::mobile::IMBClient>& client);

  // One object for each path, whatever kind is asked for later. Files ending in ".dax" are enciphered.
  std::shared_ptr<vyr::mobile::ILocalCfg> GetLocalCfg(const std::string& path, vyr::mobile::CfgKind kind,
                                                      bool readOnly);
  std::shared_ptr<vyr::mobile::ILocalCfg> FindLocalCfg(const std::string& path) const;
  void ReleaseLocalCfg(const std::string& path);  // empties it
  // For the files that are open.
  void AddCfgHook(const std::shared_ptr<vyr::mobile::ICfgHook>& hook);
  void RemoveCfgHook(const vyr::mobile::ICfgHook* hook);

  // Every service gives up what is under way.
  void ShutdownServices();
  // Destroys services, then files. No service is made any more.
  void Clear();

 private:
  using Services = std::map<std::string, std::shared_ptr<vyr::mobile::IDataService>, std::less<>>;

  std::shared_ptr<vyr::mobile::IDataService> findService(const std::shared_ptr<vyr::mobile::IMBClient>& client,
                                                         std::string_view name) const;
  std::vector<std::shared_ptr<vyr::mobile::IDataService>> allServices() const;
  std::vector<std::shared_ptr<vyr::mobile::ILocalCfg>> allFiles() const;

  vyr::mobile::IAppCore& core_;
  mutable std::mutex lock_;  // guards all below
  bool closed_ = false;      // for new services
  // By owner, not by address: a later context may get the address of one that is gone.
  std::map<std::weak_ptr<vyr::mobile::IMBClient>, Services, std::owner_less<>> services_;
  std::map<std::string, std::shared_ptr<vyr::mobile::ILocalCfg>> files_;
  std::map<std::string, vyr::mobile::ServiceClass, std::less<>> byClassName_, byServiceName_;
};
