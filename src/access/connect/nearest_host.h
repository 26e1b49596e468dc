// Finds the best host of a client's cluster without connecting the client: each is asked for its load on a thread and a
// connection of its own. It waits, so it isn't for the engine's threads; there the open job makes the same choice. For
// plug-ins and editions; nothing here uses it.
#pragma once

#include "access/client/cluster_client.h"
#include "net/site_score.h"

class CTAHostFinder final : public net::ScoringFinder<CSiteFinder> {
 public:
  // Takes the engine's proxies and the hosts that the cluster's filter accepts. Once, before `FindNearSite`.
  void PrepareForClient(std::shared_ptr<CTAClient> client);
  std::int32_t hostIdOf(std::size_t site) const { return hostIds_.at(site); }

 private:
  bool ProbeSite(SiteProbe& probe, SiteResult& result) override;
  std::uint32_t RecvProbe(SiteProbe& probe, std::string& packet) const;

  std::shared_ptr<CTAClient> client_;
  std::vector<std::int32_t> hostIds_;
};
