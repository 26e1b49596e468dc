// "ProtocolSZSDK2VYRSrc": lets a feed outside the core serve level 2 of Shanghai; only with "Public"/"UserSZYL2". There
// is one for all sessions.
//
//   4655, 4671, 4680   go to the feed as the local answer {"FuncID", "Data", "JobID"}
//   4650, 4651         go to the server every ten seconds; its answer is brought up to the feed's latest snapshot
//
//   Set "SetAnsData"   JSON {"JobID", "FuncID", "Data"}                      the feed's answer
//   Set "SetPushData"  JSON {"FuncID", "Data", "HQInfo"}, code, market       for the quote maintenance
//
// Nothing waits for the feed longer than a few seconds: then there is the server's last answer, or an error.
#pragma once

#include <map>

#include "marketdata/security_key.h"
#include "sessions/core.h"
#include "sessions/messages/json_object.h"

class CProtocolSZSDK2VYRSrc final : public CDataServiceBase, public vyr::mobile::IMBTimer {
 public:
  using Message = vyr::mobile::SessionMessage;

  CProtocolSZSDK2VYRSrc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  bool IsCloudL2Covered(int target, const marketdata::SecurityKey& security) const;

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  void OnRegistered() override;
  void OnTimer(std::uint32_t) override;
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession&, const Message& message) override;
  void OnNotSent(vyr::mobile::ISession&, const Message& message) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession&, const Message& message) override;

 private:
  // The server's answer to one request: others may ask for other fields.
  struct Side {
    int function = 0;
    std::string stored{};
    std::int64_t storedAt = 0;
    std::optional<std::uint64_t> refreshJob{};
    std::vector<Message> held{};
  };
  struct CloudL2StockCache {
    std::map<std::string, Side> sides;  // by request; those of 4650 sort first
    std::string baseQuote;              // the latest of any side
    std::string snapshot;
    JsonHandle feedData;  // from which it was made
    std::int64_t snapshotAt = 0;
    std::optional<std::int64_t> waitsSince;  // for a snapshot
  };
  struct Passed {
    marketdata::SecurityKey security;
    std::string request;
  };
  struct AtFeed {
    Message message;
    std::string request;
    std::int64_t since = 0;
  };
  // Made under the lock, delivered after it. Without a body: an error.
  using Deliveries = std::vector<std::pair<Message, std::string>>;

  bool OnJobError(const vyr::ulmex::IJob&, std::uint64_t) override { return true; }
  vyr::mobile::HookResult serveQuote(const Message& message, const marketdata::SecurityKey& security);
  void handToFeed(const Message& message, const marketdata::SecurityKey& security);
  void takeFeedAnswer(const messages::JsonObject& answer);
  void takeFeedPush(const messages::JsonObject& push, const marketdata::SecurityKey& security);
  vyr::mobile::HookResult endRefresh(const Message& message, bool hasAnswer);
  static void merge(CloudL2StockCache& cache, Side& side);
  static void release(Side& side, Deliveries& deliveries);
  static void endWaiting(CloudL2StockCache& cache, Deliveries& deliveries);
  static void deliver(Deliveries deliveries);

  const bool isOn_;
  vyr::mobile::PendingJobs<Passed> passed_;

  std::mutex cacheLock_;  // guards all below
  std::int64_t now_ = 0;  // ticks of the core
  std::map<marketdata::SecurityKey, CloudL2StockCache> caches_;
  std::map<std::uint64_t, AtFeed> atFeed_;              // by the job's number
  std::map<std::string, std::string> serverSnapshots_;  // by code
};
