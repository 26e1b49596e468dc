// Quotes from the market to the index strip: the program as it starts, a market in this process, nothing between
// them.
#include "support/program_fixture.h"
#include "ui/widgets/windows/status_bar.h"

using market::Fault;

namespace {

struct LiveQuote : testing::Test, ProgramFixture {
  IndexStrip& strip() { return *window().statusBar()->indexes(); }
  double turnover() { return strip().quote(0) ? strip().quote(0)->turnover : 0; }
  QString title() { return window().mainTitleBar().notice(); }

  // The quotes that the strip would ask for within the next two seconds.
  bool refreshesTo(double newer) {
    return reaches([&] {
      strip().OnRefZsHq();
      return turnover() > newer;
    });
  }
};

}  // namespace

TEST_F(LiveQuote, IndexStripMovesWithTheMarket) {
  ASSERT_TRUE(start());
  EXPECT_TRUE(application->GetMainWindow()->isVisible());
  ASSERT_TRUE(refreshesTo(0));
  for (int i = 0; i < IndexStrip::kIndexes; ++i) {
    ASSERT_TRUE(strip().quote(i)) << i;
    EXPECT_GT(strip().quote(i)->price, 0) << i;
  }
  const double before = turnover();
  market.advance(std::chrono::seconds(30));
  EXPECT_TRUE(refreshesTo(before));
  EXPECT_EQ(title(), "");
}

TEST_F(LiveQuote, ComesBackWhenTheMarketDoes) {
  ASSERT_TRUE(start());
  ASSERT_TRUE(refreshesTo(0));

  const std::string port = std::to_string(market.ports().quotes);
  market.run("refuse " + port);
  market.fault({.function = 4651, .times = 1}, {.kind = Fault::cut, .number = 40});
  strip().OnRefZsHq();
  EXPECT_TRUE(reaches([&] { return !title().isEmpty(); })) << "the program doesn't say that quotes stand still";
  const double before = turnover();
  market.advance(std::chrono::seconds(30));
  market.run("accept " + port);
  EXPECT_TRUE(refreshesTo(before));
  EXPECT_TRUE(reaches([&] { return title().isEmpty(); }));
}

TEST_F(LiveQuote, EndsWithRequestsInFlight) {
  ASSERT_TRUE(start());
  ASSERT_TRUE(refreshesTo(0));
  market.fault({}, {.kind = Fault::silence});
  // Equal requests may share one on the wire, so how many reach the market isn't fixed.
  const auto asked = [&] { return market.seen({.function = 4651}).size(); };
  const auto answered = asked();
  ASSERT_TRUE(reaches([&] {
    for (int i = 0; i < 20; ++i) strip().OnRefZsHq();
    return asked() > answered;
  }));

  const auto begin = std::chrono::steady_clock::now();
  application->applicationWillTerminate();
  EXPECT_EQ(application->GetMainWindow(), nullptr);
  EXPECT_EQ(application->GetSessionMgr(), nullptr);
  RecordProperty("milliseconds", int((std::chrono::steady_clock::now() - begin) / std::chrono::milliseconds(1)));
}
