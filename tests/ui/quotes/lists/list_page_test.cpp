// The pages of the lists: what clicks, keys and refreshes do, and what the other pages hear of it.
#include <gtest/gtest.h>

#include <QMenu>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <map>

#include "list_quotes.h"
#include "support/screen_fixture.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/quotes/lists/multi_list_page.h"
#include "ui/quotes/stockpage/page_registrar.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

// Stands in for the neighbours of a page: as its delegate it collects the codes that the page
// reports, and as an observer those that are sent out for viewing. The tests compare both lists
// with the clicks and keys they made.
struct ListPage : testing::Test, ScreenFixture, Receiver, VyrVCProtocol {
  ListPage() {
    center.observe(this, notice::kOperSystem,
                   [this](const Notice& told) { viewed << told.userInfo["ZQCODE"].toString(); });
  }
  void OnPushVC(const PageMessage& message) override { reported << securityOf(message).code; }

  // With room for ten rows.
  void show(const QStringList& zones, bool isOnStockPage = false) {
    // The delegate is set before the page is shown, so that the report of the first row is not
    // missed.
    page = std::make_unique<VyrMGViewController>(VyrItemInfo{.zones = zones});
    page->vcdelegate = this;
    page->m_bgggnflag = isOnStockPage;
    if (isOnStockPage) page->InitWithGGInfos({});  // from a tab container that knows no security yet
    // Ten rows of 24 and 30 more for the rest. The spare 5 are too few for an eleventh row, which
    // matters because the page asks for as many rows as it has in sight.
    page->view()->setFrame({0, 0, isOnStockPage ? 218.0 : 1200.0, 25 + 10 * 24 + 5});
    window.addSubview(page->view());
    showAndSettle(window);
  }
  StockGrid& table(size_t list = 0) { return page->lists().at(list)->tableView(); }
  QPoint rowPoint(int row) { return {60, table().rowViewportPosition(row) + 10}; }
  void click(int row, size_t list = 0) { QTest::mouseClick(table(list).viewport(), Qt::LeftButton, {}, rowPoint(row)); }
  // Keys of the lists travel as notices, so this posts one in place of a key event and lets its
  // effects finish.
  void press(QLatin1String key) {
    center.post(key);
    settle();
  }
  marketdata::QuoteListRequest asked() { return lastRequest<marketdata::QuoteListRequest>().value(); }

  NotificationCenter& center = NotificationCenter::shared();
  QStringList reported, viewed;
  View window{{0, 0, 1200, 300}};
  // Declared last and so destroyed first, while the window and the lists of codes that it reports
  // to still exist.
  std::unique_ptr<VyrMGViewController> page;
};

}  // namespace

TEST_F(ListPage, ReportsItsFirstRowThenEachChoice) {
  show({"hs_gg_zfb"});
  EXPECT_EQ(quotes.submitted.size(), 1u);
  EXPECT_EQ(asked().wanted, 10);
  answer(listPage(0, 10));
  click(9);
  // From the last of the ten rows the arrow goes round to the first, and the arrow up goes back to
  // the last.
  press(notice::kListArrowDown);  // round the rows in sight
  press(notice::kListArrowUp);
  EXPECT_EQ(reported, (QStringList{"600000", "600009", "600000", "600009"}));
  press(notice::kListEnter);
  EXPECT_EQ(viewed.last(), "600009");
  ASSERT_EQ(application.opened.size(), 1);
  EXPECT_EQ(application.opened[0].name, "股600009");
  // Posted without settling, so the opening may still be pending when the next key reaches the
  // window. It must have happened by the time that key is handled. The exchange also empties the
  // list for the check on the hidden page.
  NotificationCenter::shared().post(notice::kListEnter);
  QKeyEvent next(QEvent::KeyPress, Qt::Key_6, {}, "6");
  QCoreApplication::sendEvent(page->view()->window()->windowHandle(), &next);
  EXPECT_EQ(std::exchange(application.opened, {}).size(), 2) << "before the next key, however fast it comes";

  page->view()->hide();
  press(notice::kQuotesConnected);
  press(notice::kListEnter);
  EXPECT_EQ(quotes.submitted.size(), 1u);
  EXPECT_TRUE(application.opened.isEmpty());
}

TEST_F(ListPage, KeepsToTheSecurityWhileTheRowsMove) {
  show({"hs_gg_zfb"});
  answer(listPage(0, 10));
  const int width = table().horizontalHeader()->length();
  const auto refresh = [&](int first) {
    page->RefreshView();
    answer(listPage(first, 10));
    return table().selectionModel()->selectedRows().value(0).row();
  };
  click(4);
  // The chosen 600004 is found by its code and not by its row: it is at row 3 when the rows begin
  // with 600001, at none when they begin with 600005, and back at row 2 when they begin with
  // 600002.
  EXPECT_EQ(refresh(1), 3);
  EXPECT_EQ(refresh(5), -1);
  EXPECT_EQ(refresh(2), 2);
  EXPECT_EQ(table().horizontalHeader()->length(), width);

  // The second click of a double click finds another security in the row.
  QMouseEvent second(QEvent::MouseButtonDblClick, rowPoint(4), rowPoint(4), Qt::LeftButton, Qt::LeftButton, {});
  // Row 4 now holds 600006, but the first click chose 600004, and that is the one to open.
  QCoreApplication::sendEvent(table().viewport(), &second);
  EXPECT_EQ(application.opened.value(0).code, "600004");

  page->view()->hide();
  page->view()->show();
  EXPECT_EQ(refresh(5), -1);
  // The chosen security is out of sight, so the arrow has no row to start from and takes the first
  // one, 600005.
  press(notice::kListArrowDown);
  EXPECT_EQ(reported.last(), "600005") << "the first in sight, not where the chosen one was";
}

