// The chart page with its title, alone and as a tile of the grids.
#include "ui/quotes/stockpage/chart_page.h"

#include <gtest/gtest.h>

#include <QWheelEvent>

#include "marketdata/base_quote.h"
#include "marketdata/kline_bars.h"
#include "marketdata/trend_day.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/charts/kline/model/period.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/multichart/chart_grid_page.h"
#include "ui/quotes/multichart/chart_tiles_page.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/segment_bar.h"

namespace {

using marketdata::QuoteField;

// Packs the given values into an answer of one row. Fields that are not passed stay unset in the
// row, while the answer still names the whole panel set, so a test can leave out the last price
// and see what the title makes of bid and ask.
marketdata::BaseQuoteAnswer quoteOf(const marketdata::SecurityKey& security, const std::string& name,
                                    std::initializer_list<std::pair<QuoteField, double>> values) {
  marketdata::QuoteRow row;
  row.security = security;
  row.name = name;
  for (const auto& [field, value] : values) row.set(field, value);
  return {.fields = marketdata::BaseQuoteRequest::panelFields, .rows = {row}};
}

struct ChartPages : testing::Test, ScreenFixture {
  static void open(Page& page) {
    page.view()->setFrame({0, 0, 1200, 700});
    showAndSettle(*page.view());
  }
  // Fills the default group with shares coded 600000 and up, in place of what it held. `codesOf`
  // keeps just the last two digits, so they stay distinct up to a count of 100.
  static void watch(int count) {
    QList<GroupStock> stocks;
    for (int i = 0; i < count; ++i) stocks.append({1, QString::number(600000 + i)});
    VyrZXGManager::replaceStocks(kDefaultGroup, stocks);
  }
  // An empty tile has an empty code and gives an empty string, so the result has one entry for
  // each chart and the gaps stay in their places.
  static QStringList codesOf(const std::vector<VyrFxZstViewController*>& charts) {
    QStringList codes;
    for (const VyrFxZstViewController* chart : charts) codes << chart->curcode.right(2);
    return codes;
  }
  // Chooses a security in the tile's own search box.
  static void choose(VyrFxZstViewController& tile, const SecurityInfo& security) {
    tile.titleView()->m_wantsSearch(true);
    // The search box is not inside the tile's view but beside it, under the same parent, hence the
    // step up before the search. If no box has opened, nothing is chosen and no error is raised
    // here.
    for (Element* part : tile.view()->superview()->subviews())
      if (auto* search = dynamic_cast<VyrZXGAddView*>(part)) {
        // Calls the handler of the box directly, as if a result had been picked, so that no search
        // has to run.
        search->m_chosen(security);
        EXPECT_NE(tile.view()->window()->focusWidget(), search->field()) << "a hidden field takes no more keys";
      }
  }

