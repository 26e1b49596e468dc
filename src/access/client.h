// The interface of an engine client: one logical user of one cluster of servers, over at most one connection.
#pragma once

#include <cstdint>
#include <string_view>

#include "access/values.h"

namespace vyr::ulmex {

enum class ConnectionState { idle = 1, connecting = 2, connected = 3 };

class IClient {
 public:
  virtual ~IClient() = default;

  // Keys such as "IdentityInfo", "ClusterID", "JobTimeOut", "MachineInfoItem"; see the client's own header.
  // Unknown keys give false (`Set`) or nothing (`Get`) and a log line.
  virtual bool Set(std::string_view key, const Values& arguments = {}) = 0;
  virtual Values Get(std::string_view key) const = 0;

  virtual ConnectionState connectionState() const = 0;
  virtual std::int32_t clusterId() const = 0;
  virtual std::int32_t hostId() const = 0;  // 0 while not connected
};

}  // namespace vyr::ulmex
