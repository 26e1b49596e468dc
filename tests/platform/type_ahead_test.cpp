#include "platform/type_ahead.h"

#include <gtest/gtest.h>

#include <QKeyEvent>
#include <QLineEdit>
#include <QWindow>

#include "platform/presses.h"
#include "support/screens.h"

static void type(const QWidget& window, int digit) {
  QKeyEvent event(QEvent::KeyPress, Qt::Key_0 + digit, Qt::NoModifier, QString::number(digit));
  QCoreApplication::sendEvent(window.windowHandle(), &event);
}

static bool activate(QWidget& window) {
  window.activateWindow();
  return QTest::qWaitFor([&] { return window.isActiveWindow(); });
}

TEST(TypeAhead, ComesWholeIntoTheWindowThatIsOpening) {
  QLineEdit former, opened;
  showAndSettle(former);
  ASSERT_TRUE(activate(former));

  opened.show();
  ASSERT_FALSE(opened.isActiveWindow());
  holdKeysFor(opened);
  type(former, 1);
  QApplication::setActiveWindow(nullptr);
  QApplication::setActiveWindow(&former);  // late, when a window between them has closed
  type(former, 2);
  opened.activateWindow();
  ASSERT_TRUE(QTest::qWaitFor([&] { return opened.text() == "12"; }));
  type(opened, 3);
  type(former, 4);
  EXPECT_EQ(opened.text() + '|' + former.text(), "123|4");
}

TEST(TypeAhead, BelongsToTheWindowThatOpenedLast) {
  QLineEdit alert, ticket, flash;
  for (QLineEdit* window : {&flash, &ticket, &alert}) showAndSettle(*window);
  ASSERT_TRUE(activate(alert));
  holdKeysFor(ticket);  // the alert has closed
  holdKeysFor(flash);
  type(alert, 1);
  ASSERT_TRUE(activate(ticket));  // late, for a moment
  type(ticket, 2);
  flash.activateWindow();
  EXPECT_TRUE(QTest::qWaitFor([&] { return flash.text() == "12"; }));
  EXPECT_EQ(ticket.text(), "");
}

TEST(TypeAhead, EndsWithAClickElsewhere) {
  QLineEdit former, opened;
  showAndSettle(former);
  ASSERT_TRUE(activate(former));
  opened.show();
  holdKeysFor(opened);
  type(former, 1);
  QTest::mouseClick(former.windowHandle(), Qt::LeftButton, {}, {5, 5});
  ASSERT_TRUE(activate(opened));
  type(opened, 2);
  EXPECT_EQ(opened.text(), "2");
}

TEST(TypeAhead, BeginsRightBehindTheClickThatOpensTheWindow) {
  QLineEdit former, opened;
  showAndSettle(former);
  ASSERT_TRUE(activate(former));
  afterPress({&former, [&] {
                opened.show();
                holdKeysFor(opened);
              }});
  type(former, 1);  // the program was busy
  type(former, 2);
  opened.activateWindow();
  EXPECT_TRUE(QTest::qWaitFor([&] { return opened.text() == "12"; }));
}