TEST_F(ListPage, KeepsTheNamesInSightWhenScrolledSideways) {
  show({"hs_gg_zfb"});
  answer(listPage(0, 10));
  EXPECT_EQ(table().heldColumn(), -1);
  table().horizontalScrollBar()->setValue(200);
  // Once the table is scrolled, the column of names is held at the left edge, and `cellAt` finds
  // the name under its index.
  const int names = table().heldColumn();
  EXPECT_EQ(table().cellAt(0, names).text, "股600000");

  // And no figure begins beneath them, where it would lose its first digits, or ends beyond the right edge.
  struct : QStyledItemDelegate {
    // Notes where each column is painted instead of drawing it. The method is const, so the map
    // has to be mutable.
    void paint(QPainter*, const QStyleOptionViewItem& option, const QModelIndex& cell) const override {
      frames[cell.column()] = option.rect;
    }
    mutable std::map<int, QRect> frames;
  } painted;
  table().setItemDelegate(&painted);
  table().grab();
  // The held names are painted at the left edge themselves. Without them, the first frame left is
  // that of the leftmost figure.
  painted.frames.erase(names);
  ASSERT_FALSE(painted.frames.empty());
  EXPECT_EQ(painted.frames.begin()->second.left(), table().columnWidth(names));
  // The right edge of a QRect is its last pixel, hence the width less 1.
  EXPECT_EQ(painted.frames.rbegin()->second.right(), table().viewport()->width() - 1);
}

TEST_F(ListPage, SortsAndPagesThroughTheServer) {
  show({"hs_gg_zfb"});
  answer(listPage(0, 10));
  press(notice::kListPageDown);
  answer(listPage(10, 10));
  EXPECT_EQ(table().cellAt(0, 0).text, "11");
  press(notice::kListEnter);
  EXPECT_EQ(application.opened.value(0).code, "600000") << "still chosen, though not among the rows";

  constexpr int kAmountColumn = 12;
  NSVyrHeaderView* header = table().headerView();
  const auto clickHeader = [&](int column) {
    QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, {header->sectionViewportPosition(column) + 20, 10});
    return std::tuple(asked().start, asked().sortColumn, asked().order, header->markedColumn());
  };
  // The first column cannot be sorted by: the click leaves the start at 10, the order as it was
  // and the mark on column 3.
  EXPECT_EQ(clickHeader(0), std::tuple(10, 14, 1, 3));
  // A new sort column goes back to the top. Further clicks on it step the order from 1 to 2 and
  // then to 0, which clears the sort column and the mark.
  EXPECT_EQ(clickHeader(kAmountColumn), std::tuple(0, 10, 1, kAmountColumn));
  EXPECT_EQ(clickHeader(kAmountColumn), std::tuple(0, 10, 2, kAmountColumn));
  EXPECT_EQ(clickHeader(kAmountColumn), std::tuple(0, 0, 0, -1));
}

TEST_F(ListPage, ARankingThatIsAskedForBeginsAtItsTop) {
  VyrMacGG_Init(pages);
  const VyrItemInfo ranking{.itemID = "HQMG", .type = "HQMG", .zones = {"hs_gg_zfb"}};
  VyrTabViewController tabs({.childItems = {ranking}});
  tabs.view()->setFrame({0, 0, 1200, 300});
  showAndSettle(*tabs.view());
  answer(listPage(0, 10));
  auto& list = *dynamic_cast<VyrMGViewController&>(*tabs.currentPage()).lists()[0];
  // Moves the list away from its defaults, both in order and in place, so that the switch below
  // has something to undo.
  list.source().SetSortColID(ColumnId::amount, SortType::ascending);
  press(notice::kListPageDown);
  answer(listPage(10, 10));
  EXPECT_GT(asked().start, 0);

  // The ranking is already the current page, yet asking for it must restore its own sort order and
  // the start at 0.
  EXPECT_TRUE(tabs.SwithViewWithZoneID("hs_gg_zfb"));
  EXPECT_EQ(std::tuple(asked().start, asked().sortColumn, asked().order), std::tuple(0, 14, 1));
}

