// A user who does anything, on the real windows and mostly on the trading pages, while the market moves and fails.
// See `run`. It passes when nothing crashes or hangs and every order that reached the broker was confirmed, once.
#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QFileDialog>
#include <QMessageBox>
#include <QPushButton>
#include <QTableView>
#include <QTimer>
#include <random>
#include <set>

#include "monkey/confirmations.h"
#include "monkey/input.h"
#include "monkey/watchdog.h"
#include "support/login_typing.h"
#include "support/program_fixture.h"
#include "trading/trading_core.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/screens/lock_screen.h"
#include "ui/widgets/segment_bar.h"

namespace {

const QStringList kCodes{"600000", "600000", "000001", "000001", "600036", "300001", "688001",
                         "113001", "510050", "204001", "900901", "830799", "00939",  "999999"};
const QStringList kTexts{"100",    "200",    "1000", "1",  "0",          "16.00",
                         "17.255", "0.001",  ".",    "-5", "1e308",      "ldd",
                         "zg",     "123456", "03",   "60", "2147483648", "99999999999999999999"};
const QList<int> kKeys{Qt::Key_Return, Qt::Key_Return, Qt::Key_Enter,  Qt::Key_Escape,    Qt::Key_Tab,  Qt::Key_Backtab,
                       Qt::Key_Space,  Qt::Key_Delete, Qt::Key_Insert, Qt::Key_Backspace, Qt::Key_Up,   Qt::Key_Down,
                       Qt::Key_Left,   Qt::Key_Right,  Qt::Key_PageUp, Qt::Key_PageDown,  Qt::Key_Home, Qt::Key_End,
                       Qt::Key_F1,     Qt::Key_F2,     Qt::Key_F3,     Qt::Key_F4,        Qt::Key_F5,   Qt::Key_F6,
                       Qt::Key_F8,     Qt::Key_F10,    Qt::Key_F12,    Qt::Key_Menu};
const QStringList kFaults{"delay 300",       "delay 1500",     "silence",         "cut 0",          "cut 20",
                          "reset 0",         "code -1 no",     "twice",           "late",           "garbage",
                          "fragments 7",     "length count 3", "length count -1", "length items 2", "length text 5",
                          "length plain -3", "other security", "other function",  "other serial"};

QString argument(int index) { return QCoreApplication::arguments().value(index); }
QString classOf(const QWidget* widget) { return QString::fromLatin1(typeid(*widget).name()); }

class Monkey : public QObject, public testing::Test, public ProgramFixture {
 protected:
  Monkey() : ProgramFixture({.seed = argument(1).toULongLong()}) {
    folders.write("config/ulmex.xml", QString::fromStdString(market.serverList())
                                          .replace("JobTimeout=\"15000\"", "JobTimeout=\"3000\"")
                                          .toStdString());
    std::filesystem::current_path(folders.root());  // typed texts may become file names
    qputenv("HOME", folders.root().c_str());        // where exports go
    QApplication::setQuitOnLastWindowClosed(false);
    qApp->installEventFilter(this);
    m_clock.start();
  }
  ~Monkey() override { application.reset(); }

  // Where the monkey has ended the program, it starts again on the same state.
  void play() {
    std::printf("seed %s\n", qPrintable(argument(1)));
    while (!isDone()) {
      ASSERT_TRUE(launch());
      ++m_starts;
      m_input = {};
      const QObject turns;
      nextTurn(&turns);
      QApplication::exec();
      application->m_brestartflag = false;
      application.reset();
      settle();  // an order whose alert was still open ends from the event loop
    }
  }

  void checkOrders() {
    int orders = 0;
    for (const market::Seen& request : market.seen({.role = market::Role::trading})) {
      if (!Confirmations::isOrder(request)) continue;
      ++orders;
      EXPECT_TRUE(m_confirmations.useFor(request))
          << "not confirmed, or sent twice: " << request.line() << ' ' << testing::PrintToString(request.fields);
    }
    for (const QString& screen : m_screens) m_log << "screen " << screen.toStdString() << '\n';
    std::printf("seed %s: %d events, %zu screens, %d starts, %d logins, %d faults, %zu confirmations, %d orders\n",
                qPrintable(argument(1)), m_events, m_screens.size(), m_starts, m_logins, m_faults,
                m_confirmations.count(), orders);
    std::fflush(stdout);
  }

 private:
  bool isDone() const { return m_events >= argument(2).toInt() || m_clock.elapsed() / 1000 >= argument(3).toInt(); }

