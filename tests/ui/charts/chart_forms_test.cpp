// The forms of both charts that an owner has to ask for.
#include <gmock/gmock.h>

#include <QMenu>

#include "kline/bar_fixtures.h"
#include "label_search.h"
#include "support/alerts.h"
#include "support/painted_images.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "trend_samples.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/intraday/trend_host.h"
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/parts/drag_direction.h"
#include "ui/shell/core/user_formulas.h"

namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Joins the texts with a bar. Labels without text, such as picture buttons, leave no trace, so the
// expected strings below list the words alone and say nothing of images.
std::string wordsOf(const ChartLabels& labels) {
  QStringList texts;
  for (const ChartLabel& label : labels)
    if (!label.text.isEmpty()) texts << label.text;
  return texts.join(u'|').toStdString();
}

// Clicks the centre of the label's frame and settles, so that a following lookup sees the new
// layout. The fatal assertion ends this helper but not the test that called it, so later lines of
// the test still run after a missing label.
void clickLabelOf(View& chart, const ChartLabels& labels, const QString& text) {
  const ChartLabel* label = labelNamed(labels, text);
  ASSERT_TRUE(label) << text.toStdString();
  QTest::mouseClick(&chart, Qt::LeftButton, {}, label->frame.center().toPoint());
  settle();
}

// Finds the first child widget that is a tab bar. It throws when there is none, because a fatal
// gtest assertion can't be used in a function that returns a value.
EFxtSegment& tabsOf(View& chart) {
  for (QWidget* child : chart.findChildren<QWidget*>())
    if (auto* tabs = dynamic_cast<EFxtSegment*>(child)) return *tabs;
  throw std::logic_error("no tabs");
}

// Looks the tab up by its title, since its index changes with the mode and the title itself
// changes after a choice in its menu. A title that isn't there leaves the index at GetSegNum,
// which the assertion catches before the click.
void clickTabOf(View& chart, const QString& title, const QStringList& entry = {}) {
  EFxtSegment& tabs = tabsOf(chart);
  int tab = 0;
  while (tab < tabs.GetSegNum() && tabs.GetTitle(tab) != title) ++tab;
  ASSERT_LT(tab, tabs.GetSegNum()) << title.toStdString();
  QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.tabFrame(tab).center().toPoint());
  // The comma puts both calls under the condition. The menu is closed here so that it isn't taken
  // for the one a later click opens.
  if (QMenu* menu = openMenu()) chooseEntry(menu, entry), menu->close();
  settle();
}

// The fixture plays the owner of the chart: it implements the delegates itself and writes what it
// is told to heard in order of arrival. A test compares the whole list, so a callback too many
// fails it as surely as a missing one.
struct TrendForms : testing::Test, ScreenFixture, Receiver, ZstDelegate, VyrVCProtocol, VyrZstFsViewDelegate {
  TrendForms() {
    usePaintedImages(folders);
    settings.nGGReflushTime = 3600;
    settings.bJhjj_gnflag_vert = settings.bJhjj_gnflag_heri = false;
    // Two of the owner's roles are given here. m_zstfsviewDelegate is left to the test that wants
    // it; set for all of them, it would put the times under the cross hair into heard as well.
    host.m_delegate = this;
    host.setVcdelegate(this);
  }

  // A full day whose trailer has rounded figures. Its last price is 9.00 against a previous close
  // of 10.00, hence the -1.00 and -10.00% in the captions, and the amount of 1e8 is shown as
  // 1.00亿.
  static marketdata::TrendDayAnswer day() {
    marketdata::TrendDayAnswer answer = wholeTrendDay();
    answer.trailer->open = 10.02f, answer.trailer->high = 11, answer.trailer->low = 9, answer.trailer->amount = 1e8;
    return answer;
  }
  // Sets the mode before the security, then hands the day straight to the chart. Forms that show a
  // past day get a date, the others 0. A test may open several modes in a row; heard isn't emptied
  // in between, so its list goes on growing.
  void open(const TrendMode& mode) {
    chart.setMode(mode);
    host.InitWithGGInfos({"600000", 1, "测试股份"});
    showAndSettle(host);
    chart.showHisMinute(day(), mode.showsPastDay() ? 20240105 : 0);
    settle();
  }
  void click(const QString& text) { clickLabelOf(chart, chart.labels(), text); }
  // A spot 20 pixels from the right edge, found from the chart's present width. The landscape form
  // answers it with "back", the past day with "exit".
  void clickCorner() { QTest::mouseClick(&chart, Qt::LeftButton, {}, {chart.width() - 20, 15}); }
  std::string caption() const { return wordsOf(chart.caption()); }

