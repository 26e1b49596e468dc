// The host of each cluster that answered best, remembered for each network from run to run.
//
// "BestHost" in datacache.json is an array of rows [cluster, network kind, network name, host, seconds since 1970].
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "foundation/config/config_file.h"

namespace vyr::mobile {

struct Network {
  std::int32_t kind = 1;  // 0: there is none
  std::string name{};

  bool operator==(const Network&) const = default;
};

struct BestHost {
  enum Source {
    none = 0,
    fresh = 1,             // this network, less than half an hour ago
    old = 2,               // this network
    otherNetworkName = 3,  // a network of this kind
    otherNetwork = 4,
    alternative = 5,  // the newest one that isn't fresh
  };
  Source source = none;
  std::int32_t hostId = 0;
};

// Any thread may call. The file is written without the lock held.
class BestHosts {
 public:
  void load(const std::shared_ptr<ILocalCfg>& file);

  BestHost find(std::int32_t cluster, const Network& network, bool wantAlternative, std::int64_t now) const;
  void remember(std::int32_t cluster, const Network& network, std::int32_t hostId, std::int64_t now);

 private:
  struct Record {
    std::int32_t cluster;
    Network network;
    std::int32_t hostId;
    std::int64_t time;
  };

  mutable std::mutex lock_;
  std::shared_ptr<ILocalCfg> file_;
  std::vector<Record> records_;  // in the order of the file's rows
};

}  // namespace vyr::mobile
