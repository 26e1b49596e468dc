/*
 * Drags the knob of a switch with four segments, each 50 wide, and checks after each release which
 * segment is chosen and where the knob rests. The tests build on each other: each drag starts from
 * where the last one left the knob.
 */
#include "ui/widgets/slide_switch.h"

#include <gtest/gtest.h>

#include "support/screens.h"

TEST(SlideSwitch, OnlyItsKnobChooses) {
  QPixmap dot(10, 10);
  dot.fill(Qt::black);
  DravikSelectOneSegmentedControl control({{dot}, {dot}, {dot, false}, {dot}}, {0, 0, 200, 24});
  // Without animation the knob is in its place as soon as the button is released.
  control.animationDuration = 0;
  showAndSettle(control);
  const auto drag = [&](int from, int to) {
    QTest::mousePress(&control, Qt::LeftButton, {}, {from, 10});
    QTest::mouseMove(&control, {to, 10});
    QTest::mouseRelease(&control, Qt::LeftButton, {}, {to, 10});
    return std::pair(control.selectedSegment(), control.knobXPosition());
  };
  // The knob covers the first 50, so a press at 80 misses it and nothing moves.
  EXPECT_EQ(drag(80, 160), std::pair(0, 0.0));
  EXPECT_EQ(drag(10, 70), std::pair(1, 50.5));
  EXPECT_EQ(drag(70, 120), std::pair(1, 50.5)) << "a disabled segment sends it back";
  EXPECT_EQ(drag(70, 199), std::pair(3, 150.5));
  const QColor chosen = control.grab().toImage().pixelColor(175, 11);
  EXPECT_GT(chosen.blue(), chosen.red());
  // The last index is 3; a 4 is ignored, not clamped or wrapped.
  control.setSelectedSegment(4);
  EXPECT_EQ(control.selectedSegment(), 3);

  QTest::mousePress(&control, Qt::LeftButton, {}, {175, 10});
  QTest::mouseMove(&control, {75, 10});
  QTest::mouseClick(&control, Qt::RightButton, {}, {75, 10});
  EXPECT_EQ(control.selectedSegment(), 3) << "only the left button ends a drag";
  QTest::mouseRelease(&control, Qt::LeftButton, {}, {75, 10});
  EXPECT_EQ(control.selectedSegment(), 1);
}
