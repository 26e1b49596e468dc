// The lists of 行情 and the quick search, against the market.
#include <gtest/gtest.h>

#include <QWindow>

#include "support/program_fixture.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

struct QuoteLists : testing::Test, ProgramFixture, Receiver {
  QuoteLists() {
    // Other messages come under the same notice, so the type is checked. Each opened security is
    // added, which lets a test see one opened twice.
    NotificationCenter::shared().observe(this, notice::kOperSystem, [this](const Notice& told) {
      if (told.userInfo["MSGTYPE"].toString() == kSecurityOpened) opened << told.userInfo["ZQCODE"].toString();
    });
  }
  QStringList opened;
};

}  // namespace

TEST_F(QuoteLists, PageThroughAllSharesByFallingChange) {
  ASSERT_TRUE(start());
  ASSERT_TRUE(clickTab("行情"));
  StockGrid* table = shown<StockGrid>();
  ASSERT_TRUE(table);
  QSet<QString> codes;
  double percent = 1e9;
  int rows = 0;
  // Number is the rank of the page's first row. With 50 rows a page it would run 1, 51, 101, 151,
  // and the 41 rows of the last page end the loop.
  for (int number = 1; number == 1 || rows == table->GetViewShowRows(); number += rows) {
    // The old page stays until the new one has arrived, so its first rank is awaited before rows
    // are read.
    ASSERT_TRUE(reaches([&] { return table->cellAt(0, 0).text == QString::number(number); })) << number;
    for (rows = 0; const StockRow* row = table->stockAt(rows); ++rows) {
      // Compares with the row before, also across pages, and stores this one for the next. The
      // huge start lets the first row pass.
      EXPECT_LE(row->percent, std::exchange(percent, row->percent) + 0.001) << row->stock.code.toStdString();
      codes << row->stock.code;
    }
    press(Qt::Key_PageDown);
  }
  // A set, so a row shown on two pages can't make up for a missing one.
  EXPECT_EQ(codes.size(), 191);

  press(Qt::Key_Down);
  press(Qt::Key_Return);
  // The first Down marks the top row, which Return opens.
  EXPECT_EQ(opened, QStringList{table->stockAt(0)->stock.code});
  EXPECT_FALSE(table->isVisible());
}

TEST_F(QuoteLists, TakeTheQuickSearchAlongWhenTheTabChanges) {
  ASSERT_TRUE(start());
  application->PopKeyGuy(false, {}, "6000");
  ASSERT_TRUE(shown<VyrZXGAddView>());
  ASSERT_TRUE(clickTab("行情"));
  EXPECT_FALSE(shown<VyrZXGAddView>());
}

TEST_F(QuoteLists, LoseNoKeyOfACodeThatIsTypedAtOnce) {
  ASSERT_TRUE(start());
  ASSERT_TRUE(clickTab("行情"));
  ASSERT_TRUE(reaches([] { return shown<StockGrid>()->stockAt(0) != nullptr; }));
  // All of them reach the main window, as they do before the desktop has moved the focus.
  QWidget* window = shown<StockGrid>()->window();
  shown<StockGrid>()->setFocus();
  // There is no waiting between the keys, so Return comes before any search result need be there.
  for (const Qt::Key key : {Qt::Key_6, Qt::Key_0, Qt::Key_0, Qt::Key_0, Qt::Key_1, Qt::Key_0, Qt::Key_Return}) {
    QKeyEvent event(QEvent::KeyPress, key, {}, key == Qt::Key_Return ? QString("\r") : QString(QChar(key)));
    QCoreApplication::sendEvent(window->windowHandle(), &event);
  }
  ASSERT_TRUE(reaches([&] { return !opened.isEmpty(); }));
  EXPECT_EQ(opened, QStringList{"600010"});
  EXPECT_FALSE(shown<VyrZXGAddView>());
}
