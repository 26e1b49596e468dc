/*
 * Checks how the intraday chart is laid out, without any widget. A state and a size give a
 * geometry, and from these come the time axis and the price scales. Minutes are counted from the
 * start of trading with the breaks left out, so the last minute of one session and the first of
 * the next share a place. The helpers turn positions back into such minutes, which lets most
 * expectations be read as times and not as pixels.
 */
#include <gmock/gmock.h>

#include <QStringList>

#include "trend_samples.h"
#include "ui/charts/intraday/model/time_axis.h"
#include "ui/charts/intraday/model/value_mapping.h"

namespace {

using testing::DoubleNear;
using testing::Pointwise;

// Empty panes are left out, so a hidden or pushed aside pane shows as a shorter list.
std::vector<double> paneEdgesOf(const TrendGeometry& geometry) {
  std::vector<double> edges;
  for (const QRectF& pane : geometry.panes)
    if (!pane.isEmpty()) edges.insert(edges.end(), {pane.top(), pane.bottom()});
  return edges;
}

// "09:30@0 10:30@60": every label with the trading minute at which it stands.
std::string timeLabelsOf(const TrendState& state, double width = 800) {
  const TrendGeometry geometry = trendGeometryOf(state, {width, 600});
  QStringList texts;
  for (const TrendTimeLabel& label : trendTimeAxisOf(state, geometry).labels) {
    // A label stands at its left edge, right edge or middle according to its alignment, so the
    // tick is that share of its width further on.
    const double share = label.alignment == Qt::AlignLeft ? 0 : label.alignment == Qt::AlignRight ? 1 : 0.5;
    texts << label.text + "@" + QString::number(geometry.minuteAt(label.left + share * label.width));
  }
  return texts.join(u' ').toStdString();
}

std::vector<int> timeLinesOf(const TrendState& state) {
  const TrendGeometry geometry = trendGeometryOf(state, {800, 600});
  std::vector<int> minutes;
  for (const double x : trendTimeAxisOf(state, geometry).lines) minutes.push_back(geometry.minuteAt(x));
  return minutes;
}

// Sessions are in minutes from midnight: {570, 690} is 09:30 to 11:30.
TrendState trendStateOfMarket(int market, std::vector<securities::TradingSession> sessions) {
  TrendState state = trendStateOf();
  state.security = {.market = market, .code = "X", .hours = {std::move(sessions)}};
  return state;
}

TEST(TrendGeometry, GivesEachFormItsPanesAndTimeRow) {
  // The first size has fractions, yet the panes end at 587 just as for 800 by 600. The top of the
  // time row is rounded to a whole pixel, 364.33 to 364 and 209.5 to 210, while the panes keep
  // their fractions.
  const struct {
    TrendForm form;
    QSizeF size;
    bool hidesLowerPanes;
    std::vector<double> edges;
    double timeRow;
  } cases[] = {
      {TrendForm::stockPage, {800.9, 600.7}, false, {19, 364.33, 395.33, 481.67, 500.67, 587}, 364},
      {TrendForm::stockPage, {800, 600}, true, {19, 582}, 582},
      {TrendForm::small, {360, 213}, false, {5, 157, 162, 200}, 200},
      {TrendForm::trendPage, {320, 260}, false, {5, 164.6, 169.6, 209.5}, 210},
      {TrendForm::pastDay, {600, 444}, false, {5, 325, 356, 436}, 325},
  };
  for (const auto& [form, size, hidesLowerPanes, edges, timeRow] : cases) {
    TrendState state = trendStateOf(form);
    state.mode.hidesLowerPanes = hidesLowerPanes;
    const TrendGeometry geometry = trendGeometryOf(state, size);
    EXPECT_THAT(paneEdgesOf(geometry), Pointwise(DoubleNear(0.01), edges)) << int(form);
    EXPECT_EQ(geometry.timeRow.top(), timeRow) << int(form);
  }
}

TEST(TrendGeometry, LowerPanesAlwaysEndAtTheSameLine) {
  TrendState state = trendStateOf();
  for (int count = 1; count <= 5; ++count) {
    state.options.lowerPanes = count;
    // The round before left the price pane maximised, which would hide the lower panes.
    state.mode.maximisedPane.reset();
    const std::vector<double> all = paneEdgesOf(trendGeometryOf(state, {800, 600}));
    ASSERT_EQ(all.size(), 2 * count + 2);
    EXPECT_NEAR(all.back(), 587, 0.01);
    // The last lower pane takes the room of them all, from the top of the first to the common end,
    // while the price pane keeps its place.
    state.mode.maximisedPane = count;
    EXPECT_THAT(paneEdgesOf(trendGeometryOf(state, {800, 600})),
                Pointwise(DoubleNear(0.01), std::vector{all[0], all[1], all[2], 587.0}));
    // A maximised price pane takes the lower panes' room as well and ends at 582, above the time
    // row.
    state.mode.maximisedPane = 0;
    EXPECT_THAT(paneEdgesOf(trendGeometryOf(state, {800, 600})), Pointwise(DoubleNear(0.01), std::vector{19.0, 582.0}));
  }
}

TEST(TrendGeometry, TheAuctionTakesItsShareOfTheWidth) {
  TrendState state = trendStateOf();
  state.options.offersAuction = true;
  const TrendGeometry geometry = trendGeometryOf(state, {800, 600});
  // A quarter of the 790 pixels goes to the auction: 5 + 197.5 = 202.5.
  EXPECT_EQ(geometry.pricePane().left(), 202.5);
  EXPECT_EQ(trendTimeAxisOf(state, geometry).labels.front().left, 202.5);
  // The strip is divided into 600 seconds. A time before the auction is drawn at its first second,
  // one step from the left, and a later one at the right edge.
  EXPECT_DOUBLE_EQ(geometry.xOfAuctionSecond(9 * 3600), 5 + 197.5 / 600);
  EXPECT_DOUBLE_EQ(geometry.xOfAuctionSecond(10 * 3600), 202.5);
  state.security.market = 2;
  EXPECT_EQ(trendGeometryOf(state, {800, 600}).auctionWidth, 0);
}

TEST(TrendGeometry, ThePointerReadsTheMinuteThatIsPaintedUnderIt) {
  TrendState state = trendStateOf(TrendForm::stockPage, 5);
  ASSERT_TRUE(takeTrendDays(state, trendDaysOf(2, 240)));
  const TrendGeometry geometry = trendGeometryOf(state, {800, 600});
  EXPECT_NEAR(geometry.xOfMinute(479), 320.3, 0.05);
  EXPECT_EQ(geometry.minuteAt(320.3), 479);
  EXPECT_EQ(geometry.minuteAt(-50), 0);
  // 1200 is one past the last of the five days' minutes, so it must not be used as an index;
  // heldMinuteAt brings it back to 479, the last of the 480 held.
  EXPECT_EQ(geometry.minuteAt(795), 1200);
  EXPECT_EQ(heldMinuteAt(state, geometry, 795), 479);
  EXPECT_EQ(heldMinuteAt(state, geometry, geometry.xOfMinute(300)), 300);
  EXPECT_EQ(heldMinuteAt(trendStateOf(), geometry, 100), std::nullopt);
}

TEST(TrendTimeAxis, NamesTheTimesOfEachMarketWhereTheyAre) {
  // Times above 1440 belong to the next day: 1980 is 1440 + 540, or 09:00. For market 28 the
  // sessions last 120, 75, 60 and 90 minutes, so 13:30 stands at 120 + 75 + 60 = 255. Markets 1
  // and 47 have the same hours but name the shared place at 120 differently, 11:30 or 13:00.
  // Without sessions there are neither labels nor lines.
  const struct {
    int market;
    std::vector<securities::TradingSession> sessions;
    const char* labels;
    std::vector<int> lines;
  } cases[] = {
      {1, {{570, 690}, {780, 900}}, "09:30@0 10:30@60 11:30@120 14:00@180 15:00@240", {60, 120, 180}},
      {31,
       {{570, 720}, {780, 960}},
       "09:30@0 10:30@60 11:30@120 13:00@150 14:00@210 15:00@270 16:00@330",
       {60, 120, 150, 210, 270}},
      {28,
       {{1260, 1380}, {1980, 2055}, {2070, 2130}, {2250, 2340}},
       "21:00@0 22:00@60 09:00@120 10:00@180 13:30@255 14:30@315",
       {60, 120, 180, 195, 255, 315}},
      {30,
       {{1260, 1590}, {1980, 2055}, {2070, 2130}, {2250, 2340}},
       "21:00@0 23:00@120 00:00@180 01:30@270 09:00@330 10:00@390 13:30@465 14:30@525",
       {60, 120, 180, 240, 300, 330, 390, 405, 465, 525}},
      {29,
       {{540, 615}, {630, 690}, {810, 900}},
       "09:00@0 10:00@60 10:30@75 13:30@135 14:30@195",
       {30, 60, 75, 105, 135, 165, 195}},
      {47, {{570, 690}, {780, 900}}, "09:30@0 10:30@60 13:00@120 14:00@180 15:00@240", {60, 120, 180}},
      {74, {{1290, 1440}, {1440, 1680}}, "21:30@0 23:30@120 01:30@240 03:30@360", {60, 120, 180, 240, 300, 360}},
      {10,
       {{360, 720}, {720, 1800}},
       "06:00@0 10:00@240 14:00@480 18:00@720 22:00@960 02:00@1200",
       {120, 240, 360, 480, 600, 720, 840, 960, 1080, 1200, 1320}},
      {6, {{1260, 1380}, {1980, 2055}}, "21:00@0 22:00@60 09:00@120 10:00@180", {30, 60, 90, 120, 150, 180}},
      {65, {}, "", {}},
  };
  for (const auto& [market, sessions, labels, lines] : cases) {
    const TrendState state = trendStateOfMarket(market, sessions);
    EXPECT_EQ(timeLabelsOf(state), labels) << market;
    EXPECT_EQ(timeLinesOf(state), lines) << market;
  }
}

TEST(TrendTimeAxis, ANarrowChartKeepsBothEndsAndNoLabelsTouch) {
  const TrendState hongKong = trendStateOfMarket(31, {{570, 720}, {780, 960}});
  // Labels in the middle give way first: 10:30 and 13:00 at this width, and 15:00 as well at 200.
  EXPECT_EQ(timeLabelsOf(hongKong, 340), "09:30@0 11:30@120 14:00@210 15:00@270 16:00@330");
  EXPECT_EQ(timeLabelsOf(hongKong, 200), "09:30@0 11:30@120 14:00@210 16:00@330");
  const TrendState sugar = trendStateOfMarket(28, {{1260, 1380}, {1980, 2055}, {2070, 2130}, {2250, 2340}});
  for (double width = 0; width < 500; width += 7) {
    const TrendGeometry geometry = trendGeometryOf(sugar, {width, 100});
    // The first x not yet taken. Each label must start at or after it, which forbids any overlap
    // from left to right, down to a width of zero.
    double free = geometry.left;
    for (const TrendTimeLabel& label : trendTimeAxisOf(sugar, geometry).labels) {
      EXPECT_GE(label.left, free) << width;
      free = label.left + label.width;
    }
    // Half a pixel is allowed for rounding at the right edge.
    EXPECT_LE(free, geometry.right + 0.5) << width;
  }
}

TEST(TrendTimeAxis, RepurchasesMayRunHalfAnHourLonger) {
  TrendState state = trendStateOf();
  state.security.code = "204001";
  state.options.bondsTradeLonger = true;
  EXPECT_EQ(minutesAcross(state), 270);
  // 240 + 30 minutes. 15:00 is no longer the end of the axis, so it gets a line at 240.
  EXPECT_EQ(timeLinesOf(state), (std::vector{60, 120, 180, 240}));
}

TEST(TrendTimeAxis, DatesStandAtTheLinesBetweenTheDaysAskedFor) {
  TrendState state = trendStateOf(TrendForm::stockPage, 3);
  ASSERT_TRUE(takeTrendDays(state, trendDaysOf(2, 100)));
  // The lines follow the three days asked for, the dates only the two that came.
  EXPECT_EQ(timeLinesOf(state), (std::vector{240, 480}));
  EXPECT_EQ(timeLabelsOf(state), "03-07@0 03-08@240");
}

TEST(TrendScales, EachHalfOfOneDayHasItsOwnScale) {
  TrendState state = trendStateOf();
  takeTrendDay(state, trendDayOf({10}));
  TrendGeometry geometry;
  geometry.panes[0] = {5, 20, 100, 200};
  const TrendScales scales(state, geometry, {.highestPrice = 10.5, .lowestPrice = 9});
  // The pane runs from y = 20 to 220 with the previous close of 10 at 120. Above it 0.5 takes 100
  // pixels and below it 1.0 does, so 10.25 stands at 70 and 9.5 at 170. The extremes are held one
  // pixel inside the pane, at 21 and 219.
  for (const auto& [price, y] : {std::pair{10.5f, 21}, {10.25f, 70}, {10.0f, 120}, {9.5f, 170}, {9.0f, 219}})
    EXPECT_NEAR(scales.yOfPrice(price), y, 0.01) << price;
  EXPECT_FLOAT_EQ(scales.priceAt(70), 10.25);
  EXPECT_FLOAT_EQ(scales.priceAt(170), 9.5);
  const TrendScales ofFormula(state, geometry, {.highestPrice = 11, .lowestPrice = 10.5});
  EXPECT_FLOAT_EQ(ofFormula.middlePrice(), 10.75) << "it leaves out the previous close";
  // One scale covers the whole pane here: 50 of 200 pixels down from 11 is 11 - 0.125.
  EXPECT_FLOAT_EQ(ofFormula.priceAt(70), 10.875);

  state.mode.days = 5;
  // Several days share one scale without a fixed middle, so the centre is (10.5 + 9) / 2 = 9.75.
  EXPECT_NEAR(TrendScales(state, geometry, scales.ranges()).yOfPrice(9.75), 120, 0.01);
}

}  // namespace
