// The pages that combine lists, charts and panels, in the arrangements that a frame configuration may ask for.
#include "ui/quotes/stockpage/stock_page.h"

#include <gtest/gtest.h>

#include <QContextMenuEvent>

#include "marketdata/order_book.h"
#include "marketdata/trend_day.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/quotes/lists/search_commands.h"
#include "ui/quotes/pages/list_with_side_panel.h"
#include "ui/quotes/pages/page_grid.h"
#include "ui/quotes/pages/tool_pages.h"
#include "ui/quotes/panels/base_quote_panel.h"
#include "ui/quotes/panels/trade_list_panel.h"
#include "ui/quotes/stockpage/page_registrar.h"
#include "ui/quotes/stockpage/trade_strip.h"
#include "ui/shell/quick_orders.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/windows/window_host.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

// The registration of pages runs before each test body, so pages can be built from a configuration
// there.
struct CombinedPages : testing::Test, ScreenFixture {
  CombinedPages() { VyrMacGG_Init(pages); }

  // Can be called again on a page that was hidden, to show it with another size.
  static void open(Page& page, const QSizeF& size = {1440, 1000}) {
    page.view()->setFrame({{}, size});
    showAndSettle(*page.view());
  }
  // Counts the order book requests made so far, answered or not.
  size_t booksAsked() const { return requests<marketdata::OrderBookRequest>().size(); }

  // Share and index have the same setcode, so it cannot be what tells them apart.
  const SecurityInfo share{.code = "600000", .setcode = 1, .name = "蓝豆"};
  const SecurityInfo index{.code = "999999", .setcode = 1, .name = "沪指"};
};

TEST_F(CombinedPages, TheStockPageHasThePartsThatAreConfigured) {
  // The main part ends at 1 + 1117 = 1118 and the side starts one pixel further on, at 1119. With
  // a lower part, the main part is 769 high and the lower one starts at 770. A part that is not
  // configured has an empty frame.
  const std::pair<const char*, StockPageFrames> arrangements[] = {
      {"", {.main = {1, 0, 1117, 1000}, .side = {1119, 0, 320, 1000}}},
      {"<Item ID='GGINFO3'/><Item ID='GGINFO4'/><Item ID='GGINFO6'/>",
       {.main = {1, 0, 1117, 769}, .lower = {1, 770, 1117, 231}, .side = {1119, 0, 320, 1000}}},
  };
  for (const auto& [items, wanted] : arrangements) {
    useFrame(items);
    VyrGgComboController page({.itemID = "GGCOMBO"});
    open(page);
    page.OnSwitchGg(share);
    EXPECT_EQ(page.frames().main, wanted.main) << items;
    EXPECT_EQ(page.frames().lower, wanted.lower) << items;
    EXPECT_EQ(page.frames().side, wanted.side) << items;
  }

  useFrame("<Item ID='GGINFO'/><Item ID='GGINFO5'/>");
  VyrGgComboController withFoot({.itemID = "GGCOMBO"}), reduced({.itemID = "GGCOMBO_DWKP"});
  open(withFoot);
  // The foot takes its height from the side, and so starts where the side ends.
  EXPECT_EQ(withFoot.frames().foot.top(), withFoot.frames().side.bottom());
  open(reduced);
  reduced.OnPushVC(sidePanesMessage({RightPane::shown}));
  // The main part reaches to 219 + 1220 = 1439, so nothing stands to its right even after the
  // message that shows the right pane.
  EXPECT_EQ(reduced.frames().main, QRectF(219, 0, 1220, 1000));
}

TEST_F(CombinedPages, AFoldedSidePanelAsksNothingAndComesBackWithThePresentSecurity) {
  useFrame("");
  VyrGgComboController page({.itemID = "GGCOMBO"});
  open(page);
  page.OnPushVC(sidePanesMessage({RightPane::hidden, LeftPane::hidden}));
  // The value 7 must not unfold the right side. The main part keeps the full width, 1 + 1438 =
  // 1439.
  page.OnPushVC(sidePanesMessage({RightPane(7), LeftPane::shown}));
  EXPECT_EQ(page.frames().main, QRectF(1, 0, 1438, 1000));
  // The security changes twice, once by a direct call and once by a message. The folded page must
  // remember the last one, the share, without asking for quotes.
  page.OnSwitchGg(index);
  page.OnPushVC(securityMessage(share));
  EXPECT_TRUE(quotes.submitted.empty());

  QString ordered;
  NotificationCenter::shared().observe(&page, kQuickBuyNotice, [&](const Notice& notice) {
    if (const auto order = quickOrderOf(notice)) ordered = order->code;
  });
  // The command names no security. The code in the notice has to come from the page, since the
  // folded panel was never given one to show.
  SearchCommand{"SDMR", "", QLatin1String(kQuickBuyNotice), true}.run();
  EXPECT_EQ(ordered, "600000") << "a flash order is still for what the page shows";
  NotificationCenter::shared().post(notice::kKeyF1);
  ASSERT_EQ(requests<marketdata::TradesRequest>().size(), 1) << "and so are all trades";
  EXPECT_EQ(lastRequest<marketdata::TradesRequest>()->security.code, "600000");

  page.OnPushVC(sidePanesMessage({RightPane::shown}));
  // One request on unfolding, and for the share: the index that was passed through in between must
  // not be asked for.
  ASSERT_EQ(booksAsked(), 1);
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->security.code, "600000");
}

