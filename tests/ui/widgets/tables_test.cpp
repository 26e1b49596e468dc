// The table of the lists and the scrollers that lie over it.
#include <gtest/gtest.h>

#include <QMenu>
#include <QStandardItemModel>
#include <span>

#include "platform/base/notifications.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/overlay_scroll.h"
#include "ui/widgets/quote_table.h"

namespace {

// Drives a table of 100 rows with Qt mouse, menu and wheel events and reads back what it selected,
// posted, scrolled or painted. The fixture sets the table into a scroll view of 400 by 265 and
// serves both as its menu delegate, noting the rows asked for, and as receiver of the page
// notices. Every test gets a fresh fixture, so flags, row counts and colours may be changed
// without being put back.
struct QuoteTable : testing::Test, Receiver, TableMenuDelegate {
  QuoteTable() {
    table->setModel(&model);
    table->setScheme("SCGrid", "SCGridHead");
    table->m_menuDelegate = this;
    scroll.setDocumentView(table);
    scroll.setFrame({0, 0, 400, 265});
    showAndSettle(scroll);
  }
  void ResetMenu(QMenu&, int row) override { menuRows << row; }
  // The time is given by hand, so the paging limit is tested without waiting. A delta of 120 is
  // one notch, and a negative one turns towards the end of the list.
  void turnWheel(int delta, ulong time) {
    QWheelEvent event({50, 50}, {50, 50}, {}, {0, delta}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
    event.setTimestamp(time);
    QCoreApplication::sendEvent(table->viewport(), &event);
  }

  TestFolders folders;
  QStandardItemModel model{100, 2};
  SorvelScrollView scroll{"SCGrid"};
  NSRightClickSelTableView* table = new NSRightClickSelTableView;
  QList<int> menuRows;
};

}  // namespace

TEST_F(QuoteTable, ChoosesTheRowOfARightClickBeforeItsMenu) {
  const auto rightClick = [&](int y) {
    QTest::mouseClick(table->viewport(), Qt::RightButton, {}, {20, y});
    QContextMenuEvent event(QContextMenuEvent::Mouse, {20, y}, {});
    QCoreApplication::sendEvent(table->viewport(), &event);
  };
  // Four rows of 24 end at 96, so the click at 60 falls in row 2 and the one at 200 below all
  // rows, which asks for a menu with -1 and leaves row 2 selected.
  model.setRowCount(4);
  rightClick(60);
  rightClick(200);
  EXPECT_EQ(menuRows, (QList<int>{2, -1}));
  EXPECT_TRUE(table->selectionModel()->isRowSelected(2));
  // Reading the flag clears it: the first call still sees the click, the second finds nothing.
  EXPECT_TRUE(table->IsMouseDownflag());
  EXPECT_FALSE(table->IsMouseDownflag());
}

TEST_F(QuoteTable, ATitleAnswersThePointer) {
  NSVyrHeaderView& header = *table->headerView();
  header.m_backcolor = Qt::black;
  header.m_textcolor = Qt::red;
  header.setHeight(24);
  QTest::mouseMove(header.viewport(), {20, 10});
  const QImage before = header.grab().toImage();
  QTest::mouseMove(header.viewport(), {header.sectionPosition(1) + 20, 10});
  EXPECT_NE(header.grab().toImage(), before);
}

TEST_F(QuoteTable, TurnsTenPagesASecondAtMost) {
  QStringList pages;
  for (const QString name : {notice::kListPageDown, notice::kListPageUp})
    NotificationCenter::shared().observe(this, name, [&](const Notice& notice) { pages << notice.name; });
  table->m_bscrollwheelflag = true;
  // The notch at 1050 is dropped, not saved up. Added to the halves after it, it would give -120 +
  // 60 + 60 = 0 and no page up.
  turnWheel(-120, 1000);
  turnWheel(-120, 1050);  // too soon
  turnWheel(60, 1200);    // half a notch
  turnWheel(60, 1210);
  EXPECT_EQ(pages, (QStringList{notice::kListPageDown, notice::kListPageUp}));
  EXPECT_EQ(table->rowAt(0), 0);

  // Without paging the same notch scrolls the table itself and posts nothing, so the count stays
  // at 2.
  table->m_bpageflag = false;
  turnWheel(-120, 2000);
  EXPECT_EQ(pages.size(), 2);
  EXPECT_GT(table->rowAt(0), 0);
}

TEST_F(QuoteTable, HasScrollersOnlyUnderThePointerAndWhereItScrolls) {
  SorvelScroller* scroller = scroll.verticalScroller();
  scroll.AutohidesSc(true);
  EXPECT_FALSE(scroller->isVisible());
  scroll.AutohidesSc(false);
  EXPECT_TRUE(scroller->isVisible());
  EXPECT_FALSE(scroll.horizontalScroller()->isVisible());
  EXPECT_EQ(table->viewport()->width(), 400);
  // The scroller covers the last 10 of the 400 pixels without narrowing the viewport, and starts
  // below the header: 265 - 25 = 240.
  EXPECT_EQ(scroller->geometry(), QRect(390, 25, 10, 240));
  EXPECT_GT(scroller->GetMyScrollerRect().left(), 10 - kGridCellMargin);  // touches no figure

  // A click at the foot of the track goes to the end: ten rows fit into 240, so row 90 of 100
  // comes to the top.
  QTest::mouseClick(scroller, Qt::LeftButton, {}, {5, 239});
  EXPECT_EQ(table->rowAt(0), 90);
}

TEST_F(QuoteTable, CheckBoxesShowTicksAndFailuresAndOnlyTheCurrentRowHasABand) {
  // Row 2 is both selected and failed, and the failure wins: it shows a cross and no tick.
  struct Ticks final : Receiver, TableRowDelegate {
    bool IsRowSelflag(int row) const override { return row >= 1; }
    bool IsRowSelflag_Fail(int row) const override { return row == 2; }
    bool IsEndSelflag(int row) const override { return row == 1; }
  } ticks;
  table->m_row = {.m_backcolor = Qt::black,
                  .m_selcolor = Qt::yellow,
                  .m_bcheckboxflag = true,
                  .m_ckboxcolor = Qt::blue,
                  .m_ckselcolor = Qt::green,
                  .m_ckselcolor_fail = Qt::red,
                  .m_delegate = &ticks};
  const std::pair<QColor, const char*> parts[] = {
      {Qt::blue, "box"}, {Qt::green, "tick"}, {Qt::red, "cross"}, {Qt::yellow, "band"}};
  QStringList seen;
  for (int row = 0; row < 3; ++row) {
    table->selectRow(row);
    const QImage picture =
        table->viewport()->grab({0, table->rowViewportPosition(row), 40, table->rowHeight(row)}).toImage();
    const std::span pixels(reinterpret_cast<const QRgb*>(picture.constBits()), size_t(picture.sizeInBytes() / 4));
    // Hues are compared, so darker shades of a colour count as well, while the black ground has no
    // hue and matches none of the parts.
    for (const auto& [color, name] : parts)
      if (std::ranges::count(pixels, color.hue(), [](QRgb pixel) { return QColor(pixel).hue(); }) > 0)
        seen << QString::number(row) + QLatin1String(name);
  }
  EXPECT_EQ(seen.join(' '), "0box 1box 1tick 1band 2box 2cross");
}
