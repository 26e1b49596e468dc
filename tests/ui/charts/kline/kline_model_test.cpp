/*
 * Checks the data behind the chart without a widget: the series that joins pages of bars, the
 * window that selects the visible ones, and the price range, gaps, periods and market types worked
 * out from them. Pages are spans of numbered days with an excluded end, so a joined series can be
 * compared with one page built in a single go. Many tests are tables of cases, where a row gives
 * the starting state and the expected result.
 */
#include <gtest/gtest.h>

#include "bar_fixtures.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/charts/kline/painting/gap_painter.h"

namespace {

BarSeries seriesOf(const std::vector<Analyse_Unit>& bars) {
  BarSeries series;
  series.takeNewestPage(bars);
  return series;
}

bool holds(const BarSeries& series, const std::vector<Analyse_Unit>& bars) {
  return std::ranges::equal(series.bars(), bars);
}

// Dates follow from the position in the list. Each bar opens at its low and closes at its high,
// which the overlay test relies on.
std::vector<Analyse_Unit> highsAndLows(std::initializer_list<std::pair<float, float>> prices) {
  std::vector<Analyse_Unit> bars;
  for (const auto& [high, low] : prices)
    bars.push_back({.date = dateOfBar(int(bars.size())), .openp = low, .highp = high, .lowp = low, .closep = high});
  return bars;
}

}  // namespace

TEST(BarSeries, ANewestPageRenewsTheEndOrReplacesAll) {
  // A page that touches or overlaps the held days 100 to 199 renews the end, and a short one does
  // not cut off what lies after it. A page starting at 210 would leave days 200 to 209 missing, so
  // it replaces everything. The generation changes just then, which lets a late page of older bars
  // be matched to the series it was asked for.
  const struct {
    const char* what;
    int first, end;  // of the page; days 100 to 199 are held
    int heldFirst, heldEnd;
    bool replaces;
  } cases[] = {{"one bar later", 151, 201, 100, 201, false},
               {"the next bar alone", 200, 201, 100, 201, false},
               {"cut short", 150, 170, 100, 200, false},
               {"would leave a hole", 210, 260, 210, 260, true},
               {"reaches further back", 50, 200, 50, 200, true}};
  for (const auto& one : cases) {
    BarSeries series = seriesOf(dayBars(100, 200));
    const int generation = series.generation();
    series.takeNewestPage(dayBars(one.first, one.end));
    EXPECT_TRUE(holds(series, dayBars(one.heldFirst, one.heldEnd))) << one.what;
    EXPECT_EQ(series.generation() != generation, one.replaces) << one.what;
  }
}

TEST(BarSeries, TellsAChangedLastBarFromNewlyAdjustedPrices) {
  BarSeries series = seriesOf(dayBars(100, 200));
  std::vector<Analyse_Unit> page = dayBars(150, 200);
  EXPECT_FALSE(series.takeNewestPage(page));
  // A difference in the last bar is normal trading and is updated in place. When the earlier bars
  // differ too, the prices have been readjusted and the old 100 bars no longer fit, so the page of
  // 50 replaces them.
  page.back().closep += 0.01f;
  EXPECT_TRUE(series.takeNewestPage(page));
  EXPECT_EQ(series.size(), 100);
  for (Analyse_Unit& bar : page) bar.closep -= 0.5f;
  series.takeNewestPage(page);
  EXPECT_TRUE(holds(series, page));
}

// A running week carries the date of its latest day, so its bar comes back under a new date. With
// the flag set it replaces the last bar instead of being appended, even when it is the sole bar
// and no date matches.
TEST(BarSeries, ARunningWeekIsOneBarUnderEveryDate) {
  for (const int held : {1, 30}) {
    std::vector<Analyse_Unit> page = dayBars(0, held);
    BarSeries series = seriesOf(page);
    page.back().date = dateOfBar(held);
    series.takeNewestPage(page, true);
    EXPECT_TRUE(holds(series, page));
  }
}

TEST(BarSeries, OlderPagesJoinWithoutHoleOrOverlap) {
  BarSeries series = seriesOf(dayBars(100, 200));
  EXPECT_EQ(series.takeOlderPage(dayBars(50, 100)), 50);
  // Days 50 and 51 are already held, so 10 of the 12 bars are added. The page after it lies wholly
  // inside the series and adds none.
  EXPECT_EQ(series.takeOlderPage(dayBars(40, 52)), 10);
  EXPECT_EQ(series.takeOlderPage(dayBars(60, 70)), 0);
  EXPECT_TRUE(holds(series, dayBars(40, 200)));
  EXPECT_FALSE(series.isComplete());
  // An empty older page means that there is nothing further back, and a newest page does not undo
  // that.
  series.takeOlderPage({});
  series.takeNewestPage(dayBars(150, 201));
  EXPECT_TRUE(series.isComplete());
}

