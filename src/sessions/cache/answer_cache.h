// "DataCache": keeps the latest answers of quote requests and of configured calls (answer_store.h).
//
// It never answers a request with what it has kept: only "GetHQCacheData" gives old answers. Of identical requests in
// one batch it lets the first one go, and the others get its answer. While the network is weak it refuses requests
// for a security that is subscribed but not on the current page.
//
//   Get "GetBatchID"                                       -> the number of the batch
//   Get "GetHQCacheData"   function, "code,market,target"  -> the newest answer, if there is one
//   Get "GetKeyDataCache"  key, type                       -> the value, if there is one
//   Set "SetKeyDataCache"  key, type, value
//   Set "ClearCache"
//
// Without "Public"/"UserNewCache" only these work, and requests pass unseen.
#pragma once

#include <set>

#include "sessions/cache/answer_store.h"
#include "sessions/cache/request_batch.h"
#include "sessions/core.h"

class CDataCache final : public CDataServiceBase, public vyr::mobile::CCfgHookBase {
 public:
  CDataCache(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  std::uint32_t GetBatchID();
  vyr::mobile::AnswerStore& store() { return store_; }

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;

  void OnRegistered() override;
  void OnSessionNotify(vyr::mobile::ISession& session) override;
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession& session,
                                         const vyr::mobile::SessionMessage& message) override;
  void OnNotSent(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& message) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& message) override;
  void OnValueChanged(vyr::mobile::ILocalCfg&, std::string_view section, std::string_view key,
                      std::string_view value) override;

 private:
  // Requests that one answer serves.
  struct Identity {
    std::uint32_t batch;
    const vyr::mobile::ISession* session;
    vyr::mobile::AnswerStore::Request request;

    friend auto operator<=>(const Identity&, const Identity&) = default;
  };
  struct Flight {
    vyr::mobile::RequestBatches::Time since;
    std::vector<vyr::mobile::SessionMessage> followers{};
  };
  using Flights = std::map<Identity, Flight>;

  std::string cacheName(const vyr::ulmex::IJob& job) const;  // empty: not for the cache
  bool isOfHiddenPage(const vyr::ulmex::IJob& job);
  Flights::node_type takeFlight(const vyr::ulmex::IJob& job);  // with the lock held

  std::set<std::string, std::less<>> cacheable_;
  vyr::mobile::AnswerStore store_;

  std::mutex stateLock_;  // guards all below
  vyr::mobile::RequestBatches batches_;
  Flights flights_;
  std::unordered_map<std::uint64_t, Flights::iterator> flightOfJob_;
};
