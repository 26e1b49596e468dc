// The numbers by which the pages around a security place their parts.
#include <gtest/gtest.h>

#include "support/qt_printers.h"
#include "ui/quotes/pages/page_grid.h"
#include "ui/quotes/stockpage/chart_tabs.h"
#include "ui/quotes/stockpage/side_panel_layout.h"
#include "ui/quotes/stockpage/stock_page_layout.h"

namespace {

TEST(StockPageLayout, TheChartTakesTheRoomOfFoldedPanes) {
  const StockPageParts parts{.side = true, .footHeight = 270};
  // With the side panel the chart ends at 1118 whether the list is shown or not. Without it the
  // chart reaches 1439 and also takes the 270 of the foot, so its height grows from 730 to 1000.
  const std::pair<StockPagePanes, QRectF> cases[] = {
      {{}, {219, 0, 899, 730}},
      {{.showsSide = false}, {219, 0, 1220, 1000}},
      {{.showsList = false}, {1, 0, 1117, 730}},
      {{.showsList = false, .showsSide = false}, {1, 0, 1438, 1000}},
  };
  for (const auto& [panes, main] : cases) EXPECT_EQ(stockPageFrames(parts, panes, {1440, 1000}).main, main);

  // Web and side panel stand next to each other with one point between them, 899 to 1219 and 1220
  // to 1439. The foot runs below all of them, from the list's edge at 219.
  const StockPageFrames all = stockPageFrames({.side = true, .web = true, .footHeight = 270}, {}, {1440, 1000});
  EXPECT_EQ(all.web, QRectF(1220, 0, 219, 730));
  EXPECT_EQ(all.side, QRectF(899, 0, 320, 730));
  EXPECT_EQ(all.foot, QRectF(219, 730, 1220, 270));
  EXPECT_EQ(footHeight(1000, 30), 270);
  EXPECT_EQ(footHeight(2000, 30), 590);
}

TEST(StockPageLayout, OfAFoldedLowerContainerOnlyTheTabsStay) {
  const StockPageParts parts{.lower = true, .tabBarHeight = 28};
  EXPECT_EQ(stockPageFrames(parts, {}, {1000, 800}).lower.top(), 800 - 230);
  // What stays is the given height of the tab bar, 28, so the chart above gains the rest.
  EXPECT_EQ(stockPageFrames(parts, {.lowerIsOpen = false}, {1000, 800}).lower.top(), 800 - 28);
}

TEST(SidePanelLayout, TheTabsFillAHighPanelAndALowOneScrolls) {
  const std::pair<SidePanelMode, double> tabsTops[] = {{SidePanelMode::withChart, 790},
                                                       {SidePanelMode::plain, 440},
                                                       {SidePanelMode::smallCharts, 543},
                                                       {SidePanelMode::stockPage, 351}};
  for (const auto& [mode, top] : tabsTops) {
    // The tabs start where the parts above them end. In a panel 2000 high they take all that is
    // left. In one of 400 they keep their 502, so the content, 790 + 502 = 1292 with a chart, is
    // higher than the panel and scrolls.
    const SidePanelNeeds needs{.mode = mode, .quoteHeight = firstQuoteHeight(mode), .tabsHeight = 502};
    EXPECT_EQ(sidePanelFrames(needs, {320, 2000}).tabs, QRectF(0, top, 320, 2000 - top));
    EXPECT_EQ(sidePanelFrames(needs, {320, 400}).content, QSizeF(320, top + 502));
  }
}

TEST(SidePanelLayout, TheTradesOfAnIndexTakeThePlaceOfTheBookButNotInTheStrip) {
  // An index leaves the book's place free and its trades get the full 320. In the strip they stay
  // at 180, as they do for a stock.
  EXPECT_EQ(sidePanelFrames({.mode = SidePanelMode::stockPage, .isIndex = true}, {320, 900}).trades.width(), 320);
  EXPECT_EQ(sidePanelFrames({.mode = SidePanelMode::stockPage}, {320, 900}).trades.left(), 180);
  EXPECT_EQ(sidePanelFrames({.mode = SidePanelMode::strip, .isIndex = true}, {1200, 300}).trades.left(), 180);
  EXPECT_EQ(tradeStripFrames({1200, 400}).trades, QRectF(222, 48, 179, 352));
}

TEST(PageGridLayout, CellsLieOnePointApartAndTheLastOnesReachTheEdges) {
  // The first row takes 0.6 of 500, and a share of 0 means whatever is left. Three columns of 300
  // lose one point each to the gap. The last cells end at 899 and 499, one point before the edge.
  EXPECT_EQ(pageGridFrames({{0.6, 3}, {0, 1}}, {900, 500}),
            (std::vector<QRectF>{{1, 1, 299, 299}, {301, 1, 299, 299}, {601, 1, 298, 299}, {1, 301, 898, 198}}));
}

TEST(ChartTabs, AreFoundByTheirChartWhateverStandsBeforeThem) {
  const ChartTabs tabs = userChartTabs({{"3日", 0, 3}, {"分时", 0, 1}, {"5日", 0, 5}}, {{"周线", 5}, {"日线", 4}});
  EXPECT_EQ(nearestTab(tabs, ChartChoice::trendOf(1)), 1);
  // Daily bars are tab 4. Without that tab the nearest is the other bar chart at 3, and among
  // trends alone there is none, hence -1.
  EXPECT_EQ(nearestTab(tabs, ChartChoice::dailyBars()), 4);
  EXPECT_EQ(nearestTab(tabs.first(4), ChartChoice::dailyBars()), 3);
  EXPECT_EQ(nearestTab(tabs.first(3), ChartChoice::dailyBars()), -1);

  // There are fewer numbers than labels. 7 means daily bars, 99 is unknown and leaves the tab
  // without a chart, and the third tab has no number, so it gets the built-in choice of its place.
  const ChartTabs own = ownChartTabs({"日", "无", "一分"}, {7, 99});
  EXPECT_EQ(own[0].choice, ChartChoice::dailyBars());
  EXPECT_FALSE(own[1].choice);
  EXPECT_EQ(own[2].choice, builtInChartTabs()[2].choice);
}

}  // namespace