TEST(BarSeries, ANightSessionComesBeforeTheMorningOfItsDate) {
  std::vector<Analyse_Unit> bars;
  for (const int date : {20240228, 20240229})
    for (const int hour : {22, 23, 1, 10, 11, 15}) bars.push_back({.date = date, .time = hour * 3600});
  const std::span<const Analyse_Unit> all(bars);
  BarSeries series;
  series.takeNewestPage(all.subspan(3, 5));
  series.takeNewestPage(all.subspan(6));
  series.takeOlderPage(all.first(4));
  EXPECT_TRUE(holds(series, bars));
  EXPECT_EQ(series.indexOf({20240229, 10 * 3600}), 9);
}

TEST(VisibleWindow, ZoomKeepsTheLastBarAndItsLimits) {
  // The last visible bar stays: 20 + 80 = 100, so 40 bars start at 60. Zooming out is held to the
  // bars there are, or to `most` unless that is -1. Zooming in stops at 15. A factor of 1.01 on 20
  // bars still adds a whole one, since otherwise nothing would move.
  const struct {
    int held, first, count;
    ZoomStep step;
    int most, newFirst, newCount;  // a count of 0: refused
  } cases[] = {{100, 20, 80, kZoomInButton, -1, 60, 40},
               {100, 20, 80, kZoomOutButton, -1, 0, 100},
               {700, 620, 80, kZoomOutButton, -1, 543, 157},
               {700, 300, 100, kZoomOutButton, 120, 280, 120},
               {700, 300, 120, kZoomOutButton, 120, 0, 0},
               {100, 84, 16, kZoomInButton, -1, 85, 15},
               {100, 85, 15, kZoomInButton, -1, 0, 0},
               {700, 600, 100, {ZoomWay::out, 9}, -1, 591, 109},
               {700, 680, 20, {.way = ZoomWay::out, .factor = 1.01f}, -1, 679, 21},
               {0, 0, 0, kZoomOutButton, -1, 0, 0}};
  for (const auto& one : cases) {
    VisibleWindow window{.first = one.first, .count = one.count, .wanted = one.count};
    const std::optional<int> count = zoomedCount(window, one.step, one.most);
    // The difference of the pointers is the number of the failing row.
    ASSERT_EQ(count.has_value(), one.newCount != 0) << &one - cases;
    if (!count) continue;
    window.zoomTo(*count, one.held);
    EXPECT_EQ(std::tuple(window.first, window.count, window.cursor),
              std::tuple(one.newFirst, one.newCount, one.newFirst + one.newCount - 1));
  }
}

TEST(VisibleWindow, GrowsBackToItsZoomAsBarsCome) {
  VisibleWindow window;
  // One window goes through all the sizes: the bars shown fall to none at first, but the wanted 80
  // is kept and reached again.
  for (const int held : {0, 1, 14, 80, 81}) {
    window.scrollTo(held, held);
    EXPECT_EQ(window.count, std::min(held, 80));
    EXPECT_EQ(window.end(), held);
  }
}

TEST(VisibleWindow, PitchAndBodyFollowTheCount) {
  // Five points of the width stay free: (753 - 5) / 80 = 9.35. Ten bars are not spread over the
  // full width, which would give 75 each. A width of 3 leaves less than nothing, and the results
  // must still be positive.
  const std::tuple<double, int, float, float> cases[] = {{753, 80, 9.35f, 5.1425f}, {755, 10, 54, 29.7f},
                                                         {1505, 15, 100, 55},       {1505, 300, 5, 0.1f},
                                                         {305, 200, 1.5f, 0.5f},    {3, 80, 0.001f, 0.1f}};
  for (const auto& [width, bars, step, body] : cases) {
    EXPECT_FLOAT_EQ(barPitch(width, bars).step, step);
    EXPECT_FLOAT_EQ(barPitch(width, bars).body, body);
  }
  // Values go up to the next half, so 0.6 becomes 1, but a tiny excess is dropped: 2.51 falls to
  // 2.5 and 0.04 to 0.
  for (const auto& [value, raised] : {std::pair(2.37f, 2.5f), {2.51f, 2.5f}, {0.6f, 1}, {0.04f, 0}, {4.6f, 5}})
    EXPECT_EQ(Get5Rate(value), raised);
}