  const SecurityInfo share{.code = "600000", .setcode = 1}, other{.code = "000001", .setcode = 0};
};

TEST_F(ChartPages, OnlyTheChartThatIsShownExistsAndAsks) {
  VyrFxZstViewController page;
  page.m_bgggnflag = true;
  page.InitWithGGInfos(share);
  open(page);
  EXPECT_FALSE(page.klineHost());
  EXPECT_FALSE(quotes.submitted.empty());

  // F5 swaps the trend for daily bars, and the second F5 below swaps back. The mark in the period
  // bar must follow both times.
  page.SWitchGg_F5();
  EXPECT_EQ(page.periodBar()->GetTitle(page.periodBar()->ncurindex()), "日线");
  EXPECT_EQ(lastRequest<marketdata::BarsRequest>()->period, marketdata::BarPeriod::day);
  // The trend chart has been shown before, so it could still react while hidden. An unchanged
  // count after the change of security proves that it stays silent and that just the bars are
  // asked for 000001.
  const size_t before = requests<marketdata::TrendDayRequest>().size();
  page.InitWithGGInfos({.code = "000001", .setcode = 0, .name = "纸月"});
  EXPECT_EQ(requests<marketdata::TrendDayRequest>().size(), before);
  EXPECT_EQ(lastRequest<marketdata::BarsRequest>()->security.code, "000001");

  page.SWitchGg_F5();
  EXPECT_EQ(page.shownChart(), ChartChoice::trendOf(1));
  EXPECT_EQ(page.periodBar()->ncurindex(), 0);
}

TEST_F(ChartPages, TheChartStaysWhenTheUserChangesOtherPeriods) {
  VyrFxZstViewController page;
  page.m_bgggnflag = true;
  open(page);
  page.SWitchGg_F5();
  // The notice comes while daily bars are shown. Both the chart and the mark in the period bar
  // must survive it, or the bar would name another period than the chart.
  NotificationCenter::shared().post(kTrendPeriodsChanged);
  EXPECT_EQ(page.shownChart(), ChartChoice::dailyBars());
  EXPECT_EQ(page.periodBar()->GetTitle(page.periodBar()->ncurindex()), "日线");
}

TEST_F(ChartPages, BesideAListItFollowsTheListAndNotItsHost) {
  VyrFxZstViewController page;
  page.UpdateDwkpflag(true);
  // The first security is taken, as the page has none yet. The second call changes nothing: from
  // then on the notice of a pick is what moves the page to 000001.
  page.InitWithGGInfos(share);
  page.InitWithGGInfos(other);
  EXPECT_EQ(page.curcode, "600000");
  NotificationCenter::shared().post(notice::kPickedForWindow, nullptr, pickedForWindow("000001", 0));
  EXPECT_EQ(page.curcode, "000001");
}

TEST_F(ChartPages, TheTitleShowsNothingOfTheSecurityBefore) {
  VyrGpTitleView title;
  title.setFrame({0, 0, 500, 40});
  title.ProcessTimer(true);
  title.InitWithGGInfos(share);
  title.InitWithGGInfos(other);
  showAndSettle(title);
  // An answer for 600000 that comes after the title has moved on to 000001. Its name and price
  // must be dropped, which leaves the bare code.
  answer(quoteOf({1, "600000"}, "蓝豆", {{QuoteField::previousClose, 10}, {QuoteField::last, 11}}));
  EXPECT_EQ(title.shownTexts(), QStringList{"000001"});
  // No last price is set, so the title takes the 19 on which bid and ask agree: 19 - 20 = -1, and
  // -1 / 20 = -5%.
  answer(
      quoteOf({0, "000001"}, "纸月", {{QuoteField::previousClose, 20}, {QuoteField::bid, 19}, {QuoteField::ask, 19}}));
  EXPECT_EQ(title.shownTexts(), QStringList({"000001  纸月", "19.00    -1.00  -5.00%"})) << "the opening auction";

  // From a width of 500 down to 3 the text gives up whole parts: first the change, then the
  // percentage, then the price itself.
  for (int width = 500; width > 0; width -= 7) {
    title.setFrame({0, 0, double(width), 40});
    showAndSettle(title);
    ASSERT_TRUE(QStringList({"19.00    -1.00  -5.00%", "19.00  -5.00%", "19.00", ""}).contains(title.shownTexts()[1]));
  }
  EXPECT_EQ(title.shownTexts()[1], "") << "no half numbers";
}

TEST_F(ChartPages, ATitleLeavesItsRoundsToTheChart) {
  VyrFxZstViewController page;
  page.m_btitleflag = true;
  page.InitWithGGInfos(share);
  open(page);
  page.SWitchGg_F5();
  while (quotes.oldestOpen()) quotes.answer({});
  settle();
  // Counted after the open requests have been answered, so that what is added below belongs to the
  // next round.
  const size_t quotesBefore = requests<marketdata::BaseQuoteRequest>().size();
  const size_t barsBefore = requests<marketdata::BarsRequest>().size();
  ASSERT_TRUE(QTest::qWaitFor([&] { return requests<marketdata::BarsRequest>().size() > barsBefore; }));
  // One new quote request for the new round of bars. A title that also ran rounds of its own would
  // add more.
  EXPECT_EQ(requests<marketdata::BaseQuoteRequest>().size(), quotesBefore + 1);
}

TEST_F(ChartPages, ATileOfASecurityThatTheServerForgotShowsNoOldPrice) {
  VyrGpTitleView title;
  title.setFrame({0, 0, 500, 40});
  title.setTitleMode(TitleMode::tile);
  title.ProcessTimer(true);
  title.InitWithGGInfos(share);
  showAndSettle(title);
  marketdata::BaseQuoteAnswer quotes =
      quoteOf({1, "600000"}, "蓝豆", {{QuoteField::previousClose, 10}, {QuoteField::last, 11}});
  answer(quotes);
  EXPECT_TRUE(title.shownTexts().join(' ').contains("11.00"));
  // The same security is set again, but now the answer has no row for it. The old price must go,
  // while the name that is already known stays.
  quotes.rows.clear();
  title.InitWithGGInfos(share);
  answer(quotes);
  EXPECT_FALSE(title.shownTexts().join(' ').contains("11.00"));
  EXPECT_TRUE(title.shownTexts().contains("蓝豆"));
}

TEST_F(ChartPages, TheFiguresOfATile) {
  const auto line = [](const EVyrSinHqInfo& quote) {
    QStringList texts;
    for (const TitleText& text : titleQuoteTexts(quote, TitleMode::tile)) texts << text.text;
    return texts.join('|');
  };
  // 10.5 - 10 = 0.5, which is 5% of the close. The volume of 100001 is given in units of 10000 and
  // rounded to one decimal, 10.0.
  EXPECT_EQ(line({.closeP = 10, .nowP = 10.5, .fjj = 10.25, .nowVol = 100'001, .hsl = 1.5, .liangbi = 3}),
            "10.50  5.00%  ▲ 0.50|现量|10.0万|换手|1.50%|量比|3.00|均价|10.25");
  // With `zsflag` set, the first volumes of the two sides are shown as numbers of shares that rose
  // and fell, 120 and 70, in place of the figures of a share.
  EXPECT_EQ(line({.zsflag = true, .closeP = 3000, .nowP = 3000, .buyV = {120}, .sellV = {70}}),
            "3000.00  0.00%  0.00|涨家|120|跌家|70");
  // Figures that are zero count as unknown and show dashes. In the case below there is no price or
  // volume either: the close stands in for the price, and the line ends after it.
  EXPECT_EQ(line({.closeP = 10, .nowP = 10, .nowVol = 5}), "10.00  0.00%  0.00|现量|5|换手|--|量比|--|均价|--");
  EXPECT_EQ(line({.closeP = 10}), "10.00  0.00%  0.00");
  EXPECT_EQ(line({.closeP = 10, .buyP = {10.2}, .sellP = {10.2}}), "10.20  2.00%  ▲ 0.20") << "the opening auction";
}

TEST_F(ChartPages, TheGridTurnsPagesAndKeepsTheUsersChoice) {
  watch(10);
  VyrDgtlControllerEx grid;
  open(grid);
  EXPECT_EQ(grid.pageCount(), 3);
  // Takes the first tile, where 600000 stood. The shares after it do not move up or down: the page
  // reads 77, 01, 02, 03 when the grid comes back to it.
  choose(*grid.GetCurSelFxzst(), {.code = "688077", .setcode = 1});
  // Ten shares at four to a page make three pages, so the third turn has nowhere to go and the
  // grid stays on the last one.
  for (int turn = 0; turn < 3; ++turn) grid.OnNextPage();
  EXPECT_EQ(codesOf(grid.shownCharts()), QStringList({"08", "09", "", ""}));

  QWheelEvent up({}, {}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
  // Two steps of the wheel in quick succession turn back one page, from 2 to 1, and not two.
  for (int turn = 0; turn < 2; ++turn) QCoreApplication::sendEvent(grid.view(), &up);
  EXPECT_EQ(grid.pageIndex(), 1);
  grid.OnPrePage();
  EXPECT_EQ(codesOf(grid.shownCharts()), QStringList({"77", "01", "02", "03"}));

  for (int turn = 0; turn < 2; ++turn) grid.OnNextPage();
  // The click on the title makes the fourth tile the current one, which is empty on this page.
  // What is chosen there must outlast hiding and showing, and must not turn up on the first page.
  QTest::mouseClick(grid.shownCharts()[3]->titleView(), Qt::LeftButton);
  choose(*grid.GetCurSelFxzst(), {.code = "600519", .setcode = 1});
  grid.view()->hide();  // for a look at the security
  grid.view()->show();
  EXPECT_EQ(codesOf(grid.shownCharts()), QStringList({"08", "09", "", "19"}));
  for (int turn = 0; turn < 2; ++turn) grid.OnPrePage();
  EXPECT_EQ(codesOf(grid.shownCharts()), QStringList({"77", "01", "02", "03"}));

  grid.OnNextPage();
  grid.view()->hide();
  // The group shrinks while the grid is hidden on its second page. Two shares fill one page, so
  // the grid must go back to it, and the first tile shows 600000 again and no longer the user's
  // 688077.
  watch(2);
  grid.view()->show();
  EXPECT_EQ(codesOf(grid.shownCharts()), QStringList({"00", "01", "", ""}));
}

TEST_F(ChartPages, AllPeriodsOfTheGridAreThereInANarrowWindow) {
  VyrDgtlControllerEx grid;
  for (const double width : {900, 1200}) {
    grid.view()->setFrame({0, 0, width, 600});
    showAndSettle(*grid.view());
    for (Element* part : grid.view()->subviews())
      if (const auto* bar = dynamic_cast<TabrelControl*>(part))
        EXPECT_LE(bar->segmentRect(int(bar->sectionTitles().size()) - 1).right(), bar->frame().width()) << width;
  }
}

TEST_F(ChartPages, ChartsThatComeBackIntoTheGridTakeItsPeriodAndTheOthersRest) {
  watch(9);
  VyrDgtlControllerEx grid;
  open(grid);
  grid.ResetDgtlFace(3, 3);
  VyrFxZstViewController& seventh = *grid.shownCharts()[6];
  QTest::mouseClick(seventh.titleView(), Qt::LeftButton);
  EXPECT_EQ(grid.GetCurSelFxzst(), &seventh);
  // The tool works on the tile that was clicked. 600006 is in the group already, so it is taken
  // out, yet the tile keeps showing it, as the double click proves.
  grid.useTool(VyrDgtlControllerEx::Tool::watch);
  EXPECT_FALSE(VyrZXGManager::isInZXG("600006", 1, kDefaultGroup));
  QTest::mouseDClick(seventh.titleView(), Qt::LeftButton);
  ASSERT_EQ(application.opened.size(), 1);
  EXPECT_EQ(application.opened[0].code, "600006");
  NotificationCenter::shared().post(notice::kListEnter);  // also before F5 and F10
  settle();
  ASSERT_EQ(application.opened.size(), 2);
  EXPECT_EQ(application.opened[1].code, "600006");

  // The seventh tile is not among the four that are left, so the choice falls back to the first.
  grid.ResetDgtlFace(2, 2);
  EXPECT_EQ(grid.GetCurSelFxzst(), grid.shownCharts()[0]);
  grid.choosePeriod(7);
  settle();
  // Four tiles are shown, so four requests for bars are due. A fifth would come from a tile that
  // is out of sight.
  ASSERT_TRUE(QTest::qWaitFor([&] { return requests<marketdata::BarsRequest>().size() >= 4; }));
  EXPECT_EQ(requests<marketdata::BarsRequest>().size(), 4);
  grid.ResetDgtlFace(3, 3);
  EXPECT_EQ(seventh.shownChart(), ChartChoice::dailyBars());
}

TEST_F(ChartPages, ATileWithTheUsersOwnSecurityKeepsItAndUsesUpNoOther) {
  watch(4);
  VyrDgtlController page;
  open(page);
  // The third tile gets a security of its own. Unlike in the grid, the group flows around it:
  // 600002 moves on to the fourth tile and 600003 to the fifth, and the sixth stays empty.
  choose(*page.tiles()[2], {.code = "688077", .setcode = 1});
  page.loadZXGGroups();
  EXPECT_EQ(codesOf(page.tiles()), QStringList({"00", "01", "77", "02", "03", ""}));
}

TEST_F(ChartPages, TilesShowThePricesOfTheirTitles) {
  watch(1);
  // Pairs of the user's setting and what a tile asks for: backward adjustment becomes none, and
  // forward stays as it is.
  for (const auto& [chosen, shown] : {std::pair(PriceAdjustment::backward, PriceAdjustment::none),
                                      {PriceAdjustment::forward, PriceAdjustment::forward}}) {
    // Set before the page is made, so that its first request for bars already depends on it.
    settings.m_nfqflag = int(chosen);
    VyrDgtlController page;
    open(page);
    page.tiles().front()->SWitchGg_F5();
    EXPECT_EQ(lastRequest<marketdata::BarsRequest>()->adjustment, int(shown));
  }
}

}  // namespace
