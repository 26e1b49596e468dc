// The servers of the server list: clusters of hosts that offer the same. Attributes of ClusterGroup in the engine's
// element:
//
//   Cluster   ID, Name, DefHost, Balance, SSLBalance, OnlyMatchYYS, MatchYYSWeight, SiteFlags, SiteMoreFlags
//   Host      ID, Name, Addr, Port, WeightFactor, CN, YYS, AddrIPV6, UseIPV6, PKIType
//
// Elements without an ID, and repeated ones, are left out.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class CXMLProfileSection;

struct CTAHost {
  std::int32_t id = -1;
  std::string name = {};
  std::string address = {};  // a name or an IPv4 address
  std::uint16_t port = 0;
  std::uint32_t weightFactor = 0;  // see connect/host_score.h
  std::int32_t connections = 1;    // that a channel opens
  std::string carrier = {};        // the network operators (YYS) that it is meant for
  std::string addressIPv6 = {};
  bool useIPv6 = false;
  std::uint8_t pkiType = 5;  // 5: whatever the client wishes
  std::uint32_t siteFlags = 0, siteMoreFlags = 0;
};

struct CTACluster {
  std::int32_t id = -1;
  std::string name = {};
  std::int32_t defaultHost = -1;
  bool balance = false;
  bool sslBalance = false;
  bool onlyMatchCarrier = false;
  std::uint32_t matchCarrierWeight = 20;
  std::vector<CTAHost> hosts = {};
  // Refuses hosts; without one all are welcome.
  std::function<bool(const CTAHost&)> siteFilter = {};

  const CTAHost* FindHost(std::int32_t hostId) const;
};

namespace vyr::ulmex {

// The clusters of an engine. Each stays as it is for whoever holds it, also when a new server list replaces it. Any
// thread may call.
class Clusters {
 public:
  using Cluster = std::shared_ptr<const CTACluster>;

  // Clusters that are known already stay, or with `replace` give way, with their filters kept.
  void load(const CXMLProfileSection& engine, bool replace);

  Cluster find(std::int32_t id) const;  // null when there is none
  Cluster findOrFirst(std::int32_t id) const;
  std::vector<Cluster> all() const;
  bool setSiteFilter(std::int32_t id, std::function<bool(const CTAHost&)> filter);

 private:
  mutable std::mutex lock_;        // guards what follows
  std::vector<Cluster> clusters_;  // in the order of the list
};

}  // namespace vyr::ulmex
