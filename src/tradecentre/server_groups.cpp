#include "tradecentre/server_groups.h"

#include <algorithm>

namespace tradecentre {

std::optional<std::size_t> ServerGroup::defaultPosition() const {
  const auto found = std::ranges::find(servers, defaultSite, &ServerRecord::siteId);
  return found == servers.end() ? std::nullopt : std::optional(std::size_t(found - servers.begin()));
}

void ServerGroups::SetServerGroup(std::uint32_t id, ServerGroup group) {
  const std::lock_guard guard(groupsLock_);
  groups_[id] = std::move(group);
}

std::optional<ServerGroup> ServerGroups::GetServerGroup(std::uint32_t id) const {
  const std::lock_guard guard(groupsLock_);
  const auto found = groups_.find(id);
  return found == groups_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<ServerGroup> ServerGroups::GetGroupServers(const CTcClient* client, std::uint32_t id) const {
  std::optional<ServerGroup> group = GetServerGroup(id);
  if (!group) return group;
  if (group->filter)
    std::erase_if(group->servers, [&](const ServerRecord& server) { return !group->filter(client, server); });
  for (ServerRecord& server : group->servers)
    server.tunnelMode = ResolveTunnelMode(server.tunnelMode, group->tunnelMode);
  return group;
}

bool ServerGroups::SetGroupDefaultSite(std::uint32_t id, std::int32_t site) {
  const std::lock_guard guard(groupsLock_);
  const auto found = groups_.find(id);
  if (found == groups_.end()) return false;
  found->second.defaultSite = site;
  found->second.chosenAt = std::chrono::steady_clock::now();
  return true;
}

std::uint32_t ServerGroups::ResolveTunnelMode(std::uint32_t ofServer, std::uint32_t ofGroup) const {
  for (const std::uint32_t mode : {ofServer, ofGroup, globalTunnelMode})
    if (mode != 0) return mode;
  return kAsTheServerSays;
}

}  // namespace tradecentre
