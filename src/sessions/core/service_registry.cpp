#include "sessions/core/service_registry.h"

#include <utility>
#include <vector>

using namespace vyr::mobile;

// --- services ---

void CDataModel::RegisterClass(ServiceClass serviceClass) {
  const std::lock_guard held(lock_);
  byClassName_.insert_or_assign(serviceClass.className, serviceClass);
  byServiceName_.insert_or_assign(serviceClass.serviceName, std::move(serviceClass));
}

std::shared_ptr<IDataService> CDataModel::findService(const std::shared_ptr<IMBClient>& client,
                                                      std::string_view name) const {
  const auto services = services_.find(client);
  if (services == services_.end()) return nullptr;
  const auto service = services->second.find(name);
  return service == services->second.end() ? nullptr : service->second;
}

std::shared_ptr<IDataService> CDataModel::GetService(const std::shared_ptr<IMBClient>& client, std::string_view name) {
  ServiceClass serviceClass;
  {
    const std::lock_guard held(lock_);
    if (auto service = findService(client, name)) return service;
    auto found = byServiceName_.find(name);
    if (found == byServiceName_.end()) {
      found = byClassName_.find(name);
      if (found == byClassName_.end()) return nullptr;
    }
    if (closed_) return nullptr;
    serviceClass = found->second;
  }
  const std::shared_ptr<IDataService> made = serviceClass.make(client, core_);
  if (!made) return nullptr;
  {
    const std::lock_guard held(lock_);
    if (closed_) return nullptr;
    // Another thread may have made the service first. Then its instance is used, and this one was never started.
    if (auto service = findService(client, name)) return service;
    services_[client][std::string(name)] = made;
  }
  made->OnRegistered();
  return made;
}

void CDataModel::RemoveClient(const std::shared_ptr<IMBClient>& client) {
  Services ended;
  {
    const std::lock_guard held(lock_);
    if (auto entry = services_.extract(client)) ended = std::move(entry.mapped());
  }
  for (const auto& [name, service] : ended) service->Shutdown();
}

std::vector<std::shared_ptr<IDataService>> CDataModel::allServices() const {
  const std::lock_guard held(lock_);
  std::vector<std::shared_ptr<IDataService>> all;
  for (const auto& [client, services] : services_)
    for (const auto& [name, service] : services) all.push_back(service);
  return all;
}

void CDataModel::ShutdownServices() {
  for (const auto& service : allServices()) service->Shutdown();
}

// --- files ---

std::shared_ptr<ILocalCfg> CDataModel::GetLocalCfg(const std::string& path, CfgKind kind, bool readOnly) {
  const std::lock_guard held(lock_);
  auto& file = files_[path];
  if (!file) file = openLocalCfg(kind, path, {.enciphered = path.ends_with(".dax"), .readOnly = readOnly});
  return file;
}

std::shared_ptr<ILocalCfg> CDataModel::FindLocalCfg(const std::string& path) const {
  const std::lock_guard held(lock_);
  const auto found = files_.find(path);
  return found == files_.end() ? nullptr : found->second;
}

void CDataModel::ReleaseLocalCfg(const std::string& path) {
  if (const auto file = FindLocalCfg(path)) file->Empty();
}

std::vector<std::shared_ptr<ILocalCfg>> CDataModel::allFiles() const {
  const std::lock_guard held(lock_);
  std::vector<std::shared_ptr<ILocalCfg>> all;
  for (const auto& [path, file] : files_) all.push_back(file);
  return all;
}

void CDataModel::AddCfgHook(const std::shared_ptr<ICfgHook>& hook) {
  for (const auto& file : allFiles()) file->AddHook(hook);
}

void CDataModel::RemoveCfgHook(const ICfgHook* hook) {
  for (const auto& file : allFiles()) file->RemoveHook(hook);
}

// --- end ---

void CDataModel::Clear() {
  decltype(services_) services;
  decltype(files_) files;
  {
    const std::lock_guard held(lock_);
    closed_ = true;
    services.swap(services_);
  }
  services.clear();  // they may still write their files
  const std::lock_guard held(lock_);
  files.swap(files_);
}