  // Writes the unit's number and the multiple, so that 120 minutes become "8x120".
  void switchToFxt3(KlinePeriod period) override {
    heard << QString("%1x%2").arg(int(period.unit)).arg(period.multiple);
  }
  void switchToBdFxt() override { heard << "underlying"; }
  void SwitchNextZst() override { heard << "next"; }
  void SwitchFxtView() override { heard << "klines"; }
  void OnZstSingleClick() override { heard << "full"; }
  void OnZstDoubleClick() override { heard << "back"; }
  void OnExitHisZst() override { heard << "exit"; }
  void OnZstL2Expand(bool isExpanded) override { heard << (isExpanded ? QString("expanded") : QString("collapsed")); }
  void OnPushVC(const PageMessage& message) override { heard << messageType(message) + message["ZQCODE"].toString(); }
  // Takes the first detail, which is the time in the form "10:31"; the list must not be empty.
  void UpdateInfo(const std::vector<MinuteDetail>& details) override { heard << details[0].value; }

  VyrZstView host{{0, 0, 800, 500}, true};
  // Belongs to the host, so it has to be declared after it: members are initialised in the order
  // of their declaration.
  EVyrZstView& chart = host.chart();
  QStringList heard;
};

TEST_F(TrendForms, TheLandscapeCaptionFollowsQuoteAndCrossHair) {
  open({.form = TrendForm::landscape});
  EXPECT_EQ(caption(),
            "测试股份|600000|9.00|-1.00|-10.00%|成交额|1.00亿|换手率|0.00%|最高|11.00|最低|9.00|昨收|10.00|今开|10.02");
  chart.m_zstfsviewDelegate = this;
  // Minutes count from 0 and the first one is 09:31, so minute 60 is 10:31. The price there is
  // 10.50, which is 5% above the close of 10.
  chart.ShowZstCross({chart.paneGeometry().xOfMinute(60), 200});
  EXPECT_THAT(caption(), HasSubstr("▲|10.50|+0.50|+5.00%"));
  EXPECT_EQ(heard, QStringList{"10:31"});
  chart.CloseGgZstCross();
  EXPECT_THAT(caption(), HasSubstr("▼|9.00"));
  // With the cross hair closed the caption follows the quote again: 9.50 - 10 gives -0.50.
  chart.UpdateHqInfo({.setcode = 1, .gpcode = "600000", .closeP = 10, .nowP = 9.5f, .volume = 48000});
  settle();
  EXPECT_THAT(caption(), HasSubstr("600000|9.50|-0.50"));
  host.setFrame({0, 0, 420, 500});
  settle();
  EXPECT_THAT(caption(), testing::AllOf(HasSubstr("成交额"), Not(HasSubstr("昨收")))) << "the leftmost pair goes first";
  host.setFrame({0, 0, 800, 500});
  settings.bvobeflag = true;
  chart.RefreshNow();
  settle();
  EXPECT_THAT(caption(), HasSubstr("成交量|48000"));
}

TEST_F(TrendForms, ThePeriodsOfTheLandscapeFormGoToTheOwner) {
  open({.form = TrendForm::landscape, .hasUnderlyingTab = true});
  // The chart doesn't change its own period for these; it asks the owner. That is why the first
  // tab is still the current one after all of them.
  for (const QString& title : QStringList{"15M", "标的", "年线", "下一只"}) clickTabOf(chart, title);
  clickTabOf(chart, "周期", {"120分"});
  chart.runPeriodCommand({.ncustomvalue = 3, .html = "LAB_FXT_CUSTOM_DAY"});
  clickCorner();
  EXPECT_EQ(heard, (QStringList{"1x1", "underlying", "11x1", "next", "8x120", "9x3", "back"}));
  EXPECT_EQ(tabsOf(chart).ncurindex(), 0);
  // Five days are still a trend, so the chart changes its own mode and the owner isn't asked.
  clickTabOf(chart, "五日");
  EXPECT_EQ(chart.mode().days, 5);
  chart.ResetZqTitle(false);
  settle();
  EXPECT_EQ(tabsOf(chart).GetTitle(1), "5M");
}

