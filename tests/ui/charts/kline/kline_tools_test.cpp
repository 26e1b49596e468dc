// Line studies and the chip panel in the K-line chart, with the palette and pointer events.
#include <gtest/gtest.h>

#include <QContextMenuEvent>
#include <QMouseEvent>
#include <QTest>

#include "bar_fixtures.h"
#include "platform/base/notifications.h"
#include "support/alerts.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/kline/studies/study_picker.h"
#include "ui/shell/shell_notices.h"

namespace {

// Kind 10 is left out, so loops walk this list instead of counting from 1 to 14.
constexpr int kAllStudyKinds[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12, 13, 14};

// Plays the application for the charts: they learn from drawingTool() which kind to place, and 0
// stands for no tool. The end-of-drawing notice puts the tool back to 0, which is how the tests
// see that a study has its last anchor. It registers its own address, so it has to outlive the
// charts.
struct ApplicationWithPalette : VYRCoreSDKDelegate {
  ApplicationWithPalette() {
    setAppServices(this);
    NotificationCenter::shared().observe(this, notice::kEndDrawing, [this] { tool = 0; });
  }
  int drawingTool() const override { return tool; }
  int tool = 0;
};

// 80 of 500 bars, 8 points apart.
struct KlineTools : testing::Test, ScreenFixture, Receiver, FxtDelegate {
  KlineTools() {
    settings.nfxt_autorefreshtime = -1;
    open(chart, "600000");
    showAndSettle(chart);
  }

  // Loads the bars 500 to 999 as indices 0 to 499; anchor() relies on that offset when it turns an
  // index into a date.
  static void open(EVyrFxtView& view, const QString& code) {
    view.setMode(withForm(view.state().mode, KlineForm::stockPage));
    view.ReInitInfo(code, 1);
    view.showAnalyse(dayBars(500, 1000), {.xsflag = 2});
    settle();
  }
  void getMoreFXTData() override { ++olderPagesAsked; }

  // As usual in Qt, a move names no button of its own, so the buttons held down meanwhile are
  // passed separately; a release leaves none held.
  void pointer(QEvent::Type type, QPointF point, Qt::MouseButtons held = {}) {
    QMouseEvent event(type, point, chart.mapToGlobal(point), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      held, {});
    QCoreApplication::sendEvent(&chart, &event);
  }
  void hover(QPointF point) { pointer(QEvent::MouseMove, point); }
  // The single move stops halfway, so the end anchor has to come from the release. Equal points
  // send no move, which turns click() into a press and a release in place.
  void drag(QPointF from, QPointF to) {
    pointer(QEvent::MouseButtonPress, from, Qt::LeftButton);
    if (from != to) pointer(QEvent::MouseMove, (from + to) / 2, Qt::LeftButton);
    pointer(QEvent::MouseButtonRelease, to);
    settle();
  }
  void click(QPointF point) { drag(point, point); }
  // The tool is set before the notice goes out, because whoever hears the notice may read it at
  // once.
  void take(int tool) {
    palette.tool = tool;
    NotificationCenter::shared().post(notice::kStartDrawing);
  }

  // Reads the axis and scale as they are now, so take a fresh point after the chart scrolls, zooms
  // or gets other bars.
  QPointF at(int bar, float price) const { return {state.axis.centreOf(bar), state.scale.yOf(price)}; }
  StudyAnchor anchor(int bar, float price) const { return {price, dateOfBar(500 + bar), 0, kAnchorReleased}; }
  StudyShape shapeOf(int kind, std::vector<StudyAnchor> anchors) const {
    return studyShape({.ndrawtype = kind, .pointsarr = std::move(anchors)}, state);
  }
  std::span<const VyrDrawTool_Data> studies() const { return chart.drawingTool().studies(); }

