// Pointer, keys and controls of the K-line chart.
#include <gtest/gtest.h>

#include <QMouseEvent>
#include <QWheelEvent>

#include "../label_search.h"
#include "bar_fixtures.h"
#include "platform/base/notifications.h"
#include "support/alerts.h"
#include "support/painted_images.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/charts/kline/bar_details.h"
#include "ui/charts/kline/controls/period_bar.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/kline/layout/label_places.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/list_notices.h"

namespace {

// Drives a chart 692 points wide with synthetic events and reads the results back from its state.
// The constructor leaves bars 420 to 499 in view with the cursor on 499, and many figures below
// count from there. The fixture is also the chart's message delegate; that pointer outlives the
// chart, which is a member and so is destroyed before the bases.
struct KlineInput : testing::Test, ScreenFixture, Receiver, VyrVCProtocol {
  // 80 of 500 bars, 8 points apart.
  KlineInput() {
    usePaintedImages(folders);
    settings.nfxt_autorefreshtime = -1;
    chart.setMode(withForm(state.mode, KlineForm::stockPage));
    chart.vcdelegate = this;
    chart.ReInitInfo("600000", 1);
    chart.showAnalyse(dayBars(500, 1000), {});
    showAndSettle(chart);
  }

  void OnPushVC(const PageMessage& message) override { messages << messageType(message); }

  // Stamps each event `after` milliseconds past the previous one on the fixture's own clock, so
  // speeds and click lengths do not depend on how fast the test runs. As in Qt, a move names no
  // button of its own and reports the held ones apart. Posted events are delivered before
  // returning, so the state can be read at once.
  void pointer(QEvent::Type type, QPointF point, Qt::MouseButtons held, int after) {
    QMouseEvent event(type, point, chart.mapToGlobal(point), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      held, {});
    event.setTimestamp(time += after);
    QCoreApplication::sendEvent(&chart, &event);
    QCoreApplication::sendPostedEvents();
  }
  void press(QPointF point) { pointer(QEvent::MouseButtonPress, point, Qt::LeftButton, 1000); }
  void dragTo(QPointF point) { pointer(QEvent::MouseMove, point, Qt::LeftButton, 10); }
  // By default a second passes since the last move, so a drag ends at rest; the flick tests pass
  // 100 ms instead.
  void release(QPointF point, int after = 1000) { pointer(QEvent::MouseButtonRelease, point, {}, after); }
  void hover(QPointF point) { pointer(QEvent::MouseMove, point, {}, 10); }
  void click(QPointF point) { press(point), release(point, 50); }
  // Follows Qt's order: the second press arrives as a double-click event in place of a press,
  // after the first click has already taken effect.
  void doubleClick(QPointF point) {
    click(point);
    pointer(QEvent::MouseButtonDblClick, point, Qt::LeftButton, 50);
    release(point, 50);
  }
  void key(QLatin1String name) {
    NotificationCenter::shared().post(name, &chart);
    QCoreApplication::sendPostedEvents();
  }
  // Steps a running scroll to its end, and gives the window's member after each step.
  std::vector<int> run(int VisibleWindow::*member) {
    // Starts with the value found on entry. A release or key may already have taken the first step
    // by then, so this can differ from the value before the gesture.
    std::vector<int> values{state.window.*member};
    while (chart.scroller().isRunning()) {
      chart.scroller().step();
      if (state.window.*member != values.back()) values.push_back(state.window.*member);
    }
    return values;
  }
  // Bars are numbered from the oldest one held, not from the left edge: when 500 older bars
  // arrive, bar 430 becomes 930.
  QPointF over(int bar, double y = 100) const { return {state.axis.centreOf(bar), y}; }
  QPointF inPane(int pane) const { return state.layout.panes[size_t(pane)].center(); }
  QStringList details() const {
    QStringList texts;
    for (const BarDetail& row : chart.detailView().rows()) texts << row.text;
    return texts;
  }