TEST_F(CombinedPages, AllTradesStayWithTheStockPageWhenItsSideIsFolded) {
  useFrame("");
  VyrGgComboController page({.itemID = "GGCOMBO"});
  open(page);
  page.OnSwitchGg(share);
  NotificationCenter::shared().post(notice::kKeyF1);
  // The window belongs to the whole program, so the reference stays good while the page changes.
  const QWidget& window = VyrWindowController::sharedInstance().myWindow();
  // Folding the side must not take the window with it, though the list of trades also has a place
  // in the side panel. The window then follows the next security and closes once the page itself
  // is hidden.
  page.OnPushVC(sidePanesMessage({RightPane::hidden}));
  EXPECT_TRUE(window.isVisible());
  page.OnPushVC(securityMessage(index));
  EXPECT_EQ(lastRequest<marketdata::TradesRequest>()->security.code, "999999");
  page.view()->hide();
  EXPECT_FALSE(window.isVisible());
}

TEST_F(CombinedPages, EveryFormOfTheSidePanelHidesTheBookOfAnIndexOnly) {
  std::vector<std::unique_ptr<VyrGgInfoComboController>> panels;
  for (const int mode : {0, 1, 2, 4, 9})
    panels.push_back(std::make_unique<VyrGgInfoComboController>(VyrItemInfo{}, QVariantMap(), mode));
  // The derived panel goes through the same steps as the modes of its base.
  panels.push_back(std::make_unique<VyrGgInfoComboControllerEx2021>());
  for (const auto& panel : panels) {
    // The security is set before the panel is first shown, so the panel has to keep it until then.
    panel->InitWithGGInfos(share);
    open(*panel, {1000, 500});
    EXPECT_EQ(panel->quotePanel()->quote().gpcode, "600000");
    // From share to index, back, and on to an index with another setcode. The way back matters,
    // because a book that was hidden once must return.
    panel->OnPushVC(securityMessage(index));
    EXPECT_FALSE(panel->orderBook()->view()->isVisible());
    panel->InitWithGGInfos(share);
    EXPECT_TRUE(panel->orderBook()->view()->isVisible());
    panel->InitWithGGInfos({.code = "HSI", .setcode = 27});
    EXPECT_FALSE(panel->orderBook()->view()->isVisible());
  }
}

TEST_F(CombinedPages, ASidePanelThatGrewWhileHiddenHasItsChart) {
  VyrGgInfoComboController panel({}, {}, int(SidePanelMode::strip));
  panel.InitWithGGInfos(share);
  open(panel, {600, 300});
  // At a width of 600 the strip has no room for the chart, so its data is not asked for.
  EXPECT_EQ(requests<marketdata::CallAuctionRequest>().size(), 0);
  panel.view()->hide();
  // The panel grows while it is hidden and is given no security again. It has to ask for the chart
  // from what it remembers.
  open(panel, {1440, 300});
  EXPECT_EQ(requests<marketdata::CallAuctionRequest>().size(), 1);
}

TEST_F(CombinedPages, AnEmptiedSidePanelKeepsNeitherFiguresNorTrades) {
  VyrGgInfoComboController panel({}, {}, int(SidePanelMode::strip));
  open(panel);
  panel.InitWithGGInfos(share);
  panel.cleanscreen();
  // Joined, so that one comparison fails if either the figures or the trades still hold a code.
  EXPECT_EQ(panel.quotePanel()->quote().gpcode + panel.tradeList()->m_life.security().code, "");
}

TEST_F(CombinedPages, TradesBesideATicketOfferNoQuickOrders) {
  QObject desk;
  // With a desk for quick orders present, a missing menu can be put down to the mode of the panel.
  application.CenterSetObject(&desk, kQuickOrderDesk);
  for (const SidePanelMode mode : {SidePanelMode::stockPage, SidePanelMode::strip}) {
    VyrGgInfoComboController panel({}, {}, int(mode));
    open(panel);
    panel.InitWithGGInfos(share);
    View& trades = *panel.tradeList()->view();
    QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, trades.mapToGlobal(QPoint(5, 5)));
    QCoreApplication::sendEvent(&trades, &event);
    QWidget* menu = QApplication::activePopupWidget();
    EXPECT_EQ(menu != nullptr, mode == SidePanelMode::stockPage);
    // An open menu would still be the active popup when the next mode is checked.
    if (menu) menu->close();
  }
}

