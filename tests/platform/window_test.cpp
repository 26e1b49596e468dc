// Pages that come and go, windows that lend themselves, questions.
#include "platform/window.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QScreen>

#include "platform/alert.h"
#include "platform/base/timers.h"
#include "platform/owned.h"
#include "platform/view_controller.h"
#include "support/screens.h"

namespace {

struct Page : ViewController {
  void viewDidLoad() override { events += "load "; }
  void viewWillAppear() override { events += "+"; }
  void viewDidAppear() override { events += "in "; }
  void viewWillDisappear() override { events += "-"; }
  void viewDidDisappear() override { events += "out "; }
  QString events;
};

void press(const QString& title) {
  for (QAbstractButton* button : QApplication::activeModalWidget()->findChildren<QAbstractButton*>())
    if (button->text() == title) return button->click();
  ADD_FAILURE() << "no button " << title.toStdString();
}

}  // namespace

TEST(ViewController, HearsWhenItsViewComesAndGoes) {
  Page page;
  View root({0, 0, 100, 100});
  auto* box = new View({0, 0, 50, 50});
  root.addSubview(box);
  box->addSubview(page.view());
  EXPECT_EQ(std::exchange(page.events, {}), "load ");
  showAndSettle(root);
  EXPECT_EQ(std::exchange(page.events, {}), "+in ");
  box->setAlpha(0);
  EXPECT_EQ(page.events, "");
  page.view()->hide();  // also told behind an alpha of 0
  EXPECT_EQ(std::exchange(page.events, {}), "-out ");
  page.view()->show();
  EXPECT_EQ(std::exchange(page.events, {}), "+in ");
  root.hide();
  EXPECT_EQ(std::exchange(page.events, {}), "-out ");
  root.show();
  EXPECT_EQ(std::exchange(page.events, {}), "+in ");
  box->hide();
  EXPECT_EQ(std::exchange(page.events, {}), "-out ");
  box->setAlpha(1);
  box->show();
  page.view()->removeFromSuperview();
  EXPECT_EQ(std::exchange(page.events, {}), "+in -out ");
  root.addSubview(page.view());
  EXPECT_EQ(std::exchange(page.events, {}), "+in ");
}

TEST(ViewController, AndItsViewDieInAnyOrder) {
  auto root = std::make_unique<View>(QRectF(0, 0, 100, 100));
  auto first = std::make_unique<Page>();
  Page second;
  root->addSubview(first->view());
  root->addSubview(second.view());
  showAndSettle(*root);
  first.reset();
  EXPECT_EQ(root->subviews().size(), 1u);
  root.reset();
  EXPECT_FALSE(second.isViewLoaded());
  EXPECT_TRUE(second.view());
}

TEST(Window, LendsItselfAndAsksBeforeItCloses) {
  struct Owner final : Receiver, WindowDelegate {
    bool shouldClose(Window*) override { return allows; }
    void willClose(Window*) override { ++closed; }
    bool allows = false;
    int closed = 0;
  } owner;
  Window window("窗口");
  Owned<View> first = new View, second = new View;
  window.resize(300, 200);
  window.setDelegate(&owner);
  window.setContent(first.get());
  showAndSettle(window);
  EXPECT_EQ(first->frame(), QRectF(0, 0, 300, 200));
  window.setContent(second.get());
  window.resize(400, 200);
  settle();
  EXPECT_EQ(second->frame().width(), 400);
  EXPECT_TRUE(first && !first->isVisible());
  EXPECT_FALSE(window.close());
  EXPECT_TRUE(window.isVisible());
  owner.allows = true;
  EXPECT_TRUE(window.close());
  EXPECT_EQ(owner.closed, 1);
  window.show();
  EXPECT_TRUE(second->isVisible());
}