  bool clickLabel(const QString& text) {
    settle();
    const ChartLabel* label = labelNamed(chart.labels(), text);
    if (!label) return false;
    hover(label->frame.center());
    EXPECT_EQ(chart.cursor().shape(), Qt::PointingHandCursor);
    click(label->frame.center());
    return true;
  }
  // Looked up afresh each time, since a change of form or security can bring or remove the bar. A
  // hidden one counts as none.
  KlinePeriodBar* periodBar() {
    settle();
    for (QWidget* child : chart.findChildren<QWidget*>())
      if (auto* bar = dynamic_cast<KlinePeriodBar*>(child); bar && bar->isVisible()) return bar;
    return nullptr;
  }
  // The title of the current cell after a click on one.
  QString clickCell(int cell, const QStringList& entry = {}) {
    // Needs a visible period bar. The title returned belongs to the cell that is current
    // afterwards, which need not be the clicked one.
    QTest::mouseClick(periodBar(), Qt::LeftButton, {}, periodBar()->tabFrame(cell).center().toPoint());
    if (QMenu* menu = openMenu()) chooseEntry(menu, entry), menu->close();
    return periodBar()->GetTitle(periodBar()->ncurindex());
  }

  // Must stay above `state`, which binds to it: members are initialised in the order of
  // declaration.
  EVyrFxtView chart{{0, 0, 692, 600}, true};
  const KlineState& state = chart.state();
  QStringList messages;
  quint64 time = 0;
};

}  // namespace

TEST_F(KlineInput, AClickShowsTheCrossHairWhichFollowsUntilTheNextClick) {
  press(over(430));
  dragTo(over(430) + QPointF(1, 1));
  release(over(430) + QPointF(1, 1));
  ASSERT_TRUE(state.cross.shown) << "a hand that trembles still clicks";
  EXPECT_EQ(state.window.cursor, 430);
  EXPECT_EQ(messages, (QStringList{"DISABLE_GG_SCROLL", "ENABLE_GG_SCROLL"}));
  EXPECT_GT(chart.detailView().x(), over(430).x());

  const QString legend = chart.legend(2).at(1).text;
  hover(over(490, inPane(2).y()));
  // Right of the last bar the pointer hits nothing, so the cursor stays on 490 instead of jumping
  // to the end.
  hover({680, 100});  // beside the bars
  EXPECT_EQ(state.window.cursor, 490);
  EXPECT_NE(chart.legend(2).at(1).text, legend);
  EXPECT_EQ(details().at(4), QString::number(state.series[490].closep, 'f', 2));
  EXPECT_LT(chart.detailView().geometry().right(), over(490).x());

  // While the cross-hair is shown a drag moves it and not the bars, hence first stays 420. Having
  // moved 40 bars, the release is no click and does not hide it.
  press(over(490)), dragTo(over(450)), release(over(450));
  EXPECT_EQ(std::tuple(state.cross.shown, state.window.cursor, state.window.first), std::tuple(true, 450, 420));
  // Hiding the cross-hair puts the cursor back on the last bar, 499, so the legends show the
  // newest figures again.
  click(over(450));
  EXPECT_EQ(std::pair(state.cross.shown, state.window.cursor), std::pair(false, 499));
  for (const QPointF outside : {QPointF(2, 100), {670, 100}, {300, 8}}) {
    click(outside);
    EXPECT_FALSE(state.cross.shown);
  }
}

TEST_F(KlineInput, ClicksChangeTheFormulaOfAPaneAndDoubleClicksItsRoom) {
  click(over(430));
  click(inPane(2));
  EXPECT_EQ(chart.panes().output(2)->name, "KDJ");
  EXPECT_TRUE(state.cross.shown);

  // The first click of the pair has already switched the formula, so the double click has to undo
  // that before it maximises the pane.
  doubleClick(inPane(2));
  EXPECT_EQ(state.panes.maximised, 2);
  EXPECT_EQ(chart.panes().output(2)->name, "KDJ") << "its first click is taken back";
  // The price pane keeps its room while pane 2 is maximised, so it can still be hit here.
  doubleClick(inPane(kPricePane));
  EXPECT_EQ(state.panes.maximised, kPricePane);
  EXPECT_FALSE(state.cross.shown);
  doubleClick(inPane(kPricePane));
  EXPECT_FALSE(state.panes.maximised);
}