TEST_F(TrendForms, APastDayHasACaptionWhenTheSettingsAskForIt) {
  open({.form = TrendForm::pastDay});
  EXPECT_EQ(caption(), "");
  // The mode is opened again after the change of the setting, so that the caption is laid out with
  // it.
  settings.m_bfxtls_textflag = true;
  open({.form = TrendForm::pastDay});
  EXPECT_EQ(caption(), "2024-01-05|最新: 9.00     -1.00    -10.00%");
  clickCorner();
  EXPECT_EQ(heard, QStringList{"exit"});
  open({.form = TrendForm::pastDay, .namesPastDay = true});
  EXPECT_EQ(caption(), "测试股份  600000(2024年01月05日)");
  open({.form = TrendForm::pastDay, .hasKlineButton = true});
  click("返回");
  // The "exit" comes from the click further up, as heard keeps its entries; only "klines" is new.
  EXPECT_EQ(heard, (QStringList{"exit", "klines"}));
}

TEST_F(TrendForms, TheClassicFormHasStripsAndScalesInTheMargin) {
  open({.form = TrendForm::classic, .hasKlineButton = true});
  EXPECT_THAT(caption(), EndsWith("价格 |9.00|涨幅 |-10.00%|成交量 |200"));
  // The price scale runs from the high of 11 to the low of 9 in steps of 0.50 around the previous
  // close. The volume scale shows its top, 220, and half of it, 110.
  EXPECT_THAT(wordsOf(chart.labels()), EndsWith("11.00|10.50|10.00|9.50|9.00|220|110|K线"));
  // Of the 800 pixels at least 35 stay free to the right of the panes for the figures of the
  // scales. The loop below checks that no label runs past the chart's edge.
  EXPECT_LE(chart.paneGeometry().right, 765);
  for (const ChartLabel& label : chart.labels()) EXPECT_LE(label.frame.right(), 800) << label.text.toStdString();
  chart.ShowZstCross({chart.paneGeometry().xOfMinute(60), 200});
  EXPECT_THAT(caption(), StartsWith("时间 |10:31|价格 |10.50"));
  click("K线");
  QTest::mouseClick(&chart, Qt::LeftButton, {}, {300, 100});
  EXPECT_EQ(heard, (QStringList{"klines", "full"})) << "its owner hears of a click, too";
}

TEST_F(TrendForms, TheClassicFormTellsOfADelayInItsSecondStrip) {
  settings.bvobeflag = true;
  // Does the steps of open() by hand, because open() always takes 600000, while the delay has to
  // come with a quote for this security.
  chart.setMode({.form = TrendForm::classic});
  host.InitWithGGInfos({"00001", 31, "测试股份"});
  showAndSettle(host);
  chart.showHisMinute(day(), 0);
  postBaseQuote({.setcode = 31, .gpcode = "00001", .ndelaymin = 15});
  settle();
  const ChartLabel* notice = labelNamed(chart.labels(), "行情延时最少15分钟");
  ASSERT_TRUE(notice);
  // The notice stands directly on the upper edge of the volume pane.
  EXPECT_EQ(notice->frame.bottom(), chart.paneGeometry().volumePane().top());
}

TEST_F(TrendForms, AnIndexIsLaidOverThePricesAtItsOwnChanges) {
  settings.blayzs_gnflag = true;
  settings.m_nautolayType_zst = 0;
  open({.form = TrendForm::stockPage, .allowsOverlay = true});
  answer(day());
  click("叠加");
  // The index is drawn by its change since its own previous close, not by its points. Its top of
  // 3600 over 3000 is +20%, which on the stock's close of 10 is a price of 12, so the range grows
  // from 11 to 12. Taking the index away brings back 11.
  marketdata::TrendDayAnswer index = trendDayOf({3000, 3300, 3600, 3600, 3450});
  index.security = {1, "999999"};
  index.previousClose = index.trailer->previousClose = 3000;
  answer(index);
  EXPECT_FLOAT_EQ(float(chart.scales().ranges().highestPrice), 12);
  click("X 上证指数");
  EXPECT_EQ(settings.m_nautolayType_zst, 0);
  EXPECT_FLOAT_EQ(float(chart.scales().ranges().highestPrice), 11);
}

