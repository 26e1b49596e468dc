// A user builds up watch lists in the running program, and finds them again after a restart.
#include <gtest/gtest.h>

#include <QContextMenuEvent>

#include "support/alerts.h"
#include "support/program_fixture.h"
#include "support/qt_printers.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/selfselected/group_view.h"
#include "ui/widgets/flat_button.h"

namespace {

struct WatchList : testing::Test, ProgramFixture {
  // Dereferences the shown group view, so that view must be up before this or any helper built on
  // it is called.
  static StockGrid& table() { return shown<VyrZXGGroupView>()->currentTable().tableView(); }
  static QPoint placeOfRow(int row) { return {10, table().rowViewportPosition(row) + 5}; }

  // QTest::mouseClick sends mouse events only, so the context menu event is sent by hand for the
  // same spot, in viewport and in global coordinates.
  static QMenu* menuOfRow(int row) {
    QTest::mouseClick(table().viewport(), Qt::RightButton, {}, placeOfRow(row));
    QContextMenuEvent event(QContextMenuEvent::Mouse, placeOfRow(row),
                            table().viewport()->mapToGlobal(placeOfRow(row)));
    QApplication::sendEvent(table().viewport(), &event);
    return openMenu();
  }
  static QStringList tabs() {
    QStringList titles;
    for (const MirfelButton* tab : allShown<MirfelButton>())
      if (dynamic_cast<VyrZXGSegmentControl*>(tab->parentWidget())) titles << tab->title();
    return titles;
  }
  // The whole title must match, count included: "银行" would not find the tab "银行(1)".
  static void clickGroup(const QString& title) {
    for (MirfelButton* tab : allShown<MirfelButton>())
      if (tab->title() == title) QTest::mouseClick(tab, Qt::LeftButton);
    settle();
  }
  // The codes of the rows that have a quote and the price at which they were added.
  static QStringList liveCodes() {
    QStringList codes;
    // Ends at the first null row. Rows still waiting for a quote are left out, so comparing the
    // whole list inside reaches() also waits for the quotes.
    for (int i = 0; const StockRow* row = table().stockAt(i); ++i)
      if (row->hasQuote && row->addedPrice > 0) codes << row->stock.code;
    return codes;
  }
};

TEST_F(WatchList, AddsGroupsAndFindsEverythingAgain) {
  ASSERT_TRUE(start());
  ASSERT_TRUE(shown<VyrZXGGroupView>());
  QTest::mouseClick(table().viewport(), Qt::LeftButton, {}, placeOfRow(0));
  settle();
  VyrZXGAddView* search = shown<VyrZXGAddView>();
  ASSERT_TRUE(search);
  QTest::keyClicks(search->field(), "60000");
  ASSERT_TRUE(reaches([&] { return !search->isSearching() && search->results().size() >= 3; }));
  QStringList added;
  for (int row = 0; row < 3; ++row) {
    const QModelIndex mark = search->table()->model()->index(row, search->table()->model()->columnCount() - 1);
    QTest::mouseClick(search->table()->viewport(), Qt::LeftButton, {}, search->table()->visualRect(mark).center());
    // Each new security is expected above the earlier ones, so the last one clicked ends up as
    // added[0].
    added.prepend(search->results()[size_t(row)].security.code);
  }
  QTest::keyClick(search->field(), Qt::Key_Escape);
  ASSERT_TRUE(reaches([&] { return liveCodes() == added; }));
  const double addedPrice = table().stockAt(0)->addedPrice;

  // Row 1 is added[1], which leaves added[0] and added[2]. The next menu on row 1 therefore
  // belongs to added[2], and moving it to the front gives added[2], added[0].
  ASSERT_TRUE(chooseEntry(menuOfRow(1), {"移动到", "新建分组"}));
  answerAlert("确定", "银行");
  ASSERT_TRUE(chooseEntry(menuOfRow(1), {"移到最前"}));
  // Leaves the new group selected, because after the restart its single row is expected before any
  // tab is clicked.
  clickGroup("银行(1)");
  market.advance(std::chrono::minutes(10));

  ASSERT_TRUE(start());
  EXPECT_EQ(tabs(), (QStringList{"自选股(2)", "银行(1)"}));
  EXPECT_TRUE(reaches([&] { return liveCodes() == QStringList{added[1]}; }));
  clickGroup("自选股(2)");
  ASSERT_TRUE(reaches([&] { return liveCodes() == QStringList{added[2], added[0]}; }));
  // added[0] was in row 0 when its price was noted and is in row 1 now.
  EXPECT_EQ(table().stockAt(1)->addedPrice, addedPrice);
}

TEST_F(WatchList, ADamagedListIsKeptAsideAndTheUserIsTold) {
  // The length is given because the text holds zero bytes: 9 characters and 9 zeros make 18, while
  // a plain C string would end after 9.
  const std::string damaged("1600000\r\n\0\0\0\0\0\0\0\0\0", 18);
  const std::string path = folders.write("data/user/user_guest/zxg.blk", damaged);
  ASSERT_TRUE(start());
  EXPECT_TRUE(readMessages().contains("zxg.blk.bad"));
  EXPECT_TRUE(reaches([&] { return liveCodes() == QStringList{"600000"}; }));
  EXPECT_EQ(TestFolders::read(path + ".bad"), damaged);
}

}  // namespace
