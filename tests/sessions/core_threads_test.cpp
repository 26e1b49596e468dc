/*
 * Puts the core under load from two threads and checks that each job it accepted is answered
 * exactly once. The engine's thread answers jobs, pushes and breaks connections, while the test's
 * thread submits jobs, drains messages and logs in again. The numbers of sent jobs are collected
 * on one side, and the witness counts answers on the other. They are compared only after the core
 * has exited and the fixture is gone, when no answer can still be on its way.
 */
#include <random>
#include <set>
#include <thread>

#include "sessions/witness.h"
#include "support/core_fixture.h"
#include "support/fakes/fake_engine.h"

namespace vyr::test {
namespace {

using mobile::MessageKind;
using mobile::SubmitResult;

// Answers, pushes and breaks connections on a thread of its own until it is shut down.
class BusyEngine : public FakeEngine {
 public:
  ~BusyEngine() override { stop(); }
  bool StartupEx(std::string&) override {
    m_server = std::thread([this] {
      // A fixed seed repeats the same throws, though the timing of the threads still varies.
      std::minstd_rand dice(1);
      while (!m_stops) {
        const auto jobs = waiting();
        for (const auto& job : jobs) {
          if (dice() % 200 == 0) loseConnection(job->client());
          if (dice() % 4 == 0) push(job->client(), 111);
          answer(job, "x");
        }
        if (jobs.empty()) std::this_thread::yield();
      }
    });
    return true;
  }
  void ShutDown(std::chrono::seconds wait) override {
    // The thread has to end before the base shuts down, because it calls into it.
    stop();
    FakeEngine::ShutDown(wait);
  }

 private:
  void stop() {
    m_stops = true;
    // ShutDown and the destructor both come here. The second time the thread is no longer
    // joinable, and a second join would throw.
    if (m_server.joinable()) m_server.join();
  }
  std::atomic<bool> m_stops = false;
  std::thread m_server;
};

TEST(CoreThreads, EveryRequestIsAnsweredOnceWhileConnectionsBreakAndTheCoreEnds) {
  const auto engine = std::make_shared<BusyEngine>();
  const auto witness = std::make_shared<Witness>();
  std::set<std::uint64_t> sent;
  {
    CoreFixture fixture([&](auto&&...) { return engine; });
    ASSERT_EQ(fixture.core.Init(fixture.appInfo), 0);
    fixture.core.AddEventHook(witness);
    const auto client = fixture.core.CreateClient(0, "HQSession");
    client->SetUserInfo("1", "A", "1", 999);
    const auto session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Set("UseJobCache", {1});
    session->Open({}, 16, "100");
    session->Connect();

    std::int64_t now = 1;
    for (int i = 0; i < 5000; ++i) {
      const auto job = session->CreateJob("CTAJob_Redirect", 0, 5);
      // Only accepted jobs are owed an answer; while a connection is broken some may be refused.
      if (session->SubmitJob(job) == SubmitResult::sent) sent.insert(job->number());
      while (const auto message = session->PopMessage())
        if (message->kind == MessageKind::connected || message->kind == MessageKind::connectedAgain)
          session->OnLoginOK();
      if (i % 100 == 0) fixture.core.OnTimer(now += 5);
    }
    // About a hundred are under way when everything ends.
    for (int i = 0; i < 100; ++i) {
      const auto job = session->CreateJob("CTAJob_Redirect", 0, 5);
      if (session->SubmitJob(job) == SubmitResult::sent) sent.insert(job->number());
    }
    fixture.core.Exit();
    EXPECT_TRUE(engine->stopped);
  }
  // Guards against an empty success, in which nearly every job was refused.
  EXPECT_GT(sent.size(), 1000u);
  for (const std::uint64_t number : sent) ASSERT_EQ(witness->answers[number], 1) << number;
}

}  // namespace
}  // namespace vyr::test