TEST_F(KlineInput, DraggedBarsStayUnderThePointerWhilePagesArrive) {
  const QPointF start = over(430);
  press(start);
  dragTo(start - QPointF(50, 0));
  EXPECT_EQ(std::pair(state.window.first, state.window.offset), std::pair(420, 0.0)) << "nothing is newer";
  // The 50 points pulled in vain against the newest bar are not owed back: the bars follow from
  // the furthest point reached, so they move 33 + 50 = 83. The 40 points downwards do not turn the
  // drag into a zoom.
  dragTo(start + QPointF(33, 40));
  EXPECT_NEAR(state.axis.centreOf(430), start.x() + 83, 0.01);

  // Two pages come in mid-drag. The older one puts 500 bars in front, and the held bar must stay
  // under the pointer under its new number. The newest one would add a bar, but does not join
  // while the press lasts: the size ends at 1000, not 1001.
  chart.updateKLine2(dayBars(0, 500), state.series.generation());
  chart.showAnalyse(dayBars(501, 1001), {});
  dragTo(start + QPointF(110, 0));
  EXPECT_NEAR(state.axis.centreOf(930), start.x() + 160, 0.01);
  // Letting go after a second's rest drops the part of a bar left over from the drag and starts no
  // glide.
  release({900, 100});  // outside
  EXPECT_EQ(std::tuple(state.window.offset, state.window.count, state.series.size()), std::tuple(0.0, 80, 1000));
  EXPECT_FALSE(state.cross.shown || state.isTouched || chart.scroller().isRunning());
}

TEST_F(KlineInput, AFlickGlidesOnUntilItRestsOrIsCaught) {
  chart.scrollTo(415);
  // 120 points at 8 a bar move first from 415 to 400, and the glide's first step is already taken
  // when the list starts at 388. The steps then shrink from 9 bars to 3 before it rests.
  press({100, 100}), dragTo({220, 100}), release({220, 100}, 100);
  EXPECT_EQ(run(&VisibleWindow::first),
            (std::vector{388, 379, 372, 367, 363, 360, 357, 354, 351, 348, 345, 342, 339, 336, 333, 330}));

  // Back from 330 by 15 bars to 345, and one glide step to 356. The next press stops the scroll
  // there, so the list holds that single value.
  press({220, 100}), dragTo({100, 100}), release({100, 100}, 100);
  press({100, 100});
  EXPECT_EQ(run(&VisibleWindow::first), std::vector{356});
}

TEST_F(KlineInput, DraggingDownAndUpZooms) {
  // The first move, mostly downwards, settles that this is a zoom, so the later 98 points sideways
  // do not scroll. Moving back up counts too: the net 80 points give 16 more bars, while the last
  // bar stays in place.
  press({300, 100}), dragTo({302, 150}), dragTo({400, 200}), dragTo({400, 180}), release({400, 180});
  EXPECT_EQ(std::pair(state.window.count, state.window.end()), std::pair(96, 500));
  // The 20 points up take 96 bars to 92, and the flick then runs on to half of that, 46.
  press({300, 200}), dragTo({300, 180}), release({300, 180}, 100);
  EXPECT_EQ(run(&VisibleWindow::count).back(), 46) << "a flick goes on to half";
}

TEST_F(KlineInput, TheZoomHoldsAtTheNextStart) {
  press({300, 100}), dragTo({300, 200}), release({300, 200});
  // A fresh CustomSetting shows what was stored, not what this chart has in memory.
  EXPECT_EQ(CustomSetting().m_nklinenum, 100);
  key(notice::kKlineDown), run(&VisibleWindow::count);
  EXPECT_EQ(CustomSetting().m_nklinenum, 200);
  key(notice::kKlineUp), run(&VisibleWindow::count);
  EXPECT_EQ(CustomSetting().m_nklinenum, 100) << "Up takes back what Down did";
}

