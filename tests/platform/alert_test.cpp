#include "platform/alert.h"

#include <gtest/gtest.h>

#include <QAbstractEventDispatcher>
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
  // To the alert when one is open, else to the form; `pause` milliseconds after the last key.
  void press(Qt::Key key, int pause, const QString& text = {}) {
    QWidget* alert = QApplication::activeModalWidget();
    if (!alert) QApplication::setActiveWindow(&form);
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, keycodeOf(key), 0, 0, text);
    event.setTimestamp(m_time += quint64(pause));
    QCoreApplication::sendEvent((alert ? alert : &form)->windowHandle(), &event);
    settle();
  }
  void click(int pause) {
    QApplication::setActiveWindow(&form);
    m_time += quint64(pause);
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, {1, 1}, form.mapToGlobal(QPointF(1, 1)), Qt::LeftButton, Qt::LeftButton, {});
      event.setTimestamp(m_time);
      QCoreApplication::sendEvent(form.windowHandle(), &event);
    }
  }
  // The X server tells of a key that is pressed `pause` milliseconds after the last one.
  void tellOfKey(Qt::Key key, int pause) {
    struct {
      quint8 type = 2, keycode;
      quint16 sequence = 0;
      quint32 time;
      char rest[24]{};
    } event{.keycode = keycodeOf(key), .time = quint32(m_time + quint64(pause))};
    qintptr result = 0;
    QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", &event, &result);
  }
  static quint8 keycodeOf(Qt::Key key) { return quint8(key); }
  static bool isOpen() { return QApplication::activeModalWidget(); }

  QWidget form;

 private:
  inline static quint64 m_time = 1'000'000'000;
};

}  // namespace

TEST_F(UnexpectedAlert, HeedsNoKeyThatWasMeantForSomethingElse) {
  press(Qt::Key_1, 1000, "1");
  showAlert({.text = "委托失败"});
  press(Qt::Key_0, 80, "0");
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape, Qt::Key_Space}) press(key, 80);
  EXPECT_TRUE(isOpen());
  press(Qt::Key_Return, 600);
  EXPECT_FALSE(isOpen());
}

TEST_F(UnexpectedAlert, HeedsNoKeyThatIsPressedJustAsItOpens) {
  press(Qt::Key_1, 1000, "1");
  QTest::qWait(20);
  showAlert({.text = "委托失败"});
  press(Qt::Key_Return, 510);
  EXPECT_TRUE(isOpen());
  press(Qt::Key_Return, 510);
  EXPECT_FALSE(isOpen());
}

TEST_F(UnexpectedAlert, HeedsAtOnceWhatFollowsThePressThatItAnswers) {
  press(Qt::Key_Return, 80);
  const int asked = lastPress();
  showAlert({.text = "确定要委托吗？", .press = asked});
  press(Qt::Key_Return, 80);
  EXPECT_FALSE(isOpen());

  press(Qt::Key_Return, 80);  // on to another field, before the answer to the first one comes
  showAlert({.text = "委托失败", .press = asked});
  press(Qt::Key_Return, 80);
  EXPECT_TRUE(isOpen());
  press(Qt::Key_Tab, 600);
  press(Qt::Key_Return, 80);
  EXPECT_FALSE(isOpen());
}

// 100 Return 4 Return: Qt drops the 4, which comes while the question covers its window.
TEST_F(UnexpectedAlert, HeedsNoReturnBehindAKeyThatWasLost) {
  const auto pressReturn = [this] {
    tellOfKey(Qt::Key_Return, 15);
    press(Qt::Key_Return, 15);
  };
  for (const int pause : {10, 0}) {
    tellOfKey(Qt::Key_Return, 15);
    tellOfKey(Qt::Key_4, 15 + pause);
    press(Qt::Key_Return, 15);
    showAlert({.text = "确定要委托吗？", .press = lastPress()});
    pressReturn();
    EXPECT_TRUE(isOpen()) << "the 4 came " << pause << " ms after Return";
    press(Qt::Key_Return, 600);
    EXPECT_FALSE(isOpen());
  }

  tellOfKey(Qt::Key_4, 5);
  click(15);
  showAlert({.text = "确定要委托吗？", .press = lastPress()});
  pressReturn();
  EXPECT_FALSE(isOpen()) << "nothing was lost since the click that asked";

  press(Qt::Key_1, 15, "1");
  tellOfKey(Qt::Key_Escape, 5);
  QShortcutEvent shortcut(Qt::Key_Escape, 0);
  QCoreApplication::sendEvent(&form, &shortcut);
  showAlert({.text = "确定要放弃修改吗?"});
  pressReturn();
  EXPECT_FALSE(isOpen()) << "the key that asked was a shortcut";
}

TEST_F(UnexpectedAlert, HeedsNothingThatWasBegunInAnotherProgram) {
  press(Qt::Key_Return, 1000);
  QApplication::setActiveWindow(nullptr);
  showAlert({.text = "确定要委托吗？", .window = &form, .press = lastPress()});
  press(Qt::Key_Return, 1000);
  EXPECT_TRUE(isOpen());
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
