/*
 * Checks the main window from outside: its tabs and pages, the way back between them, its place on
 * the screen, the history of securities, and the floating windows and drawing palette that go with
 * it. open() builds the window from a frame of tabs, and the tests then click, send commands or
 * open it anew. As in the container tests, news() returns what the probe pages did and empties the
 * journal. What has to survive a restart is checked by destroying the window first, since part of
 * it is saved only then.
 */
#include "ui/shell/window/main_window.h"

#include <QScreen>

#include "probe_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/recent_stocks.h"
#include "ui/shell/shell_notices.h"
#include "ui/shell/window/drawing_tool_palette.h"
#include "ui/shell/window/floating_frame.h"
#include "ui/widgets/windows/window_host.h"

namespace {

struct MainWindowTest : testing::Test, ProbeFixture, Receiver {
  void open(const QByteArray& tabs = R"(<Item ID="PTJYCOMBO" Template="Custom"/><Item Type="ZXG" Title="own"/>
                                        <Item ID="HQCOMBO" Template="Custom" Title="quotes"/>
                                        <Item ID="GGCOMBO" Template="Custom" Title="stock"/>)") {
    // The old window has to go before the frame it was built from is replaced, and what it saves
    // on closing is what the next one starts with.
    main.reset();
    useFrame(tabs);
    main.emplace(TradingOffer::both);
    showAndSettle(main->myWindow());
  }
  // Counts the buttons shown, not the configured items. PTJYCOMBO has no page class in most of
  // these tests and therefore no button, so button 0 is "own".
  void clickTab(size_t button) {
    QTest::mouseClick(main->tabBar().items().at(button), Qt::LeftButton);
    settle();
  }

  std::optional<VyrAppMainWindowController> main;
};

}  // namespace

TEST_F(MainWindowTest, PagesAreMadeWhenFirstShownAndKept) {
  open();
  EXPECT_EQ(news(), "own appears");
  const Page* first = main->currentPage();
  clickTab(1);
  clickTab(1);
  clickTab(0);
  // The second click on the open tab leaves no trace, and "own" comes back as the same object.
  EXPECT_EQ(news(), "own leaves, quotes appears, quotes leaves, own appears");
  EXPECT_EQ(main->currentPage(), first);
  EXPECT_EQ(main->currentPage()->view()->width(), main->myWindow().width() - 57);
  main->OnChangeScheme();
  // The stock page was never opened and so does not exist yet, which is why only two pages are
  // told.
  EXPECT_EQ(news(), "own recolours, quotes recolours");
}

TEST_F(MainWindowTest, FillsTheScreenUntilItIsRestored) {
  open();
  Calmoth& window = main->myWindow();
  const QSize screen = window.screen()->availableSize();
  EXPECT_TRUE(window.isMaximized());
  EXPECT_EQ(window.size(), screen);
  // The size to restore must be smaller than the screen, or leaving the maximized state would
  // change nothing visible.
  EXPECT_LT(window.normalGeometry().height(), screen.height());
}

TEST_F(MainWindowTest, StockPageGetsTheSecurityOnceAndEscapeLeadsBack) {
  open();
  clickTab(1);
  news();
  main->SWitchGg("000001", 0, "");
  EXPECT_EQ(news(), "quotes leaves, stock appears");
  // The page appears at once, but the security reaches it only later, so the test has to wait for
  // the journal.
  ASSERT_TRUE(QTest::qWaitFor([&] { return !journal.isEmpty(); }));
  EXPECT_EQ(news(), "stock opens 000001");
  main->SwitchToLastTabBar();
  clickTab(2);
  // Nothing happens here: the tab was clicked, not opened by SWitchGg(), so there is no way back.
  // The four entries below come from the two calls before this one.
  main->SwitchToLastTabBar();
  EXPECT_EQ(news(), "stock leaves, quotes appears, quotes leaves, stock appears");
  main->SwitchHq();
  main->SWitchGg("600000", 1, "");
  main->SwitchToLastTabBar();
  // SWitchGg() remembers the page it was called from, so this time the way back leads to the
  // quotes. The second list therefore begins with leaving the stock page.
  EXPECT_EQ(news(), "stock leaves, quotes appears, quotes leaves, stock appears, stock leaves, quotes appears");
}

