// A quote request from end to end: connecting, asking, the answer, a lost connection and the reconnect.
#include <gtest/gtest.h>

#include <future>

#include "access/engine/job_life.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/compressed.h"
#include "marketdata/kline_bars.h"
#include "support/byte_fixtures.h"
#include "tests/access/engine_fixture.h"
#include "tests/net/loopback_server.h"

using namespace std::chrono_literals;
using namespace std::string_literals;
using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;

namespace {

struct QuoteRequests : testing::Test, EngineFixture {
  // Connects without asking the server for its load.
  JobError openTo(const LoopbackServer& server) {
    client->Set("HaveBalance", {std::int64_t(0)});
    const auto opening = job("CTAJob_Open");
    opening->Set("UseCustomHost",
                 {std::string("other"), std::string("127.0.0.1"), std::int64_t(server.port()), std::int64_t(0)});
    return run(opening)->error();
  }
};

std::string barsRequest() { return write(marketdata::BarsRequest{.security = {1, "600000"}, .wanted = 10}).value(); }

std::shared_ptr<IJob> quote(EngineFixture& fixture, std::uint64_t data = 0) {
  auto job = fixture.job("CTAJob_Redirect", data);
  job->Set("ReqNo", {std::int64_t(4654)});
  job->setBody(barsRequest());
  return job;
}

}  // namespace

TEST_F(QuoteRequests, AnswersTheFirstQuote) {
  ASSERT_TRUE(started);
  const auto opened = run(job("CTAJob_OpenEx"));
  ASSERT_EQ(opened->error(), JobError{});
  EXPECT_EQ(numberAt(opened->Get("ServerNow"), 0), 1772416800);
  EXPECT_EQ(client->connectionState(), ConnectionState::connected);
  EXPECT_EQ(client->hostId(), 1);
  EXPECT_EQ(textAt(client->Get("InternetIp"), 0), "127.0.0.1,0");

  const auto answer = run(quote(*this, 77));
  ASSERT_EQ(answer->error(), JobError{});
  EXPECT_EQ(answer->jobData(), 77u);
  const auto bars = marketdata::read<marketdata::BarsAnswer>(answer->body());
  ASSERT_TRUE(bars);
  EXPECT_EQ(bars->bars.size(), 10u);
  const market::Seen seen = market.waitFor({.command = 9908});
  EXPECT_EQ(seen.function, 4654);
  EXPECT_EQ(seen.body, barsRequest());
  EXPECT_EQ(finished->count(), 0u);
}

TEST_F(QuoteRequests, SendsARequestByteForByte) {
  std::promise<std::string> sent;
  LoopbackServer server([&](Visitor& visitor) { sent.set_value(visitor.read(14 + 3 + 48)); });
  ASSERT_EQ(openTo(server), JobError{});
  quote(*this)->Execute();
  std::string packet = sent.get_future().get();
  packet.erase(1, 4);  // the serial
  EXPECT_EQ(packet, "\x0B\3\x30\0\x30\0\xB4\x26\0\x64\x2E\x12\0"s + barsRequest());
}

TEST_F(QuoteRequests, KeepsTheOrderOfPushes) {
  ASSERT_EQ(open(), JobError{});
  for (int i = 0; i < 100; ++i) market.run("push 103 " + std::to_string(i));
  for (int i = 0; i < 100; ++i) {
    const auto push = finished->next();
    ASSERT_TRUE(push && push->kind() == JobKind::pushingByRoute);
    EXPECT_EQ(numberAt(push->Get("PushType"), 0), 103);
    EXPECT_EQ(textAt(push->Get("PushMsg"), 0), std::to_string(i));
  }
}

TEST_F(QuoteRequests, JobsEndWhenTheirTimeIsOver) {
  ASSERT_EQ(open(), JobError{});
  const auto fault = market.fault({.command = 9908}, {market::Fault::late, 0, {}});
  const auto asked = std::chrono::steady_clock::now();
  for (const std::int64_t timeout : {3'000, 60'000}) {
    const auto late = quote(*this);
    late->Set("JobTimeOut", {timeout});
    late->Execute();
  }
  market.waitFor({.command = 9908, .from = 2});
  core().CheckJobTimeouts(asked + 3s);
  EXPECT_EQ(run(job("CTAJob_Null"))->kind(), JobKind::null);  // neither is late yet
  core().CheckJobTimeouts(asked + 5s);
  EXPECT_EQ(finished->next()->error().code, kTimedOut);
  core().CheckJobTimeouts(asked + 20s);
  EXPECT_EQ(finished->next()->error().code, kTimedOut);

  // The answers to the two that timed out come now, and are dropped.
  market.clear(fault);
  EXPECT_EQ(run(quote(*this, 3))->jobData(), 3u);
  const auto cancelled = quote(*this, 4);
  market.fault({.command = 9908}, {market::Fault::silence, 0, {}});
  cancelled->Execute();
  cancelled->Cancel();
  cancelled->Cancel();
  EXPECT_EQ(finished->next()->error().code, kCancelled);
  EXPECT_EQ(finished->count(), 0u);
}

