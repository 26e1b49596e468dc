/*
 * Sends key presses to a KeyDispatcher and compares what it sets off with what is expected on a
 * list, a K-line or a trend page. The fixture is itself the delegate that the dispatcher asks
 * about the page and the cross hair. Its calls and the observed notices all end up in done, in the
 * order in which they come. The later tests add real widgets, because side charts, menus, floating
 * windows and modal dialogs change who gets a key.
 */
#include "app/key_dispatcher.h"

#include <QKeyEvent>

#include "app/main_menu.h"
#include "platform/base/notifications.h"
#include "support/screen_fixture.h"
#include "ui/widgets/quote_table.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

struct KeyDispatch : testing::Test, VYRCoreSDKDelegate, GgFxtDelegate, GgZstDelegate {
  enum Shown { list, kline, trend };

  KeyDispatch() {
    keys.m_ggfxtDelegate = this;
    keys.m_ggzstDelegate = this;
    // Only the notices named here reach done; a new expectation in the table needs its name in
    // this list. ARROWKEY is appended without a space, as in "MSG_FXT_INIT_DOWN2", and adds
    // nothing when it is absent.
    for (const char* name :
         {"MSG_HQ_ENTER", "MSG_HQ_ARROWDOWN", "MSG_HQ_PAGEDOWN", "MSG_HQ_F1", "MSG_FXT_ENTER", "MSG_FXT_INIT_DOWN",
          "MSG_FXT_INIT_LEFT_KEY", "MSG_ZST_INIT_LEFT_KEY", "MSG_OPER_SYSTEM", "ACTION_F5", "ACTION_F10"})
      NotificationCenter::shared().observe(this, QLatin1String(name), [this](const Notice& notice) {
        done << notice.name + notice.userInfo.value("ARROWKEY").toString();
      });
  }

  // On a list the next two answer true as well, so only this one tells a list from a chart. With
  // kline they give true, true, false, and with trend true, false, true.
  bool IsGgGnTab() const override { return shown != list; }
  bool IsNowFxtGn() const override { return shown != trend; }
  bool IsNowZstGn() const override { return shown != kline; }
  bool IsCrossShowFlag() const override { return hasCross; }
  // Tells whether there was a cross hair and removes it, so a second call returns false.
  bool CloseGgFxtCross() override { return std::exchange(hasCross, false); }
  bool CloseGgZstCross() override { return std::exchange(hasCross, false); }
  void SwitchToLastTabBar() override { done << "back"; }
  void SWitchGgToZst(const QString& code, int, const QString&) override { done << code; }
  void PopKeyGuy(bool, const QString&, const QString& characters) override { done << "search " + characters; }

  // The time is given by the test and not by the clock, so that the thinning out of repeats can be
  // checked without waiting.
  void hold(Qt::Key key, const QString& text, bool isRepeat, quint64 time) {
    QKeyEvent event(QEvent::KeyPress, key, {}, text, isRepeat);
    event.setTimestamp(time);
    keys.ProcesskeyDown(event, KeyDispatcher::Source::window, nullptr);
  }

  Shown shown = list;
  bool hasCross = false;
  QStringList done;
  // Declared last, so that it is built after the state that its delegate answers from and
  // destroyed before it.
  KeyDispatcher keys{*this};
};

}  // namespace

// Each case sets the page anew and expects the entries of done joined by spaces. F4 thus gives
// "MSG_OPER_SYSTEM 399001", a notice followed by a switch to that code; an empty text means that
// nothing happens.
TEST_F(KeyDispatch, ActOnWhatIsShown) {
  using enum KeyDispatcher::Source;
  const struct {
    Shown shown;
    bool hasCross;
    QKeyCombination key;
    KeyDispatcher::Source source;
    QString expected;
  } cases[] = {
      {list, false, Qt::Key_8, window, "search 8"},
      {list, false, Qt::Key_8, tradeTable, "search 8"},
      {list, false, Qt::CTRL | Qt::Key_C, window, ""},
      {list, false, Qt::Key_Asterisk, window, ""},
      {list, true, Qt::Key_Return, window, "MSG_HQ_ENTER"},
      {kline, true, Qt::Key_Enter, window, "MSG_FXT_ENTER"},
      {kline, false, Qt::Key_Return, window, "ACTION_F5"},
      {trend, true, Qt::Key_Return, window, ""},
      {trend, false, Qt::Key_Return, window, "ACTION_F5"},
      {kline, true, Qt::Key_Escape, window, ""},
      {trend, false, Qt::Key_Escape, window, "back"},
      {list, false, Qt::Key_F1, window, "MSG_HQ_F1"},
      {list, false, Qt::Key_F4, window, "MSG_OPER_SYSTEM 399001"},
      {list, false, Qt::Key_F10, quoteList, "MSG_HQ_ENTER ACTION_F10"},
      {list, false, Qt::Key_F10, tradeTable, "ACTION_F10"},
      {trend, false, Qt::Key_F10, window, "ACTION_F10"},
      {list, false, Qt::Key_Left, window, ""},
      {kline, false, Qt::Key_Left, window, "MSG_FXT_INIT_LEFT_KEY3"},
      {trend, false, Qt::Key_Left, window, "MSG_ZST_INIT_LEFT_KEY5"},
      {kline, false, Qt::Key_Down, window, "MSG_FXT_INIT_DOWN2"},
      {trend, false, Qt::Key_Down, window, "MSG_HQ_ARROWDOWN"},
      {kline, false, Qt::CTRL | Qt::Key_Down, window, "MSG_HQ_PAGEDOWN"},
      {list, false, Qt::Key_PageDown, tradeTable, ""},
  };
  for (const auto& test : cases) {
    shown = test.shown, hasCross = test.hasCross;
    const Qt::Key key = test.key.key();
    // Below 128 Qt's key codes equal the characters, so Key_8 types "8". Function and arrow keys
    // lie far above and type nothing.
    const QString text = key < 128 ? QString(QChar(key)) : QString();
    keys.ProcesskeyDown(QKeyEvent(QEvent::KeyPress, key, test.key.keyboardModifiers(), text), test.source, nullptr);
    // Waits, because a result may come only after ProcesskeyDown has returned.
    EXPECT_TRUE(QTest::qWaitFor([&] { return done.join(' ') == test.expected; }, 2000))
        << "case " << &test - cases << ": " << done.join(' ').toStdString();
    done.clear();
  }
}

