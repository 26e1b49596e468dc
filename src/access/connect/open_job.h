// Connects a client: to one host of its cluster, or to all at once, of which the best one is kept.
//
//   every host: connecting -> asked for its load -> answered
//   the choice: as soon as enough have answered, or all have ended (host_score.h)
//
// Until then the connections are the job's own: when it fails, is cancelled or late, they end with it, and the client
// is as it was before.
#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "access/client/cluster_client.h"
#include "access/clusters/cluster.h"
#include "access/connect/host_score.h"
#include "access/engine/job_life.h"
#include "net/skep/peer_options.h"

class CTAJob_Open : public CTAOriginJob {
 public:
  using Time = std::chrono::steady_clock::time_point;

  explicit CTAJob_Open(vyr::ulmex::JobKind kind = vyr::ulmex::JobKind::open) : CTAOriginJob(kind) {}

  // Set: "UseCustomHost" name, address, port, weight; "UseCustomHostEx" the same with IPv6 address and its use;
  //   "HostID" one host of the client's cluster (all three replace the cluster), "UseBalance", "ConnectOnly",
  //   "ConnectTimeout" in milliseconds, "BalanceTimeout" in seconds, "YYS" the user's network operator, "UseIPV6",
  //   "IPV4ToIPV6" a prefix, "ProXY", "ProXYEx", "VYRProXY", "ConnectSlidWindowSize".
  // Get: "LoaderInfo", a line for each host that was compared.
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

  // By the engine's timer, ten times a second. False when there is nothing left to choose.
  bool OnChoiceTick(Time now);

  void OnTransaction(CSkepPeer& peer, SkepReport& report) override;

 protected:
  bool NeedsConnection() const override { return false; }
  void BuildRequest() override;
  void OnOtherCommand(std::int32_t command) override;
  void OnEnd() override;

  // The host is chosen. `TakeConnection` follows at once, or after more was said to it.
  virtual void OnChosen() { TakeConnection(); }
  // An answer of the chosen host.
  virtual void OnChosenAnswer(SkepReport& /*report*/) {}
  const std::shared_ptr<CTAPeer>& chosenPeer() const { return chosen_.peer; }
  // From now on the connection is the client's, and the job has succeeded. False when it has just been lost.
  bool TakeConnection();

 private:
  struct Candidate {
    CTAHost host;
    std::shared_ptr<CTAPeer> peer;
    Time connected = {}, finished = {};  // unset until then
    std::optional<HostLoad> load = {};   // it answered well
    std::optional<vyr::ulmex::JobError> error = {};

    bool isFinished() const { return finished != Time(); }
    bool isUsable() const;  // connected, and its load allows one client more
  };

  void addCustomHost(const vyr::Values& arguments, bool withIPv6);
  std::vector<CTAHost> hostsToTry(const CTACluster& cluster) const;
  std::string GetHostAddrText(const CTAHost& host) const;
  bool matchesCarrier(const CTAHost& host) const { return host.carrier.find(carrier_) != std::string::npos; }
  void connect(const CTAHost& host);
  void onConnected(Candidate& candidate);
  void onLoad(Candidate& candidate, SkepReport& report);
  vyr::ulmex::ChoiceState choiceState() const;
  Candidate* bestCandidate();  // null when none is usable; notes every score in `loaderInfo_`
  void choose();               // unless it is too early
  void takeKeyTypeOfHost();
  std::uint32_t weightOf(const CTAHost& host) const;
  std::uint32_t score(const Candidate& candidate);
  vyr::ulmex::JobError failure() const;

  std::shared_ptr<CTACluster> ownCluster_;  // when the job has hosts of its own
  bool useBalance_ = false, connectOnly_ = false;
  std::chrono::milliseconds connectTimeout_{0}, choiceTimeout_{0};
  int window_ = 0;
  std::string carrier_, ipv6Prefix_;
  std::optional<bool> useIPv6_;
  std::vector<std::pair<std::string, vyr::Values>> proxyKeys_;
  std::string loaderInfo_;

  std::shared_ptr<const CTACluster> cluster_;  // the one in use
  std::vector<Candidate> candidates_;
  Candidate chosen_;
  Time start_ = {};
  vyr::ulmex::ChoiceRules rules_;
  bool isConnecting_ = false;  // this job, and no other, has put the client into that state
  std::atomic<bool> isChoosing_ = false;
};
