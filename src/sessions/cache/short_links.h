// "MoreLinkSvc": keeps the quote session responsive on a slow network. Off unless the settings say so.
//
// With "HQ"/"UseReqLimit" only a few requests are under way at a time and the others queue; a queue that grows too
// long is cancelled. The times of the answers tell whether the network is weak, which other services read in the
// core's memory file. While it is, the security that was just opened goes first.
//
// With "HQ"/"UseHQShortLink" requests also travel over short links (short_link.h) while the network is weak or the
// quote session is down. One more link asks the servers which host is best for them.
//
//   Set "OneStockStart" (code, market), "OneStockEnd"   cancel what waits; 1 while the service is off
//   Get "WeakNetworkFlag"
#pragma once

#include <array>
#include <chrono>
#include <deque>
#include <set>

#include "marketdata/security_key.h"
#include "sessions/cache/short_link.h"

class CMoreLinkSvc final : public CDataServiceBase, public vyr::mobile::IMBTimer {
 public:
  using Time = std::chrono::steady_clock::time_point;

  CMoreLinkSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core,
               std::function<Time()> clock = std::chrono::steady_clock::now);

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& = {}) override;

  void OnRegistered() override;
  void Shutdown() override;
  void OnSessionNotify(vyr::mobile::ISession& session) override;
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession& session,
                                         const vyr::mobile::SessionMessage& message) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& message) override;
  void OnTimer(std::uint32_t timerId) override;

 private:
  using Message = vyr::mobile::SessionMessage;
  using Link = std::shared_ptr<CShortLink>;

  struct Settings {
    explicit Settings(vyr::mobile::IAppCore& core);

    bool usesLinks, limitsRequests, linksTouch;
    std::string sessionName, clusterId;
    std::chrono::milliseconds averageLimit, oneLimit, openingTime;
    std::size_t mostLinks, mostUnderWay;
    int idleSeconds;
    std::set<std::string, std::less<>> linkCalls;
  };
  struct UnderWay {
    Time since;
    bool isQuote;
  };
  struct OpenedSecurity {
    marketdata::SecurityKey security;
    Time since;
  };

  // With the lock held.
  bool isOpening() const;
  bool isUrgent(const vyr::ulmex::IJob& job) const;
  std::optional<Message> takeNext();

  void dispatch();
  bool mayTakeLink(const vyr::ulmex::IJob& job) const;
  bool TrySendOnShortLink(const Message& request);
  CShortLink::Setup linkSetup(std::string sessionName, std::string hostId);
  void OnLinkConnected(bool isBalance, std::optional<std::int32_t> hostId);
  void setWeak(bool isWeak);
  void watchRequests();
  void closeLinks(int restedSeconds);
  void CancelAll();

  const Settings settings_;
  const std::function<Time()> clock_;
  std::uint32_t linkTimer_ = 0;
  Link balanceLink_;

  mutable std::mutex stateLock_;  // guards all below
  std::deque<Message> urgent_, ordinary_;
  std::unordered_map<std::uint64_t, UnderWay> underWay_;  // by job number
  std::optional<OpenedSecurity> opened_;
  std::array<std::chrono::steady_clock::duration, 8> waits_{};
  std::size_t nextWait_ = 0;
  bool isWeak_ = false, hasEnded_ = false;
  std::vector<Link> links_;
  std::string hostId_;
  int linksMade_ = 0, linkFailures_ = 10;  // links count as failing until one has connected
  std::optional<Time> balancedAt_;
};