TEST(VisibleWindow, ADragUncoversOneBarAtTheEdge) {
  const auto barsAt = [](int first, double offset) {
    const BarSpan bars =
        barAxisOf({.first = first, .count = 10, .offset = offset}, 30, {10, 5.5f}, {1, 0, 105, 50}).bars;
    return std::pair(bars.first, bars.end());
  };
  EXPECT_EQ(barsAt(5, 0), std::pair(5, 15));
  // Bars pushed 3 points right free a strip at the left, so bar 4 is drawn in part. At either end
  // of the series there is no such bar, and the span stays as it is.
  EXPECT_EQ(barsAt(5, 3), std::pair(4, 15));
  EXPECT_EQ(barsAt(5, -3), std::pair(5, 16));
  EXPECT_EQ(barsAt(0, 3), std::pair(0, 10));
  EXPECT_EQ(barsAt(20, -3), std::pair(20, 30));
  EXPECT_EQ(barAxisOf({.first = 5, .count = 10, .offset = 3}, 30, {10, 5.5f}, {1, 0, 105, 50}).centreOf(5),
            1 + 3 + 2 + 3);
}

TEST(KlinePriceRange, HoldsTheVisibleBarsAndTheOverlay) {
  // Bar 0 is outside the visible span, so its 99 must not count. Bars 2 and 3 share the high and
  // bars 1 and 3 the low; the earlier one wins both times.
  const auto bars = highsAndLows({{99, 1}, {10.3f, 10}, {10.5f, 10.1f}, {10.5f, 10}});
  const BarSpan visible{1, 3};
  const BarExtremes extremes = extremesOf(bars, visible);
  EXPECT_EQ(std::pair(extremes.highest, extremes.lowest), std::pair(2, 1));
  const ValueRange range = priceRangeOf(extremes, bars, visible);
  // The margin is 0.15% on each side: 10 * 0.9985 and 10.5 * 1.0015.
  EXPECT_FLOAT_EQ(range.min, 9.985f);
  EXPECT_FLOAT_EQ(range.max, 10.51575f);

  const PriceScale scale{{1, 19, 753, 349}, range};
  EXPECT_NEAR(scale.priceAt(scale.yOf(10.27f)), 10.27, 1e-5);
  EXPECT_EQ(scale.yOf(range.min), 368);

  const auto index = highsAndLows({{1, 1}, {3100, 3000}, {3300, 3050}});
  // The overlay is scaled to meet the bars at the first visible one, 3000 against 10, so its 3300
  // becomes 11. The margin is then 1%.
  EXPECT_FLOAT_EQ(priceRangeOf(extremes, bars, visible, index).max, 11 * 1.01f);
}

TEST(KlineGaps, StayUntilALaterBarClosesThem) {
  const auto gapsOf = [](const std::vector<Analyse_Unit>& bars, int most = 5) {
    return openGaps(bars, {0, int(bars.size())}, most);
  };
  using Gaps = std::vector<PriceGap>;
  EXPECT_EQ(gapsOf(highsAndLows({{10, 9}, {12, 11}, {13, 11.5f}})), (Gaps{{0, true, {10, 11}}}));
  EXPECT_EQ(gapsOf(highsAndLows({{10, 9}, {12, 11}, {13, 10}})), Gaps());
  // The newest gap comes first, and the limit of two drops the oldest. The last bar's high of 12
  // has partly filled the gap from 11 to 13, leaving 12 to 13.
  EXPECT_EQ(gapsOf(highsAndLows({{20, 19}, {17, 16}, {14, 13}, {11, 10}, {12, 11}}), 2),
            (Gaps{{2, false, {12, 13}}, {1, false, {14, 16}}}));
}

TEST(KlinePeriod, CodesAndIdentifiersNameTheSamePeriods) {
  EXPECT_EQ(periodNamed("LAB_FXT_MINN_120"), periodOfCode(8, 120));
  EXPECT_EQ(periodNamed("LAB_FXT_CUSTOM_DAY", 45), periodOfCode(9, 45));
  // The number counts just for periods that take one; a week ignores the 45.
  EXPECT_EQ(periodNamed("LAB_FXT_Z", 45), periodOfCode(5, 0));
  EXPECT_EQ(periodOfCode(13, 15)->multiple, 15);
  EXPECT_FALSE(periodNamed("More"));
  EXPECT_FALSE(periodOfCode(12, 1));
}

TEST(KlineBreed, MarketTypesDependOnTheCodeAbroad) {
  // In markets 70 and 12 the form of the code decides between two types. Unknown markets such as
  // -1 get 102 rather than failing.
  const std::tuple<int, QString, int> cases[] = {
      {1, "600000", 100}, {70, "USAAPL", 103}, {70, "7", 101}, {12, "600", 100}, {12, "A", 105},
      {10, "", 104},      {13, "X", 102},      {37, "1", 103}, {77, "1", 102},   {-1, "1", 102}};
  for (const auto& [market, code, type] : cases)
    EXPECT_EQ(int(getMarketTypeFromSetCode({market, code})), type) << market;
}
