// "PageReqPartitionSvc": asks for the whole page of a security at once (4679) when it opens, and answers the first
// requests of the page's views out of that one answer. Only with "HQ"/"UsePageAllHQ".
//
//   Set "OneStockStart"  code, market, server type, the page in JSON; ends the page before it
//   Set "OneStockEnd"    requests that still wait are cancelled
//
//   "PageType" 0  minutes and trades: "tick_want", "has_auction", "auction_close", "zst_gzhgtime"
//              1  several days: "zst5_recentnum", "zst_gzhgtime"
//              2  bars: "fxt_linetype", "fxt_mulnum", "fxt_wantnum", "fxt_TQFlag", "fxt_floatvolume", "fxt_bVolTQ",
//                 "fxt_has_ltgb"
//
// A request is held only when the page holds all that it asks for. The page's answer serves for three seconds from
// the start, and each request once: a repeated request goes to the server for fresh data. On a weak network the page is
// asked for up to three times.
#pragma once

#include <chrono>
#include <set>

#include "marketdata/page_request.h"
#include "sessions/core.h"

class CPageReqPartitionSvc final : public CDataServiceBase,
                                   public vyr::mobile::CCfgHookBase,
                                   public vyr::mobile::IMBTimer {
 public:
  using Time = std::chrono::steady_clock::time_point;

  CPageReqPartitionSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core,
                       std::function<Time()> clock = std::chrono::steady_clock::now);

  // 1 while the service is off, and for a page that can't be asked for.
  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;

  void OnRegistered() override;
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession& session,
                                         const vyr::mobile::SessionMessage& message) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& message) override {
    return takeOwnAnswer(message);
  }
  void OnValueChanged(vyr::mobile::ILocalCfg&, std::string_view section, std::string_view key,
                      std::string_view value) override;
  void OnTimer(std::uint32_t) override;

 private:
  using Messages = std::vector<vyr::mobile::SessionMessage>;

  struct Page {
    std::uint64_t number;  // the context of its jobs
    marketdata::PageRequest request;
    int target;
    bool holdsRequests;
    std::weak_ptr<vyr::mobile::ISession> session;
    Time start;
    int sent = 0, underWay = 0;
    std::shared_ptr<const std::string> answer{};
    Messages held{};
    std::set<std::string, std::less<>> served{};
  };

  bool start(const marketdata::SecurityKey& security, int serverType, std::string_view json);
  void end();
  bool sendPage();
  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t number) override;
  bool OnJobError(const vyr::ulmex::IJob& job, std::uint64_t number) override;
  void fail(std::uint64_t number, const vyr::ulmex::JobError& error);
  void serve(const Messages& requests, std::string_view page);
  void postRefresh(const Messages& requests);

  const bool isEnabled_;
  const std::function<Time()> clock_;
  std::atomic<bool> isNetworkWeak_ = false;
  std::mutex pageLock_;  // guards all below
  std::optional<Page> page_;
  std::uint64_t pages_ = 0;
};