TEST_F(KlineInput, TheBoxStaysInALowPricePane) {
  for (const double height : {600, 330, 250}) {
    chart.setFrame({0, 0, 692, height});
    chart.showFxtCross();
    settle();
    EXPECT_LE(chart.detailView().frame().bottom(), state.layout.prices().bottom() + 1) << height;
  }
}

TEST_F(KlineInput, TheLowestPriceIsWrittenAboveTheMarksOfExRightsDays) {
  std::vector<Analyse_Unit> bars = dayBars(500, 1000);
  // With a negative fSettle on every day the marks fill the foot of the pane. Bar 450 is in view
  // and gets by far the lowest price, so its text would otherwise land on them.
  for (Analyse_Unit& bar : bars) bar.fSettle = -1;
  bars[450].lowp = 1;
  chart.showAnalyse(bars, {});
  settle();
  EXPECT_LE(extremeMarkFrame(state, PriceExtreme::lowest, 30).bottom(), state.layout.prices().bottom() - 12);
}

// The key itself takes the first step, a tenth of the way: 100 towards 200 gives 110, but towards
// a limit of 150 gives 105. From 400 the way is to 800, hence 440, though the run ends at the 500
// bars held. Zooming in stops at 15. A second key during the run does not add to it.
TEST_F(KlineInput, UpAndDownZoomInRunsToTheirLimits) {
  const struct {
    int from, most;
    QLatin1String key;
    int firstStep, last;
  } cases[] = {{100, 150, notice::kKlineDown, 105, 150},
               {100, -1, notice::kKlineDown, 110, 200},
               {400, -1, notice::kKlineDown, 440, 500},
               {20, -1, notice::kKlineUp, 19, 15},
               {15, -1, notice::kKlineUp, 15, 15}};
  for (const auto& one : cases) {
    settings.nmaxknum = one.most;
    chart.setVisibleCount(one.from);
    chart.showFxtCross();
    key(one.key), key(one.key);  // the second comes during the run
    const std::vector<int> counts = run(&VisibleWindow::count);
    EXPECT_EQ(std::pair(counts.front(), counts.back()), std::pair(one.firstStep, one.last));
    EXPECT_FALSE(state.cross.shown);
  }
}

TEST_F(KlineInput, LeftAndRightStepTheCrossHairAndScrollAtTheEdges) {
  key(notice::kKlineLeft), key(notice::kKlineRight);
  EXPECT_EQ(std::tuple(state.cross.shown, state.window.cursor, state.window.first), std::tuple(true, 499, 420));
  // 82 steps from 499 reach 417. The cursor passes the left edge at 420, and from there the window
  // moves along with it.
  for (int step = 0; step < 82; ++step) key(notice::kKlineLeft);
  EXPECT_EQ(std::pair(state.window.cursor, state.window.first), std::pair(417, 417));
  // The window now covers 417 to 496, so the pointer is on its last bar and one step right has to
  // scroll.
  hover(over(496));
  key(notice::kKlineRight);
  EXPECT_EQ(std::pair(state.window.cursor, state.window.first), std::pair(497, 418));
}

// A release can get lost when the pointer comes back with no button held, when the chart is
// hidden, or when the period changes. Each must end the touch and drop the partial offset. The
// period change has to be the last of the three, as it leaves the chart without bars for the
// checks after the loop.
TEST_F(KlineInput, APressThatLosesItsReleaseHoldsNoRefreshBack) {
  const std::function<void()> interruptions[] = {[&] {
                                                   hover({300, 100});
                                                 },
                                                 [&] { chart.hide(); }, [&] { chart.ResetPeriod("LAB_FXT_Z"); }};
  for (const auto& interrupt : interruptions) {
    chart.show();
    // 33 points are four bars and one point, so an offset remains to be cleared.
    press({100, 100}), dragTo({133, 100});
    EXPECT_TRUE(state.isTouched);
    interrupt();
    EXPECT_FALSE(state.isTouched || state.window.offset != 0);
  }
  click({100, 100}), doubleClick({100, 100});
  for (const auto name : {notice::kKlineUp, notice::kKlineDown, notice::kKlineLeft, notice::kKlineEnter}) key(name);
  EXPECT_FALSE(state.cross.shown || chart.scroller().isRunning()) << "there are no bars";
  EXPECT_EQ(settings.m_nklinenum, 80);
}

