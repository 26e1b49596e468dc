// Clients that the server list itself declares. They connect by themselves and are found by name: the elements
// INetGroup/Host with UniqueName, ClusterID, the parts of an identity, AID, PSWD, UID, BTYPE, ATYPE, SID, RYYB, LYYB.
// RPCGroup/Host has UniqueName, ClusterID, Device, BuildName, ClientVer, Username, Password, ServerID, Domain,
// FromExtern, Partition, MSFlag and BalanceMode; its channel has as many clients for each host as the host's CN says.
#pragma once

#include <atomic>
#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <vector>

class CTAClient;
class CTAEngine;
class CXMLProfileSection;

class CTAChannel {
 public:
  enum class Balance { roundRobin, leastLoad };

  explicit CTAChannel(Balance balance = Balance::roundRobin) : balance_(balance) {}
  // Before the channel starts.
  void add(std::shared_ptr<CTAClient> client) { clients_.push_back(std::move(client)); }

  void Startup();
  void Shutdown();
  // Lets clients that lost their connection try again, once in `span`.
  void OnHeartBeatTimer(std::chrono::steady_clock::time_point now, std::chrono::seconds span);
  // A client that is ready; null when none is.
  std::shared_ptr<CTAClient> SelectClient();

 private:
  const Balance balance_;
  std::vector<std::shared_ptr<CTAClient>> clients_;
  std::atomic<std::uint32_t> turn_ = 0;
  std::chrono::steady_clock::time_point lastCheck_ = std::chrono::steady_clock::now();
};

namespace vyr::ulmex {

using Channels = std::map<std::string, std::unique_ptr<CTAChannel>, std::less<>>;
// Of elements with one name, the first counts.
Channels readChannels(const CXMLProfileSection& list, CTAEngine& engine);

}  // namespace vyr::ulmex
