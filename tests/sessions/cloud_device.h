// One device of a user: a core of its own with the watch lists and the cloud service, against the market on loopback.
#pragma once

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "foundation/text/gbk.h"
#include "market/market.h"
#include "sessions/cloud/cloud_sync.h"
#include "support/core_fixture.h"

namespace vyr::test {

using namespace std::chrono_literals;
using Codes = std::vector<std::string>;

class CloudWithClock : public CCloudSvc {
 public:
  using CCloudSvc::CCloudSvc;
  std::atomic<std::int64_t> now = 1'800'000'000;

 private:
  std::int64_t ServerNow() const override { return now; }
  std::int64_t steadyNow() const override { return now; }
};

struct DeviceInfo : TestAppInfo {
  std::string GetUserPath() const override { return folder; }
  void ShowMessage(std::int32_t, std::string_view text) override {
    const std::lock_guard held(lock);
    told.push_back(clibMultiByteToUtf8(text));
  }
  Codes messages() {
    const std::lock_guard held(lock);
    return told;
  }

  const std::string folder = TestAppInfo::GetUserPath();
  std::mutex lock;
  Codes told;
};

class Device {
 public:
  Device(market::Market& market, bool isIncremental) {
    info.serverList = market.serverList();
    core.RegisterService(mobile::serviceClass<CloudWithClock>("CCloudSvc", "CloudSvc"));
    EXPECT_EQ(core.Init(info), 0);
    core.GetSystemCfg()->SetInt("Public", "UseIncrementalSync", isIncremental);
    lists = std::dynamic_pointer_cast<CSelfStockDS>(core.GetService(nullptr, "SelfStockDS"));
    cloud = std::dynamic_pointer_cast<CloudWithClock>(core.GetService(nullptr, "CloudSvc"));
  }

  void logIn(bool isAutomatic = true, const char* token = "one user") {
    const auto client = core.CreateClient(0, "TPSerSession");
    session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Set("ClientInfo", {"vyr", "vyr", 39, "1.0", 0, "VYR", "", "", 0});
    ASSERT_TRUE(session->Open({}, 16, "200"));
    session->Connect();
    ASSERT_TRUE(next([](const auto& message) { return message.kind == mobile::MessageKind::connected; }));
    cloud::Table answer(*call("ACL.checkuser", {{"Token", token}}));
    client->SetUserInfo(user = answer.value(0, "VYRID"), "", "1", 999);
    session->OnLoginOK();
    cloud->SetCurClient(client);
    cloud->Set("AnonyClient", {0});
    cloud->Set("AutoSyncPriData", {isAutomatic});
  }

  void logOut() {
    cloud->SetCurClient(nullptr);
    std::exchange(session, nullptr)->Close(true);
    core.RemoveClient("TPSerSession");
    cloud->Set("ConnectExit");
  }

  std::shared_ptr<ulmex::IJob> call(std::string_view name, const cloud::Fields& fields) {
    const auto job = cloud::Call::record(name, 8192, fields)->makeJob(session);
    job->setJobType(2);
    EXPECT_EQ(session->SubmitJob(job), mobile::SubmitResult::sent);
    EXPECT_TRUE(next([&](const auto& message) { return message.job == job; }));
    return job;
  }

  // Returns when every push that the market has sent so far is taken in, and nothing is under way.
  void rest() {
    if (!session) return;
    const auto end = std::chrono::steady_clock::now() + 20s;
    for (int quiet = 0; quiet < 2;) {
      if (std::chrono::steady_clock::now() > end) throw std::runtime_error("the synchronisation doesn't end");
      if (call("CMS.1040", {{"State", "1"}})->error().failed() || !session->IsLoggedIn()) logOut(), logIn();
      quiet = isBusy() ? 0 : quiet + 1;
    }
  }
  bool isBusy() const {
    return session && (numberAt(cloud->Get("OnTimeBatchCmp"), 0) != 1 || lists->IfSyncPending() > 0);
  }
  void tick() { core.OnTimer(cloud->now += 3); }

  // Runs the watch lists' own synchronisation with these options, and gives its result as "code text".
  std::string run(std::initializer_list<std::pair<const char*, int>> options) {
    for (const auto& [key, value] : options) lists->Set(key, {value});
    EXPECT_EQ(lists->Start(0), 0);
    rest();
    return answers["Local:SelfStockDS"];
  }

  void add(const std::string& title, const std::string& code) {
    EXPECT_EQ(lists->AddZXG(title, {1, code}), watchlists::Outcome::done);
  }
  Codes codes(const std::string& title) {
    Codes all;
    for (const auto& entry : watchlists::parseList(TestFolders::read(info.folder + title + ".blk")).entries)
      all.push_back(entry.code);
    return all;
  }
  Codes titles() {
    Codes all;
    const auto groups = lists->GetAllGroup();
    for (const auto& group : *groups) all.push_back(group.title);
    return all;
  }

  TestFolders folders;
  DeviceInfo info;
  CAppCore core;
  std::shared_ptr<CSelfStockDS> lists;
  std::shared_ptr<CloudWithClock> cloud;
  std::shared_ptr<mobile::ISession> session;
  std::string user;
  std::map<std::string, std::string> answers;  // the last local one of each name

 private:
  bool next(const std::function<bool(const mobile::SessionMessage&)>& isWanted) {
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;) {
      const auto message = session->PopMessage();
      if (message && isWanted(*message)) return true;
      if (!message) std::this_thread::sleep_for(50us);  // the answer needs the processor
      if (!message || !message->job || !message->job->name().starts_with("Local:")) continue;
      const cloud::Table answer(*message->job);
      answers[std::string(message->job->name())] =
          std::to_string(answer.code()) + " " + clibMultiByteToUtf8(answer.errorText());
    }
    return false;
  }
};

}  // namespace vyr::test