TEST_F(KlineInput, ATakenPressIsNoGesture) {
  struct Taker final : PointerTaker, Receiver {
    bool takesPress(const QPointF&) override { return true; }
    void onRelease(const QPointF& point) override { released = point; }
    QPointF released;
  } taker;
  chart.m_pointerTaker = &taker;
  // Without the taker this would scroll as a flick, and the click below would show the cross-hair.
  // The taker is given the release even though the pointer has moved on.
  press({100, 100}), dragTo({200, 100}), release({210, 100}, 10);
  EXPECT_EQ(taker.released, QPointF(210, 100));
  click({100, 100});
  EXPECT_FALSE(state.cross.shown || state.isTouched || state.window.first != 420);
}

TEST_F(KlineInput, TheWheelStepsThroughTheListTenTimesASecondAtMost) {
  QString steps;
  NotificationCenter::shared().observe(this, notice::kListArrowDown, [&] { steps += "d"; });
  NotificationCenter::shared().observe(this, notice::kListArrowUp, [&] { steps += "u"; });
  // The second turn comes 50 ms after the first and is dropped. The third is 110 ms after the
  // first and counts: the pause runs from the last step, not from the dropped turn. The two half
  // turns give one step between them, and a turn of zero gives none.
  for (const auto& [after, turn] : {std::pair(0, -120), {50, -120}, {60, 120}, {200, -60}, {10, -60}, {200, 0}}) {
    QWheelEvent event({100, 100}, {100, 100}, {}, {0, turn}, {}, {}, Qt::NoScrollPhase, false);
    event.setTimestamp(time += after);
    QCoreApplication::sendEvent(&chart, &event);
  }
  EXPECT_EQ(steps, "dud");
}

TEST_F(KlineInput, TheLandscapeFormHasItsOwnPeriods) {
  EXPECT_FALSE(periodBar());
  chart.setMode(withForm(state.mode, KlineForm::landscape));
  ASSERT_TRUE(periodBar());
  EXPECT_LE(std::ranges::find(chart.labels(), QString("不复权"), &ChartLabel::text)->frame.right(), chart.width());
  EXPECT_EQ(clickCell(0), "日线") << "the trend is the owner's business";
  // A new period empties the series, since bars of different periods cannot be joined.
  EXPECT_EQ(clickCell(7), "周线");
  EXPECT_TRUE(state.series.empty());
  EXPECT_EQ(clickCell(9, {"120分"}), "120分");
  EXPECT_EQ(state.period, (KlinePeriod{BarPeriod::severalMinutes, 120}));
  // The menu cell bears the chosen entry while it is current, and gets its own title back once
  // another cell is.
  clickCell(6);
  EXPECT_EQ(periodBar()->GetTitle(9), "周期");
}

