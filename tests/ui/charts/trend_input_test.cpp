/*
 * Sends mouse, key, wheel and menu events to a chart that already holds a whole day, and reads
 * back the cross hair, its detail box, the legend and the panes. The fixture is also the chart's
 * delegate, so steps between days and page messages end up in its own lists. On the 800 pixel
 * chart one day's 240 minutes span x = 5 to 795, which is how the tests choose where to click. The
 * readout tests at the end use no widget: they fill a state and check the texts made from it.
 */
#include <gmock/gmock.h>

#include <QApplication>
#include <QContextMenuEvent>
#include <QMenu>
#include <QWheelEvent>

#include "platform/base/notifications.h"
#include "support/screen_fixture.h"
#include "trend_samples.h"
#include "ui/charts/indicators/formula_bars.h"
#include "ui/charts/intraday/input/cursor_box.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/parts/chart_menu.h"
#include "ui/charts/parts/crosshair.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/list_notices.h"

namespace {

// Joins the values without their titles. A value that can't be told stays as an empty place
// between two bars, so positions remain comparable.
std::string valuesOf(const std::vector<MinuteDetail>& details) {
  QStringList values;
  for (const MinuteDetail& detail : details) values << detail.value;
  return values.join(u'|').toStdString();
}

// A star marks the checked entry, so the current choice is compared together with the titles.
std::string titlesOf(const QMenu& menu) {
  QStringList titles;
  for (const QAction* entry : menu.actions()) titles << QLatin1String(entry->isChecked() ? "*" : "") + entry->text();
  return titles.join(u'|').toStdString();
}

struct TrendInput : testing::Test, ScreenFixture, Receiver, ZstDelegate, VyrVCProtocol {
  TrendInput() {
    settings.bJhjj_gnflag_vert = false;
    chart.m_delegate = this;
    chart.vcdelegate = this;
    chart.setMode({.form = TrendForm::stockPage, .onStockPage = true});
    // The minutes must come after this call, because giving the chart a security drops those it
    // holds.
    chart.ReInitInfo("600000", "测试股份", 1);
    chart.showMinute(wholeTrendDay());
    showAndSettle(chart);
  }

  // Builds the event by hand so that it can lie outside the chart and state whether the button is
  // held. A move names no button of its own, as Qt defines it, but still tells which ones are
  // down.
  void send(QEvent::Type type, const QPointF& at, bool isDown = true) {
    QMouseEvent event(type, at, chart.mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      isDown ? Qt::LeftButton : Qt::NoButton, {});
    QApplication::sendEvent(&chart, &event);
    settle();
  }
  void click(const QPointF& at, QEvent::Type press = QEvent::MouseButtonPress) {
    send(press, at);
    send(QEvent::MouseButtonRelease, at, false);
  }
  // Follows Qt's own sequence of press, release, double press, release, so the chart first sees an
  // ordinary click and has to undo its effect.
  void doubleClick(const QPointF& at) {
    click(at);
    click(at, QEvent::MouseButtonDblClick);
  }
  void pressKey(QLatin1String key) {
    // The cast selects the base the notice is addressed by; with several bases its address may
    // differ from that of the chart itself.
    NotificationCenter::shared().post(key, static_cast<GgZstDelegate*>(&chart));
    settle();
  }
  // Edits a copy and hands it back whole, so the chart takes the change through setMode like any
  // other.
  void change(const std::function<void(TrendMode&)>& edit) {
    TrendMode mode = chart.mode();
    edit(mode);
    chart.setMode(mode);
    settle();
  }
  QRectF pane(int index) const { return chart.paneGeometry().panes[std::size_t(index)]; }
  std::string box() const { return chart.detailBox().isVisible() ? valuesOf(chart.detailBox().details()) : "hidden"; }
  std::string time() const { return chart.cross().tags().time.text.toStdString(); }

  void dealTheDirection2(bool earlier) override { steps.push_back(earlier); }
  void OnPushVC(const PageMessage& message) override { messages << message; }

