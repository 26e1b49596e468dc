#include "platform/double_click.h"

#include <gtest/gtest.h>

#include <QMouseEvent>

#include "support/screens.h"

TEST(DoubleClick, ThatClosesAWindowStaysAwayFromTheOneBelow) {
  struct : QWidget {
    void mouseDoubleClickEvent(QMouseEvent*) override { ++doubleClicks; }
    int doubleClicks = 0;
  } below;
  DoubleClickFilter filter;
  qApp->installEventFilter(&filter);
  QWidget above;
  showAndSettle(below);
  showAndSettle(above);
  QTest::mousePress(&above, Qt::LeftButton);
  above.close();
  QMouseEvent second(QEvent::MouseButtonDblClick, {5, 5}, {5, 5}, Qt::LeftButton, Qt::LeftButton, {});
  QCoreApplication::sendEvent(&below, &second);
  EXPECT_EQ(below.doubleClicks, 0);
  QTest::mouseClick(&below, Qt::LeftButton);
  QTest::mouseDClick(&below, Qt::LeftButton);
  EXPECT_EQ(below.doubleClicks, 1);
}
