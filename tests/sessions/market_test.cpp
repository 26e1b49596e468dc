// Sessions over the real engine, against the market on loopback.
#include <condition_variable>

#include "market/market.h"
#include "marketdata/kline_bars.h"
#include "sessions/witness.h"
#include "support/core_fixture.h"

namespace vyr::test {
namespace {

using namespace std::chrono_literals;
using market::Fault;
using mobile::ISession;
using mobile::MessageKind;
using mobile::SessionMessage;
using mobile::SessionState;
using mobile::SubmitResult;

constexpr int kQuote = 9908;

// Counts notifications under the lock, so one that arrives before wait() is not lost: the
// predicate is already true and wait() returns at once.
class Notifier : public mobile::IMsgNotify {
 public:
  void Notify() override {
    const std::lock_guard held(lock);
    ++count;
    came.notify_all();
  }
  void wait() {
    std::unique_lock held(lock);
    // The timeout lets next() keep ticking the core when no message comes at all.
    came.wait_for(held, 100ms, [this] { return count != 0; });
    count = 0;
  }
  std::mutex lock;
  std::condition_variable came;
  int count = 0;
};

class OnMarket : public testing::Test {
 protected:
  OnMarket() {
    fixture.appInfo.serverList = market.serverList();
    EXPECT_EQ(core.Init(fixture.appInfo), 0);
    const auto client = core.CreateClient(0, "HQSession");
    client->SetUserInfo("1", "A", "1", 999);
    session = client->GetSession();
    // Both settings are in place before Open(), and Connect() comes last, once the notifier is
    // attached.
    session->Set("PushQueueTag", {1});
    session->Set("ClientInfo", {"vyr", "vyr", 39, "1.0", 0, "HQ", "", "", 0});
    EXPECT_TRUE(session->Open(notifier, 16, "100"));
    session->Connect();
  }
  // The next message of this kind; others are forgotten. The core's clock ticks meanwhile.
  std::optional<SessionMessage> next(MessageKind kind) {
    // The deadline is real time, while the core's clock moves by one for each round of waiting, so
    // core time may run far ahead of it. After 20 seconds the caller gets nullopt, which the tests
    // assert on.
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;) {
      while (auto message = session->PopMessage())
        if (message->kind == kind) return message;
      notifier->wait();
      // The counter is a member and goes on from one call to the next, so the core never sees its
      // clock turn back.
      core.OnTimer(++now);
    }
    return std::nullopt;
  }
  // Makes a new job at each call; the data value comes back as jobData() and tells the answers
  // apart.
  std::shared_ptr<ulmex::IJob> quote(std::uint64_t data = 0) {
    const auto job = session->CreateJob("CTAJob_Redirect", data, 5);
    job->Set("ReqNo", {4654});
    job->setBody(write(marketdata::BarsRequest{.security = {1, "600000"}, .wanted = 10}).value());
    return job;
  }

