// Alerts among the program's windows.
#include <gtest/gtest.h>

#include <QApplication>

#include "platform/alert.h"
#include "support/screen_fixture.h"
#include "ui/widgets/text_fields.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

// Receiver lets the fixture be the owner of the callbacks given to showAlert.
struct AlertFrame : testing::Test, ScreenFixture, Receiver {};

TEST_F(AlertFrame, IsThatOfTheOtherWindowsAndItsCrossDeclines) {
  CalmothEx window;
  window.setGeometry(100, 100, 600, 400);
  showAndSettle(window);
  // Buttons are numbered from 0, so -1 means that no answer has come.
  int answer = -1;
  showAlert({.text = "确认", .detail = "买入?", .buttons = {"确定", "取消"}, .window = &window}, this,
            [&](int button) { answer = button; });
  settle();
  QWidget* alert = QApplication::activeModalWidget();
  ASSERT_TRUE(alert && alert->windowFlags() & Qt::FramelessWindowHint);
  // The distance is the sum of both axes, so the alert may be at most 8 pixels off the window's
  // centre in total.
  EXPECT_LE((alert->geometry().center() - window.geometry().center()).manhattanLength(), 8);
  QWidget* cross = alert->childAt(14, 15);
  ASSERT_TRUE(dynamic_cast<CalmothWindowButton*>(cross));
  EXPECT_EQ(dynamic_cast<CalmothTitlebarViewEx&>(*cross->parentWidget()).strtitle(), "确认");
  QTest::mouseClick(cross, Qt::LeftButton);
  settle();
  // The cross counts as 取消, button 1.
  EXPECT_EQ(answer, 1);
}

TEST_F(AlertFrame, IsAnsweredByKeysInAPasswordField) {
  // Return must give the first button and Escape the second, even though the field has the keys
  // and not the alert.
  for (const auto& [key, button] : {std::pair(Qt::Key_Return, 0), {Qt::Key_Escape, 1}}) {
    CustomSecureTextField password;
    int answer = -1;
    showAlert({.text = "密码", .buttons = {"确定", "取消"}, .field = &password}, this, [&](int one) { answer = one; });
    settle();
    QTest::keyClick(&password, key);
    EXPECT_TRUE(QTest::qWaitFor([&] { return answer >= 0; }, 20'000));
    EXPECT_EQ(answer, button);
    // Lets the alert finish before `password` goes out of scope.
    settle();
  }
}

}  // namespace
