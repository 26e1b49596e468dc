// One device of a user, for tests of the synchronisation.
#pragma once

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "foundation/text/gbk.h"
#include "sessions/cloud/cloud_sync.h"
#include "support/core_fixture.h"

namespace vyr::test {

using Codes = std::vector<std::string>;

// Both clocks that the base class asks for read the same `now`, so a test moves server time and
// steady time together with one assignment.
class CloudWithClock : public CCloudSvc {
 public:
  using CCloudSvc::CCloudSvc;
  static constexpr std::int64_t kBeginning = 1'800'000'000;
  // Atomic, so that the service may read it on another thread while a test moves it on.
  std::atomic<std::int64_t> now = kBeginning;

 private:
  std::int64_t ServerNow() const override { return now; }
  std::int64_t steadyNow() const override { return now; }
};

struct DeviceInfo : TestAppInfo {
  std::string GetUserPath() const override { return folder; }
  // The text arrives in the core's multibyte encoding and is kept as UTF-8, so that tests can
  // compare it with their own literals. The lock covers calls from other threads.
  void ShowMessage(std::int32_t, std::string_view text) override {
    const std::lock_guard held(lock);
    told.push_back(clibMultiByteToUtf8(text));
  }
  Codes messages() {
    const std::lock_guard held(lock);
    return told;
  }

  // Asked for once, when the object is made, so that the path stays the same over every restart of
  // the core.
  const std::string folder = TestAppInfo::GetUserPath();
  std::mutex lock;
  Codes told;
};

// A core with the watch lists and the cloud service, in folders of its own.
class CloudDevice {
 public:
  explicit CloudDevice(bool isIncremental, std::string serverList = {}, mobile::EngineFactory makeEngine = {})
      : isIncremental(isIncremental), makeEngine(std::move(makeEngine)) {
    info.serverList = std::move(serverList);
    start();
  }

  // Ends the program, if it runs, and starts it on the same files.
  void start() {
    foundation::setAppDirectories(foundation::AppDirectories::below(folders.root(), buildFolder()));
    // The clock outlives a restart: its value is read before the old service is let go. On the
    // first start there is no service yet, and kBeginning is taken.
    const std::int64_t now = cloud ? cloud->now.load() : CloudWithClock::kBeginning;
    lists = nullptr, cloud = nullptr, core = nullptr;
    core = std::make_unique<CAppCore>(makeEngine);
    // This has to come before the service is asked for. With another class behind CloudSvc the
    // cast below would give null, and the last line writes through that pointer.
    core->RegisterService(mobile::serviceClass<CloudWithClock>("CCloudSvc", "CloudSvc"));
    EXPECT_EQ(core->Init(info), 0);
    core->GetSystemCfg()->SetInt("Public", "UseIncrementalSync", isIncremental);
    lists = std::dynamic_pointer_cast<CSelfStockDS>(core->GetService(nullptr, "SelfStockDS"));
    cloud = std::dynamic_pointer_cast<CloudWithClock>(core->GetService(nullptr, "CloudSvc"));
    cloud->now = now;
  }

  bool isBusy() const {
    return session && (numberAt(cloud->Get("OnTimeBatchCmp"), 0) != 1 || lists->IfSyncPending() > 0);
  }
  // The clock moves first, and the timer then gets the new value, so services that read `now`
  // agree with the time they are handed.
  void tick() { core->OnTimer(cloud->now += 3); }

  void add(const std::string& title, const std::string& code) {
    EXPECT_EQ(lists->AddZXG(title, {1, code}), watchlists::Outcome::done);
  }
  // Reads the list from its .blk file and not from the service, so a test sees what has really
  // been saved.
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

  const bool isIncremental;
  const mobile::EngineFactory makeEngine;
  // Members are destroyed in reverse order, so the core and its services are gone before the
  // folders and the DeviceInfo that they use.
  TestFolders folders;
  DeviceInfo info;
  std::unique_ptr<CAppCore> core;
  std::shared_ptr<CSelfStockDS> lists;
  std::shared_ptr<CloudWithClock> cloud;
  std::shared_ptr<mobile::ISession> session;
};

}  // namespace vyr::test