  // Declared before the fixture because the constructor needs its server list, and therefore
  // destroyed after the core and the sessions that talk to it.
  market::Market market;
  CoreFixture fixture;
  CAppCore& core = fixture.core;
  std::shared_ptr<Notifier> notifier = std::make_shared<Notifier>();
  std::shared_ptr<ISession> session;
  std::int64_t now = 1;
};

TEST_F(OnMarket, ShowsTheFirstQuoteAndComesBackEachTimeTheServerDies) {
  ASSERT_TRUE(next(MessageKind::connected));
  EXPECT_EQ(session->GetInternetIp(), "127.0.0.1,0");
  EXPECT_EQ(session->Get("HostID"), "1");
  session->OnLoginOK();
  ASSERT_EQ(session->SubmitJob(quote(77)), SubmitResult::sent);
  const auto first = next(MessageKind::answer);
  ASSERT_TRUE(first);
  EXPECT_EQ(first->job->jobData(), 77u);
  EXPECT_EQ(marketdata::read<marketdata::BarsAnswer>(first->job->body())->bars.size(), 10u);

  for (int round = 0; round < 500; ++round) {
    // With these two rules in force, each of the twenty quotes below has to end with an error;
    // none may be left without an answer.
    market.fault({.command = kQuote, .from = 20}, {Fault::reset});
    market.fault({.command = kQuote}, {Fault::silence});
    for (std::uint64_t i = 1; i <= 20; ++i) ASSERT_EQ(session->SubmitJob(quote(i)), SubmitResult::sent);
    std::uint64_t heard = 0;
    for (int i = 0; i < 20; ++i) {
      const auto answer = next(MessageKind::answer);
      ASSERT_TRUE(answer) << round << " " << i;
      EXPECT_TRUE(answer->job->error().failed());
      heard += answer->job->jobData();
    }
    // 1 + 2 + ... + 20 = 210, so a lost job made up for by a repeated one would normally show in
    // the sum.
    EXPECT_EQ(heard, 210u);
    // The faults go before the session is used again, otherwise the closing quote of the round
    // would fail as well.
    market.clearFaults();
    ASSERT_TRUE(next(MessageKind::connectedAgain)) << round;
    // Every new connection needs its own login notice before the round ends with a quote that must
    // succeed.
    session->OnLoginOK();
    ASSERT_EQ(session->SubmitJob(quote()), SubmitResult::sent);
    EXPECT_FALSE(next(MessageKind::answer)->job->error().failed());
  }
}

TEST_F(OnMarket, QuotesInTheClearAndServicesUnderAKeyBothHearPushes) {
  const auto services = core.CreateClient(0, "TPSerSession")->GetSession();
  services->Set("PushQueueTag", {1});
  services->Set("ClientInfo", {"vyr", "vyr", 39, "1.0", 0, "VYR", "", "", 2});
  ASSERT_TRUE(services->Open(notifier, 16, "200"));
  services->Connect();
  // The list holds its own pointers, so assigning to the member below does not lose the first
  // session.
  const auto sessions = {session, services};
  for (const auto& each : sessions) {
    // next() reads from the member, so it has to point at the session being checked. Both share
    // one notifier; a wake-up meant for the other only makes next() look again.
    session = each;
    ASSERT_TRUE(next(MessageKind::connected));
    session->OnLoginOK();
  }
  market.run("push 103 hello");
  for (const auto& each : sessions) {
    session = each;
    const auto push = next(MessageKind::push);
    ASSERT_TRUE(push);
    EXPECT_EQ(push->session, each);
    EXPECT_EQ(numberAt(push->job->Get("PushType"), 0), 103);
  }
}

TEST_F(OnMarket, EndsWithAHundredRequestsAndADownloadInFlight) {
  ASSERT_TRUE(next(MessageKind::connected));
  session->OnLoginOK();
  const auto witness = std::make_shared<Witness>();
  // Hooked in before the first request is submitted, so that it can count the answer to every one
  // of them.
  core.AddEventHook(witness);
  market.fault({.command = kQuote}, {Fault::silence});
  for (int i = 0; i < 100; ++i) ASSERT_EQ(session->SubmitJob(quote()), SubmitResult::sent);
  const std::string target = fixture.folders.root() + "/download";
  market.fault({.call = "VYRDFS.DownLoadEX"}, {Fault::silence});
  const auto download = session->CreateJob("CTAJob_TFSDownLoadEx", 0, 5);
  download->Set("TFSParam", {"remote", target});
  ASSERT_EQ(session->SubmitJob(download), SubmitResult::sent);
  // Makes sure that the download has reached the market; otherwise Exit() might meet a job that
  // had not yet left.
  market.waitFor({.call = "VYRDFS.DownLoadEX"});
  const auto start = std::chrono::steady_clock::now();
  core.Exit();
  EXPECT_LT(std::chrono::steady_clock::now() - start, 6s);
  // The hundred quotes and the download make 101 jobs. Each must be answered exactly once during
  // Exit(), and the unfinished download must leave no file at its target.
  EXPECT_EQ(witness->answers.size(), 101u);
  EXPECT_FALSE(std::filesystem::exists(target));
  for (const auto& [number, times] : witness->answers) EXPECT_EQ(times, 1);
}

}  // namespace
}  // namespace vyr::test
