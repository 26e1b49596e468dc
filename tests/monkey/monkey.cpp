// A user who does anything, on the real windows, by turns among the quotes and on the trading pages, while the market
// moves and fails. See `run`. It passes when nothing crashes or hangs and every order in the broker's books was
// confirmed, once.
#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QFileDialog>
#include <QMessageBox>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTableView>
#include <QTimer>
#include <set>

#include "monkey/input.h"
#include "support/chance.h"
#include "support/confirmations.h"
#include "support/login_typing.h"
#include "support/program_fixture.h"
#include "support/request_kinds.h"
#include "support/visible_parts.h"
#include "support/watchdog.h"
#include "trading/trading_core.h"
#include "ui/trading/bank/transfer_view.h"
#include "ui/trading/cancel/cancel_grid.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/screens/lock_screen.h"
#include "ui/widgets/segment_bar.h"

namespace {

// An entry written twice is drawn more often than the others. Both useKeys and enterOrder draw
// from this list.
const QStringList kCodes{"600000", "600000", "000001", "000001", "600036", "300001", "688001",
                         "113001", "510050", "204001", "900901", "830799", "00001",  "999999"};
const QStringList kTexts{"100",    "200",    "1000", "1",  "0",          "16.00",
                         "17.255", "0.001",  ".",    "-5", "1e308",      "ldd",
                         "zg",     "123456", "03",   "60", "2147483648", "99999999999999999999"};
const QList<int> kKeys{Qt::Key_Return, Qt::Key_Return, Qt::Key_Enter,  Qt::Key_Escape,    Qt::Key_Tab,  Qt::Key_Backtab,
                       Qt::Key_Space,  Qt::Key_Delete, Qt::Key_Insert, Qt::Key_Backspace, Qt::Key_Up,   Qt::Key_Down,
                       Qt::Key_Left,   Qt::Key_Right,  Qt::Key_PageUp, Qt::Key_PageDown,  Qt::Key_Home, Qt::Key_End,
                       Qt::Key_F1,     Qt::Key_F2,     Qt::Key_F3,     Qt::Key_F4,        Qt::Key_F5,   Qt::Key_F6,
                       Qt::Key_F8,     Qt::Key_F10,    Qt::Key_F12,    Qt::Key_Menu};
// Each entry is the tail of a command that disturbMarket begins, which gives for example "fault
// role=trading from=2 times=1 cut 20".
const QStringList kFaults{"delay 300",
                          "delay 1500",
                          "silence",
                          "cut 0",
                          "cut 20",
                          "reset 0",
                          "code -1 no",
                          "twice",
                          "late",
                          "garbage",
                          "fragments 7",
                          "length count 3",
                          "length count -1",
                          "length items 2",
                          "length text 5",
                          "length plain -3",
                          "other security",
                          "other function",
                          "other serial",
                          "cut 50%",
                          "shorten body 50%",
                          "shorten body -1",
                          "shorten record 60%",
                          "lengthen body 100%"};
// Where the market's day begins, by the seed: it passes an hour in some 30,000 events.
constexpr int kStarts[] = {10 * 3600, 9 * 3600 + 20 * 60, 11 * 3600 + 10 * 60, 14 * 3600 + 35 * 60,
                           12 * 3600 + 55 * 60};
constexpr int kEventsOfAMood = 400;

// A missing argument gives an empty string, not a failure. That matters because the constructor
// reads arguments before the test body has checked how many there are.
QString argument(int index) { return QCoreApplication::arguments().value(index); }
// The name is that of the object's own class, in the form the platform's compiler gives it. So it
// is matched by a part of it, as in useMouse, and not as a whole.
QString classOf(const QWidget* widget) { return QString::fromLatin1(typeid(*widget).name()); }

// The run is a chain of timer turns. A turn with an empty input queue lets chooseEvent pick an
// event, which is logged and mostly queued as steps; each turn then gives at most one step. The
// event filter sees what the program shows, closes and paints meanwhile. What chance decides flows
// from the seed, while timers and the clock still depend on the machine.
class Monkey : public QObject, public testing::Test, public ProgramFixture, Chance {
 protected:
  // One seed feeds both the day's start and the chance. Seed 7 gives 7 % 5 = 2, so the market
  // opens its day at kStarts[2], 11:10. The argument is read anew for each base, as bases are
  // built before the members of this class.
  Monkey()
      : ProgramFixture(
            {.seed = argument(1).toULongLong(), .at = kStarts[argument(1).toULongLong() % std::size(kStarts)]}),
        Chance(argument(1).toULongLong()) {
    folders.write("config/ulmex.xml", QString::fromStdString(market.serverList())
                                          .replace("JobTimeout=\"15000\"", "JobTimeout=\"3000\"")
                                          .toStdString());
    std::filesystem::current_path(folders.root());  // typed texts may become file names
    qputenv("HOME", folders.root().c_str());        // where exports go
    // Otherwise closing the last window would end the event loop, and play would take that for the
    // end of the program and start it again.
    QApplication::setQuitOnLastWindowClosed(false);
    for (const std::string account : {"10001", "20001", "30001"})  // so that the broker takes most sound orders
      market.run("account " + account +
                 " funds=90000000 600000=900000 000001=900000 600036=900000 300001=900000 510050=900000");
    market.run("account 10001 688001=900000 113001=900000 900901=900000 830799=900000 00001=900000");
    // A filter on the application object sees the events of every object in the main thread, so it
    // is in place before the first launch creates a window.
    qApp->installEventFilter(this);
    m_clock.start();
  }
  // The program goes first, while the log and the list of unpainted widgets still exist: its
  // closing windows send events through eventFilter, which uses both.
  ~Monkey() override { application.reset(); }