  // The turn after this one is ordered first, since this one may stay in a modal loop.
  void nextTurn(const QObject* turns) {
    QTimer::singleShot(std::exchange(m_pause, 0), turns, [this, turns] {
      m_watchdog.feed();
      if (m_input.isEmpty() && isDone()) return QCoreApplication::exit();
      if (m_input.isEmpty()) chooseEvent();
      nextTurn(turns);
      if (!m_input.isEmpty()) m_input.giveNext();
    });
  }
  void wait(int milliseconds) {
    m_input.then([this, milliseconds] { m_pause = milliseconds; });
    m_input.then([] {});
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() == QEvent::Close && application && object == application->GetMainWindow())
      return event->ignore(), true;
    if (event->type() != QEvent::Show) return false;
    if (auto* button = qobject_cast<QAbstractButton*>(object); button && button->text().contains("HTTP代理"))
      button->setEnabled(false);  // a proxy would lead away from loopback
    if (auto* files = qobject_cast<QFileDialog*>(object)) QTimer::singleShot(0, files, &QDialog::reject);
    if (auto* box = qobject_cast<QMessageBox*>(object)) {
      const QString text = box->text() + '|' + box->informativeText();
      m_log << "  alert " << text.simplified().toStdString() << std::endl;
      connect(box, &QMessageBox::buttonClicked, this, [this, box, text](QAbstractButton* button) {
        if (box->buttons().size() > 1 && button == box->defaultButton()) m_confirmations.agreedTo(text);
      });
    }
    return false;
  }

  // --- chance ---

  int below(qsizetype limit) { return int(m_dice() % std::max<qsizetype>(limit, 1)); }
  bool percent(int share) { return below(100) < share; }
  template <class List>
  typename List::value_type oneOf(const List& list) {
    return list[below(list.size())];
  }
  QPoint pointIn(const QRect& area) { return area.topLeft() + QPoint{below(area.width()), below(area.height())}; }