  EVyrZstView chart{{0, 0, 800, 600}, true};
  std::vector<bool> steps;
  QList<PageMessage> messages;
};

TEST_F(TrendInput, AClickShowsTheCrossHairWhichFollowsThePointerUntilTheNextClick) {
  const QString latest = chart.legend(0).at(1).text;
  // 202.5 is 5 + 790 * 60 / 240, so the click hits minute 60. Minutes are named by their end and
  // minute 0 is 09:31, which makes this one 10:31. The amount is 10.50 * 200 * 100 = 210,000,
  // shown as 21.0万.
  click({202.5, pane(0).center().y()});
  EXPECT_EQ(box(), "10:31|10.50|10.00|0.50|5.00%|200|21.0万");
  EXPECT_EQ(time(), "10:31");
  // The tag reads the scale at the pointer's height, while the box and the legend tell the price
  // of the minute, 10.50.
  EXPECT_EQ(chart.cross().tags().price.text, "10.00");
  EXPECT_EQ(chart.legend(0).at(1).text, "现价 10.50");
  // The box stands on the half away from the pointer, and changes sides when the pointer goes
  // right.
  EXPECT_GT(chart.detailBox().x(), 400);

  // Beyond the edges the cross hair stays at the last minute and at the top of the price scale.
  send(QEvent::MouseMove, {900, -50}, false);
  EXPECT_THAT(box(), testing::StartsWith("15:00|9.00|"));
  EXPECT_EQ(chart.cross().tags().price.text, "11.00");
  EXPECT_FALSE(chart.detailBox().frame().intersects(chart.cross().tags().price.frame));
  EXPECT_LT(chart.detailBox().x(), 400);

  send(QEvent::MouseButtonPress, {300, 100});
  // One pixel of movement while the button is down still makes a click and not a drag.
  send(QEvent::MouseMove, {301, 101});
  send(QEvent::MouseButtonRelease, {301, 101}, false);
  EXPECT_EQ(box(), "hidden");
  EXPECT_EQ(chart.legend(0).at(1).text, latest);
}

TEST_F(TrendInput, ADragKeepsTheCrossHairAndSwitchesNoIndicatorAndAnotherSecurityEndsIt) {
  click({202.5, 100});
  send(QEvent::MouseButtonPress, {202.5, 100});
  // x = 400 is minute (400 - 5) / 790 * 240 = 120, the first of the afternoon. The release lies in
  // the MACD pane, which would switch its indicator if this were taken for a click.
  send(QEvent::MouseMove, {400, pane(2).center().y()});
  send(QEvent::MouseButtonRelease, {400, pane(2).center().y()}, false);
  EXPECT_EQ(time(), "13:01");
  EXPECT_EQ(chart.panes().output(2)->name, "MACD");

  chart.resize(500, 400);
  settle();
  // The cross hair is tied to its minute and not to its x, so it moves along when the width
  // changes.
  EXPECT_EQ(time(), "13:01");
  chart.ReInitInfo("600001", "其它股份", 1);
  EXPECT_FALSE(chart.cross().isVisible());
  click({202.5, 100});
  // The result tells whether there was a cross hair to close, so false means that the click opened
  // none.
  EXPECT_FALSE(chart.CloseGgZstCross()) << "there are no minutes";
}

TEST_F(TrendInput, ArrowKeysGoMinuteByMinuteAndStopAtBothEnds) {
  chart.showMinute(trendDayOf({10.1f, 10.2f, 10.3f}));
  const auto priceAfter = [&](QLatin1String key) {
    pressKey(key);
    return chart.cross().tags().price.text.toStdString();
  };
  // The first key opens the cross hair at the latest minute. Further ones go back, and the
  // repeated 10.10 shows that it stops at the first.
  for (const char* price : {"10.30", "10.20", "10.10", "10.10"}) EXPECT_EQ(priceAfter(notice::kTrendLeft), price);
  for (const char* price : {"10.20", "10.30", "10.30"}) EXPECT_EQ(priceAfter(notice::kTrendRight), price);

  chart.showMinute(trendDayOf({10.1f, 10.2f, 10.4f, 10.5f}));
  settle();
  // The held minute is the third, 09:33, both before and after; only its price is read again from
  // the new answer, 10.40 for 10.30.
  EXPECT_THAT(box(), testing::StartsWith("09:33|10.40|"));
  // x = 600 lies near minute 180, far beyond the four held, so the box falls back to the last of
  // them.
  send(QEvent::MouseMove, {600, 100}, false);
  EXPECT_THAT(box(), testing::StartsWith("09:34|"));
  EXPECT_EQ(time(), "") << "that minute hasn't come";
  EXPECT_TRUE(chart.CloseGgZstCross());
  EXPECT_FALSE(chart.IsCrossShowFlag());
}

TEST_F(TrendInput, AmongSeveralDaysEachIsReadAgainstItsOwnClose) {
  change([](TrendMode& mode) { mode.days = 5; });
  chart.show5Minute(trendDaysOf(3, 120));
  settle();
  // Five days make 1200 minutes across, so x = 163 is (163 - 5) / 790 * 1200 = 240, the first
  // minute of the second day.
  click({163, 100});
  EXPECT_EQ(time(), "03-07 09:31");
  // The change of 1.00 is against 6.00, where the day before ended: 1 / 6 is 16.67%.
  EXPECT_THAT(box(), testing::StartsWith("09:31|7.00|7.00|1.00|16.67%|"));
  pressKey(notice::kTrendLeft);
  EXPECT_EQ(time(), "03-06 15:00");
  EXPECT_NEAR(chart.scales().priceAt(chart.cross().yPos), 6, 1e-3);
}

TEST_F(TrendInput, AClickCyclesAPanesIndicatorAndADoubleClickMaximises) {
  click(pane(2).center());
  EXPECT_EQ(chart.panes().output(2)->name, "KDJ");

  // Taken before anything is maximised; the union also covers the gap between the two lower panes.
  const QRectF prices = pane(0), lower = pane(1) | pane(2);
  doubleClick(pane(2).center());
  EXPECT_EQ(pane(2).toRect(), lower.toRect());
  EXPECT_EQ(chart.panes().output(2)->name, "KDJ") << "its first click is taken back";
  // Goes straight from one maximised pane to the other. Only a second double click on the same
  // pane brings them all back.
  doubleClick(prices.center());
  EXPECT_TRUE(pane(1).isEmpty() && pane(2).isEmpty());
  doubleClick(prices.center());
  EXPECT_EQ(pane(0), prices);
  EXPECT_TRUE(chart.panes().output(1) && chart.panes().output(2));

  settings.m_blp_ftmax = false;
  doubleClick(pane(1).center());
  EXPECT_FALSE(chart.mode().maximisedPane);
}

TEST_F(TrendInput, TheBoxStaysInALowPricePane) {
  chart.setFrame({0, 0, 600, 290});
  settle();
  click(pane(0).center());
  ASSERT_TRUE(chart.cross().showFlag);
  // Makes sure the pane really is too low for the case to mean something, should the layout
  // change.
  ASSERT_LT(pane(0).height(), 170);
  EXPECT_LE(chart.detailBox().frame().bottom(), pane(0).bottom());
}

TEST_F(TrendInput, TheMenuSetsTheNumberOfPanes) {
  QContextMenuEvent event(QContextMenuEvent::Mouse, {300, 100}, chart.mapToGlobal(QPoint(300, 100)));
  QApplication::sendEvent(&chart, &event);
  // The menu is open although sendEvent has returned, so the chart shows it without waiting for a
  // choice.
  auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
  ASSERT_TRUE(menu);
  EXPECT_EQ(titlesOf(*menu), "添加到自选股|添加到分组|指标窗口个数");
  const QMenu& counts = *menu->actions().last()->menu();
  EXPECT_EQ(titlesOf(counts), "1个窗口|2个窗口|*3个窗口|4个窗口|5个窗口|6个窗口");
  // Six windows are the price pane and five lower ones, so pane 5 is the last and must have its
  // own output.
  counts.actions().last()->trigger();
  settle();
  EXPECT_TRUE(chart.panes().output(5));
  counts.actions().first()->trigger();
  menu->close();
  settle();
  // The setting counts only the panes below the prices, so one window is stored as 0.
  EXPECT_EQ(settings.nftnum_ggzst, 0);
  EXPECT_TRUE(pane(1).isEmpty());
  click({300, 100});
  EXPECT_TRUE(chart.IsCrossShowFlag());
}

TEST_F(TrendInput, TheMenuLeadsToTheStockPageOrDeletesAStudy) {
  QMenu tile, study;
  fillChartMenu(tile, {.security = {"600000", 1, "测试股份"}, .leadsToStockPage = true});
  EXPECT_EQ(titlesOf(tile), "添加到自选股|添加到分组|跳转到个股");
  tile.actions().last()->trigger();
  EXPECT_EQ(application.opened.value(0).name, "测试股份");
  // Given a way to delete a study, the menu offers that alone and leaves out the entries about the
  // security.
  fillChartMenu(study, {.security = {"600000", 1}, .deleteStudy = {this, [] {}}});
  EXPECT_EQ(titlesOf(study), "删除画线");
}

TEST_F(TrendInput, AGroupThatHasGoneSinceTheMenuOpenedTakesNothing) {
  const StockGroup group = VyrZXGManager::createGroup("银行").value();
  QMenu menu;
  fillChartMenu(menu, {.security = {"600000", 1}});
  // The submenu still lists the group, so the entry must look again when it is chosen: nothing is
  // added, and the user gets one alert.
  VyrZXGManager::deleteGroup(group);
  menu.actions().at(1)->menu()->actions().first()->trigger();
  EXPECT_TRUE(VyrZXGManager::getZXGGroupName("600000", 1).isEmpty());
  EXPECT_EQ(application.alerts.size(), 1);
}

TEST_F(TrendInput, TheWheelStepsThroughTheListOnTheStockPageOnly) {
  std::string moves;
  NotificationCenter::shared().observe(this, notice::kListArrowDown, [&] { moves += 'v'; });
  NotificationCenter::shared().observe(this, notice::kListArrowUp, [&] { moves += '^'; });
  const auto turn = [&](int delta, quint64 time) {
    QWheelEvent event({9, 9}, {9, 9}, {}, {0, delta}, {}, {}, Qt::NoScrollPhase, false);
    event.setTimestamp(time);
    QApplication::sendEvent(&chart, &event);
    return event.isAccepted();
  };
  // A full notch of 120 makes one step. The second comes 50 ms after the first and is swallowed;
  // the two halves at 1200 and 1220 add up to one step the other way. All are accepted, even those
  // without a step.
  for (const auto& [delta, time] : {std::pair{-120, 1000}, {-120, 1050}, {60, 1200}, {0, 1210}, {60, 1220}})
    EXPECT_TRUE(turn(delta, quint64(time)));
  change([](TrendMode& mode) { mode.onStockPage = false; });
  // Elsewhere the event is left unaccepted, so that a parent may scroll with it.
  EXPECT_FALSE(turn(-120, 2000));
  EXPECT_EQ(moves, "v^");
}

TEST_F(TrendInput, SideArrowsAndAPastDayHaveButtonsAndSmallFormsNoCrossHair) {
  // Counts from the end, 1 being the last label, and looks again at each call because a click may
  // lay the labels out anew.
  const auto lastLabel = [&](int back) { return chart.labels().end()[-back].frame.center(); };
  change([](TrendMode& mode) { mode.wantsSideArrows = true; });
  click(lastLabel(1));
  click(lastLabel(2));
  ASSERT_EQ(messages.size(), 2);
  // The second message tells the state of both sides and not just of the one clicked last.
  EXPECT_EQ(sidePanesOf(messages[1]).right, RightPane::hidden);
  EXPECT_EQ(sidePanesOf(messages[1]).left, LeftPane::shown);

  // The past day must come last, because the clicks after the loop need its two buttons.
  for (const TrendForm form : {TrendForm::small, TrendForm::pastDay}) {
    change([&](TrendMode& mode) { mode.form = form; });
    chart.showHisMinute(wholeTrendDay(), form == TrendForm::pastDay ? 20240301 : 0);
    click({300, 100});
    EXPECT_EQ(box(), "hidden");
  }
  click(lastLabel(2));
  click(lastLabel(1));
  EXPECT_EQ(steps, (std::vector{true, false}));
}

TEST(TrendReadouts, TellAMinuteInTheUnitsOfItsMarket) {
  // An amount is price * volume * 100 in the first row: 10 * 10 * 100 = 10000.0. The index row
  // multiplies the volume alone, 123456 * 100, shown as 1234万. Without a previous close the change
  // and its percentage stay empty, so nothing is divided by zero. 3'000'000'000 doesn't fit a
  // signed 32-bit integer. Rows ending in a bar leave the amount open, since only the start is
  // compared.
  const struct {
    int market, decimals;
    bool isIndex;
    float close, price;
    std::int64_t volume;
    const char *details, *volumeTag;
  } cases[] = {
      {1, 2, false, 10, 10, 10, "09:31|10.00|10.00|0.00|0.00%|10|10000.0", "10"},
      {1, 2, false, 10, 10, 3'000'000'000, "09:31|10.00|10.00|0.00|0.00%|3000000000|", "300000万"},
      {1, 2, true, 10, 10.1f, 123456, "09:31|10.10|10.00|0.10|1.00%|1234万", "1234万"},
      {31, 3, false, 10, 9.5f, 2000, "09:31|9.500|10.000|-0.500|-5.000%|2000|1.9万", "2000"},
      {1, 2, false, 0, 10, 1, "09:31|10.00|10.00|||1|1000.0", "1"},
      {28, 0, false, 5612, 5636, 211, "09:31|5636|5612|24|0.43%|211|", "211"},
  };
  for (const auto& minute : cases) {
    TrendState state = trendStateOf();
    state.security.market = minute.market;
    marketdata::TrendDayAnswer day = trendDayOf({minute.price});
    day.minutes[0].volume = minute.volume;
    day.trailer->decimals = minute.decimals;
    day.trailer->index = minute.isIndex;
    day.trailer->previousClose = minute.close;
    takeTrendDay(state, day);
    const float lot = minute.market == 31 ? 0.01f : 100;  // as the charts count them
    EXPECT_THAT(valuesOf(minuteDetails(state, {.market = minute.market, .volumeUnit = lot}, 0)),
                testing::StartsWith(minute.details));
    EXPECT_EQ(cursorVolumeText(state, 0).toStdString(), minute.volumeTag);
  }
}

TEST(TrendReadouts, TellTheMoneyOfAnIndex) {
  using enum securities::Kind;
  TrendState state;
  for (const auto& [kind, money] : {std::pair(JYSZS, 2500), {HKZS, 2500}, {FOREZS, 2500}, {QHZS, 25}, {AGG, 25}}) {
    state.security.kind = kind;
    EXPECT_EQ(state.tradedIn({.nowvol = 25}), money) << securities::kindWord(kind);
    // The price of 3000 must not enter: the money is 25 * 100 = 2500 and not a product with the
    // level of the index.
    if (money > 25) EXPECT_EQ(turnoverOfMinute({.now = 3000, .nowvol = 25}, {.kind = kind}), money);
  }
}

TEST(TrendReadouts, GiveNoAmountForAContract) {
  TrendState state = trendStateOf();
  takeTrendDay(state, trendDayOf({10}));
  // The list ends with the volume, so no amount follows it.
  EXPECT_EQ(minuteDetails(state, {.kind = securities::Kind::MAINQH}, 0).back().title, "成交量");
}

TEST(TrendReadouts, CountWhatARepurchaseLends) {
  TrendState state = trendStateOf();
  marketdata::TrendDayAnswer day = trendDayOf({1.81f});
  day.minutes[0].volume = 89;
  takeTrendDay(state, day);
  const ChartSecurity repurchase{.market = 1, .code = "204001", .volumeUnit = 10};
  // 89 * 10 * 100 = 89,000. The price is left out; multiplied in, 1.81 would give about 1,611.
  EXPECT_EQ(minuteDetails(state, repurchase, 0).back().value, "8.9万");
}

TEST(TrendReadouts, TellOfDelayedQuotesFromAbroad) {
  TrendState state = trendStateOf();
  takeTrendDay(state, trendDayOf({10}));
  state.options.brokerEdition = true;
  state.baseQuote.emplace().ndelaymin = 15;
  // The delay of 15 alone brings no notice here; the market has to be one from abroad as well.
  EXPECT_EQ(quoteDelayNotice(state, {}), "");
  state.security.market = 31;
  EXPECT_EQ(quoteDelayNotice(state, {}), "行情延时最少15分钟");
  EXPECT_EQ(quoteDelayNotice(state, {.namesProvider = true}), "数据至少延时15分钟(行情由Orvane公司提供)");
  // With no delay there is nothing to tell, unless the quotes are live from Hong Kong, where the
  // provider is still named.
  state.baseQuote->ndelaymin = 0;
  EXPECT_EQ(quoteDelayNotice(state, {.namesProvider = true}), "");
  EXPECT_EQ(quoteDelayNotice(state, {.namesProvider = true, .isHongKongLive = true}), "行情由Orvane公司提供");
}

}  // namespace