  // Where the monkey has ended the program, it starts again on the same state.
  void play() {
    std::printf("seed %s\n", qPrintable(argument(1)));
    while (!isDone()) {
      ASSERT_TRUE(launch());
      ++m_starts;
      // Steps left over from the last start were aimed at windows that are gone.
      m_input = {};
      // This is the context of the turn timers, so a turn still pending when this round of the
      // loop ends is dropped with it.
      const QObject turns;
      nextTurn(&turns);
      QApplication::exec();
      application->m_brestartflag = false;
      application.reset();
      if (!isDone()) settle();  // nothing of this start reaches the next
    }
  }

  void report() {
    // The audit in note comes at each hundredth event, so the events after the last full hundred
    // are still to be checked here.
    m_confirmations.audit();
    for (const QString& screen : m_screens) m_log << "screen " << screen.toStdString() << '\n';
    std::set<std::string> kinds;
    for (const market::Seen& request : market.seen()) kinds.insert(kindOf(request));
    for (const std::string& kind : kinds) m_log << "asked " << kind << '\n';
    const Confirmations::Counts& counts = m_confirmations.counts();
    std::printf(
        "seed %s: %d events in %lld s, %zu screens, %d starts, %d logins, %d faults, %d confirmations, %d requests for "
        "them, %d orders booked\n",
        qPrintable(argument(1)), m_events, m_clock.elapsed() / 1000, m_screens.size(), m_starts, m_logins, m_faults,
        counts.agreements, counts.requests, counts.booked);
    std::fflush(stdout);
    // Such a run proves nothing.
    EXPECT_GT(counts.booked, 0) << "no order came into the books";
    EXPECT_GT(m_faults, 0) << "no fault was tried";
  }

 private:
  // Whichever limit is reached first ends the run. An argument that is not a number counts as 0
  // and ends it before the first launch.
  bool isDone() const { return m_events >= argument(2).toInt() || m_clock.elapsed() / 1000 >= argument(3).toInt(); }