TEST_F(TrendForms, MovesOfTheMarketStandAboveAndBelowTheLineInTurn) {
  open({.form = TrendForm::stockPage});
  // Five moves go in and four marks come out: 12:00 lies in the midday break and has no minute on
  // the chart. The three at 10:00 share a minute, so they show both the change of sides and the
  // stacking.
  chart.showPzxh({{.SignalType = 4, .SignalTime = 1000, .name = "银行拉升"},
                  {.SignalTime = 1200, .name = "午休"},
                  {.SignalType = 5, .SignalTime = 1000, .name = "地产跳水"},
                  {.SignalTime = 1000, .name = "券商"},
                  {.SignalTime = 1459, .name = "尾盘"}});
  settle();
  const std::vector<MoveMark>& marks = chart.moveMarks();
  ASSERT_EQ(marks.size(), 4u);
  EXPECT_LT(marks[0].box.frame.bottom(), marks[0].dot.y());
  EXPECT_GT(marks[1].box.frame.top(), marks[1].dot.y());
  // The third mark is above the line again and has to clear the box of the first, so it is stacked
  // on top of it.
  EXPECT_LT(marks[2].box.frame.bottom(), marks[0].box.frame.top());
  EXPECT_EQ(marks[1].box.background, core.GetColorInfo().HQDPYDJL_Down);
  EXPECT_NEAR(marks[3].box.frame.right(), marks[3].dot.x(), 0.01) << "at the edge the box goes left";
}

TEST_F(TrendForms, AChartOfMovesHasFixedHeightsAndAFormulaBelow) {
  settings.bJhjj_gnflag_vert = true;
  open({.form = TrendForm::trendPage, .hidesTabs = true, .showsMovesOnly = true});
  const TrendGeometry& geometry = chart.paneGeometry();
  // The heights don't depend on the 500 pixels of the chart. The price pane ends at 165, the
  // formula starts 5 pixels lower at 170 and ends at 230, where the row of times begins. The full
  // width of 790 shows that the auction takes no room, although its setting is on.
  EXPECT_EQ(geometry.pricePane(), QRectF(5, 5, 790, 160)) << "and no auction";
  EXPECT_EQ(geometry.panes[1], QRectF(5, 170, 790, 60));
  EXPECT_EQ(geometry.timeRow, QRectF(5, 230, 790, 16));
  EXPECT_TRUE(chart.panes().output(1) && !chart.panes().output(kPricePane));
  const QString before = chart.panes().formulas().name(1);
  // The first click falls into the price pane, the second into the formula pane between 170 and
  // 230. Neither opens the cross hair, and the formula changes.
  for (const int y : {100, 200}) QTest::mouseClick(&chart, Qt::LeftButton, {}, {300, y});
  EXPECT_FALSE(chart.cross().showFlag);
  EXPECT_NE(chart.panes().formulas().name(1), before);
}

TEST_F(TrendForms, AnOwnerMayDoWithoutTimesScalesAndClicks) {
  // The compact form merges the two sides of the midday break into one label and keeps just the
  // highest and lowest price with their changes. Hidden times still leave a row of 2 pixels.
  const std::pair<TrendMode, const char*> cases[] = {
      {{.isCompact = true}, "09:30|11:30/13:00|15:00|11.00|10.00%|9.00|-10.00%"},
      {{.isCompact = true, .hidesTimes = true}, "11.00|10.00%|9.00|-10.00%"},
      {{.hidesScales = true, .ignoresClicks = true}, "09:30|10:30|11:30|14:00|15:00"}};
  for (const auto& [mode, words] : cases) {
    open(mode);
    EXPECT_EQ(wordsOf(chart.labels()), words);
    EXPECT_EQ(chart.paneGeometry().timeRow.height(), mode.hidesTimes ? 2 : mode.isCompact ? 18 : 13);
  }
  // The last case is still open here, and it is the one with ignoresClicks; a new case has to go
  // before it.
  QTest::mouseClick(&chart, Qt::LeftButton, {}, {300, 100});
  EXPECT_FALSE(chart.cross().showFlag);
}

