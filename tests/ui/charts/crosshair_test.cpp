/*
 * Places the crosshair's tags in a chart of fixed size and follows clicks on its history link. A
 * small chart acts as the crosshair's delegate: it answers which kind of link there is and writes
 * down what it is told. The tests set the crosshair's public fields, move it with pointAt() and
 * then read the tags, which are worked out on refresh.
 */
#include "ui/charts/parts/crosshair.h"

#include <gtest/gtest.h>

#include "support/screen_fixture.h"

namespace {

struct CrossedChart : View, CrossDelegate {
  CrossedChart() : View({0, 0, 600, 400}) {
    addSubview(cross);
    // The price pane spans heights 20 to 220 and the first lower pane 240 to 340. The second lower
    // pane is empty, as when a chart shows fewer panes.
    cross->topRect = {0, 20, 550, 200};
    cross->lowerRects = {{0, 240, 550, 100}, {}};
  }
  // The fields must be set before refreshShow(), which brings the tags up to date with them.
  void pointAt(double x, double y) {
    cross->showFlag = true, cross->xPos = x, cross->yPos = y;
    cross->refreshShow();
  }
  HistoryLink GetPeriod() const override { return link; }
  void OnHisZst() override { told << "open"; }
  void OnHideHisZst() override { told << "close"; }
  void mousePressEvent(QMouseEvent*) override { told << "press"; }

  // Qt deletes the crosshair together with its parent, the chart.
  EVyrCrossView* cross = new EVyrCrossView(CrossLayout::kline, this);
  HistoryLink link = HistoryLink::toggles;
  QStringList told;
};

struct CrossHair : testing::Test, ScreenFixture {
  CrossedChart chart;
  EVyrCrossView& cross = *chart.cross;
};

TEST_F(CrossHair, KeepsItsTagsInsideThePricePane) {
  cross.m_fyprice = 12.3456, cross.nxsflag = 3;
  chart.pointAt(100, 0);
  // Three decimals are asked for, so 12.3456 is rounded to 12.346.
  EXPECT_EQ(cross.tags().price.text, "12.346");
  EXPECT_EQ(cross.tags().price.frame.top(), 21);
  chart.pointAt(100, 390);
  EXPECT_LE(cross.tags().price.frame.bottom(), 221);

  settings.m_bfxtls_textflag = true;
  cross.nhisdate = 20240209;
  chart.pointAt(549, 100);
  EXPECT_EQ(cross.tags().history.text, "2024/02/09>>历");
  // The tag ends 5 pixels before the pane's right edge at 550 and starts half a pixel under the
  // lower pane, which ends at 340.
  EXPECT_EQ(cross.tags().history.frame.topRight(), QPointF(545, 340.5));
  chart.pointAt(1, 100);
  EXPECT_EQ(cross.tags().history.frame.left(), 5);
}

TEST_F(CrossHair, ATrendHasItsTimeAndVolumeButNoLink) {
  cross.typeFlag = CrossLayout::trend;
  cross.m_strtime = "10:30";
  cross.SetVol("12345手");
  // The point lies right of the pane's edge at 550, so the time tag is held at the view's own
  // width of 600.
  chart.pointAt(595, 100);
  EXPECT_EQ(cross.tags().time.frame.right(), 600);
  EXPECT_EQ(cross.tags().volume.frame.right(), 592);
  EXPECT_TRUE(cross.tags().history.frame.isEmpty());
}

TEST_F(CrossHair, TheLinkOpensAndClosesThePastDayWithoutTheChartHearingTheClick) {
  showAndSettle(chart);
  chart.pointAt(100, 100);
  const QPoint link = cross.tags().history.frame.center().toPoint();
  QTest::mouseClick(&chart, Qt::LeftButton, {}, link);
  EXPECT_EQ(cross.tags().history.text, "关");
  QTest::mouseClick(&chart, Qt::LeftButton, {}, link);
  EXPECT_EQ(cross.tags().history.text, "历");
  // The direct call toggles just as a click does. Once the crosshair is hidden, a click on the
  // same spot reaches the chart as a press.
  cross.OnHisZst2();
  cross.OnHisZst2();
  cross.showFlag = false;
  cross.refreshShow();
  QTest::mouseClick(&chart, Qt::LeftButton, {}, link);
  EXPECT_EQ(chart.told, QStringList({"open", "close", "open", "close", "press"}));

  chart.link = HistoryLink::dateOnly;
  chart.pointAt(100, 100);
  EXPECT_TRUE(cross.tags().history.frame.isEmpty());
}

}  // namespace
