/*
 * Turns the cluster elements of the server list into CTACluster objects and keeps them in one list
 * that several threads share. A load parses everything first without the lock, then merges the
 * result under it. What the list holds are pointers to constant objects: a change builds a new
 * object and swaps the pointer, so a reader who took one earlier goes on with the old state and
 * needs no lock. Lookups go by ID, one after the other, and the order of the list matters where
 * the first cluster serves as the fallback.
 */
#include "access/clusters/cluster.h"

#include <algorithm>
#include <utility>

#include "foundation/config/xml/xml_profile.h"
#include "foundation/text/numbers.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

// The fallback counts just when the attribute is absent. Signed values travel as unsigned and are
// cast back by the caller: DefHost's fallback of -1 passes as 4294967295 and is -1 again in the
// cluster.
std::uint32_t numberOf(const CXMLProfileSection& section, std::string_view key, std::uint32_t otherwise) {
  const auto text = section.Find(key);
  return text ? std::uint32_t(clibStrToLong(*text)) : otherwise;
}

std::string textOf(const CXMLProfileSection& section, std::string_view key) {
  return std::string(section.GetString(key).view());
}

bool flagOf(const CXMLProfileSection& section, std::string_view key) { return clibStrToBool(section.GetString(key)); }

// Two spellings of one setting are in use; the second is the right one.
std::string_view spelling(const CXMLProfileSection& section, std::string_view old, std::string_view right) {
  // The right spelling wins when both are present. With neither, the old key is returned, its
  // lookup fails as well and the caller's fallback applies, such as 20 for the weight.
  return section.Find(right) ? right : old;
}

CTAHost readHost(const CXMLProfileSection& section) {
  // The fallback of 0 isn't reached from readCluster, which drops elements without an ID
  // beforehand.
  return {.id = std::int32_t(numberOf(section, "ID", 0)),
          .name = textOf(section, "Name"),
          .address = textOf(section, "Addr"),
          .port = std::uint16_t(numberOf(section, "Port", 0)),
          .weightFactor = numberOf(section, "WeightFactor", 0),
          .connections = std::int32_t(numberOf(section, "CN", 1)),
          .carrier = textOf(section, "YYS"),
          .addressIPv6 = textOf(section, "AddrIPV6"),
          .useIPv6 = flagOf(section, "UseIPV6"),
          .pkiType = std::uint8_t(numberOf(section, "PKIType", 5))};
}

CTACluster readCluster(const CXMLProfileSection& section) {
  CTACluster cluster{.id = std::int32_t(numberOf(section, "ID", 0)),
                     .name = textOf(section, "Name"),
                     .defaultHost = std::int32_t(numberOf(section, "DefHost", std::uint32_t(-1))),
                     .balance = flagOf(section, "Balance"),
                     .sslBalance = flagOf(section, "SSLBalance"),
                     .onlyMatchCarrier = flagOf(section, spelling(section, "OnlyMathYYS", "OnlyMatchYYS")),
                     .matchCarrierWeight = numberOf(section, spelling(section, "MathYYSWeight", "MatchYYSWeight"), 20),
                     .hosts = {},
                     .siteFilter = {}};
  const CXMLProfileEnumerator hosts(section, "Host");
  for (XMLNODE* at = hosts.GetHeadPosition(); at;) {
    const CXMLProfileSection element = hosts.GetNext(at);
    // Tested before reading, because readHost would turn a missing ID into 0 and the element would
    // pass for host 0.
    if (!element.Find("ID")) continue;
    CTAHost host = readHost(element);
    // The first host with an ID counts. The pointer serves as a mere test here: the push_back
    // below may move the hosts and leave it dangling.
    if (cluster.FindHost(host.id)) continue;
    // Both flags are read from the cluster's element, not the host's, and copied to each host. A
    // site filter is given nothing but the host, so this is how it gets to see them.
    host.siteFlags = numberOf(section, "SiteFlags", 0);
    host.siteMoreFlags = numberOf(section, "SiteMoreFlags", 0);
    cluster.hosts.push_back(std::move(host));
  }
  return cluster;
}

}  // namespace

void Clusters::load(const CXMLProfileSection& engine, bool replace) {
  std::vector<CTACluster> loaded;
  const CXMLProfileEnumerator elements(engine.Child("ClusterGroup"), "Cluster");
  for (XMLNODE* at = elements.GetHeadPosition(); at;) {
    const CXMLProfileSection element = elements.GetNext(at);
    if (!element.Find("ID")) continue;
    CTACluster cluster = readCluster(element);
    // Repeats are dropped within the list first. Otherwise, with `replace`, a second element of
    // the same ID would displace the first one in the merge below.
    if (std::ranges::find(loaded, cluster.id, &CTACluster::id) == loaded.end()) loaded.push_back(std::move(cluster));
  }

  const std::lock_guard guard(lock_);
  // The merge adds and replaces but doesn't remove: a cluster that the new list lacks stays. A
  // replaced one keeps its position, so the first cluster remains the first.
  for (CTACluster& cluster : loaded) {
    const auto known = std::ranges::find(clusters_, cluster.id, [](const Cluster& each) { return each->id; });
    if (known == clusters_.end()) {
      clusters_.push_back(std::make_shared<const CTACluster>(std::move(cluster)));
    } else if (replace) {
      // The filter is set by the program and not by the list, so it must be carried over before
      // the old object is let go.
      cluster.siteFilter = (*known)->siteFilter;
      *known = std::make_shared<const CTACluster>(std::move(cluster));
    }
  }
}

Clusters::Cluster Clusters::find(std::int32_t id) const {
  // The pointer is copied under the lock, and the copy keeps the cluster alive after the lock is
  // released.
  const std::lock_guard guard(lock_);
  const auto found = std::ranges::find(clusters_, id, [](const Cluster& each) { return each->id; });
  return found == clusters_.end() ? nullptr : *found;
}

Clusters::Cluster Clusters::findOrFirst(std::int32_t id) const {
  // `find` takes the lock itself and the mutex isn't recursive, so it has to be called before the
  // guard below.
  if (Cluster found = find(id)) return found;
  const std::lock_guard guard(lock_);
  return clusters_.empty() ? nullptr : clusters_.front();
}

std::vector<Clusters::Cluster> Clusters::all() const {
  const std::lock_guard guard(lock_);
  return clusters_;
}

bool Clusters::setSiteFilter(std::int32_t id, std::function<bool(const CTAHost&)> filter) {
  const std::lock_guard guard(lock_);
  const auto found = std::ranges::find(clusters_, id, [](const Cluster& each) { return each->id; });
  if (found == clusters_.end()) return false;
  // Works on a copy, since other threads may be reading the present object without the lock. An
  // empty `filter` lets all hosts in again.
  auto changed = std::make_shared<CTACluster>(**found);
  changed->siteFilter = std::move(filter);
  *found = std::move(changed);
  return true;
}

}  // namespace vyr::ulmex

// The result points into `hosts`: it holds as long as the cluster lives and its hosts aren't added
// to.
const CTAHost* CTACluster::FindHost(std::int32_t hostId) const {
  const auto found = std::ranges::find(hosts, hostId, &CTAHost::id);
  return found == hosts.end() ? nullptr : &*found;
}