TEST_F(MainWindowTest, StockPageBeginsWithTheIndex) {
  open();
  main->SWitchGg2();
  EXPECT_TRUE(QTest::qWaitFor([&] { return journal.contains("stock opens 999999"); }));
}

TEST_F(MainWindowTest, CommandsWithoutTheirTabDoNothing) {
  // Without tabs there is no page at all. Each command must cope with that, and the index 7 lies
  // beyond the empty bar.
  open("");
  main->SWitchGg("600000", 1, "");
  main->SWitchGg_F5();
  main->SWitchGg_Zst();
  main->SWitchZxg();
  main->SwitchHq_Zfb("hs_gg_zfb");
  main->SwitchToLastTabBar();
  main->tabBar().setSelecteIndex(7);
  main->UpdateGgTitlex();
  EXPECT_EQ(main->currentPage(), nullptr);
}

TEST_F(MainWindowTest, BrokerDecidesWhichTradingTabsThereAre) {
  // Without a class the trading items would have no page and so no tab in any of the cases.
  pages.addClass<Page>("VyrJyComboController");
  const VyrItemInfo frame = frameItem(R"(<Item><Item ID="PTJYCOMBO" Template="Custom" Title="普通"/>
    <Item ID="XYJYCOMBO" Template="Custom" Title="信用"/><Item Type="ZXG" Title="own"/></Item>)");
  const std::pair<int, QString> cases[] = {
      {0, "0交易@5 2own@98"}, {2, "1交易@5 2own@98"}, {3, "0普通@5 1信用@98 2own@191"}, {4, "2own@5"}};
  for (const auto& [offer, expected] : cases) {
    QStringList tabs;
    for (const TabButton& tab : functionTabs(frame.childItems, TradingOffer(offer)))
      tabs << QString::number(tab.index) + tab.title + "@" + QString::number(tab.frame.y());
    EXPECT_EQ(tabs.join(' '), expected);
  }
}

TEST_F(MainWindowTest, AllTabsStayWithinReachInALowWindow) {
  VyrMacTabBar bar(functionTabs(std::vector<VyrItemInfo>(7), TradingOffer::both));
  // Seven buttons of 93 pixels below a margin of 5 would need 656, so they have to shrink. They
  // still join without gaps, and return to 93 when there is room.
  bar.setFrame({0, 0, VyrMacTabBar::kWidth, 445});
  EXPECT_LE(bar.items().back()->frame().bottom(), 445);
  EXPECT_EQ(bar.items()[1]->frame().top(), bar.items()[0]->frame().bottom());
  bar.setFrame({0, 0, VyrMacTabBar::kWidth, 1000});
  EXPECT_EQ(bar.items()[1]->frame(), QRectF(0, 98, 56, 93));
}

TEST_F(MainWindowTest, KeepsTheLastFortySecuritiesAcrossStarts) {
  open();
  // These are 41 codes, so "0" drops out. Opening "1" again moves it to the front, which leaves
  // "2" in last place, and the empty code is ignored.
  for (int code = 0; code <= 40; ++code) postSecurityOpened(QString::number(code), 1);
  postSecurityOpened("1", 1);
  postSecurityOpened("", 1);
  EXPECT_TRUE(FrameConfigInfo().getTabPersistents(kHistoryStocks).isNull()) << "none of them waits for the disk";
  // Destroying the window is what writes the history.
  main.reset();
  const QVariantList history = FrameConfigInfo().getTabPersistents(kHistoryStocks).toList();
  ASSERT_EQ(history.size(), 40);
  EXPECT_EQ(history[0].toMap(), (QVariantMap{{"ZQCODE", "1"}, {"ZQSETCODE", "1"}}));
  EXPECT_EQ(history[39].toMap()["ZQCODE"].toString(), "2");
  EXPECT_EQ(VyrCore::sharedInstance().GetLastReviewProtocol().GetReviews(), history.mid(0, 20));
}

