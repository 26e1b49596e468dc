// The road of a request: connect, ask, be answered, lose the connection and come back.
#include <gtest/gtest.h>

#include "access/engine/job_life.h"
#include "marketdata/kline_bars.h"
#include "tests/access/engine_fixture.h"

using namespace std::chrono_literals;
using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;

namespace {

struct QuoteRoad : testing::Test, EngineFixture {};

std::string barsRequest() { return write(marketdata::BarsRequest{.security = {1, "600000"}, .wanted = 10}); }

std::shared_ptr<IJob> quote(EngineFixture& road, std::uint64_t data = 0) {
  auto job = road.job("CTAJob_Redirect", data);
  job->Set("ReqNo", {std::int64_t(4654)});
  job->setBody(barsRequest());
  return job;
}

}  // namespace

TEST_F(QuoteRoad, AnswersTheFirstQuote) {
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

TEST_F(QuoteRoad, FailsWithoutConnectionAndLetsEveryCallerHearOfALostOne) {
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