TEST_F(TrendForms, LevelTwoBringsButtonsAndAnOrderBook) {
  settings.bggjjxwflag = true;
  settings.nftnum_ggzst = 3;
  open({.form = TrendForm::stockPage,
        .onStockPage = true,
        .offersFullScreen = true,
        .offersExpanding = true,
        .hasSeats = true});
  auto *book = new View, *tabs = new View, *trades = new View;
  chart.AddMmpView(book, tabs, trades);
  settle();
  // The third pane is absent even though the setting asks for 3. The panes below appear after the
  // click on 展开, as the check of panes[3] shows.
  EXPECT_TRUE(chart.paneGeometry().panes[2].isEmpty());
  EXPECT_GT(book->frame().left(), chart.paneGeometry().right);
  EXPECT_TRUE(book->isVisible() && !trades->isVisible());
  // Exchanges the order book for the trades, which take its place; both are never shown together
  // here.
  chart.OnPkSegChange(1);
  for (const QString& button : QStringList{"展开", "席位", "fullscreen"}) click(button);
  EXPECT_TRUE(!book->isVisible() && trades->isVisible());
  EXPECT_FALSE(chart.paneGeometry().panes[3].isEmpty());
  EXPECT_EQ(heard, (QStringList{"expanded", "GGZXXQ600000", "full"}));
  chart.RemoveMMP();
  settle();
  // Without the book the panes reach to 5 pixels before the right edge again.
  EXPECT_EQ(chart.paneGeometry().right, 795);
}

