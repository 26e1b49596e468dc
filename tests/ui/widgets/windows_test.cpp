// Title-bar windows, the shared hosts and the index strip.
#include <gtest/gtest.h>

#include <QFileDialog>
#include <QMessageBox>
#include <QWindow>

#include "marketdata/base_quote.h"
#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "support/fakes/fake_core.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "ui/services/app_services.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/dialog_frame.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/window_buttons.h"
#include "ui/widgets/windows/window_host.h"
#include "ui/widgets/windows/window_parts.h"

namespace {

// Opens, closes and nests the windows that the program shares, then checks dialogs, the main
// window's bars and the index strip, by what stays on the screen and which calls arrive. Owner is
// view and delegate at once and counts how often it is told of a close; Application stands in for
// the program's services and keeps the last key and security it was given. The window hosts are
// shared instances, so each test that shows a local view on one closes the window before that view
// goes. Steps for a modal run are queued with after() beforehand, because the run blocks until its
// window closes.
struct Owner : View, VyrWndDelegate {
  void OnCloseWindowController() override {
    ++closed;
    // This runs while the host is still closing, so the host must not hide or empty its window
    // after the call: it may already show the next view. The delegate is set first, so that the
    // next close is told to the new owner.
    if (next)
      VyrWindowController::sharedInstance().setM_delegate(next), VyrWindowController::sharedInstance().RunFeModal(next);
  }
  int closed = 0;
  Owner* next = nullptr;
};

// Registers itself for as long as it lives, so tests declare it before the widgets that call on it
// and it outlives them.
struct Application : VYRCoreSDKDelegate {
  Application() { setAppServices(this); }
  ~Application() override { setAppServices(nullptr); }
  SessionMgrBridge* GetSessionMgr() override { return bridge; }
  void SWitchGgToZst(const QString& code, int market, const QString& name) override {
    opened = QString("%1 %2 %3").arg(market).arg(code, name);
  }
  void ProcesskeyDown(QKeyEvent* event, int, QWidget*) override { key = event->key(); }
  SessionMgrBridge* bridge = nullptr;
  QString opened;
  int key = 0;
};

}  // namespace

TEST(WindowHost, OwnerMayShowTheNextViewWhenHisWindowCloses) {
  Owner first, second;
  first.next = &second;
  auto& host = VyrWindowController::sharedInstance();
  host.SetWindowFrame({0, 0, 400, 300});
  host.setM_delegate(&first);
  host.RunFeModal(&first);
  // The title bar takes 30 of the 300, which leaves the view 270.
  EXPECT_EQ(first.frame(), QRectF(0, 30, 400, 270));
  host.myWindow().close();  // the user
  settle();
  EXPECT_TRUE(host.myWindow().isVisible());
  EXPECT_EQ(host.myWindow().content(), &second);
  EXPECT_EQ(first.closed, 1);
  QTest::keyClick(&host.myWindow(), Qt::Key_Escape);
  settle();
  EXPECT_FALSE(host.myWindow().isVisible());
  // Each owner is told once: the second close must not reach the first owner again.
  EXPECT_EQ(first.closed + second.closed, 2);
}

TEST(WindowHost, AMinimisedWindowComesBack) {
  Owner page;
  auto& host = VyrWindowController::sharedInstance();
  host.RunFeModal(&page);
  host.myWindow().showMinimized();
  host.RunFeModal(&page);
  EXPECT_FALSE(host.myWindow().isMinimized());
  host.myWindow().showMinimized();
  // Queued before the run and carried out inside it. The step has to close the window, or RunModal
  // would not return.
  after(0, &page, [&] {
    EXPECT_FALSE(host.myWindow().isMinimized()) << "no window would take input";
    host.CloseWindow();
  });
  host.RunModal(&page);
}

TEST(WindowHost, ModalRunsEndWithTheirOwnWindow) {
  Owner lower, upper;
  auto& host = VyrWindowController::sharedInstance();
  auto& other = VyrWindowController2::sharedInstance();
  // The second host is shown once by itself, so its window has been used before it has to stand
  // over the first one. The modal run must still tie it to the window below.
  other.RunFeModal(&upper);
  other.CloseWindow();
  host.setM_delegate(&lower);
  after(0, &lower, [&] {
    after(0, &upper, [&] {
      EXPECT_EQ(other.myWindow().windowHandle()->transientParent(), host.myWindow().windowHandle());
      EXPECT_EQ(std::ranges::count_if(
                    other.myWindow().findChildren<QWidget*>(),
                    [](QWidget* child) { return child->isVisible() && dynamic_cast<CalmothWindowButton*>(child); }),
                1)
          << "minimised, it would take the whole program with it";
      // The lower run is told of its close at once, but its RunModal can't return yet: the loop of
      // the upper run lies above it on the stack.
      host.CloseWindow();  // ends below the other one, which still waits
      EXPECT_EQ(lower.closed, 1);
      EXPECT_TRUE(other.myWindow().isVisible());
      other.CloseWindow();
    });
    other.setM_delegate(&upper);
    other.RunModal(&upper);
    EXPECT_EQ(upper.closed, 1);
  });
  host.RunModal(&lower);
  EXPECT_EQ(lower.closed, 1);

  // Another run on the same host ends the first one.
  QStringList ended;
  // The second run starts inside the first one's loop. Escape ends it, and only then can the first
  // return, hence "second" before "first".
  after(0, &lower, [&] {
    after(0, &upper, [&] { QTest::keyClick(&host.myWindow(), Qt::Key_Escape); });
    host.RunModal(&upper);
    ended << "second";
  });
  host.RunModal(&lower);
  ended << "first";
  EXPECT_EQ(ended, (QStringList{"second", "first"}));
  EXPECT_FALSE(host.myWindow().isRunningModal());
  // Showing a view without a modal run also ends the run in progress, but leaves the window open,
  // now with the new view and no longer modal.
  after(0, &lower, [&] { host.RunFeModal(&upper); });
  host.RunModal(&lower);
  EXPECT_TRUE(host.myWindow().isVisible());
  EXPECT_EQ(host.myWindow().windowModality(), Qt::NonModal);
  host.CloseWindow();
}

