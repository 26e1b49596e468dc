// "HQDataMaintainSvr": keeps subscribed securities of Shanghai and Shenzhen current (maintained_security.h) and answers
// the requests about them itself; gives views the pushes that they asked for (view_subscriptions.h). It works for the
// first session on which it sees a quote request, and only with "Public"/"UseHQDataMaintain".
//
//   Set "SubscribeStock"      code, market, server type     it becomes the current security; the page services hear it
//   Set "SubscribeStockEx"    the same, the page in JSON    (page_requests.h)
//   Set "UnSubscribeStock"    code, market
//   Set "MoreSubscribeStock"  view, its securities in JSON  "GGVIEW..." only marks them as on the current page,
//                                                           "MaintainData..." marks and subscribes
//   Set "SetPushHQ", "SetQueue"  a pushed record that came by another way
//   Get "IfSubscribeStock", "IfCurPageStock"  "code,market"  -> 0 for yes, 1 for no
//   Get "SubsrcibeNum", "GetCurSetCode"
//   Get "GetZST", "GetTick", "GetFXT", "GetCombHQ", "GetHQInfo"  a request  -> its answer, if it is known here
//
// The text of a job (JSON) can keep it away from here with "NoUpdate" or "CacheReq"; with an "OperType" such as
// "GetFXT" it also accepts day bars and queues from here. Changes are told by the local answer "HQDataNotify".
#pragma once

#include <set>

#include "securities/market_numbers.h"
#include "sessions/core.h"
#include "sessions/quotes/maintained_security.h"
#include "sessions/quotes/view_subscriptions.h"

class CHQDataMaintainSvr final : public CDataServiceBase, public vyr::mobile::IMBTimer {
 public:
  using SecurityKey = marketdata::SecurityKey;
  using Clock = std::function<securities::ExchangeTime(vyr::mobile::ISession&)>;

  static securities::ExchangeTime timeOfServer(vyr::mobile::ISession& session);

  CHQDataMaintainSvr(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core,
                     Clock clock = timeOfServer);

  // --- quote_maintenance.cpp ---
  void SubscribeStock(const SecurityKey& security, int serverType, const std::string& page = {});
  void UnSubscribeStock(const SecurityKey& security);
  void MoreSubscribeStock(const std::string& view, std::string_view items);
  bool IsCloudLevel2Stock(int target, const SecurityKey& security) const;

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;
  void SetCurClient(const std::shared_ptr<vyr::mobile::IMBClient>& client) override;
  void OnRegistered() override;
  void OnTimer(std::uint32_t) override;

  // --- request_interceptor.cpp ---
  void OnSessionNotify(vyr::mobile::ISession& session) override;
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession& session,
                                         const vyr::mobile::SessionMessage& message) override;
  void OnNotSent(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& message) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession& session,
                                      const vyr::mobile::SessionMessage& message) override;

 private:
  struct Watched {
    SecurityKey security;
    std::string request;  // empty: a subscription
  };

  // Calls `change` under the lock if the security is maintained, and does what it asks for afterwards.
  bool withSecurity(const SecurityKey& security,
                    const std::function<void(CMaintainData&, CMaintainData::Effects&)>& change);
  void carryOut(const SecurityKey& security, int serverType, const CMaintainData::Effects& effects);
  void subscribeAtServer(const SecurityKey& security, int serverType, bool subscribes);
  void SendPageSubscribe(const std::vector<vyr::mobile::SubscriptionRow>& rows);
  void tellPageServices(std::string_view command, const vyr::Values& arguments);
  bool OnJobError(const vyr::ulmex::IJob&, std::uint64_t) override { return true; }

  static bool isMaintainedMarket(int market) {
    return market == securities::kShenzhen || market == securities::kShanghai;
  }
  bool worksFor(vyr::mobile::ISession& session);
  void invalidateAll();
  void takeAnswer(vyr::mobile::ISession& session, vyr::ulmex::IJob& job, const Watched& watched);
  void takePushed(bool isQueue, std::string_view record);
  vyr::mobile::HookResult fanOut(const vyr::mobile::SessionMessage& message);

  const Clock clock_;
  const bool isEnabled_, usesCloud_;
  const CMaintainData::Mode mode_;
  const securities::TradingHoursTable hours_;
  vyr::mobile::PendingJobs<Watched> watched_;

  mutable std::mutex dataLock_;  // guards all below; only these members are called under it
  std::map<SecurityKey, CMaintainData> maintained_;
  std::optional<SecurityKey> current_;
  std::set<SecurityKey> currentPage_;
  vyr::mobile::ViewSubscriptions views_;
  std::optional<int> sinceViewsChanged_;  // seconds; unset once the server knows
};