TEST(Window, ThePointerLeavesWhatLiesInItWhenItOrAMenuCloses) {
  struct Tabs final : View {
    void leaveEvent(QEvent*) override { isLeft = true; }
    bool isLeft = false;
  };
  for (const bool isMenu : {false, true}) {
    Window window;
    window.resize(200, 100);
    Owned<Tabs> tabs = new Tabs;
    window.setContent(tabs.get());
    showAndSettle(window);
    QTest::mouseMove(window.windowHandle(), {50, 50});
    settle();
    ASSERT_TRUE(tabs->underMouse());
    QEnterEvent enter({}, {}, {});  // all that comes once a menu has closed
    isMenu ? QCoreApplication::sendEvent(&window, &enter) : window.close();
    EXPECT_TRUE(tabs->isLeft) << isMenu;
  }
}

TEST(Window, RunsUntilItIsClosedOrDestroyed) {
  auto window = std::make_unique<Window>();
  after(0, window.get(), [&] {
    EXPECT_EQ(QApplication::activeModalWidget(), window.get());
    window->close();
  });
  window->runModal();
  EXPECT_FALSE(window->isVisible() || window->isRunningModal());
  after(0, window.get(), [&] { window.reset(); });
  window->runModal();
  EXPECT_FALSE(window);
}

TEST(Alert, AnswersWithTheButton) {
  int answer = -1;
  QObject asker;
  Placed<QLineEdit> name;
  showAlert({.text = "<b>名称</b>", .detail = "<i>x</i>", .buttons = {"保存", "取消"}, .field = &name}, &asker,
            [&](int button) { answer = button; });
  settle();
  QWidget* alert = QApplication::activeModalWidget();
  ASSERT_TRUE(alert);
  for (const QLabel* label : alert->findChildren<QLabel*>())
    if (label->text().contains('<')) EXPECT_EQ(label->textFormat(), Qt::PlainText);
  QTest::keyClicks(&name, "abc");
  press("保存");
  settle();
  EXPECT_EQ(answer, 0);
  EXPECT_EQ(name.text(), "abc");
  EXPECT_EQ(name.parentWidget(), nullptr);
}

TEST(Alert, HasItsHeadingAsTitleAndFitsOnTheScreen) {
  showAlert({.text = "撤单确认", .detail = QString("合同号\n").repeated(300) + QString(400, u'x')});
  settle();
  QWidget* alert = QApplication::activeModalWidget();
  EXPECT_EQ(alert->windowTitle(), "撤单确认");
  EXPECT_EQ(alert->size().boundedTo(alert->screen()->availableSize()), alert->size());
  press("确定");
  settle();
}

TEST(Alert, SetsFactsInColumnsAndWarningsApart) {
  showAlert(
      {.detail = AlertText("请确认").list({{"操作类别", "买入", true}, {"价格", "19.00 元"}}).warn("高于涨停价!")});
  settle();
  auto* alert = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
  std::map<QString, const QLabel*> labels;
  for (const QLabel* label : alert->findChildren<QLabel*>()) labels[label->text()] = label;
  ASSERT_TRUE(labels["价格"] && labels["19.00 元"] && labels["买入"] && labels["高于涨停价!"]);
  EXPECT_EQ(labels["19.00 元"]->x(), labels["买入"]->x());
  EXPECT_EQ(labels["19.00 元"]->y(), labels["价格"]->y());
  EXPECT_EQ(labels["高于涨停价!"]->palette().color(QPalette::WindowText), alert->palette().color(QPalette::BrightText));
  EXPECT_EQ(alert->informativeText(), "请确认\n\n操作类别:   买入\n价格:   19.00 元\n\n高于涨停价!");
  press("确定");
  settle();
}

TEST(Alert, RunsAndIsAnsweredWhenItsWindowGoes) {
  QObject user;
  after(0, &user, [] { press("否"); });
  EXPECT_EQ(runAlert({.text = "?", .buttons = {"是", "否", "取消"}}), 1);
  after(0, &user, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Escape); });
  EXPECT_EQ(runAlert({.text = "?", .buttons = {"是", "否", "取消"}}), 2);
  after(0, &user, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Escape); });
  EXPECT_EQ(runAlert({.text = "?", .buttons = {"继续", "关闭"}, .harmless = 0}), 0);
  auto window = std::make_unique<Window>();
  showAndSettle(*window);
  after(0, &user, [&] { window.reset(); });
  EXPECT_EQ(runAlert({.text = "?", .buttons = {"是", "否"}, .window = window.get()}), 1);
}
