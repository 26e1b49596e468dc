// "TPConTestSvc": finds out whether a cluster can be reached, over a session of its own.
//
// `Execute` starts the test; it tries again every ten seconds until it is connected. Then the owner of the service's
// session gets the local answer "ConnectOk", and the host is remembered as the best one.
// Set "ClusterID" (text) names the cluster before the first test; it is 400 otherwise.
#pragma once

#include "sessions/core.h"

class CTPConTestSvc final : public CDataServiceBase, public vyr::mobile::IMsgNotify, public vyr::mobile::IMBTimer {
 public:
  CTPConTestSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "TPConTestSvc", 0) {}

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  // 1 when there is no session for the test.
  std::int32_t Execute(std::int32_t, std::string_view, std::int32_t) override;
  void Shutdown() override;

  void Notify() override;
  void OnTimer(std::uint32_t) override;

 private:
  std::shared_ptr<vyr::mobile::IMBClient> testClient() const;
  std::shared_ptr<vyr::mobile::IMBClient> openTestClient();
  void succeed(vyr::mobile::IMBClient& tested);

  std::atomic<bool> running_ = false;
  mutable std::mutex testLock_;                       // guards all below
  std::weak_ptr<vyr::mobile::IMBClient> testClient_;  // the core owns it
  std::string clusterId_ = "400";
  std::uint32_t timer_ = 0;
};