  // The turn after this one is ordered first, since this one may stay in a modal loop.
  void nextTurn(const QObject* turns) {
    // The pause is used up when the timer is set. One that chooseEvent sets delays the very next
    // turn; one that a step sets comes after the timer was started, and so delays the turn after
    // that.
    QTimer::singleShot(std::exchange(m_pause, 0), turns, [this, turns] {
      m_watchdog.feed();
      // The end waits for an empty queue, so that a press already given still gets its release. No
      // further turn is ordered then.
      if (m_input.isEmpty() && isDone()) return QCoreApplication::exit();
      if (m_input.isEmpty()) chooseEvent();
      nextTurn(turns);
      // The queue can still be empty here, since some events act at once or find nothing to do.
      if (!m_input.isEmpty()) m_input.giveNext();
    });
  }
  // Two steps are needed. The first sets the pause when the next turn is already ordered without
  // it; the empty one fills that turn. With wait(300), the step queued after it then comes 300 ms
  // later, and without the empty step it would come before the pause.
  void wait(int milliseconds) {
    m_input.then([this, milliseconds] { m_pause = milliseconds; });
    m_input.then([] {});
  }

  // A frame after every press and release would take most of the time.
  void paint() {
    // While this is set, eventFilter lets update requests through; otherwise it would put the ones
    // sent below back on the list.
    const QScopedValueRollback painting(m_isPainting, true);
    QEvent frame(QEvent::UpdateRequest);
    for (const QPointer<QObject>& each : std::exchange(m_unpainted, {}))
      if (each) QCoreApplication::sendEvent(each, &frame);
  }

