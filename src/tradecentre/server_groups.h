// The trading centres among which a client chooses when it connects by itself (sitechoice/), in groups by number.
// Whoever owns the model fills the table. Any thread may call.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "foundation/address/connection_options.h"

class CTcClient;

namespace tradecentre {

// Tunnel modes: how a connection is protected. 0 leaves it to the group, and then to the model.
constexpr std::uint32_t kOwnCipher = 1, kAsTheServerSays = 2, kSecureChannel = 3;

struct ServerRecord {
  std::int32_t siteId = 0;
  std::string name{};  // GBK
  std::string address{};
  std::uint16_t port = 0;
  std::uint32_t weights = 0;  // net/site_score.h
  std::uint32_t tunnelMode = 0;
};

struct ServerGroup {
  static constexpr std::int32_t kNoSite = -1;

  std::vector<ServerRecord> servers{};
  bool searchesFastest = false;  // for logins
  std::int32_t defaultSite = kNoSite;
  std::chrono::steady_clock::time_point chosenAt{};
  std::uint32_t tunnelMode = 0;
  PEEROPTIONS peerOptions{};
  std::function<bool(const CTcClient*, const ServerRecord&)> filter{};  // the client may be null

  std::optional<std::size_t> defaultPosition() const;
};

class ServerGroups {
 public:
  std::uint32_t globalTunnelMode = 0;  // set before the first client is made

  void SetServerGroup(std::uint32_t id, ServerGroup group);
  std::optional<ServerGroup> GetServerGroup(std::uint32_t id) const;
  // With the servers that its filter accepts, and their tunnel modes resolved.
  std::optional<ServerGroup> GetGroupServers(const CTcClient* client, std::uint32_t id) const;
  bool SetGroupDefaultSite(std::uint32_t id, std::int32_t site);
  std::uint32_t ResolveTunnelMode(std::uint32_t ofServer, std::uint32_t ofGroup) const;

 private:
  mutable std::mutex groupsLock_;  // guards the table; nothing is called under it
  std::map<std::uint32_t, ServerGroup> groups_;
};

}  // namespace tradecentre
