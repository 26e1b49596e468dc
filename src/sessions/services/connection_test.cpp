#include "sessions/services/connection_test.h"

#include <utility>

#include "foundation/text/fields.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

std::int32_t CTPConTestSvc::Set(std::string_view key, const vyr::Values& arguments) {
  if (key != "ClusterID") return CDataServiceBase::Set(key, arguments);
  const std::lock_guard held(testLock_);
  clusterId_ = vyr::textAt(arguments, 0);
  return 0;
}

std::shared_ptr<IMBClient> CTPConTestSvc::testClient() const {
  const std::lock_guard held(testLock_);
  return testClient_.lock();
}

std::shared_ptr<IMBClient> CTPConTestSvc::openTestClient() {
  constexpr std::int32_t kShortConnection = 64, kRetrySeconds = 10;
  const auto made = core().CreateClient(kShortConnection, GetName());
  if (!made) return nullptr;
  const auto tested = made->GetSession();
  const std::string version(clibGetField(core().GetAppInfo().GetMachineInfoText(), 14, ';').view().substr(0, 31));
  tested->Set("OpenJobName", {"CTAJob_OpenEx"});
  tested->Set("LazyTimeOut", {3});
  tested->Set("PushQueueTag", {1});
  tested->Set("ClientInfo", {"PhoneTest", "Phone", 37, version, 0, "", "", "", 0});
  std::unique_lock held(testLock_);
  const std::string cluster = clusterId_;
  held.unlock();
  if (!tested->Open(sharedAs<IMsgNotify>(), kShortConnection, cluster)) {
    core().RemoveClient(GetName());
    return nullptr;
  }
  const std::uint32_t timer = core().SetTimer(kRetrySeconds, sharedAs<IMBTimer>());
  held.lock();
  testClient_ = made;
  timer_ = timer;
  return made;
}

std::int32_t CTPConTestSvc::Execute(std::int32_t, std::string_view, std::int32_t) {
  if (running_.exchange(true)) return 0;
  auto tested = testClient();
  if (!tested) tested = openTestClient();
  if (!tested) {
    running_ = false;
    return 1;
  }
  if (tested->GetSession()->IsConnected())
    succeed(*tested);
  else
    tested->GetSession()->Connect();
  return 0;
}

void CTPConTestSvc::OnTimer(std::uint32_t) {
  if (const auto tested = testClient(); tested && running_) tested->GetSession()->Connect();
}

void CTPConTestSvc::Notify() {
  const auto tested = testClient();
  if (!tested) return;
  while (const auto message = tested->GetSession()->PopMessage())
    if (message->kind == MessageKind::connected || message->kind == MessageKind::connectedAgain) succeed(*tested);
}

void CTPConTestSvc::succeed(IMBClient& tested) {
  tested.SetUserInfo("ClientTPTest", "ClientTPTest", "0001", 999);
  tested.GetSession()->OnLoginOK();
  tested.GetSession()->Set("SetBestHost");
  if (running_.exchange(false)) PostLocalNotify({.error = {0, 0, gbkOf("服务器链接成功")}, .name = "ConnectOk"});
}

void CTPConTestSvc::Shutdown() {
  running_ = false;
  std::unique_lock held(testLock_);
  const std::uint32_t timer = std::exchange(timer_, 0);
  testClient_.reset();
  held.unlock();
  if (timer == 0) return;
  core().KillTimer(timer);
  core().RemoveClient(GetName());
}