  template <class Widget = QWidget>
  static std::vector<Widget*> partsOf(QWidget* parent) {
    std::vector<Widget*> found;
    if (auto* fitting = dynamic_cast<Widget*>(parent)) found.push_back(fitting);
    for (QWidget* child : parent->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
      if (child->isVisible() && !child->isWindow() && child->geometry().intersects(parent->rect()))
        std::ranges::copy(partsOf<Widget>(child), std::back_inserter(found));
    return found;
  }

  // --- events ---

  void note(const QString& event) { m_log << ++m_events << ' ' << event.toStdString() << std::endl; }

  // Null when nothing is on screen. It stays with a window for a while.
  QWidget* chooseWindow() {
    if (QWidget* popup = QApplication::activePopupWidget()) return popup;
    if (QWidget* modal = QApplication::activeModalWidget()) return modal;
    if (QWidget* active = QApplication::activeWindow(); active && active->isVisible() && percent(90)) return active;
    std::vector<QWidget*> windows;
    for (QWidget* each : QApplication::topLevelWidgets())
      if (each->isVisible() && each->windowType() != Qt::ToolTip) windows.push_back(each);
    return windows.empty() ? nullptr : oneOf(windows);
  }

  void countScreen(QWidget* top) {
    QStringList path{classOf(top)};
    for (const TabrelControl* bar : partsOf<TabrelControl>(top))
      path << bar->sectionTitles().value(bar->selectedIndex());
    m_screens.insert(path.mid(0, 3).join('/'));
  }

  void chooseEvent() {
    QWidget* top = chooseWindow();
    if (!top) return wait(10);
    countScreen(top);
    if (percent(30)) m_pause = below(25);
    if (percent(4)) return disturbMarket();
    if (auto* menu = qobject_cast<QMenu*>(top); menu && percent(80)) return chooseEntry(menu);
    if (top->windowType() != Qt::Popup && top != QApplication::activeWindow()) top->activateWindow();
    if (top->isMinimized()) top->showNormal();
    if (auto* box = qobject_cast<QMessageBox*>(top); box && percent(85)) return answer(box);
    if (top == &application->tradeLogin().window() && percent(60)) return logIn();
    if (lacksAccount() && !top->isModal() && percent(10)) {
      note("ask for the login");
      return m_input.then([this] { application->PopTradeLoginWindow2(); });
    }
    if (const auto locks = partsOf<LockScreen>(top); !locks.empty() && percent(40)) return unlock(locks.front());
    if (const auto tickets = partsOf<OrderTicketBase>(top); !tickets.empty() && percent(10))
      return enterOrder(*oneOf(tickets));
    if (top == application->GetMainWindow()) {
      if (percent(application->IsJyGnTab() ? 2 : 15)) return changePage();
      if (percent(1)) return changeProgram();
    } else if (percent(6)) {
      note("close " + classOf(top));
      return m_input.then([window = QPointer(top)] { window && window->close(); });
    }
    if (const auto bars = partsOf<TabrelControl>(top); !bars.empty() && percent(16)) return chooseSegment(oneOf(bars));
    if (const auto buttons = partsOf<QAbstractButton>(top); !buttons.empty() && percent(12)) {
      QAbstractButton* button = oneOf(buttons);
      note("button " + button->text());
      return m_input.click(button, button->rect().center());
    }
    percent(65) ? useMouse(top) : useKeys();
  }

  void useMouse(QWidget* top) {
    std::vector<QWidget*> parts = partsOf(top);
    // The frame's many small parts would get most of the clicks.
    static const QRegularExpression kFrame("WindowEdge|WindowButton|TabBarItem");
    if (percent(90)) std::erase_if(parts, [](QWidget* each) { return classOf(each).contains(kFrame); });
    QWidget* widget = parts.empty() ? top : oneOf(parts);
    if (const auto tables = partsOf<QTableView>(top); !tables.empty() && percent(20))
      widget = oneOf(tables)->viewport();
    QRect area = widget->rect();
    if (percent(50)) area.setHeight(std::min(area.height(), 80));  // where a short list has its rows
    const QPoint at = pointIn(area);
    const QString way =
        oneOf(QStringList{"click", "click", "click", "click", "double", "menu", "wheel", "drag", "hover"});
    note(QString("%1 %2 %3,%4").arg(way, classOf(widget)).arg(at.x()).arg(at.y()));
    if (way == "wheel") return m_input.wheel(widget, at, below(11) - 5);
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
    QAbstractButton* button = box->defaultButton() && percent(60) ? box->defaultButton() : oneOf(box->buttons());
    note("answer " + button->text());
    m_input.click(button, button->rect().center(), Qt::LeftButton, percent(15) ? 2 : 1);
  }

  void changePage() {
    std::vector<QWidget*> tabs;
    const bool wantsTrading = percent(85);
    for (VyrMacTabBarItem* tab : mainWindow().tabBar().items())
      if (!wantsTrading || tab->itemTitle().contains("交易")) tabs.push_back(tab);
    if (tabs.empty()) return;
    QWidget* tab = oneOf(tabs);
    note("page " + static_cast<VyrMacTabBarItem*>(tab)->itemTitle());
    m_input.click(tab, tab->rect().center());
  }

  void changeProgram() {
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
    return application->menuBar() && !(hasAccount(HostType::ordinary) && hasAccount(HostType::credit));
  }

  void logIn() {
    const bool wantsCredit = percent(hasAccount(HostType::credit) ? 10 : 60);
    const QString account = wantsCredit ? QString("20001") : oneOf(QStringList{"10001", "10001", "40001", "50001"});
    note("log in " + account);
    ++m_logins;
    market.run("account " + account.toStdString() + " password=123456");
    m_input.then([this, account] {
      const LoginTyping typing{application->tradeLogin()};
      if (typing.field<CustomCellBackground>(LoginForm::codePictureTag))
        typing.logIn(account, "123456", account == "20001" ? QString("信用资金账号") : QString("普通资金账号"));
    });
    wait(300);
  }

  void replaceText(QWidget* field, const QString& text) {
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
    const QString security = oneOf(kCodes),
                  shares = percent(80) ? QString::number(100 + 100 * below(9)) : oneOf(kTexts);
    note("order " + security + ' ' + shares);
    const auto fill = [&](TicketItem item, const QString& text) {
      if (ticket.shows(item)) replaceText(&ticket.field(item), text);
    };
    if (percent(80)) fill(code, security), wait(below(150));
    if (percent(25)) fill(price, percent(50) ? QString("16.00") : oneOf(kTexts));
    fill(quantity, shares);
    fill(partQuantity, "200");
    fill(amount, shares);
    if (!ticket.shows(order)) return;
    m_input.click(ticket.viewWithTag(int(order))->widget(), {8, 8}, Qt::LeftButton, percent(25) ? 2 : 1);
    wait(below(120));
  }

  void disturbMarket() {
    QString command = QString("advance %1").arg(1 + below(6));
    if (percent(35)) {
      ++m_faults;
      command = QString("fault role=%1 from=%2 times=1 ")
                    .arg(percent(65) ? QString("trading") : QString("quotes"))
                    .arg(1 + below(4));
      if (percent(15)) command = "fault function=202 times=1 ";
      command += oneOf(kFaults);
    } else if (percent(10)) {
      command = oneOf(QStringList{"order-timeout", "kick 10001 gone", "kick 20001 gone", "page 2", "page 0",
                                  "suspend 600000", "resume 600000", QString("fill %1 100").arg(1 + below(90))});
    }
    note("market " + command + ": " + QString::fromStdString(market.run(command.toStdString())));
  }

  Watchdog m_watchdog;
  std::mt19937_64 m_dice{argument(1).toULongLong()};
  std::ofstream m_log{argument(4).toStdString()};
  QElapsedTimer m_clock;
  Input m_input;
  Confirmations m_confirmations;
  QHash<QString, int> m_visits;  // by a segment's title
  std::set<QString> m_screens;   // a window's class with the choices of its first two bars
  int m_pause = 0;               // milliseconds before the next turn
  int m_events = 0, m_starts = 0, m_logins = 0, m_faults = 0;
};

}  // namespace

TEST_F(Monkey, BreaksNothing) {
  ASSERT_EQ(QCoreApplication::arguments().size(), 5) << "usage: monkey SEED EVENTS SECONDS LOG";
  play();
  checkOrders();
}
