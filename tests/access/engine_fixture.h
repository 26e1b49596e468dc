// An engine whose server list names a market on loopback.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "access/engine.h"
#include "access/engine/access_engine.h"
#include "foundation/text/gbk.h"
#include "market/market.h"
#include "support/test_folders.h"

namespace vyr::ulmex {
inline void PrintTo(const JobError& error, std::ostream* out) {
  *out << error.type << ", " << error.code << " " << clibMultiByteToUtf8(error.info);
}
}  // namespace vyr::ulmex

// The finished jobs, in the order in which the engine reports them.
class FinishedJobs {
 public:
  void add(const std::shared_ptr<vyr::ulmex::IJob>& job) {
    const std::lock_guard guard(lock_);
    jobs_.push_back(job);
    came_.notify_all();
  }
  // The next one; null when none came in ten seconds.
  std::shared_ptr<vyr::ulmex::IJob> next(std::chrono::milliseconds wait = std::chrono::seconds(10)) {
    std::unique_lock lock(lock_);
    if (!came_.wait_for(lock, wait, [this] { return !jobs_.empty(); })) return nullptr;
    auto job = std::move(jobs_.front());
    jobs_.pop_front();
    return job;
  }
  std::size_t count() const {
    const std::lock_guard guard(lock_);
    return jobs_.size();
  }

 private:
  mutable std::mutex lock_;
  std::condition_variable came_;
  std::deque<std::shared_ptr<vyr::ulmex::IJob>> jobs_;
};

// Waits until the condition holds; false after ten seconds.
inline bool eventually(const std::function<bool()>& isTrue) {
  const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (!isTrue()) {
    if (std::chrono::steady_clock::now() > limit) return false;
    std::this_thread::yield();
  }
  return true;
}

class EngineFixture {
 public:
  static constexpr std::int32_t kQuotes = 100;

  explicit EngineFixture(std::string serverList = {}) {
    if (serverList.empty()) serverList = market.serverList();
    engine = CTAEngine::CreateInstance(serverList, folders.root() + "/data/home/", folders.root() + "/");
    engine->setJobNotify([jobs = finished](const std::shared_ptr<vyr::ulmex::IJob>& job) { jobs->add(job); });
    std::string reason;
    started = engine->StartupEx(reason);
    client = engine->CreateClient("CT_INET", kQuotes);
    client->Set("EncryptLv", {std::int64_t(0)});
  }

  std::shared_ptr<vyr::ulmex::IJob> job(std::string_view className, std::uint64_t data = 0) {
    return engine->CreateJob(client, className, 5, data);
  }
  // Runs a job to its end.
  std::shared_ptr<vyr::ulmex::IJob> run(const std::shared_ptr<vyr::ulmex::IJob>& job) {
    job->Execute();
    return finished->next();
  }
  // The engine with its timers, which tests call with a time of their own.
  CTAEngine& core() { return static_cast<CTAEngine&>(*engine); }
  vyr::ulmex::JobError open() { return run(job("CTAJob_OpenEx"))->error(); }

  TestFolders folders;
  market::Market market;
  const std::shared_ptr<FinishedJobs> finished = std::make_shared<FinishedJobs>();
  std::shared_ptr<vyr::ulmex::IEngine> engine;
  std::shared_ptr<vyr::ulmex::IClient> client;
  bool started = false;
};