TEST(WindowHost, FormKeepsWhatIsTypedInIt) {
  Application application;
  TabbedForm form({"周期"}, 200);
  int saved = 0;
  FormButton* button = formButton("确 定", Action(&form, [&] { ++saved; }), ButtonRole::main);
  form.addSubview(button);
  auto& host = VyrWindowController::sharedInstance();
  host.RunFeModal(&form);
  QTest::keyClicks(&form, "3a");
  // Return presses the main button, which is how the form is saved once without a click. The key
  // is still 0 afterwards, so neither the characters nor Return went to the services, while F5
  // below does.
  QTest::keyClick(&form, Qt::Key_Return);
  settle();
  EXPECT_EQ(application.key, 0) << "the quick search would cover the form";
  EXPECT_EQ(saved, 1);
  QTest::keyClick(&form, Qt::Key_F5);
  EXPECT_EQ(application.key, Qt::Key_F5);
  host.CloseWindow();
}

TEST(WindowEdges, LeaveAWindowWhereItWasMoved) {
  QWidget window;
  window.setWindowFlag(Qt::FramelessWindowHint);
  addWindowEdges(window);
  window.setGeometry(100, 100, 300, 200);
  window.show();
  settle();
  window.windowHandle()->setPosition(250, 180);  // as the desktop does; the widget hears of it later
  // At this moment the widget may still believe in 100, 100. Anything that set its geometry again
  // on activation would pull the window back there.
  QEvent activation(QEvent::WindowActivate);
  QCoreApplication::sendEvent(&window, &activation);
  settle();
  EXPECT_EQ(window.pos(), QPoint(250, 180));
}

TEST(Dialogs, AnAlertOverAnAlertOpensAboveTheirWindow) {
  QWidget window;
  window.setGeometry(200, 150, 500, 300);
  window.show();
  QMessageBox first(QMessageBox::NoIcon, "提示", "one", {}, &window),
      second(QMessageBox::NoIcon, "提示", "two", {}, &first);
  frameDialog(first), frameDialog(second);
  first.show();
  const QPoint place = first.pos();
  // The second alert is a child of the first, but takes its place from the window under both.
  // Placed by its direct parent, it would follow the first to the corner.
  first.move(0, 0);  // where Qt may think that it stands
  second.show();
  EXPECT_EQ(second.pos(), place);
}

TEST(Dialogs, AFileDialogIsNoHigherThanItsList) {
  QWidget window;
  window.show();
  QFileDialog files(&window, "导出");
  // Qt's own dialog is a widget whose size can be set and read, which doesn't hold for one of the
  // desktop.
  files.setOption(QFileDialog::DontUseNativeDialog);
  frameDialog(files);
  files.show();
  EXPECT_EQ(files.size(), QSize(720, 460));
}