TEST_F(CombinedPages, WithoutASidePanelTheUsersListsUseThatOfTheQuotes) {
  useFrame("<Item ID='HQGGMODE' RunTag='4'/><Item ID='ZXGUNIT' Type='ZXG'/>");
  VyrZxgComboController own;
  VyrHqComboController market;
  open(own);
  open(market);
  // This page has no side panel of its own, so the security it gets must turn up in the panel of
  // the other page. The test does not connect the two.
  EXPECT_FALSE(own.sidePanel());
  EXPECT_EQ(market.sidePanel()->view()->frame().width(), 341);
  own.OnPushVC(securityMessage(share));
  EXPECT_EQ(market.sidePanel()->curcode, "600000");
}

TEST_F(CombinedPages, TheTitleNamesTheSecurityWhereNoPanelDoes) {
  QString title;
  View titleBar;
  NotificationCenter::shared().observe(&titleBar, notice::kSecurityTitle, [&](const Notice& told) {
    // Notices with another flag are passed over, so `title` changes with those meant for this kind
    // of title.
    if (told.userInfo["ZQVIEWFLAG"].toInt() == 2) title = told.userInfo["ZQNAME"].toString();
  });
  useFrame("<Item ID='ZXGUNIT' Type='ZXG'/>");
  VyrZxgComboController lists;
  open(lists);
  // No list has pushed a security yet, so the title takes name and code from the notice.
  NotificationCenter::shared().post(notice::kSecurityTitle, nullptr, index.toMap());
  EXPECT_EQ(title, "沪指 999999") << "beside an empty list, named by its first quote";
  lists.OnPushVC(securityMessage(share));
  EXPECT_EQ(title, "蓝豆 600000");
  // Same code, new name: the title must follow the name although the security has not changed.
  NotificationCenter::shared().post(notice::kSecurityTitle, nullptr, SecurityInfo{"600000", 1, "C蓝豆"}.toMap());
  EXPECT_EQ(title, "C蓝豆 600000") << "since the night";
  // An empty security comes from a list without rows. The panel then goes back to the index.
  lists.OnPushVC(securityMessage({}));
  EXPECT_EQ(lists.sidePanel()->curcode, "999999") << "beside the next list, which is empty";

  VyrGgComboController page({.itemID = "GGCOMBO"});
  open(page);
  page.OnSwitchGg(index);
  // The side panel is open and names the security itself, so the title is left empty. Folding the
  // panel brings the name into the title.
  EXPECT_EQ(title, "");
  page.OnPushVC(sidePanesMessage({RightPane::hidden, LeftPane::hidden}));
  EXPECT_EQ(title, "沪指 999999");
}

TEST_F(CombinedPages, AGridLeavesOutWhatHasNoPage) {
  // The first row is empty and the second holds one type without a page, which leaves a single
  // cell. It fills the 400 × 300 grid but for one pixel on each side: 398 × 298.
  VyrQjkpComboController grid(frameItem(R"(<Item Title="上证A股" subTitle="ZHSORT"><Item ID="ROW"/>
      <Item ID="ROW"><Item Type="nothing"/><Item Type="MMP"/></Item></Item>)"));
  open(grid, {400, 300});
  ASSERT_EQ(grid.cells().size(), 1);
  EXPECT_EQ(grid.cells()[0]->view()->frame(), QRectF(1, 1, 398, 298));
  // The grid is titled 上证A股, so it answers to the Shanghai ranking and not to the Shenzhen one.
  EXPECT_TRUE(grid.IsRightZhSort(notice::kRankingShanghai));
  EXPECT_FALSE(grid.IsRightZhSort(notice::kRankingShenzhen));
}

TEST_F(CombinedPages, AToolWindowKeepsItsPage) {
  ToolPages tools;
  VyrWindowController& window = VyrWindowController::sharedInstance();
  ASSERT_TRUE(tools.ShowHqZqSetView());
  // A QPointer turns null if the page is deleted, so a new page at the same address could not pass
  // for the old one.
  const QPointer<QWidget> first = window.myWindow().content()->widget();
  window.CloseWindow();
  ASSERT_TRUE(tools.ShowHqZqSetView());
  EXPECT_TRUE(window.myWindow().isVisible());
  EXPECT_EQ(window.myWindow().content()->widget(), first);
  window.CloseWindow();

  QWidget login;
  login.setWindowModality(Qt::ApplicationModal);
  login.show();
  // Queued before the window opens, so that it runs even if the call below does not return until
  // the window is closed.
  after(0, &tools, [&] {
    EXPECT_TRUE(window.myWindow().isRunningModal()) << "the login would block it";
    window.CloseWindow();
  });
  tools.ShowHqZqSetView();
  settle();
}

}  // namespace
