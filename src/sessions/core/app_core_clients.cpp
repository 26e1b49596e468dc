// The client contexts and services of the core.
#include <algorithm>
#include <iterator>
#include <ranges>

#include "foundation/config/json/json_parser.h"
#include "sessions/core/app_core.h"

using namespace vyr::mobile;

std::shared_ptr<IMBClient> CAppCore::CreateClient(std::int32_t kind, std::string_view name) {
  if (auto known = FindClientBySessionName(name)) return known;
  auto session = sessions_.CreateSession(name, true);
  if (!session) return nullptr;
  const auto client = std::make_shared<CMBClient>(*this, kind, name, session);
  session->AddEventHook(client);
  const std::lock_guard held(lock_);
  clients_.push_back(client);
  return client;
}

void CAppCore::RemoveClient(std::string_view name) {
  const auto client = FindClientBySessionName(name);
  if (!client) return;
  {
    const std::lock_guard held(lock_);
    std::erase(clients_, client);
  }
  services_.RemoveClient(client);
}

std::vector<std::shared_ptr<IMBClient>> CAppCore::GetClients() const {
  const std::lock_guard held(lock_);
  return clients_;
}

template <typename Matches>
std::shared_ptr<IMBClient> CAppCore::findClient(Matches matches) const {
  const auto clients = GetClients();
  const auto found = std::ranges::find_if(clients, matches);
  return found == clients.end() ? nullptr : *found;
}

std::shared_ptr<IMBClient> CAppCore::FindClientBySession(const ISession& session) const {
  return findClient([&](const auto& client) { return client->GetSession().get() == &session; });
}
std::shared_ptr<IMBClient> CAppCore::FindClientBySessionName(std::string_view name) const {
  return findClient([&](const auto& client) { return client->GetName() == name; });
}
std::shared_ptr<IMBClient> CAppCore::FindClientByUserKey(std::string_view userKey) const {
  return findClient([&](const auto& client) { return client->GetUserKey() == userKey; });
}
std::shared_ptr<IMBClient> CAppCore::FindClientByUserID(std::string_view userId) const {
  return findClient([&](const auto& client) { return client->GetUserID() == userId; });
}

void CAppCore::SetCurrentClient(std::string_view userKey) {
  const std::lock_guard held(lock_);
  currentUserKey_ = userKey;
}

std::string CAppCore::GetCurrentClientKey() const {
  const std::lock_guard held(lock_);
  return currentUserKey_;
}

std::shared_ptr<IMBClient> CAppCore::GetCurrentClient() const {
  const std::string userKey = GetCurrentClientKey();
  return userKey.empty() ? nullptr : FindClientByUserKey(userKey);
}

std::shared_ptr<vyr::ulmex::IClient> CAppCore::engineClient(const std::string& sessionName) const {
  const auto named = sessionName.empty() ? nullptr : FindClientBySessionName(sessionName);
  const auto client = named ? named : GetCurrentClient();
  return client ? client->GetSession()->GetClient() : nullptr;
}

void CAppCore::RegisterService(ServiceClass serviceClass) { services_.RegisterClass(std::move(serviceClass)); }

std::shared_ptr<IDataService> CAppCore::GetService(const std::shared_ptr<IMBClient>& client, std::string_view name) {
  return services_.GetService(client, name);
}

std::int32_t CAppCore::RouteCfgData(const std::shared_ptr<IMBClient>& client, std::string_view serviceName,
                                    const std::string& data, const vyr::Values& further) {
  if (serviceName != "CfgService" && serviceName != "HQDataService" && serviceName != "SelfStockDS") return 0;
  const auto service = GetService(client, serviceName);
  if (!service) return 1;
  if (serviceName == "CfgService") {
    vyr::Values arguments = {data};
    std::ranges::copy(further | std::views::take(2), std::back_inserter(arguments));
    return std::int32_t(vyr::numberAt(service->Get("CfgData", arguments), 0));
  }
  if (serviceName == "HQDataService") {
    const std::int32_t refused = service->Set("RedirectData", {0, data});
    return refused ? refused : service->Execute(std::int32_t(vyr::numberAt(further, 2)), "", 0);
  }
  const JsonHandle group = clibJsonParseText(data);
  if (clibJsonGetType(group) == JT_NULL) return 1;
  const std::string name = clibJsonGetText(group, "GroupName");
  const std::int32_t refused =
      service->Set("GroupName", {name, clibJsonGetBool(clibJsonGetChild(group, "LocalChange"))});
  return refused ? refused : service->Execute(0, "", 0);
}

void CAppCore::AddEventHook(const std::shared_ptr<IEventHook>& hook) { sessions_.AddEventHook(hook); }
void CAppCore::RemoveEventHook(const IEventHook* hook) { sessions_.RemoveEventHook(hook); }