TEST_F(KeyDispatch, OnlyRepeatsAreThinnedOutAndZoomingIsNot) {
  // Three separate presses only 5 ms apart all count, because none of them is a repeat.
  for (const quint64 time : {1000, 1005, 1010}) hold(Qt::Key_0, "0", false, time);
  EXPECT_EQ(std::exchange(done, {}).size(), 3);
  // Ten repeats from 2000 to 2270, of which three get through.
  for (quint64 time = 2000; time < 2300; time += 30) hold(Qt::Key_Down, {}, true, time);
  EXPECT_EQ(std::exchange(done, {}).size(), 3);
  shown = kline;
  // The same rhythm on the K-line page, where Down zooms: all ten get through.
  for (quint64 time = 3000; time < 3300; time += 30) hold(Qt::Key_Down, {}, true, time);
  EXPECT_EQ(done.size(), 10);
}

// The fixture has no cross hair here and keys is never told of the chart, so the dispatcher has to
// find it by itself. The first Escape is used up by the chart; only the second leads back.
TEST_F(KeyDispatch, EscapeEndsTheCrossHairOfASideChartBeforeItLeavesThePage) {
  struct : QWidget, GgZstDelegate {
    bool IsNowZstGn() const override { return false; }
    bool IsCrossShowFlag() const override { return hasCross; }
    bool CloseGgZstCross() override { return std::exchange(hasCross, false); }
    bool hasCross = true;
  } chart;
  showAndSettle(chart);
  hold(Qt::Key_Escape, {}, false, 1000);
  EXPECT_FALSE(chart.hasCross);
  EXPECT_EQ(done, QStringList());
  hold(Qt::Key_Escape, {}, false, 2000);
  EXPECT_EQ(done, QStringList{"back"});
}

TEST_F(KeyDispatch, TheMenuBarGivesTheKeysBackWhenEscapeClosesItsMenu) {
  QWidget window;
  auto* bar = new MainMenuBar;
  bar->setParent(&window);
  window.resize(400, 300);
  bar->resize(400, 30);
  bar->setMenus({{"行情", {}, {{"自选股"}}}});
  showAndSettle(window);
  window.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  // Opens the menu as its popup, which the next line makes sure of; Escape has to go to that popup
  // and not to the bar.
  bar->setActiveAction(bar->actions().front());
  ASSERT_TRUE(QApplication::activePopupWidget());
  QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape);
  settle();
  // With the focus still on the bar, the next keys would go to it and not to the page.
  EXPECT_NE(window.focusWidget(), bar);
}

TEST_F(KeyDispatch, AFloatingWindowKeepsItsOwn) {
  ScreenFixture screens;
  CalmothEx window;
  // Declared after window, so it is destroyed first and leaves its parent by itself. The other way
  // round, window would delete an object on the stack.
  NSRightClickSelTableView list;
  const auto typed = [&](Qt::Key key) {
    keys.ProcesskeyDown(QKeyEvent(QEvent::KeyPress, key, {}), KeyDispatcher::Source::quoteList, &list);
    return std::exchange(done, {}).join(' ');
  };
  shown = kline;
  list.setParent(&window);
  // Hidden explicitly, or showing the window would show its child as well.
  list.hide();
  showAndSettle(window);
  EXPECT_EQ(typed(Qt::Key_Return), "");
  EXPECT_EQ(typed(Qt::Key_Down), "MSG_FXT_INIT_DOWN2") << "the chart behind a window without lists";
  list.show();
  // A chart is still the page behind, but a visible list in the floating window now takes Enter
  // and Down.
  EXPECT_EQ(typed(Qt::Key_Return), "MSG_HQ_ENTER");
  EXPECT_EQ(typed(Qt::Key_Down), "MSG_HQ_ARROWDOWN");
  window.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  keys.ProcesskeyDown(QKeyEvent(QEvent::KeyPress, Qt::Key_8, {}, "8"), KeyDispatcher::Source::tradeTable, &list);
  EXPECT_EQ(done, QStringList()) << "what is typed over the choice of a contract isn't searched for";
  // Escape closes the floating window and is used up by that; "back" would mean that the page
  // behind was left too.
  EXPECT_EQ(typed(Qt::Key_Escape), "");
  EXPECT_FALSE(window.isVisible());
}

TEST_F(KeyDispatch, DoNothingBehindAModalWindow) {
  QWidget dialog;
  dialog.setWindowModality(Qt::ApplicationModal);
  showAndSettle(dialog);
  hold(Qt::Key_Escape, {}, false, 1000);
  hold(Qt::Key_A, "a", false, 2000);
  EXPECT_EQ(done, QStringList());
}