TEST_F(QuoteRequests, JoinsTheBodiesOfACall) {
  LoopbackServer server([](Visitor& visitor) {
    for (std::string header; (header = visitor.read(14)).size() == 14;) {
      foundation::ByteReader in(header);
      in.skip(5);
      const std::size_t optionLength = in.u8(), bodyLength = in.u16();
      visitor.read(optionLength + bodyLength);
      const auto answer = [&](std::string_view plain, std::uint8_t mark, bool packed = false) {
        const std::string body = packed ? foundation::compressed(plain) : std::string(plain);
        std::string packet = ByteFixture(14).u16(6, std::uint16_t(body.size())).u16(8, std::uint16_t(plain.size()));
        packet.replace(0, 5, header, 0, 5);
        if (packed) packet[0] = 0x3B;
        packet.replace(10, 2, header, 10, 2);
        packet[13] = char(mark);
        visitor.write(packet.append(body));
      };
      answer("first ", 0);
      answer("second ", 1, true);
      answer("third", 100);
    }
  });
  ASSERT_EQ(openTo(server), JobError{});

  const auto call = job("CTAJob_InetTQL");
  call->Set("Name", {std::string("A:b")});
  int parts = 0;
  static_cast<CTABinaryJob&>(*call).SetJobNotify([&](const vyr::ulmex::IJob&) { ++parts; });
  EXPECT_EQ(run(call)->body(), "first second third");
  EXPECT_EQ(parts, 3);
  EXPECT_EQ(numberAt(call->Get("FragNo"), 0), 100);

  const auto tooLong = job("CTAJob_InetTQL");
  tooLong->Set("Name", {std::string(253, 'x')});
  EXPECT_EQ(run(tooLong)->error().code, 10018);
  const auto tooLarge = job("CTAJob_InetTQL");
  tooLarge->setBody(std::string(65'536, 'x'));
  EXPECT_EQ(run(tooLarge)->error().code, 10019);

  const auto raw = job("CTAJob_RAW");
  raw->Set("CmdNo", {std::int64_t(5)});
  raw->Set("FragList", {std::int64_t(1)});
  EXPECT_EQ(run(raw)->body(), "first second third");
  EXPECT_EQ(raw->Get("FragDataLen"), (vyr::Values{std::int64_t(6), std::int64_t(7), std::int64_t(5)}));
}

TEST_F(QuoteRequests, JobsWithAQueueGoThere) {
  const auto queue = engine->CreateJobQueue("Sync");
  EXPECT_EQ(engine->QueryJobQueue("Sync"), queue);
  auto null = engine->CreateJob(client, "CTAJob_Null", 7, 1, queue);
  null->Set("StringData", {std::string("text")});
  null->setError({3, 4, "info"});
  null->Execute();
  const auto ended = queue->GetQueuedCompletionJob(10s);
  ASSERT_EQ(ended, null);
  EXPECT_EQ(ended->error(), (JobError{3, 4, "info"}));
  EXPECT_EQ(textAt(ended->Get("StringData"), 0), "text");

  const auto waiting = job("CTAJob_Time");
  waiting->Set("Time", {std::int64_t(3600)});
  waiting->Execute();
  core().OnHeartBeatTimer(std::chrono::steady_clock::now() + 3601s);
  EXPECT_EQ(finished->next(), waiting);
  EXPECT_EQ(waiting->error(), JobError{});
  EXPECT_EQ(engine->CreateJob(client, "CTAJob_Nothing", 0, 0), nullptr);
}

TEST_F(QuoteRequests, StopsUnderLoadAndEveryJobEnds) {
  ASSERT_EQ(open(), JobError{});
  market.fault({.command = 9908, .from = 30}, {market::Fault::silence, 0, {}});
  constexpr std::size_t kJobs = 100;
  for (std::size_t i = 0; i < kJobs; ++i) quote(*this)->Execute();
  const auto other = engine->CreateClient("CT_INET", kQuotes);
  engine->CreateJob(other, "CTAJob_OpenEx", 2, 0)->Execute();
  const auto late = quote(*this, 5);
  engine->ShutDown(5s);
  std::size_t ended = 0;
  while (const auto job = finished->next(0ms)) ended += job->kind() == JobKind::redirect;
  EXPECT_EQ(ended, kJobs);
  for (const auto& each : {late, job("CTAJob_Time")}) {
    each->Execute();
    EXPECT_TRUE(finished->next()->error().failed());
  }
  EXPECT_EQ(client->connectionState(), ConnectionState::idle);
}

TEST_F(QuoteRequests, FailsWithoutConnectionAndLetsEveryCallerHearOfALostOne) {
  EXPECT_EQ(run(quote(*this))->error().code, kNotConnected);
  for (int round = 0; round < 5; ++round) {
    ASSERT_EQ(open(), JobError{}) << round;
    market.fault({.command = 9908, .from = 20}, {market::Fault::reset, 0, {}});
    market.fault({.command = 9908}, {market::Fault::silence, 0, {}});
    for (std::uint64_t i = 1; i <= 20; ++i) quote(*this, i)->Execute();
    std::uint64_t heard = 0;
    for (int i = 0; i < 21; ++i) {
      const auto job = finished->next();
      ASSERT_TRUE(job);
      EXPECT_TRUE(job->error().failed());
      heard += job->jobData();
    }
    EXPECT_EQ(heard, 210u);
    EXPECT_EQ(client->connectionState(), ConnectionState::idle);
    market.clearFaults();
  }
}