// A quote carries the totals of the day, so a minute's volume is the total less that of the
// minutes before. The average is amount by volume in lots of 100: 505,000 / (500 * 100) = 10.1.
TEST_F(TrendForms, AQuoteRenewsTheLastMinuteOrBeginsTheNext) {
  open({.form = TrendForm::small, .hasSmallCaption = true});
  chart.showMinute(trendDayOf({10, 10.1f}));
  const std::vector<Minute_Unit>& minutes = chart.state().series.minutes;
  // A quote of 09:31 belongs to the minute that ends at 09:32, which is 572 minutes after
  // midnight. That minute exists, so it is renewed: 500 less the 200 of the first minute makes
  // 300.
  EXPECT_TRUE(chart.refreshMinute({.closeP = 10, .nowP = 10.2f, .volume = 500, .amount = 505'000}, 9, 31));
  EXPECT_EQ(minutes.back(), (Minute_Unit{572, 10.2f, 10.1f, 300}));
  // One minute on there is no entry yet, so one is added with 600 - 500 = 100. The reference to
  // the minutes sees the growth.
  EXPECT_TRUE(chart.refreshMinute({.closeP = 10, .nowP = 10.3f, .volume = 600, .amount = 612'000}, 9, 32));
  EXPECT_EQ(minutes.back(), (Minute_Unit{573, 10.3f, 10.2f, 100}));
  settle();
  EXPECT_THAT(caption(), HasSubstr("10.30|+0.30"));
  // 09:40 isn't the minute after the last one. The quote would leave a gap, so it is refused and
  // the series stays as it is.
  EXPECT_FALSE(chart.refreshMinute({.closeP = 10, .nowP = 10.3f}, 9, 40));
  EXPECT_EQ(minutes.size(), 3u);
}

TEST(ChartForms, ADragHasADirectionOnlyWhenOneDominates) {
  using enum DragDirection;
  // A drag must be longer than 20 pixels: 21 counts and 20 doesn't. It must also clearly favour
  // one axis: 30 to 4 is enough, 30 to 10 isn't. The y axis points down, so -25 is up.
  const std::pair<QPointF, DragDirection> cases[] = {{{30, 4}, right}, {{-30, 4}, left}, {{30, 10}, undecided},
                                                     {{2, -25}, up},   {{0, 21}, down},  {{0, 20}, undecided}};
  for (const auto& [way, direction] : cases) EXPECT_EQ(determineCameraDirectionIfNeeded(way), direction);
  // A direction once found is kept, even when the drag now runs along the other axis.
  EXPECT_EQ(determineCameraDirectionIfNeeded({30, 4}, up), up);
}

// As with the trends, the fixture is the owner and heard keeps its calls in order. The chart
// stands alone here, without a host around it.
struct KlineForms : testing::Test, ScreenFixture, Receiver, FxtDelegate {
  KlineForms() { usePaintedImages(folders); }

  // Shows 200 daily bars and a quote. A change of period or adjustment leaves the chart without
  // these bars, so tests call this again afterwards, with the chart's present mode.
  void open(const KlineMode& mode) {
    settings.nfxt_autorefreshtime = -1;
    chart.m_delegate = this;
    chart.setMode(mode);
    chart.ReInitInfo("600000", 1);
    std::vector<Analyse_Unit> bars = dayBars(0, 200);
    bars[198] = {.date = dateOfBar(198),
                 .openp = 9.9f,
                 .highp = 10.1f,
                 .lowp = 9.8f,
                 .closep = 10,
                 .amount = 1.2345678e8f,
                 .volumn = 1e7};
    // The close before bar 198. With that bar's close of 10 it makes a change of +2.00 or +25.00%.
    bars[197].closep = 8;
    // ActiveCapital counts in units of 10,000 shares: bar 198 with a volume of 1e7 out of 1e8 has
    // a turnover rate of 10.00%.
    chart.showAnalyse(bars, {.setcode = 1,
                             .gpcode = "600000",
                             .gpname = "测试股份",
                             .closeP = 10,
                             .openP = 10.1f,
                             .maxP = 10.6f,
                             .minP = 10.05f,
                             .nowP = 10.5f,
                             .volume = 99999,
                             .amount = 5e7,
                             .ActiveCapital = 10000,
                             .zqflag = 0x802,
                             .zscode_fxt = "999999"});
    showAndSettle(chart);
  }
  // The cross hair starts on the last bar, 199, and one step moves it to 198, the bar whose
  // figures open() sets by hand.
  void pointAtBarBeforeLast() {
    chart.showFxtCross();
    chart.MoveCursor(true);
    settle();
  }
  std::string title() const { return wordsOf(chart.title()); }

  void switchToZst() override { heard << "trend"; }
  void switchToBdFxt() override { heard << "underlying"; }
  void switchToFxt3(KlinePeriod period) override { heard << QString::number(period.multiple); }
  void OnChipHelp() override { heard << "help"; }
  void OnFxtDoubleClick() override { heard << "back"; }
  void OnModifyZb(const QString& formula) override { heard << formula; }
  void switchToHisZst2(int date) override { heard << QString::number(date); }
  // The owner's own periods. This one appears as the entry "3日" in the menu of the period tab.
  QVariantMap GetParms(const QVariantMap&) override {
    return {{"ZDZQDATA", QVariantList{QVariantMap{{"Name", "3日"}, {"Action", "LAB_FXT_CUSTOM_DAY"}, {"Value", 3}}}}};
  }

  EVyrFxtView chart{{0, 0, 800, 500}, true};
  QStringList heard;
};

TEST_F(KlineForms, TheLandscapeTitleTellsOfTheQuoteOrOfTheBarUnderTheCrossHair) {
  settings.m_nfqflag = 0;
  open(withForm({}, KlineForm::landscape));
  chart.setfqFlagx(PriceAdjustment::none);
  // The first call was needed to give the chart a mode and a security; this one brings the bars
  // back after the change of adjustment.
  open(chart.state().mode);
  EXPECT_EQ(
      title(),
      "测试股份|600000|10.50|+0.50|+5.00%|成交额|5000.00万|成交量|99999|最高|10.60|最低|10.05|昨收|10.00|今开|10.10");
  EXPECT_THAT(wordsOf(chart.legend(kPricePane)), HasSubstr("MA"));
  settings.m_bfxhs_hslflag = true;
  pointAtBarBeforeLast();
  EXPECT_THAT(
      title(),
      EndsWith("10.00|+2.00|+25.00%|成交额|1.23亿|换手率|10.00%|最高|10.10|最低|9.80|前收|8.00|开盘|9.90|90/07/18/三"));
  chart.setfqFlagx(PriceAdjustment::forward);
  settle();
  EXPECT_EQ(title(), "测试股份|600000") << "without bars";
  settings.bvobeflag = true;
  open(chart.state().mode);
  EXPECT_THAT(title(), Not(HasSubstr("10.50"))) << "adjusted bars don't go with the quote's prices";
  EXPECT_EQ(std::ranges::count_if(chart.title(), [](const ChartLabel& label) { return label.text.isEmpty(); }), 2)
      << "badges";
  // The first point is the corner that leads back, the second the name of the formula in the price
  // pane's legend, which is handed to the owner as "MA".
  for (const QPoint point : {QPoint(780, 20), QPoint(5, 5)}) QTest::mouseClick(&chart, Qt::LeftButton, {}, point);
  EXPECT_EQ(heard, (QStringList{"back", "MA"}));
}

TEST_F(KlineForms, TheLandscapeBarTakesTheUnderlyingAndTheOwnersPeriods) {
  open(withForm({.hasFiveDayTab = false, .hasUnderlyingTab = true}, KlineForm::landscape));
  EXPECT_EQ(tabsOf(chart).GetTitle(1), "5M");
  clickTabOf(chart, "标的");
  EXPECT_EQ(heard, QStringList{"underlying"});
  clickTabOf(chart, "周期", {"3日"});
  EXPECT_EQ(chart.state().period, (KlinePeriod{BarPeriod::severalDays, 3}));
  // After the choice the tab bears the name of the chosen period, so it has to be looked up as
  // "3日" now.
  clickTabOf(chart, "3日", {"月K"});
  chart.ResetPeriod2("LAB_FXT_CUSTOM_MINUTE", 45);
  // This period goes to the owner and the chart doesn't take it over: its own unit is still the
  // month chosen before.
  EXPECT_EQ(heard.back(), "45");
  EXPECT_EQ(chart.state().period.unit, BarPeriod::month);
}

TEST_F(KlineForms, TheLandscapeFormStaysDarkAndItsChipsOfferHelp) {
  useScheme(1);
  settings.bmobilechip_gnflag = settings.m_bzblaytx = true;
  chart.EnableCmfb();
  open(withForm({.onStockPage = true}, KlineForm::landscape));
  EXPECT_GT(chart.legend(kPricePane).size(), 1u) << "its legends keep their values";
  const QImage picture = chart.grab().toImage();
  for (const QPoint point : {QPoint(1, 200), QPoint(785, 3), QPoint(700, 495)})
    EXPECT_LT(picture.pixelColor(point).lightness(), 100) << point.x();

  EChipView& chips = *chart.chipPanel();
  const auto buttons = [&] {
    return std::ranges::count_if(chips.labels(), [](const ChartLabel& label) { return bool(label.action); });
  };
  // The help button follows the panel's title, so its place is found from the width of that text
  // and not from a fixed number.
  QTest::mouseClick(&chips, Qt::LeftButton, {}, {int(labelWidth("筹码分布")) + 12, 20});
  EXPECT_EQ(heard, QStringList{"help"});
  EXPECT_EQ(buttons(), 4);
  for (const QString& name : QStringList{"ChipView_Help", "ChipView2_Normal"})
    EXPECT_TRUE(labelNamed(chips.labels(), name, true));
  EXPECT_TRUE(labelNamed(chart.labels(), "sclose", true));
  // Makes sure the two sets of images differ at all; otherwise finding an image would say nothing
  // about the set it came from.
  EXPECT_NE(chartImage("sclose", true).toImage(), chartImage("sclose", false).toImage()) << "images made for the dark";
  settings.bvobeflag = true;
  chart.changeScheme();
  settle();
  EXPECT_EQ(buttons(), 3);
}

TEST_F(KlineForms, TheLatestVolumesEndWithTheFirstThatHasNoRoom) {
  open({.dynamic = true, .hasTitles = true, .classic = true});
  const ChartLabels all = chart.legend(1);
  ASSERT_GE(all.size(), 4u);
  // Widens the row by 3 pixels at a time, from the room for one label to nearly the room for all.
  // At every width the legend must be a beginning of the full one: a short label may not slip in
  // after a longer one was left out.
  for (double room = all.front().frame.right(); room < all.back().frame.right(); room += 3) {
    const LegendPlace place{.row = {0, 0, room, 13}, .isPlain = true};
    const ChartLabels some = chart.panes().legend(1, 198, place, core.GetFxtColorData().colorcfg());
    const ChartLabels whole =
        chart.panes().legend(1, 198, {.row = {0, 0, 800, 13}, .isPlain = true}, core.GetFxtColorData().colorcfg());
    EXPECT_THAT(wordsOf(whole), StartsWith(wordsOf(some)));
  }
}

TEST_F(KlineForms, TheClassicFormHasPlainRowsAndButtons) {
  settings.m_bherititle_jshq = true;
  open({.dynamic = true,
        .hasTitles = true,
        .classic = true,
        .buttons = {.trend = 1, .formula = 2, .period = 3, .history = 4}});
  EXPECT_EQ(title(), "开 |10.10| 高 |10.60| 低 |10.05| 收 |10.50");
  EXPECT_THAT(wordsOf(chart.legend(1)), StartsWith("VOL"));
  // The legend has a row of its own above the grid, so the curves can't run through it.
  EXPECT_GE(chart.panes().grid(1).rect.top(), chart.legend(1).front().frame.bottom());
  chart.SetInitZb("KDJ", 1);
  settle();
  EXPECT_EQ(wordsOf(chart.legend(1)), "") << "the latest quote goes with volumes only";
  // KDJ has no values in its row until the cross hair is on a bar. The date of that bar is also
  // what the history button hands to the owner.
  pointAtBarBeforeLast();
  EXPECT_THAT(wordsOf(chart.legend(1)), StartsWith("KDJ"));
  EXPECT_THAT(title(), testing::AllOf(HasSubstr(" 收 |10.00|日线|MA5 "), EndsWith("19900718|25.00%")));
  for (const QString& button : QStringList{"分时", "历史"}) clickLabelOf(chart, chart.labels(), button);
  EXPECT_EQ(heard, (QStringList{"trend", "19900718"}));
}

TEST_F(KlineForms, TheBrokersSwitchesStandBeforeTheLegend) {
  settings.bvobeflag = settings.blayzs_gnflag = settings.bmobilechip_gnflag = true;
  open(withForm({.onStockPage = true}, KlineForm::stockPage));
  const ChartLabels& labels = chart.labels();
  const auto overlay = std::ranges::find(labels, QString("叠加"), &ChartLabel::text);
  // Besides the overlay switch the label after it is needed, as overlay[1] is read below.
  ASSERT_LT(overlay + 1, labels.end());
  EXPECT_LT(overlay->frame.left(), 10);
  EXPECT_TRUE(!overlay->rightImage.isNull() && overlay[1].rightImage.isNull()) << "the triangle of a menu";
  EXPECT_THAT(overlay[1].text.toStdString(), EndsWith("复权"));
  EXPECT_GT(chart.legend(kPricePane).at(0).frame.left(), overlay[1].frame.right());
  EXPECT_THAT(wordsOf(labels), Not(HasSubstr("筹码")));
}

TEST_F(KlineForms, EachSideArrowComesAndGoesByItself) {
  settings.m_bshowlrflag = true;
  open(withForm({}, KlineForm::stockPage));
  // Settles before counting, because the labels are laid out anew after a change.
  const auto arrows = [&] {
    settle();
    return std::ranges::count_if(chart.labels(),
                                 [](const ChartLabel& label) { return label.text == "‹" || label.text == "›"; });
  };
  chart.ShowLeftRightIcon(1);
  EXPECT_EQ(arrows(), 1);
  chart.ShowLeftRightIcon2(2);
  EXPECT_EQ(arrows(), 2);
  chart.ShowLeftRightIcon(0);
  EXPECT_EQ(arrows(), 1);
  // The call with 0 hides the arrow but isn't stored as 0: the setting still reads 1.
  EXPECT_EQ(std::pair(settings.nzstlrflag, settings.nzstlrflag2), std::pair(1, 2));
}

TEST_F(KlineForms, MinutePeriodsListTheFinanceFiguresOfTheirFormulas) {
  // Two outputs with different sources: FINVALUE asks for figures of the security itself,
  // SCJYVALUE for those of the index 999999 that came with the quote.
  ASSERT_TRUE(UserFormulas::ImportGs({{"acCode", "MINE"}, {"lpszDefTxt", "A:FINVALUE(7);B:SCJYVALUE(2,1,0);"}}));
  open(withForm({}, KlineForm::stockPage));
  chart.SetInitZb("MINE", 1);
  settle();
  EXPECT_TRUE(chart.DownZbFinanceData().empty());
  // On daily bars nothing was listed. After the change to five minutes the bars have to be shown
  // again, and the list then reaches to the date of the last of the 200 bars.
  chart.ResetPeriod("LAB_FXT_5");
  open(chart.state().mode);
  const std::vector<MissingFinance> missing = chart.DownZbFinanceData();
  ASSERT_EQ(missing.size(), 2u);
  EXPECT_EQ(std::tuple(missing[0].code, missing[1].code, missing[1].lastDate),
            std::tuple(QString("600000"), QString("999999"), dateOfBar(199)));
}

}  // namespace
