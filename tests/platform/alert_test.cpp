#include "platform/alert.h"

#include <gtest/gtest.h>

#include <QKeyEvent>
#include <QLineEdit>
#include <QWindow>

#include "platform/base/activity.h"
#include "platform/presses.h"
#include "support/screens.h"

namespace {

struct UnexpectedAlert : testing::Test {
  UnexpectedAlert() {
    PressWatch::start();
    showAndSettle(form);
  }
  // To the alert when one is open, else to the form; `pause` milliseconds from now.
  void press(Qt::Key key, int pause, const QString& text = {}) {
    QWidget* alert = QApplication::activeModalWidget();
    if (!alert) QApplication::setActiveWindow(&form);
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    event.setTimestamp(quint64(PressWatch::start().now() + pause));
    QCoreApplication::sendEvent((alert ? alert : &form)->windowHandle(), &event);
    settle();
  }
  static bool isOpen() { return QApplication::activeModalWidget(); }

  QWidget form;
};

}  // namespace

TEST_F(UnexpectedAlert, HeedsNoKeyThatWasMeantForSomethingElse) {
  press(Qt::Key_1, 1000, "1");
  showAlert({.text = "委托失败"});
  press(Qt::Key_Return, 900);
  press(Qt::Key_0, 80, "0");
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape, Qt::Key_Space}) press(key, 80);
  press(Qt::Key_2, 900, "2");
  press(Qt::Key_Return, 900);
  EXPECT_TRUE(isOpen()) << "it ends the number";
  press(Qt::Key_2, 900, "2");
  press(Qt::Key_Return, 1300);
  EXPECT_FALSE(isOpen());
}

TEST_F(UnexpectedAlert, HeedsNoKeyThatIsPressedJustAsItOpens) {
  press(Qt::Key_Return, 1000);
  QTest::qWait(150);
  showAlert({.text = "委托失败", .mustBeRead = true});
  press(Qt::Key_Return, 400);
  EXPECT_TRUE(isOpen());
  press(Qt::Key_Return, 510);
  EXPECT_FALSE(isOpen());
}

TEST_F(UnexpectedAlert, IsAnsweredByTheKeyBehindThePressThatAskedForIt) {
  press(Qt::Key_Return, 80);
  const int asked = lastPress();
  showAlert({.text = "确定要委托吗？", .press = asked});
  press(Qt::Key_Return, 400);
  EXPECT_FALSE(isOpen());

  press(Qt::Key_Return, 80);  // on to another field, before the answer to the first one comes
  showAlert({.text = "委托失败", .press = asked});
  press(Qt::Key_Return, 300);
  EXPECT_TRUE(isOpen());
  press(Qt::Key_Tab, 900);
  press(Qt::Key_Return, 80);
  EXPECT_FALSE(isOpen());

  press(Qt::Key_Return, 80);
  showAlert({.text = "确定要委托吗？", .press = lastPress()});
  press(Qt::Key_Return, 0);
  EXPECT_TRUE(isOpen()) << "nobody has seen it yet: the key bounces";
  press(Qt::Key_Return, 900);
  EXPECT_FALSE(isOpen());
}

TEST_F(UnexpectedAlert, HeedsNothingThatWasBegunInAnotherProgram) {
  press(Qt::Key_Return, 1000);
  QApplication::setActiveWindow(nullptr);
  showAlert({.text = "确定要委托吗？", .window = &form, .press = lastPress()});
  QWidget* alert = QApplication::activeModalWidget();
  QTest::keyClick(alert->windowHandle(), Qt::Key_Return);
  EXPECT_TRUE(isOpen());
  alert->close();
}

TEST(ClosedAlert, LeavesWhatIsTypedRightBehindItToTheWindowThatGetsTheKeys) {
  const auto type = [](QWindow* window, Qt::Key key) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, key == Qt::Key_Escape ? QString() : QString(QChar(key)));
    QCoreApplication::sendEvent(window, &event);
  };
  QLineEdit form, other;
  showAndSettle(other);
  showAndSettle(form);
  for (QLineEdit* next : {&form, &other}) {
    form.activateWindow();
    ASSERT_TRUE(QTest::qWaitFor([&] { return form.isActiveWindow(); }));
    showAlert({.text = "确定要委托吗？", .buttons = {"买入", "取消"}, .window = &form, .press = lastPress()});
    settle();
    QWindow* alert = QApplication::activeModalWidget()->windowHandle();
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_4, Qt::Key_0}) type(alert, key);
    next->activateWindow();  // as a window manager does
    ASSERT_TRUE(QTest::qWaitFor([&] { return next->isActiveWindow(); }));
    settle();
    type(next->windowHandle(), Qt::Key_5);
  }
  EXPECT_EQ(form.text() + '|' + other.text(), "405|5");
}

TEST(ClosedAlert, GivesTheKeysBackToTheWindowThatHadThem) {
  QLineEdit form, flash;
  for (QLineEdit* each : {&form, &flash}) showAndSettle(*each);
  flash.activateWindow();
  ASSERT_TRUE(QTest::qWaitFor([&] { return flash.isActiveWindow(); }));
  showAlert({.text = "委托已提交", .window = &form});
  settle();
  QApplication::activeModalWidget()->close();
  EXPECT_TRUE(QTest::qWaitFor([&] { return flash.isActiveWindow(); }));
}