TEST_F(MainWindowTest, ComesBackToItsPlaceOrNearIt) {
  open();
  const QRect screen = main->myWindow().screen()->availableGeometry();
  const QSize size = screen.size() - QSize(0, 100);
  const std::pair<QPoint, QPoint> places[] = {
      {{0, 30}, {0, 30}}, {{9000, 9000}, {0, 100}}, {{screen.width() * 4 / 5, 30}, {0, 30}}, {{0, -40}, {0, 0}}};
  for (const auto& [left, found] : places) {
    main->myWindow().setGeometry({left, size});
    // Lets the new geometry arrive before open() destroys the window and builds one that has to
    // restore it.
    settle();
    open();
    EXPECT_EQ(main->myWindow().geometry(), QRect(found, size));
  }
}

TEST(FloatingFrame, StandsAtTheLowerRightOfTheMainView) {
  const QRectF view(0, 36, 1600, 900);
  // Lower right corner: 1600 - 1000 = 600 and 36 + 900 - 756 = 180.
  EXPECT_EQ(floatingFrame({1000, 756}, view, {}), QRectF(600, 180, 1000, 756));
  // Of the previous frame only the top edge is taken over, and only as long as the window still
  // fits, so 900 gives 180 again.
  EXPECT_EQ(floatingFrame({1000, 756}, view, QRectF(10, 100, 1000, 756)), QRectF(600, 100, 1000, 756));
  EXPECT_EQ(floatingFrame({1000, 756}, view, QRectF(10, 900, 1000, 756)), QRectF(600, 180, 1000, 756));
  // The previous frame had another size, so its top edge does not count and the window goes to the
  // corner.
  EXPECT_EQ(floatingFrame({108, 151}, view, QRectF(383, 121, 600, 525)), QRectF(1492, 785, 108, 151));
  // The view is lower than the window, so the height is cut to 700 and the top edge stays at 36.
  EXPECT_EQ(floatingFrame({1000, 756}, {0, 36, 1366, 700}, {}), QRectF(366, 36, 1000, 700));
}

TEST_F(MainWindowTest, PaletteTellsTheChartWhichToolIsTaken) {
  DrawingToolPalette palette;
  for (const QLatin1String name : {notice::kStartDrawing, notice::kEndDrawing, notice::kDeleteDrawings})
    NotificationCenter::shared().observe(this, name, [&](const Notice& notice) {
      // The tool is read while the notice is being delivered, so the palette has to change its
      // state before it posts.
      journal << notice.name.mid(4, 3) + QString::number(palette.drawingTool());
    });
  // Entry 10 deletes and takes no tool. The first 3 takes tool 3, the second puts it down again.
  // Seven choices give six notices, so one of them is silent.
  for (const int tool : {10, 3, 3, 10, 15, 0, 0}) palette.setSelecteIndex(tool);
  EXPECT_EQ(news(), "DEL0, STA3, END0, DEL0, STA1, END0");
  EXPECT_EQ(palette.items().at(4)->frame().topLeft(), QPointF(2, 34));
}

TEST_F(MainWindowTest, AFloatingWindowStaysOnTheScreenThatTheMainWindowReachesBeyond) {
  struct Application : FakeApplication {
    using FakeApplication::FakeApplication;
    QRectF GetMainViewFrame() const override { return mainView; }
    QRectF mainView;
  } shell(fake.bridge);
  const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
  VyrWindowController host;
  // The main view reaches beyond the screen first at the lower right, then at the upper left.
  // Placing the window by the view alone would put part of it out of sight.
  for (const QPoint& shift : {QPoint(300, 200), QPoint(-300, -200)}) {
    shell.mainView = screen.translated(shift);
    placeFloatingWindow(host, {600, 500});
    EXPECT_TRUE(screen.contains(host.myWindow().geometry()));
  }
}
