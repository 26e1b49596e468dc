/*
 * Sends clicks through a DoubleClickFilter installed on the application and counts what gets
 * through. One test closes a window or page after the first press and checks that the rest of the
 * double click does not reach the widget below. The other opens a new button by a click and checks
 * that hasty further clicks do not press it.
 */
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
  // First a window of its own is closed, then a page inside `below`.
  for (const auto& [pressed, closed] : {std::pair<QWidget*, QWidget*>(&window, &window), {&button, &page}}) {
    QTest::mousePress(pressed, Qt::LeftButton);
    closed->hide();
    QMouseEvent second(QEvent::MouseButtonDblClick, {5, 5}, {5, 5}, Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&below, &second);
    QTest::mouseRelease(&below, Qt::LeftButton);
    EXPECT_EQ(below.doubleClicks + below.releases, 0) << "buttons act on the release";
  }
  // A click and a double click that begin on `below` itself still arrive.
  QTest::mouseClick(&below, Qt::LeftButton);
  QTest::mouseDClick(&below, Qt::LeftButton);
  EXPECT_EQ(below.doubleClicks, 1);
  EXPECT_EQ(below.releases, 1);
}

TEST(DoubleClick, ThatOpensAQuestionDoesNotAnswerIt) {
  DoubleClickFilter filter;
  qApp->installEventFilter(&filter);
  QPushButton order, send;
  int sent = 0;
  QObject::connect(&send, &QPushButton::clicked, [&] { ++sent; });
  // Sends a press and its release at a chosen screen place and time; the time is only a stamp, so
  // nothing waits.
  const auto click = [](QWidget& button, QEvent::Type press, QPointF place, quint64 time) {
    for (const QEvent::Type type : {press, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, {5, 5}, place, Qt::LeftButton, Qt::LeftButton, {});
      event.setTimestamp(time);
      QCoreApplication::sendEvent(&button, &event);
    }
  };
  showAndSettle(order);
  click(order, QEvent::MouseButtonPress, {50, 50}, 10'000);
  showAndSettle(send);
  click(send, QEvent::MouseButtonDblClick, {50, 50}, 10'150);
  click(send, QEvent::MouseButtonPress, {51, 50}, 10'300);
  send.hide();
  click(order, QEvent::MouseButtonPress, {50, 50}, 20'000);
  send.show();
  // At the place of the order click even 3 seconds do not free the button; 40 points aside it
  // answers 100 ms later.
  click(send, QEvent::MouseButtonPress, {50, 50}, 23'000);
  EXPECT_EQ(sent, 0) << "by more clicks on the order button";
  click(send, QEvent::MouseButtonPress, {90, 50}, 23'100);
  click(send, QEvent::MouseButtonPress, {90, 50}, 25'000);
  EXPECT_EQ(sent, 2);
}
