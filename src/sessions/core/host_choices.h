// The hosts that the user chose, one for a cluster. Any thread may ask.
#pragma once

#include <map>
#include <mutex>
#include <string>

#include "sessions/core.h"

namespace vyr::mobile {

// Whether the server list allows the choice: the cluster has the host, or the program chooses. A cluster that the list
// doesn't know allows everything.
enum class HostCheck { unknownCluster, allowed, refused };
HostCheck checkHostChoice(std::string_view serverList, std::string_view clusterId, const IAppCore::HostChoice& choice);

// The IDs of its hosts.
std::vector<std::string> hostsOfCluster(std::string_view serverList, std::string_view clusterId);

class HostChoices {
 public:
  void set(std::string_view clusterId, IAppCore::HostChoice choice);
  std::optional<IAppCore::HostChoice> find(std::string_view clusterId) const;

 private:
  mutable std::mutex lock_;
  std::map<std::string, IAppCore::HostChoice, std::less<>> choices_;
};

}  // namespace vyr::mobile