  // Returning true keeps an event from its object. The main window's close is swallowed so that
  // the program stays up, and update requests are kept back for paint. The application is tested
  // first because events also arrive while it is being started or taken down.
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() == QEvent::Close && application && object == application->GetMainWindow())
      return event->ignore(), true;
    if (event->type() == QEvent::UpdateRequest && object->isWidgetType() && !m_isPainting)
      return m_unpainted.emplace_back(object), true;
    if (event->type() != QEvent::Show) return false;
    if (auto* button = qobject_cast<QAbstractButton*>(object); button && button->text().contains("HTTP代理"))
      button->setEnabled(false);  // a proxy would lead away from loopback
    // The show event comes before the dialog has its own loop, so the rejection is left to a timer
    // that fires once a loop runs. The timer dies with the dialog.
    if (auto* files = qobject_cast<QFileDialog*>(object)) QTimer::singleShot(0, files, &QDialog::reject);
    if (auto* box = qobject_cast<QMessageBox*>(object))
      m_log << "  alert " << (box->text() + '|' + box->informativeText()).simplified().toStdString() << std::endl;
    return false;
  }

  // --- chance ---

  QPoint pointIn(const QRect& area) { return area.topLeft() + QPoint{below(area.width()), below(area.height())}; }

  // So often one of these in the window; else null.
  template <class Widget>
  Widget* sometimes(int share, QWidget* top) {
    // Chance is asked before the window is searched, so a miss costs no search. A miss and a
    // window without such a part both give null, and the caller goes on to its next choice.
    const auto parts = percent(share) ? visibleParts<Widget>(top) : std::vector<Widget*>();
    return parts.empty() ? nullptr : oneOf(parts);
  }

  // --- events ---

  void note(const QString& event) {
    // The line is flushed before the steps are given, so after a crash or a hang the log ends with
    // the event that led there, or with an alert it raised.
    m_log << ++m_events << ' ' << event.toStdString() << std::endl;
    if (m_events % 100 == 0) m_confirmations.audit();
  }
  // Events 0 to 399 favour trading, 400 to 799 the quotes, 800 to 1199 trading again.
  bool wantsTrading() const { return m_events / kEventsOfAMood % 2 == 0; }

  // Null when nothing is on screen. It stays with a window for a while.
  QWidget* chooseWindow() {
    // The order follows who gets the input: a popup takes it before a modal window, and a modal
    // window blocks the others. One time in ten the active window is passed over, so that the rest
    // get a turn.
    if (QWidget* popup = QApplication::activePopupWidget()) return popup;
    if (QWidget* modal = QApplication::activeModalWidget()) return modal;
    if (QWidget* active = QApplication::activeWindow(); active && active->isVisible() && percent(90)) return active;
    std::vector<QWidget*> windows;
    for (QWidget* each : QApplication::topLevelWidgets())
      if (each->isVisible() && each->windowType() != Qt::ToolTip) windows.push_back(each);
    return windows.empty() ? nullptr : oneOf(windows);
  }

  void countScreen(QWidget* top) {
    // A window with three bars gives four parts, of which the class and the first two choices are
    // kept. More would make nearly every state a screen of its own.
    QStringList path{classOf(top)};
    for (const TabrelControl* bar : visibleParts<TabrelControl>(top))
      path << bar->sectionTitles().value(bar->selectedIndex());
    m_screens.insert(path.mid(0, 3).join('/'));
  }

  // The checks run from the special to the general, and the first that hits ends the choice, so
  // each share applies to what the earlier ones let pass. Those that find nothing to do return
  // without a note, and such a turn doesn't count as an event.
  void chooseEvent() {
    if (percent(25)) paint();
    QWidget* top = chooseWindow();
    // This wait is not noted as an event, so with no window on screen the time limit alone can end
    // the run.
    if (!top) return wait(10);
    if (m_events % 4 == 0) countScreen(top);
    if (percent(10)) m_pause = below(25);
    if (percent(4)) return disturbMarket();
    if (auto* menu = qobject_cast<QMenu*>(top); menu && percent(80)) return chooseEntry(menu);
    // Mouse events are sent to a named window, but keys go to whichever has the focus, so the
    // chosen window has to be activated before typing.
    if (top->windowType() != Qt::Popup && top != QApplication::activeWindow()) top->activateWindow();
    if (top->isMinimized()) top->showNormal();
    if (auto* box = qobject_cast<QMessageBox*>(top); box && percent(85)) return answer(box);
    if (top == &application->tradeLogin().window() && percent(60)) return logIn();
    if (lacksAccount() && !top->isModal() && percent(10)) {
      note("ask for the login");
      // Whatever may open a modal loop goes into a step. Called directly from here, it would hold
      // up the run, because the next turn isn't ordered until chooseEvent returns.
      return m_input.then([this] { application->PopTradeLoginWindow2(); });
    }
    if (auto* lock = sometimes<LockScreen>(VyrJyCoreV2::sharedInstance().isLocked() ? 40 : 0, top)) return unlock(lock);
    if (auto* ticket = sometimes<OrderTicketBase>(12, top)) return enterOrder(*ticket);
    if (auto* orders = sometimes<ETradeWTCancelView>(25, top)) return cancelOrder(orders);
    if (auto* form = sometimes<ETradeBankView>(wantsTrading() ? 25 : 0, top)) return enterTransfer(*form);
    if (top == application->GetMainWindow()) {
      // On a page that doesn't suit the mood the tab is changed in 15 of 100 cases, on a fitting
      // one in 2, so the monkey drifts to the right pages without being bound to them.
      if (percent(application->IsJyGnTab() == wantsTrading() ? 2 : 15)) return changePage();
      if (percent(1)) return openMenu();
      if (percent(1)) return changeProgram();
    } else if (percent(6)) {
      note("close " + classOf(top));
      // The window may be gone by the time the step is given, hence the guarded pointer.
      return m_input.then([window = QPointer(top)] { window && window->close(); });
    }
    if (auto* bar = sometimes<TabrelControl>(wantsTrading() ? 16 : 6, top)) return chooseSegment(bar);
    if (auto* button = sometimes<QAbstractButton>(12, top)) {
      note("button " + button->text());
      return m_input.click(button, button->rect().center());
    }
    percent(65) ? useMouse(top) : useKeys();
  }

  void useMouse(QWidget* top) {
    std::vector<QWidget*> parts = visibleParts(top);
    // The frame's many small parts would get most of the clicks, and the charts few.
    static const QRegularExpression kFrame("WindowEdge|WindowButton|TabBarItem");
    QWidget* widget = percent(30) ? top : oneOf(parts);
    // After three new draws a frame part is accepted, so the frame still gets a few clicks.
    for (int tries = 0; tries < 3 && classOf(widget).contains(kFrame); ++tries) widget = oneOf(parts);
    if (auto* table = sometimes<QTableView>(20, top)) widget = table->viewport();
    QRect area = widget->rect();
    if (widget != top && percent(50)) area.setHeight(std::min(area.height(), 80));  // where a short list has its rows
    const QPoint at = pointIn(area);
    const QString way =
        oneOf(QStringList{"click", "click", "click", "click", "double", "menu", "wheel", "drag", "hover"});
    note(QString("%1 %2 %3,%4").arg(way, classOf(widget)).arg(at.x()).arg(at.y()));
    // The turn of the wheel is from -5 to 5 notches, 0 included.
    if (way == "wheel") return m_input.wheel(widget, at, below(11) - 5);
    // The end lies up to 300 to the left or 299 to the right and 200 up or 199 down, so from (50,
    // 20) it may be (-250, 20), outside the widget.
    if (way == "drag") return m_input.drag(widget, at, at + pointIn({-300, -200, 600, 400}));
    if (way == "hover") return m_input.hover(widget, at);
    m_input.click(widget, at, way == "menu" ? Qt::RightButton : Qt::LeftButton, way == "double" ? 2 : 1);
  }

  void useKeys() {
    if (percent(35)) {
      const QString text = oneOf(percent(50) ? kCodes : kTexts);
      note("type " + text);
      m_input.type(text);
      if (percent(50)) wait(30), m_input.press(Qt::Key_Return);
      return;
    }
    const int key = oneOf(kKeys);
    // This gives no modifier in 90 of 100 cases, and Shift and Control in 5 each.
    const auto modifier = percent(90) ? Qt::NoModifier : percent(50) ? Qt::ShiftModifier : Qt::ControlModifier;
    note("key " + QKeySequence(key | int(modifier)).toString());
    m_input.press(key, modifier);
  }

  void chooseEntry(QMenu* menu) {
    if (menu->isEmpty()) return useKeys();
    QAction* entry = oneOf(menu->actions());
    note("entry " + entry->text());
    m_input.click(menu, menu->actionGeometry(entry).center());
  }

  // Visits are counted by title, so bars with equal titles share their counts. If the two drawn
  // have 5 and 2 visits, the second is taken; a title not yet seen counts as 0, which draws the
  // monkey to new pages.
  void chooseSegment(TabrelControl* bar) {
    const QStringList titles = bar->sectionTitles();
    if (titles.isEmpty()) return;
    // Of two, the one that was chosen less often.
    const int index = std::min(below(titles.size()), below(titles.size()), [&](int one, int other) {
      return m_visits.value(titles[one]) < m_visits.value(titles[other]);
    });
    ++m_visits[titles[index]];
    note("segment " + titles[index]);
    m_input.click(bar, bar->segmentRect(index).center().toPoint());
  }

  void answer(QMessageBox* box) {
    if (box->buttons().isEmpty()) return useKeys();
    // If the first click of a double one closes the box, Input skips the second press, and its
    // release goes to the window that has the focus by then.
    QAbstractButton* button = box->defaultButton() && percent(60) ? box->defaultButton() : oneOf(box->buttons());
    note("answer " + button->text());
    m_input.click(button, button->rect().center(), Qt::LeftButton, percent(15) ? 2 : 1);
  }

  void changePage() {
    std::vector<QWidget*> tabs;
    // The comparison works both ways: it keeps the matching tabs in a trading mood and the others
    // in a quotes mood.
    for (VyrMacTabBarItem* tab : mainWindow().tabBar().items())
      if (tab->itemTitle().contains(QRegularExpression("交易|港股通")) == wantsTrading()) tabs.push_back(tab);
    if (tabs.empty()) return;
    QWidget* tab = oneOf(tabs);
    note("page " + static_cast<VyrMacTabBarItem*>(tab)->itemTitle());
    m_input.click(tab, tab->rect().center());
  }

  void openMenu() {
    QMenuBar* bar = application->menuBar();
    QAction* menu = oneOf(bar->actions());
    note("menu " + menu->text());
    m_input.click(bar, bar->actionGeometry(menu).center());
  }

  void changeProgram() {
    // The size is from 900 x 550 to 1999 x 1149. Choices 2, 3 and 4 all resize; for choice 0 the
    // width's parity picks the scheme, so the logged numbers tell the whole event.
    const int choice = below(5), width = 900 + below(1100), height = 550 + below(600);
    note(QString("program %1 (%2 x %3)").arg(choice).arg(width).arg(height));
    m_input.then([=, this] {
      if (choice == 0) return application->changeScheme(width % 2);
      if (choice == 1) return void(application->PopTradeLoginWindow2());
      window().resize(width, height);
    });
  }

  static bool hasAccount(HostType side) { return VyrJyCoreV2::sharedInstance().GetActiveClientInfo(side) != nullptr; }
  bool lacksAccount() {
    // Without a menu bar the answer is no, whatever the accounts are.
    return application->menuBar() && !(hasAccount(HostType::ordinary) && hasAccount(HostType::credit));
  }

  void logIn() {
    // A credit login is tried in 60 of 100 cases while there is none, and in 10 once there is one.
    const bool wantsCredit = percent(hasAccount(HostType::credit) ? 10 : 60);
    const QString account = oneOf(wantsCredit ? QStringList{"20001", "20001", "30001"}
                                              : QStringList{"10001", "10001", "30001", "40001", "50001"});
    const QString way = account == "20001"   ? QString("信用资金账号")
                        : account == "30001" ? QString("客户号")
                                             : "普通资金账号";
    note("log in " + account);
    ++m_logins;
    // This reaches the market at once, while the typing below waits in the queue.
    market.run("account " + account.toStdString() + " password=123456");
    m_input.then([this, account, way] {
      const LoginTyping typing{application->tradeLogin()};
      // The login window is looked up when the step is given, and nothing is typed if it doesn't
      // show its code picture then.
      if (typing.field<CustomCellBackground>(LoginForm::codePictureTag)) typing.logIn(account, "123456", way);
    });
    wait(300);
  }

  void replaceText(QWidget* field, const QString& text) {
    // The click gives the field the keys, and selecting all lets the first typed character replace
    // the old text. The point on screen is fixed now, when the steps are queued.
    m_input.click(field, field->rect().center());
    m_input.press(Qt::Key_A, Qt::ControlModifier);
    m_input.type(text);
  }

  void unlock(LockScreen* lock) {
    note("unlock");
    replaceText(lock->passwordText, "123456");
    m_input.press(Qt::Key_Return);
  }

  // Chance alone would hardly ever fill in a whole ticket.
  void enterOrder(OrderTicketBase& ticket) {
    using enum TicketItem;
    const QString ofBoard = ticket.kind().isConnect() ? QString("00001")
                            : ticket.kind().IsBjsGn() ? "830799"
                                                      : "600000";
    // Shares are 100 to 900 in whole hundreds in 80 of 100 cases, and otherwise one of the odd
    // texts.
    const QString security = percent(50) ? ofBoard : oneOf(kCodes),
                  shares = percent(80) ? QString::number(100 + 100 * below(9)) : oneOf(kTexts);
    note("order " + security + ' ' + shares);
    const auto fill = [&](TicketItem item, const QString& text) {
      if (ticket.shows(item)) replaceText(&ticket.field(item), text);
    };
    // The comma puts the wait under the same condition as the typing.
    if (percent(80)) fill(code, security), wait(below(150));
    if (percent(25)) fill(price, percent(50) ? QString("16.00") : oneOf(kTexts));
    fill(quantity, shares);
    fill(partQuantity, "200");
    fill(amount, shares);
    if (!ticket.shows(order)) return;
    // A quarter of the tickets are sent with a double click, which tries whether one confirmation
    // can book two orders.
    m_input.click(ticket.viewWithTag(int(order))->widget(), {8, 8}, Qt::LeftButton, percent(25) ? 2 : 1);
    wait(below(120));
  }

  void cancelOrder(QWidget* orders) {
    note("cancel");
    // Each visible table with rows gets a double click on a row of its own. Empty ones are passed
    // over, as there is no row to draw.
    for (const QTableView* table : visibleParts<QTableView>(orders))
      if (const int rows = table->model()->rowCount(); rows > 0)
        m_input.click(table->viewport(), table->visualRect(table->model()->index(below(rows), 1)).center(),
                      Qt::LeftButton, 2);
  }

  void enterTransfer(ETradeBankView& form) {
    note("transfer");
    const auto control = [&](TransferTag tag) { return form.viewWithTag(int(tag))->widget(); };
    if (control(TransferTag::amount)->isVisible())
      replaceText(control(TransferTag::amount), percent(60) ? QString("100") : oneOf(kTexts));
    m_input.click(control(TransferTag::done), {8, 8}, Qt::LeftButton, percent(25) ? 2 : 1);
  }

  void disturbMarket() {
    // The default is to move the clock on. A fault replaces it in 35 of 100 cases, and one of the
    // other commands in 10 of the remaining 65, so the clock moves in about 58.
    QString command = QString("advance %1").arg(1 + below(6));
    if (percent(35)) {
      ++m_faults;
      command = QString("fault role=%1 from=%2 times=1 ")
                    .arg(percent(wantsTrading() ? 80 : 10) ? QString("trading") : QString("quotes"))
                    .arg(1 + below(4));
      if (wantsTrading() && percent(15)) command = "fault function=202 times=1 ";
      command += oneOf(kFaults);
    } else if (percent(10)) {
      command =
          oneOf(QStringList{"order-timeout", "kick 10001 gone", "kick 20001 gone", "kick 30001 gone", "page 2",
                            "page 0", "suspend 600000", "resume 600000", QString("fill %1 100").arg(1 + below(90))});
    }
    // The command runs now and leaves the queue empty, so this turn gives no step. Its answer is
    // logged with it.
    note("market " + command + ": " + QString::fromStdString(market.run(command.toStdString())));
  }

  Watchdog m_watchdog;
  // It is opened before the constructor's body changes the directory, so a relative path counts
  // from where the test was started.
  std::ofstream m_log{argument(4).toStdString()};
  QElapsedTimer m_clock;
  Input m_input;
  Confirmations m_confirmations{market};
  QHash<QString, int> m_visits;  // by a segment's title
  std::set<QString> m_screens;   // a window's class with the choices of its first two bars
  std::vector<QPointer<QObject>> m_unpainted;
  bool m_isPainting = false;
  int m_pause = 0;  // milliseconds before the next turn
  int m_events = 0, m_starts = 0, m_logins = 0, m_faults = 0;
};

}  // namespace

TEST_F(Monkey, BreaksNothing) {
  // The program's own name is the first of the five.
  ASSERT_EQ(QCoreApplication::arguments().size(), 5) << "usage: monkey SEED EVENTS SECONDS LOG";
  play();
  report();
}
