// Some calls are answered by one of many servers, which wants to be found again: its answer names a route ("RI"), and
// the next call to the same group carries it, or asks for one ("RIR"). A route is forgotten when it lies unused.
#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/config/json/json_value.h"

class CXMLProfileSection;

namespace vyr::ulmex {

// Which calls do so: a pattern with * and ?, and their group.
struct CallRoute {
  std::string calls, group;
  std::chrono::seconds expiry{900};
};
// The elements JobOptionRIGroup/Route of the server list.
std::vector<CallRoute> readCallRoutes(const CXMLProfileSection& engine);

// The routes that one client knows. Any thread may call.
class RouteInformation {
 public:
  using Time = std::chrono::steady_clock::time_point;

  // Puts what is known for a call into the document that goes with it.
  void apply(const std::vector<CallRoute>& routes, std::string_view call, const JsonHandle& document, Time now);
  // Keeps the route that an answer's option names; an empty option forgets the known one.
  void save(const std::vector<CallRoute>& routes, std::string_view call, std::string_view option, Time now);
  void clear();

 private:
  struct Entry {
    std::string route;
    Time lastUse;
  };
  std::mutex lock_;                       // guards what follows
  std::map<std::string, Entry> entries_;  // by group
};

}  // namespace vyr::ulmex
