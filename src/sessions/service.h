// The face of a service of the core: an object made by name, one for each client context or one for all.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "access/values.h"

namespace vyr::mobile {

class IAppCore;
class IMBClient;

// Services are ordinary typed classes; who knows the class calls its operations. These keyed ones are the
// thin face for callers that know a service by name only.
class IDataService {
 public:
  virtual ~IDataService() = default;

  virtual std::int32_t Set(std::string_view key, const Values& arguments = {}) = 0;  // 1: not a key of this service
  virtual Values Get(std::string_view key, const Values& arguments = {}) = 0;
  virtual std::int32_t Execute(std::int32_t number, std::string_view text, std::int32_t option) = 0;
  virtual void Shutdown() {}  // before the sessions' threads have ended: give up what is under way
};

// How the registry makes a service. Both names lead to it, each to an object of its own.
struct ServiceClass {
  std::string className;    // "CDataCache"
  std::string serviceName;  // "DataCache"
  // `client` is null for a global service.
  std::function<std::shared_ptr<IDataService>(const std::shared_ptr<IMBClient>& client, IAppCore& core)> make;
};

}  // namespace vyr::mobile