TEST_F(ListPage, GivesKeysToTheListThatWasClickedLast) {
  show({"sha_gg_zfb", "unknown", "sza_gg_zfb"});
  // The unknown zone yields no list, so the third zone becomes list 1.
  ASSERT_EQ(page->lists().size(), 2u);
  answer(listPage(0, 5));
  answer(listPage(100, 5));
  // The second list begins with 600100, so its row 1 is 600101. The keys go to this list from now
  // on.
  click(1, 1);
  press(notice::kListEnter);
  EXPECT_EQ(reported, (QStringList{"600000", "600101"}));
  ASSERT_EQ(application.opened.size(), 1);
  EXPECT_EQ(application.opened[0].code, "600101");
  click(0);
  EXPECT_EQ(reported.last(), "600000") << "told before, but the other list came between";

  click(1, 1);
  page->view()->hide();
  page->view()->show();
  // Both lists ask again when the page returns. The report must come from the list clicked last,
  // although the first list is answered before it.
  answer(listPage(0, 5));
  answer(listPage(100, 5));
  EXPECT_EQ(reported.last(), "600101") << "on the way back";
}

TEST_F(ListPage, ReportsAlsoBehindAnotherWindowOfLists) {
  show({"hs_gg_zfb"});
  VyrMGViewController ranking(VyrItemInfo{.zones = {"hs_gg_zfb"}});
  showAndSettle(*ranking.view());
  ASSERT_TRUE(ranking.view()->isActiveWindow());
  answer(listPage(0, 10));
  EXPECT_EQ(reported, QStringList{"600000"});
}

TEST_F(ListPage, ShowsTheMembersOfTheChosenSector) {
  show({"bk_bk_hybk"});
  // The first row is a sector and is chosen at once, which makes the second list ask for its
  // members. The second row is a plain share, for the click below.
  answer(marketdata::BaseQuoteAnswer{kListFields, {listQuote("880301", 11), listQuote("600000", 11)}});
  EXPECT_EQ(asked().domain, CustomSetting::GetCfgDomain("880301", 1));
  answer(listPage(0, 4));
  EXPECT_EQ(page->lists()[1]->source().array().size(), 4u);
  click(1);  // which is no sector
  EXPECT_TRUE(page->lists()[1]->source().array().empty());
}

TEST_F(ListPage, MarksOnlyTheSecurityOfTheStockPage) {
  const auto open = [&](const QString& code) {
    center.post(notice::kStockPageSwitched, nullptr, {{"ZQCODE", code}, {"ZQSETCODE", "1"}});
    return table().selectionModel()->selectedRows().value(0).row();
  };
  // Stored before the page exists: the page is given no security by its container and has to take
  // it from here.
  application.CenterSetObject(QVariant(SecurityInfo{.code = "600004", .setcode = 1}.toMap()), kStockPageSecurity);
  show({"hs_gg_zfb"}, true);
  EXPECT_EQ(table().chosenStock()->code, "600004");
  // No rows have come yet, so there is nothing to mark. The page still has to remember 600002 for
  // the answer that follows.
  EXPECT_EQ(open("600002"), -1);
  answer(listPage(0, 10));
  EXPECT_EQ(table().selectionModel()->selectedRows().value(0).row(), 2) << "marked when the rows come";
  EXPECT_EQ(open("600500"), -1) << "not in the list";
}

TEST_F(ListPage, FollowsTheStockPageAndLeavesItAlone) {
  const auto view = [](const QStringList& codes) {
    QVariantList entries;
    for (const QString& code : codes) entries << QVariantMap{{"ZQCODE", code}, {"ZQSETCODE", "1"}};
    // The history is stored before the notice goes out, so that a page which reads it on the
    // notice finds the new order.
    FrameConfigInfo::sharedInstance().setTabPersistents(kHistoryStocks, entries);
    NotificationCenter::shared().post(notice::kStockPageSwitched, nullptr, entries[0].toMap());
  };
  view({"600001", "600002"});
  settings.nHQReflushTime = 1;
  show({"bk_history"}, true);
  answer(listPage(1, 2));
  EXPECT_EQ(table().horizontalHeader()->length(), 218);
  click(1);
  view({"600003", "600001", "600002"});
  // 600003 now heads the history, and its row is marked without a new answer. The mark itself is
  // no choice of the user and must not be reported.
  EXPECT_EQ(table().chosenRow(), 0);
  click(2);
  press(notice::kListEnter);
  page->view()->setAlpha(0);  // folded away
  press(notice::kListArrowUp);
  // The two clicks and the arrow up are reported, the last even while the page is folded away.
  // Enter is left to the stock page, so nothing is viewed or opened.
  EXPECT_EQ(reported, (QStringList{"600002", "600002", "600001"}));
  EXPECT_TRUE(viewed.isEmpty());
  EXPECT_TRUE(application.opened.isEmpty());

  while (quotes.oldestOpen()) answer(listPage(1, 3));
  // With the open requests answered, a larger count can only come from a new round, made while the
  // page is still transparent.
  const size_t asked = quotes.submitted.size();
  EXPECT_TRUE(QTest::qWaitFor([&] { return quotes.submitted.size() > asked; })) << "or it would unfold with old prices";
}
