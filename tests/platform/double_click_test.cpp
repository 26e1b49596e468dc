#include "platform/double_click.h"

#include <gtest/gtest.h>

#include <QMouseEvent>
#include <QPushButton>

#include "support/screens.h"

TEST(DoubleClick, ThatClosesAWindowOrAPageStaysAwayFromWhatLiesBelow) {
  struct : QWidget {
    void mouseDoubleClickEvent(QMouseEvent*) override { ++doubleClicks; }
    void mouseReleaseEvent(QMouseEvent*) override { ++releases; }
    int doubleClicks = 0, releases = 0;
  } below;
  DoubleClickFilter filter;
  qApp->installEventFilter(&filter);
  QWidget window, page(&below);
  QPushButton button(&page);
  showAndSettle(below);
  showAndSettle(window);
  for (const auto& [pressed, closed] : {std::pair<QWidget*, QWidget*>(&window, &window), {&button, &page}}) {
    QTest::mousePress(pressed, Qt::LeftButton);
    closed->hide();
    QMouseEvent second(QEvent::MouseButtonDblClick, {5, 5}, {5, 5}, Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&below, &second);
    QTest::mouseRelease(&below, Qt::LeftButton);
    EXPECT_EQ(below.doubleClicks + below.releases, 0) << "buttons act on the release";
  }
  QTest::mouseClick(&below, Qt::LeftButton);
  QTest::mouseDClick(&below, Qt::LeftButton);
  EXPECT_EQ(below.doubleClicks, 1);
  EXPECT_EQ(below.releases, 1);
}
