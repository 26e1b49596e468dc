// From the market's minutes to the figures of the trend chart.
#include <gtest/gtest.h>

#include "support/program_fixture.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/intraday/trend_host.h"
#include "ui/widgets/number_texts.h"

namespace {

struct LiveTrend : testing::Test, ProgramFixture {
  // The large chart of the stock page, once it has minutes.
  VyrZstView* openTrend(const QString& code) {
    application->SWitchGgToZst(code, 1, "");
    VyrZstView* found = nullptr;
    const auto hasMinutes = [&] {
      for (VyrZstView* host : allShown<VyrZstView>())
        if (host->chart().IsNowZstGn() && !host->chart().state().series.minutes.empty()) found = host;
      return found != nullptr;
    };
    return reaches(hasMinutes) ? found : nullptr;
  }
};

TEST_F(LiveTrend, GrowsWithTheMarketAndTellsItsLastPrice) {
  ASSERT_TRUE(start());
  VyrZstView* host = openTrend("600000");
  ASSERT_TRUE(host);
  const TrendSeries& series = host->chart().state().series;
  EXPECT_FALSE(series.auction.empty());
  const std::size_t minutes = series.minutes.size();

  market.advance(std::chrono::minutes(10));
  ASSERT_TRUE(reaches([&] { return series.minutes.size() == minutes + 10; }));
  settle();
  QString legend;
  for (const ChartLabel& label : host->chart().legend(0)) legend += label.text;
  EXPECT_TRUE(legend.contains("现价 " + priceText(series.quote->nowP, 2))) << legend.toStdString();
  std::int64_t volume = 0;
  for (const Minute_Unit& minute : series.minutes) volume += minute.nowvol;
  EXPECT_EQ(volume, series.quote->volume);
}

TEST_F(LiveTrend, APastDayIsCentredOnItsOwnPreviousClose) {
  ASSERT_TRUE(start());
  VyrZstView* host = openTrend("999999");
  ASSERT_TRUE(host);
  host->SwitchZst(true);
  const TrendSeries& days = host->chart().state().series;
  ASSERT_TRUE(reaches([&] { return days.days.size() == 5; }));

  VyrZstView past({0, 0, 776, 450});
  past.SetZstMode(TrendForm::pastDay);
  past.SetHisDate(days.days[0].date);
  past.InitWithGGInfos({.code = "999999", .setcode = 1});
  past.show();
  const TrendState& day = past.chart().state();
  ASSERT_TRUE(reaches([&] { return day.series.minutes.size() == 240; }));
  settle();
  EXPECT_EQ(past.chart().scales().middlePrice(), days.days[0].previousClose);
  EXPECT_EQ(day.series.minutes.back().now, days.minutes[239].now);
  const auto [lowest, highest] = std::ranges::minmax(day.series.minutes, {}, &Minute_Unit::lead);
  EXPECT_LT(lowest.lead, 0);
  EXPECT_GT(highest.lead, 0);
}

}  // namespace
