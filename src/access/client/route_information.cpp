#include "access/client/route_information.h"

#include <algorithm>

#include "foundation/config/json/json_parser.h"
#include "foundation/config/xml/xml_profile.h"
#include "foundation/system/path_texts.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

// The first route that fits, when it has a group.
const CallRoute* routeOf(const std::vector<CallRoute>& routes, std::string_view call) {
  const auto found = std::ranges::find_if(
      routes, [call](const CallRoute& route) { return clibMatchWildcard(call, route.calls.c_str()); });
  return found == routes.end() || found->group.empty() ? nullptr : &*found;
}

}  // namespace

std::vector<CallRoute> readCallRoutes(const CXMLProfileSection& engine) {
  std::vector<CallRoute> routes;
  const CXMLProfileEnumerator elements(engine.Child("JobOptionRIGroup"), "Route");
  for (XMLNODE* at = elements.GetHeadPosition(); at;) {
    const CXMLProfileSection element = elements.GetNext(at);
    routes.push_back({.calls = std::string(element.GetString("Call", "*").view()),
                      .group = std::string(element.GetString("Cluster").view()),
                      .expiry = std::chrono::seconds(element.GetInt("ExpireTime", 900))});
  }
  return routes;
}

void RouteInformation::apply(const std::vector<CallRoute>& routes, std::string_view call, const JsonHandle& document,
                             Time now) {
  const CallRoute* const route = routeOf(routes, call);
  if (!route) return;
  std::string known;
  {
    const std::lock_guard guard(lock_);
    const auto entry = entries_.find(route->group);
    if (entry != entries_.end() && now - entry->second.lastUse > route->expiry) {
      entries_.erase(entry);
    } else if (entry != entries_.end()) {
      entry->second.lastUse = now;
      known = entry->second.route;
    }
  }
  const char* const name = known.empty() ? "RIR" : "RI";
  clibJsonSetChild(document, name, clibJsonNewString(TClibStr(known.empty() ? std::string_view("1") : known)));
}

void RouteInformation::save(const std::vector<CallRoute>& routes, std::string_view call, std::string_view option,
                            Time now) {
  const CallRoute* const route = routeOf(routes, call);
  if (!route) return;
  std::string named;
  if (!option.empty()) {
    const JsonHandle given = clibJsonGetChild(clibJsonParseText(option), "RI");
    if (!given || clibJsonGetType(given) == JT_NULL) return;
    named = clibJsonGetString(given).view();
  }
  const std::lock_guard guard(lock_);
  entries_[route->group] = {std::move(named), now};
}

void RouteInformation::clear() {
  const std::lock_guard guard(lock_);
  entries_.clear();
}

}  // namespace vyr::ulmex
