// What Qt draws itself.
#include <gtest/gtest.h>

#include <QScrollBar>

#include "support/screen_fixture.h"

namespace {

struct SchemeStyle : testing::Test, ScreenFixture {};

TEST_F(SchemeStyle, LeavesNoPlaceForArrowsInScrollBars) {
  QScrollBar bar(Qt::Vertical);
  bar.setPageStep(10);
  bar.setValue(50);
  bar.resize(bar.sizeHint().width(), 200);
  showAndSettle(bar);
  QTest::mouseClick(&bar, Qt::LeftButton, {}, {5, 2});
  EXPECT_EQ(bar.value(), 40);
  QTest::mouseClick(&bar, Qt::LeftButton, {}, {5, 197});
  EXPECT_EQ(bar.value(), 50);
}

}  // namespace