TEST(MainWindow, LaysOutItsBarsAndTellsOfItsWidth) {
  Application application;
  struct Page : Receiver {
    void OnWidth() { ++told; }
    int told = 0;
  } page;
  NotificationCenter::shared().observe(&page, "MSG_FRAMEWIDTH_CHANGE", &Page::OnWidth);
  Calmoth window;
  View content;
  window.setContent(&content);
  window.resize(800, 600);
  showAndSettle(window);
  // Showing and sizing the window may have posted the notice already, so counting starts here.
  page.told = 0;
  window.setTitleBarHeight(36);
  window.setBottomBarHeight(19);
  // With the new bars the window is 606 high instead of 600, so the content gets 606 - 36 - 19 =
  // 551. A change in height alone is not told; the wider window below is.
  const QRectF besideTheHandle(0, 36, 800 - kWindowEdge, 606 - 36 - 19);
  EXPECT_EQ(content.frame(), besideTheHandle) << "scroll bars stand at the right edge";
  EXPECT_EQ(page.told, 0);
  window.resize(900, 606);
  EXPECT_EQ(page.told, 1);
  window.SetWindowTitle("测试股份");
  EXPECT_EQ(window.windowTitle(), "测试股份");
  NotificationCenter::shared().post("MSG_GGHQ_TITLE", nullptr, {{"ZQVIEWFLAG", "0"}, {"DGTLFLAG", "1"}});
  EXPECT_EQ(window.titleBarView()->strtitle(), "");
  // Flag 2 sets the title from the name sent along, and the notice with flag 1 that follows must
  // not overwrite it.
  NotificationCenter::shared().post("MSG_GGHQ_TITLE", nullptr, {{"ZQVIEWFLAG", "2"}, {"ZQNAME", "of the page"}});
  NotificationCenter::shared().post("MSG_GGHQ_TITLE", nullptr, {{"ZQVIEWFLAG", "1"}, {"ZQNAME", "of some panel"}});
  EXPECT_EQ(window.titleBarView()->strtitle(), "of the page");
  QTest::keyClick(&window, Qt::Key_F5);
  EXPECT_EQ(application.key, Qt::Key_F5);
  QTest::mouseDClick(window.titleBarView(), Qt::LeftButton, {}, {400, 10});
  settle();
  EXPECT_TRUE(window.isMaximized());
  // Maximised, the window keeps no strip free at the right edge, and the content fills its whole
  // width.
  EXPECT_EQ(content.width(), window.width());
  // The content is declared after the window and so is destroyed before it. Taking it out first
  // keeps the window from holding on to it.
  window.setContent(nullptr);

  CalmothEx tool;
  showAndSettle(tool);
  QTest::mouseDClick(tool.titleBarView(), Qt::LeftButton, {}, {tool.width() / 2, 10});
  settle();
  EXPECT_FALSE(tool.isMaximized()) << "it has no button for that";
}

TEST(IndexStrip, AsksForFourIndexesAndKeepsEachInItsPlace) {
  const TestFolders folders;
  vyr::test::FakeBridge fake;
  fake.connect(SessionType::quotes);
  Application application;
  // The bridge has to be in place before the strip is shown, since showing it is what sends the
  // request.
  application.bridge = &fake.bridge;
  IndexStrip strip;
  strip.setFrame({0, 0, 1080, 18});
  showAndSettle(strip);
  auto& session = fake.session(SessionType::quotes);
  ASSERT_EQ(session.submitted.size(), 1u);
  const std::string request(vyr::textAt(session.submitted[0]->Get("Body"), 0));
  EXPECT_EQ(request.size(), 120u);
  // The length is given because the bytes contain zeros, at which a plain literal would end.
  EXPECT_EQ(request.substr(0, 6), std::string("\x2b\x12\x93\0\0\x80", 6));

  using marketdata::QuoteField;
  marketdata::BaseQuoteAnswer answer{.fields = {QuoteField::previousClose, QuoteField::open, QuoteField::last,
                                                QuoteField::amount, QuoteField::decimals}};
  const std::pair<int, const char*> indexes[] = {{1, "999999"}, {0, "399001"}, {0, "399006"}, {1, "000688"}};
  for (const auto& [market, code] : indexes) {
    marketdata::QuoteRow row;
    row.security = {market, code};
    row.name = "指数";
    // Only the first index gets a last price of 0, to show that its previous close of 3200 stands
    // in.
    row.set(QuoteField::last, answer.rows.empty() ? 0 : 3250.12);
    row.set(QuoteField::previousClose, 3200);
    answer.rows.push_back(row);
  }
  const std::string bytes = marketdata::write(answer).value();
  EXPECT_EQ(bytes.size(), 378u);
  // The bytes are complete, but an answer marked with an error is not read at all.
  strip.OnReceiveHq2({.errType = 1, .keyData = QByteArray::fromStdString(bytes)});
  EXPECT_FALSE(strip.quote(0));
  // Of 378 bytes 300 arrive: the three whole rows are taken, and the fourth place stays empty
  // instead of spoiling the rest.
  session.answer(bytes.substr(0, 300));  // the last one is cut
  settle();
  EXPECT_EQ(strip.quote(0)->price, 3200) << "not open yet";
  EXPECT_NEAR(strip.quote(2)->price, 3250.12, 0.001);
  EXPECT_FALSE(strip.quote(3));

  const auto answerWith = [&](double price) {
    answer.rows[1].set(QuoteField::last, price);
    strip.OnReceiveHq2({.keyData = QByteArray::fromStdString(marketdata::write(answer).value())});
    // Painting comes before the size is read, so that the letters have been fitted to the new
    // figures.
    strip.grab();
    return strip.fontSize();
  };
  EXPECT_EQ(answerWith(3250), 12);
  const int smaller = answerWith(123456789012.34);
  EXPECT_LT(smaller, 12);
  EXPECT_EQ(answerWith(3250), smaller) << "the letters don't jump while the figures change";

  // Each index has 1080 / 4 = 270 pixels, so 815 lies in the fourth. The name opened is the
  // strip's own, as the answer called every index the same.
  QTest::mouseClick(strip.childAt(3 * 270 + 5, 5), Qt::LeftButton);
  settle();
  EXPECT_EQ(application.opened, "1 000688 科创50");
}
