// The whole program as it starts, from an empty state folder, with a market in this process and nothing between them.
//
//   struct Chart : testing::Test, ProgramFixture {};
//
//   TEST_F(Chart, ShowsBars) {
//     ASSERT_TRUE(start());
//     application->SWitchGg("600000", 1, "");
//     press(Qt::Key_F5);
//     ASSERT_TRUE(reaches([&] { return shown<EVyrFxtView>() != nullptr; }));
//     market.advance(std::chrono::seconds(60));   // its clock stands until then
//   }
#pragma once

#include <QApplication>
#include <QMenu>
#include <QWindow>
#include <optional>

#include "app/application.h"
#include "app/main_menu.h"
#include "market/market.h"
#include "platform/presses.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "ui/shell/window/main_window.h"
#include "ui/trading/login/login_window.h"
#include "ui/web/notice_text.h"
#include "ui/web/web_view.h"

inline const bool webPagesAreReady = (VyrWebView::InitWebPages(), true);  // before the application object

struct ProgramFixture {
  explicit ProgramFixture(const market::Options& options = {}) : market(options) {
    std::filesystem::remove_all(folders.root() + "/data/home");  // the start unpacks it
    folders.write("config/ulmex.xml", market.serverList());
    folders.write("config/windows.ini", "[MainWindow]\nFrame=0,0,1366,768\n");
  }

  TestFolders folders;
  market::Market market;
  std::optional<VyrAppDelegate> application;

  // Starts the program, which then shows its login window. A running one is ended first, so a second call restarts it
  // on the same state folder.
  [[nodiscard]] bool launch() {
    application.emplace(ProgramVersion{"1.02.3", 10203});
    return application->applicationDidFinishLaunching();
  }
  // Launches the program and leaves the login window, which shows the main window without a trading login.
  [[nodiscard]] bool start() {
    if (!launch()) return false;
    application->tradeLogin().leave();
    showAndSettle(window());
    return true;
  }

  VyrAppMainWindowController& mainWindow() { return *application->appMainWindowController(); }
  Calmoth& window() { return *application->GetMainWindow(); }

  // Runs the event loop until the condition holds; false when it doesn't within 20 seconds.
  template <class Condition>
  [[nodiscard]] static bool reaches(Condition condition) {
    return QTest::qWaitFor(condition, 20'000);
  }

  // All visible widgets of a class, in all windows. `shown` gives the first of them, or null.
  template <class Widget>
  static std::vector<Widget*> allShown() {
    std::vector<Widget*> found;
    for (QWidget* top : QApplication::topLevelWidgets())
      for (QWidget* widget : top->findChildren<QWidget*>())
        if (auto* one = dynamic_cast<Widget*>(widget); one && widget->isVisible() && widget->window() == top)
          found.push_back(one);
    return found;
  }
  template <class Widget>
  static Widget* shown() {
    const std::vector<Widget*> all = allShown<Widget>();
    return all.empty() ? nullptr : all.front();
  }

  // The text of the message centre or of a modal notice, whose window is then closed.
  static QString readMessages() {
    settle();
    NoticeText* messages = shown<NoticeText>();
    const QString text = messages ? messages->toPlainText() : QString();
    if (messages) messages->window()->close();
    return text;
  }

  // --- what the user does ---

  // Both go to the widget that has the keyboard focus.
  void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    QTest::keyClick(keyTarget(), key, modifiers);
    settle();
  }
  void type(const QString& text) {
    for (const QChar character : text) QTest::keyClicks(keyTarget(), character);
    settle();
  }
  // Comes to the window, as the window system gives it, and so also ends what was typed ahead.
  static void click(QWidget* widget, QPoint at) {
    QWidget* window = widget->window();
    window->activateWindow();                                    // which the platform of the tests leaves out
    QTest::lastMouseTimestamp = int(PressWatch::start().now());  // or clicks would go by a clock of their own
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, widget->mapTo(window, at));
  }
  // False when there is no such function tab.
  [[nodiscard]] bool clickTab(const QString& title) {
    const auto& tabs = mainWindow().tabBar().items();
    const auto tab = std::ranges::find(tabs, title, &VyrMacTabBarItem::itemTitle);
    if (tab == tabs.end()) return false;
    click(*tab, (*tab)->rect().center());
    settle();
    return true;
  }
  // `path` has the titles of menu and entry: {"系统", "界面风格", "圣洁白"}. False when there is no such entry.
  [[nodiscard]] bool chooseFromMenu(const QStringList& path) {
    QList<QAction*> entries = application->menuBar()->actions();
    for (const QString& title : path) {
      const auto found = std::ranges::find(entries, title, &QAction::text);
      if (found == entries.end()) return false;
      QAction* entry = *found;
      if (!entry->menu()) entry->trigger();
      entries = entry->menu() ? entry->menu()->actions() : QList<QAction*>();
    }
    settle();
    return true;
  }

 private:
  QWidget* keyTarget() {
    if (QWidget* focus = QApplication::focusWidget()) return focus;
    return QApplication::activeWindow() ? QApplication::activeWindow() : &window();
  }
};
