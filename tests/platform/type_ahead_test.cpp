#include "platform/type_ahead.h"

#include <gtest/gtest.h>

#include <QKeyEvent>
#include <QLineEdit>
#include <QWindow>

#include "support/screens.h"

TEST(TypeAhead, ComesWholeIntoTheWindowThatIsOpening) {
  QLineEdit former, opened;
  const auto type = [](const QWidget& window, int digit) {
    QKeyEvent event(QEvent::KeyPress, Qt::Key_0 + digit, Qt::NoModifier, QString::number(digit));
    QCoreApplication::sendEvent(window.windowHandle(), &event);
  };
  showAndSettle(former);
  former.activateWindow();
  ASSERT_TRUE(QTest::qWaitFor([&] { return former.isActiveWindow(); }));

  opened.show();
  ASSERT_FALSE(opened.isActiveWindow());
  holdKeysFor(opened);
  type(former, 1);
  type(former, 2);
  opened.activateWindow();
  ASSERT_TRUE(QTest::qWaitFor([&] { return opened.text() == "12"; }));
  type(opened, 3);
  type(former, 4);
  EXPECT_EQ(opened.text() + '|' + former.text(), "123|4");
}
