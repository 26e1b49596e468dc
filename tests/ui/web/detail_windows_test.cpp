/*
 * Opens addresses through DetailWindows and checks what the page inside is told and how its window
 * behaves. The fixture supplies a factory for a page that shows nothing and writes its calls into
 * a list owned by the fixture, so the order of that list shows the path from creation through
 * options and address to loading.
 */
#include "ui/web/detail_windows.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QWindow>

#include "support/screen_fixture.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

struct NotedPage : DetailPage {
  explicit NotedPage(QStringList& calls) : calls(calls) { calls << "made"; }
  void setNoticeOptions(const NoticeOptions& options) override { calls << "options " + options.checkText; }
  View* detailView() override { return &view; }
  void ReInitItem(const VyrItemInfo& item) override { calls << item.runTag; }
  void InitWithGGInfos2(const QVariantMap&) override { calls << "load"; }

  QStringList& calls;
  View view;
};

struct Details : testing::Test, ScreenFixture {
  QStringList calls;
  DetailWindows windows{[this](auto, const auto&) { return std::make_unique<NotedPage>(calls); }};
};

}  // namespace

TEST_F(Details, KeepOneWindowForEachKindOfAddress) {
  windows.PopDetailWebView({{"OpenUrl", "/xuangu/xgstock.html"}, {"MODALFLAG", 1}});
  windows.PopDetailWebView(
      {{"OpenUrl", "/ztgnevent/ztgn_zx.html?a"}, {"OpenName", "主题"}, {"OpenWidth", "400"}, {"OpenHeight", 300}});
  settle();
  // "made" stands there once: the second address is of the same kind, so the existing page gets a
  // new item and loads again.
  EXPECT_EQ(calls, (QStringList{"made", "/xuangu/xgstock.html", "load", "/ztgnevent/ztgn_zx.html?a", "load"}));
  CalmothEx* window = windows.window(DetailWindows::Kind::screening);
  EXPECT_EQ(window->windowTitle(), "主题");
  // The width came as text and the height as a number; both forms must be understood.
  EXPECT_EQ(window->content()->frame().size(), QSizeF(400, 300));
  EXPECT_FALSE(windows.window(DetailWindows::Kind::notices));
  windows.closeAll();
  EXPECT_FALSE(window->isVisible());
}

TEST_F(Details, AreModalOnlyUntilTheNoticeIsClosed) {
  // Shown first, because the notice has to find a main window to become its transient parent.
  Calmoth main;
  showAndSettle(main);
  windows.PopDetailWebView({{"OpenUrl", "notice"}, {"MODALFLAG", "1"}, {"CHECKSTRING", "已阅读"}});
  // The options must reach the page before the item and the load, so that the check text is known
  // when the content is built.
  EXPECT_EQ(calls, (QStringList{"made", "options 已阅读", "notice", "load"}));
  CalmothEx* window = windows.window(DetailWindows::Kind::notices);
  EXPECT_EQ(QApplication::activeModalWidget(), window);
  EXPECT_EQ(window->windowHandle()->transientParent(), main.windowHandle());
  QTest::keyClick(window, Qt::Key_Escape);
  EXPECT_FALSE(QApplication::activeModalWidget());
  // Without MODALFLAG the call must not inherit the modality of the notice before it.
  windows.PopDetailWebView({{"OpenUrl", "detail"}});
  EXPECT_FALSE(QApplication::activeModalWidget());
}