TEST_F(KlineInput, AKindWithAFileHasABarUnderThePrices) {
  // The file must exist before ReInitInfo, which brings up the bar for the new security. The line
  // and the menu without entries make no cells, which leaves three, each about a sixth of the 692
  // points wide.
  folders.write("data/updates/config/breedlable_ABGG.xml", R"(<Nodes><V2Mode><Item ID="FXTBAR1" RunParam="1:6">
      <Item Type="Command" Title="周线" RunTag="LAB_FXT_Z"/><Item Type="Line"/>
      <Item Type="More" Title="更多"><Item Type="Command" Title="月K" RunTag="LAB_FXT_Y"/></Item>
      <Item Type="More" Title="再多"/><Item Type="Command" RunTag="BTN_FXT_FD"/></Item></V2Mode></Nodes>)");
  chart.ReInitInfo("000001", 0);
  chart.showAnalyse(dayBars(0, 500), {});
  ASSERT_TRUE(periodBar());
  EXPECT_EQ(std::pair(periodBar()->GetSegNum(), periodBar()->tabFrame(0).width()), std::pair(3, 115.0));
  EXPECT_LE(periodBar()->frame().bottom(), state.layout.dates.top() + 1);
  // Cell 2 is a button, not a period: it halves the 80 bars to 40 and leaves the current title
  // alone.
  EXPECT_EQ(clickCell(2), "周线");
  EXPECT_EQ(state.window.count, 40);
  EXPECT_EQ(clickCell(1, {"月K"}), "月K");
  chart.ReInitInfo("600000", 1);
  EXPECT_EQ(state.period.unit, BarPeriod::month) << "the user's period stays where the bar has it";
  chart.ReInitInfo("999999", 1);
  EXPECT_FALSE(periodBar());
}

TEST_F(KlineInput, ButtonsThatAnOwnerAsksForReachIt) {
  struct Owner final : FxtDelegate, Receiver {
    void OnFxtSingleClick() override { heard << "full"; }
    void OnFxtL2Expand(bool isExpanded) override { heard << QString::number(isExpanded); }
    void OnSelLayGp() override { heard << "overlay"; }
    QStringList heard;
  } owner;
  chart.m_delegate = &owner;
  // Setting an owner is not enough: the labels appear once the mode, the settings and the calls
  // below offer them.
  for (const QString& text : QStringList{"fullscreen", "展开", "叠加", "›"}) EXPECT_FALSE(clickLabel(text));

  KlineMode mode = state.mode;
  mode.offersSidePanel = settings.blayzs_gnflag = true;
  chart.setMode(mode);
  chart.showAnalyse({}, {.zscode_fxt = "999999"});
  chart.SetVertFullMode(true);
  chart.ShowLeftRightIcon3(1, 1);
  // The order matters, because clicking the expand label puts the collapse label in its place. The
  // arrow is clicked as well but tells the owner nothing, so five clicks leave four entries.
  for (const QString& text : QStringList{"fullscreen", "展开", "收缩", "叠加", "›"}) EXPECT_TRUE(clickLabel(text));
  EXPECT_EQ(owner.heard, (QStringList{"full", "1", "0", "overlay"}));
  EXPECT_EQ(messages, (QStringList{"ZSFXT_ZOOM", "ZSFXT_ZOOM"}));
  EXPECT_EQ(CustomSetting().nzstlrflag, 2);
  EXPECT_FALSE(state.layout.dates.intersects(state.layout.leftArrow));
}

TEST_F(KlineInput, AnIntervalHoldsTheBarsWhoseBodiesLieInIt) {
  const auto placesOf = [](const QVariantMap& figures) {
    return std::tuple(figures["STARTDICT"].toMap()["INDEX"].toInt(), figures["ENDDICT"].toMap()["INDEX"].toInt(),
                      int(figures["CLOSEVOL"].toList().size()));
  };
  // Places count from the first visible bar, 420. The interval starts in the middle of bar 430,
  // which cuts its body, so the first place is 11. Half a bar beyond the middle of 435 takes that
  // one in, as place 15.
  const QVariantMap figures = chart.SetMatchZone(true, over(430).x(), over(435).x() + 4);
  EXPECT_EQ(placesOf(figures), std::tuple(11, 15, 5));
  EXPECT_EQ(figures["STARTDICT"].toMap()["DATE"].toInt(), dateOfBar(931));
  // Passing false here gives no figures but keeps the interval; an interval of no width clears it.
  EXPECT_TRUE(chart.SetMatchZone(false, over(430).x(), over(431).x()).isEmpty() && state.interval);
  EXPECT_TRUE(chart.SetMatchZone(true, 100, 100).isEmpty() && !state.interval);
  EXPECT_EQ(placesOf(chart.SetMatchZone2(true, 90, INT_MAX)), std::tuple(0, 79, 80));
  EXPECT_EQ(state.interval->right, 692);
  // Bars left of the window have negative places: -420 is the oldest one held, and from there to 0
  // makes 421 bars.
  EXPECT_EQ(placesOf(chart.SetMatchZone2(false, INT_MIN, 0)), std::tuple(-420, 0, 421));
}