  // The chips are counted in the background, so this waits up to 20 seconds for the panel before
  // it joins the figures with single spaces. It uses EXPECT because ASSERT can't be used in a
  // function that returns a value.
  QString chipTexts() {
    EXPECT_TRUE(QTest::qWaitFor([&] { return !chart.chipPanel()->isBusy(); }, 20'000));
    settle();
    QStringList texts;
    for (const ChartLabel& label : chart.chipPanel()->figures()) texts << label.text;
    return texts.join(' ').simplified();
  }

  // The order of these members matters: the palette is registered before the chart is built and
  // destroyed after it, and state refers into the chart.
  ApplicationWithPalette palette;
  EVyrFxtView chart{{0, 0, 692, 600}, true};
  const KlineState& state = chart.state();
  int olderPagesAsked = 0;
};

QString textsOf(const StudyShape& shape) {
  QStringList texts;
  for (const StudyText& text : shape.texts) texts << text.text;
  return texts.join(',');
}

}  // namespace

TEST_F(KlineTools, EveryToolPlacesAStudyThatComesBackFromItsFile) {
  QStringList states;
  for (const int kind : kAllStudyKinds) {
    take(kind);
    drag(at(430, 9.5), at(460, 10.5));
    // Kind 11 takes three anchors. The drag supplies two and leaves the tool in hand; the click
    // supplies the third and ends the drawing.
    if (kind == 11) {
      EXPECT_EQ(palette.tool, 11);
      hover(at(440, 9));
      click(at(440, 9));
    }
    EXPECT_EQ(palette.tool, 0) << kind;
    states << QString();
    for (const StudyAnchor& point : studies().back().pointsarr) states.last() += QString::number(point.state);
  }
  // One group for each kind in the order of the list, one digit for each anchor's state: 013
  // belongs to kind 11 with its three anchors, the lone 1 to kind 13 with a single one.
  EXPECT_EQ(states.join(' '), "01 01 01 01 01 01 01 01 01 013 01 1 01");
  // The release at index 460 is stored as a date, that of bar 500 + 460. The price may be off by
  // what one point on the screen is worth.
  EXPECT_EQ(studies()[0].pointsarr[1].date, dateOfBar(960));
  EXPECT_NEAR(studies()[0].pointsarr[1].price, 10.5, 1 / state.scale.pointsPerPrice());
  EXPECT_FALSE(state.cross.shown || state.isTouched || chart.drawingTool().selected());

  // studies() is a view into the chart's list, which changes with the security, so the comparison
  // needs a copy.
  const std::vector drawn(studies().begin(), studies().end());
  open(chart, "600004");
  EXPECT_TRUE(studies().empty());
  open(chart, "600000");
  EXPECT_TRUE(std::ranges::equal(studies(), drawn));
}

TEST_F(KlineTools, WhatIsPaintedIsHitAtAnyZoomAndPlace) {
  // The windows show bars 420 to 499, 440 to 454 and 100 to 499. In the second one the anchors at
  // 430 and 470 lie outside on either side, so the lines have to be cut at the pane. Kind 8 is
  // anchored at 445 instead, a bar that lies in all three.
  for (const auto& [first, count] : {std::pair(420, 80), {440, 15}, {100, 400}}) {
    chart.setVisibleCount(count);
    chart.scrollTo(first);
    settle();
    const float middle = (state.scale.range.min + state.scale.range.max) / 2;
    for (const int kind : kAllStudyKinds) {
      const StudyShape shape =
          shapeOf(kind, {anchor(kind == 8 ? 445 : 430, middle), anchor(470, middle + 0.2f), anchor(450, middle)});
      EXPECT_FALSE(shape.pieces.empty()) << kind << " from " << first;
      for (const StudyPiece& piece : shape.pieces) {
        EXPECT_TRUE(state.scale.pane.adjusted(-0.01, -0.01, 0.01, 0.01).contains(piece.line.p2())) << kind;
        EXPECT_TRUE(isOnStudy(shape, piece.line.pointAt(0.3))) << kind;
      }
      // With several pieces, a point beside one could lie on another, so only single lines are
      // tested for a miss, 8 points away from their middle at a right angle.
      if (shape.pieces.size() != 1) continue;
      const QLineF aside = shape.pieces[0].line.normalVector().unitVector();
      EXPECT_FALSE(isOnStudy(shape, shape.pieces[0].line.center() + 8 * (aside.p2() - aside.p1()))) << kind;
    }
    EXPECT_TRUE(isOnStudy(shapeOf(1, {anchor(430, middle), anchor(470, middle + 0.2f)}), at(450, middle + 0.1f)));
  }
  // These three use the last window, where the bars 200 to 350 are in view. The first has its
  // anchors from right to left, and (250, 10) is halfway between (300, 9) and (200, 11).
  EXPECT_TRUE(isOnStudy(shapeOf(12, {anchor(300, 9), anchor(200, 11)}), at(250, 10)));
  EXPECT_TRUE(isOnStudy(shapeOf(4, {anchor(300, 10), anchor(300, 9.9f)}), at(300, 9))) << "a ray straight down";
  EXPECT_FALSE(isOnStudy(shapeOf(6, {anchor(300, 10), anchor(200, 9)}), at(350, 10))) << "a ray to the left";
}

TEST_F(KlineTools, LevelsAndTimeLinesSayWhatTheyAre) {
  // Each level is the base plus its share of the distance between the anchors. From 9 to 10 that
  // distance is 1, so 23.6% gives 9.236, shown as 9.24, and 261.8% gives 11.62.
  EXPECT_EQ(textsOf(shapeOf(14, {anchor(430, 9), anchor(440, 10)})),
            "Base 9.00,100% 10.00,23.6% 9.24,38.2% 9.38,50% 9.50,61.8% 9.62,80.9% 9.81,138.2% 10.38,161.8% 10.62,"
            "200% 11.00,238.2% 11.38,261.8% 11.62");
  // The anchor's own bar counts as 1, so 8 falls on bar 415 + 7 = 422 and 55 on 469. A count of 5
  // would fall on 419, left of the view, and 89 on 503, past the last bar.
  const StudyShape times = shapeOf(13, {anchor(415, 10)});
  EXPECT_EQ(textsOf(times), "8,13,21,34,55");
  EXPECT_EQ(times.pieces[0].line.x1(), at(422, 10).x());
  EXPECT_EQ(textsOf(shapeOf(9, {anchor(-100, 10)})), "10.00") << "its bar needn't be held";
  // While the second anchor is still moving, the price isn't written.
  EXPECT_EQ(textsOf(shapeOf(9, {anchor(430, 10), {.state = kAnchorMoving}})), "");
}

TEST_F(KlineTools, AStudyOnTheRunningWeekSurvivesTheNextDay) {
  chart.setPeriod({.unit = BarPeriod::week});
  std::vector<Analyse_Unit> weeks = dayBars(0, 100);
  chart.showAnalyse(weeks, {});
  settle();
  take(8);
  click(at(99, 10));
  // The bar of a running week takes the date of its latest day. The study keeps the date of bar
  // 99, which no bar has any more, and must still be found on the bar that now covers it.
  weeks.back().date = dateOfBar(101);
  chart.showAnalyse(weeks, {});
  settle();
  EXPECT_EQ(GetPtInLineIndex(studies(), state, at(99, 10)), 0u);

  chart.setPeriod({});
  chart.showAnalyse(dayBars(0, 100), {});
  settle();
  EXPECT_EQ(GetPtInLineIndex(studies(), state, at(99, 10)), std::nullopt);
}

TEST_F(KlineTools, StudiesAreDeletedOneByOneOrByPeriod) {
  EVyrFxtView hidden({0, 0, 692, 600}, true);
  open(hidden, "600000");
  // Kind 5 is placed at bar 430 but found at 480 below, since it reaches across the pane. The
  // second view of the same security has to follow each new study, although it was never touched.
  for (const float price : {9.f, 10.f, 11.f}) take(5), click(at(430, price));
  EXPECT_EQ(hidden.drawingTool().studies().size(), 3u) << "it would overwrite them otherwise";

  hover(at(480, 10));
  EXPECT_EQ(chart.cursor().shape(), Qt::PointingHandCursor);
  // The first click selects the study at 9. The second, between two studies, takes the selection
  // away and must not bring up the cross hair.
  click(at(480, 9));
  click(at(480, 9.5));
  EXPECT_FALSE(chart.drawingTool().selected() || state.cross.shown);
  // The study at 11 is selected, but the menu is opened on the one at 10. The menu deletes what
  // lies under the pointer, so 9 and 11 remain.
  click(at(480, 11));
  const QPoint onAnother = at(480, 10).toPoint();
  QContextMenuEvent event(QContextMenuEvent::Mouse, onAnother, onAnother);
  QCoreApplication::sendEvent(&chart, &event);
  ASSERT_TRUE(chooseEntry(openMenu(), {"删除画线"}));
  ASSERT_EQ(studies().size(), 2u);
  EXPECT_NEAR(studies()[1].pointsarr[0].price, 11, 1 / state.scale.pointsPerPrice());

  // "否" keeps both studies and "是" deletes them, counted in the file. The second answerAlert()
  // finds nothing, so the question is put once although two views show the security.
  for (const auto& [button, left] : {std::pair(QString("否"), 2u), {"是", 0u}}) {
    NotificationCenter::shared().post(notice::kDeleteDrawings);
    EXPECT_TRUE(answerAlert(button).endsWith("你要删除当前品种当前周期的所有画线吗？"));
    EXPECT_EQ(answerAlert(), "");
    EXPECT_EQ(loadStudies(1, "600000")->size(), left);
  }
}

TEST_F(KlineTools, EachMultipleOfAPeriodHasItsOwnStudies) {
  for (const int days : {3, 10}) {
    chart.setPeriod({BarPeriod::severalDays, days});
    chart.showAnalyse(dayBars(0, 100), {});
    settle();
    EXPECT_EQ(GetPtInLineIndex(studies(), state, at(90, 10)), std::nullopt);
    take(5);
    click(at(90, 10));
  }
  // The chart is at ten days now, so the study of that period goes. The one of three days stays in
  // studies(), which holds the studies of other periods too; the search at a point is what tells
  // periods apart.
  NotificationCenter::shared().post(notice::kDeleteDrawings);
  answerAlert("是");
  ASSERT_EQ(studies().size(), 1u);
  EXPECT_EQ(studies()[0].nmulnum, 3);
}

TEST_F(KlineTools, UnfinishedStudiesAreDroppedAndOldAnchorsFetchTheirBars) {
  const auto stored = [](int kind, std::vector<StudyAnchor> anchors) {
    return VyrDrawTool_Data{.ndrawtype = kind, .strzqdm = "600004", .pointsarr = std::move(anchors)};
  };
  // Two of these five load. The first has one anchor where its kind needs two, and the third has
  // none. The prices of kind 14 lie so far apart that their difference overflows a float. The last
  // one starts at index -50, before the bars that the chart holds.
  ASSERT_TRUE(
      saveStudies(1, "600004",
                  {stored(1, {anchor(1, 9)}), stored(10, {anchor(1, 9), anchor(2, 9)}), stored(5, {}),
                   stored(14, {anchor(1, -3e38f), anchor(2, 3e38f)}), stored(2, {anchor(-50, 9), anchor(0, 9)})}));
  // Kind 11 still lacks its third anchor when the chart goes to another security, so nothing of it
  // may reach the file of 600000.
  take(11);
  drag(at(430, 9.5), at(460, 10.5));
  open(chart, "600004");
  EXPECT_EQ(studies().size(), 2u);
  EXPECT_TRUE(loadStudies(1, "600000")->empty());

  chart.m_delegate = this;
  chart.scrollTo(420);
  EXPECT_EQ(olderPagesAsked, 1);
  // The page puts 200 older bars in front, so indices move up by 200: the anchors land on 150 and
  // 200, and 650 is the former 450. With those bars held, no further page is asked for.
  chart.updateKLine2(dayBars(300, 500), state.series.generation());
  settle();
  EXPECT_EQ(olderPagesAsked, 1);
  EXPECT_EQ(GetPtInLineIndex(studies(), state, at(650, 9)), 1u);
}

TEST_F(KlineTools, TheChipPanelOpensFollowsTheCrossHairAndCloses) {
  std::vector<Analyse_Unit> bars = dayBars(0, 3);
  // A bar leaves its volume at its price and shrinks what earlier bars left by its turnover,
  // volume / (10000 × fSettle): 10% for the second bar and 20% for the third. The third thus finds
  // 1000 × 0.9 × 0.8 = 720 at 10.00, 500 × 0.8 = 400 at 10.10, and adds 200 at 10.20.
  constexpr std::pair<float, float> volumeAndCapital[] = {{1000, 1}, {500, 0.5f}, {200, 0.1f}};
  for (int index = 0; Analyse_Unit & bar : bars) {
    bar.openp = bar.highp = bar.lowp = bar.closep = 10 + float(index) / 10;
    std::tie(bar.volumn, bar.fSettle) = volumeAndCapital[index++];
  }
  chart.cleanDataAndZb();
  chart.showAnalyse(bars, {.xsflag = 2});
  settle();
  const double wide = state.layout.prices().width();
  click(std::ranges::find(chart.labels(), QString("筹码"), &ChartLabel::text)->frame.center());
  ASSERT_TRUE(chart.IsChipFlag());
  EChipView& panel = *chart.chipPanel();
  EXPECT_GT(panel.x(), state.layout.scales.right());
  EXPECT_EQ(chipTexts(), "获利比例: 100.0% 10.20处获利盘: 100.0% 平均成本: 10.00 价格区间: 10.00-10.20 集中度: 2.0%");

  // At the third bar, 720 + 400 of the 1320 cost 10.10 or less, which is 84.8%. Hovering over the
  // second bar leaves the third out of the count: 900 of 1400 is 64.3%.
  click(at(2, 10.1f));
  EXPECT_TRUE(chipTexts().contains("10.10处获利盘: 84.8%"));
  hover(at(1, 10));
  EXPECT_TRUE(chipTexts().contains("10.00处获利盘: 64.3%")) << qPrintable(chipTexts());

  // Four buttons share the width, and places count from 0: place 1 is pressed at 3/8 of it.
  const auto pressButton = [&](int place) {
    QTest::mouseClick(&panel, Qt::LeftButton, {}, {panel.width() * (2 * place + 1) / 8, 8});
  };
  pressButton(1);
  // Three bars can't hold anything older than five periods, hence 0.0%, while all of it lies
  // within the last 100.
  EXPECT_TRUE(chipTexts().startsWith("5周期前成本 0.0% 10周期前成本 0.0%"));
  pressButton(2);
  EXPECT_TRUE(chipTexts().endsWith("100周期内成本 100.0%"));
  chart.ReInitInfo("600004", 1);
  EXPECT_EQ(chipTexts(), "");
  pressButton(3);
  settle();
  EXPECT_TRUE(panel.isHidden());
  EXPECT_EQ(state.layout.prices().width(), wide);
}

// Bars of contracts have a settlement price where shares have their float.
TEST_F(KlineTools, ChipsOfAnOptionStayWithTheirHolders) {
  std::vector<Analyse_Unit> bars = dayBars(0, 2);
  for (float price = 0.2f; Analyse_Unit & bar : bars) {
    bar.openp = bar.highp = bar.lowp = bar.closep = std::exchange(price, 0.1f);
    bar.volumn = 7500, bar.fSettle = 0.1f;
  }
  chart.ReInitInfo("10000001", 8);
  chart.OnChipClick();
  chart.showAnalyse(bars, {.xsflag = 4});
  settle();
  // Two equal volumes without any turnover would give 50.0%; here about 1% of the first has
  // changed hands. Taking fSettle for the float would make the turnover 7500 / 1000, leave nothing
  // of the first day and give 100%.
  EXPECT_TRUE(chipTexts().startsWith("获利比例: 50.3%")) << qPrintable(chipTexts());
}

TEST_F(KlineTools, OnlyAnOpenChipPanelAsksForTheBarsThatItCounts) {
  // The limit exceeds the 500 bars held. Scrolling with the panel closed asks for nothing; opening
  // the panel asks for one page.
  settings.nmaxchipnum = 1000;
  chart.m_delegate = this;
  chart.scrollTo(420);
  EXPECT_EQ(olderPagesAsked, 0);
  chart.OnChipClick();
  EXPECT_EQ(olderPagesAsked, 1);
}

TEST_F(KlineTools, ChipsChangeHandsAlikeInEveryPeriod) {
  std::vector<Analyse_Unit> bars = dayBars(0, 2);
  for (float price = 20; Analyse_Unit & bar : bars) {
    bar.openp = bar.highp = bar.lowp = bar.closep = std::exchange(price, 10);
    bar.volumn = 7500, bar.fSettle = 1;
  }
  chart.OnChipClick();
  for (const BarPeriod unit : {BarPeriod::week, BarPeriod::month, BarPeriod::year, BarPeriod::day}) {
    chart.setPeriod({unit});
    chart.showAnalyse(bars, {.xsflag = 2});
    settle();
    // The turnover is 7500 / 10000 = 75%, so 1875 of the first bar's volume stays at 20 beside
    // 7500 at 10. At a close of 10 that is 7500 / 9375 = 80.0% in profit, whatever the period.
    EXPECT_TRUE(chipTexts().startsWith("获利比例: 80.0%")) << int(unit) << qPrintable(chipTexts());
  }
}