TEST(BarDetails, WritesTheFiguresOfEachKind) {
  const Analyse_Unit before{.date = 20240314, .closep = 10},
      bar{20240315, 10 * 3600 + 1800, 9.9f, 10.5f, 9.8f, 10.35f, 1.234e8f, 25'000'000};
  const auto textsOf = [&](securities::Kind kind, float unit, EVyrSinHqInfo quote, float capital, DetailCapital today,
                           BarPeriod period, float closeBefore = 10) {
    KlineState state{.security = {.kind = kind, .volumeUnit = unit}, .quote = quote, .period = {period}};
    std::vector<Analyse_Unit> bars{before, bar};
    bars[0].closep = closeBefore;
    bars[1].fSettle = capital;
    state.series.takeNewestPage(bars);
    state.window.cursor = 1;
    QStringList texts;
    for (const BarDetail& row : barDetails(state, today)) texts << row.text;
    return texts.join("|");
  };
  using enum securities::Kind;
  // The sign of the bar's capital is ignored: 50,000 times 10,000 is 5.00亿 shares, and 25,000,000
  // traded are 5% of them. The volume is divided by the unit of 100, giving 25.0万.
  EXPECT_EQ(textsOf(AGG, 100, {}, -50'000, {100'000}, BarPeriod::day),
            "2024/3/15|9.90|10.50|9.80|10.35|25.0万|1.23亿|0.35(3.50%)|0.70(7.00%)|5.00%|5.00亿");
  // Here today's 200,000 is used instead, so the same volume is 1.25% of 20.0亿. A close before of
  // zero leaves the percentages out, as there is nothing to divide by.
  EXPECT_EQ(textsOf(AGG, 100, {}, 50'000, {200'000, true}, BarPeriod::minutes5, 0),
            "3/15 10:30|9.90|10.50|9.80|10.35|25.0万|1.23亿|10.35|0.70|1.25%|20.0亿");
  // The volume of an index is not divided by the unit, and without capital the last two rows are
  // empty but still present.
  EXPECT_EQ(textsOf(JYSZS, 100, {.zsflag = true, .xsflag = 3}, 0, {}, BarPeriod::week),
            "2024/3/15|9.900|10.500|9.800|10.350|2500.0万|1.23亿|0.350(3.500%)|0.700(7.000%)||");
  // The settlement price in fSettle must not be read as capital. Percentages come from the
  // unrounded change, so 0.35 shows as 0.4 beside 3.50%.
  EXPECT_EQ(textsOf(MAINQH, 1, {.xsflag = 1}, 10.2f, {}, BarPeriod::day),
            "2024/3/15|9.9|10.5|9.8|10.4|2500.0万||0.4(3.50%)|0.7(7.00%)||");
}

TEST(BarDetails, CompareTheFirstDayWithTheIssuePrice) {
  KlineState state{.security = {.kind = securities::Kind::AGG, .volumeUnit = 100},
                   .quote = EVyrSinHqInfo{.hqdate = 20240315, .closeP = 10},
                   .period = {BarPeriod::day}};
  state.series.takeNewestPage(std::vector{Analyse_Unit{.date = 20240315, .closep = 14}});
  // There is no bar before this one, so the quote's closeP serves as the base: 14 - 10 = 4, which
  // is 40%. Row 7 is the change.
  EXPECT_EQ(barDetails(state, {})[7].text, "4.00(40.00%)");
}
