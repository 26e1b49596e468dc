// Exported sheets, read back by another's reader.
#include "ui/trading/grid/grid_export.h"

#include <freexl.h>
#include <gtest/gtest.h>

#include <QFileInfo>

#include "support/test_folders.h"

namespace {

// The sheet's name, then a line for each row: texts in quotes, numbers bare, "|" after each cell.
QStringList readSheet(const QString& path) {
  const void* book = nullptr;
  const char* name = "";
  unsigned rows = 0;
  unsigned short columns = 0;
  EXPECT_EQ(freexl_open(qPrintable(path), &book), FREEXL_OK);
  // The name belongs to the open book, so it is copied into `lines` before the book is closed.
  freexl_get_worksheet_name(book, 0, &name);
  freexl_select_active_worksheet(book, 0);
  freexl_worksheet_dimensions(book, &rows, &columns);
  QStringList lines{QString::fromUtf8(name)};
  for (unsigned row = 0; row < rows; ++row) {
    QString line;
    for (unsigned short column = 0; column < columns; ++column) {
      FreeXL_CellValue cell{};
      freexl_get_cell_value(book, row, column, &cell);
      // Just shared texts and doubles leave a mark. A cell of another type reads like an empty
      // one, which makes a wrongly stored number fail the comparison.
      if (cell.type == FREEXL_CELL_SST_TEXT) line += "'" + QString::fromUtf8(cell.value.text_value) + "'";
      // Fifteen digits are what a double carries without loss, so 5000000000 is not shortened to
      // an exponent.
      if (cell.type == FREEXL_CELL_DOUBLE) line += QString::number(cell.value.double_value, 'g', 15);
      line += "|";
    }
    lines << line;
  }
  freexl_close(book);
  return lines;
}

struct GridExport : testing::Test {
  QString run(const QString& title, const QList<QStringList>& lines = {}) {
    return exportGrid({title, lines, columns, widths, rows}, path);
  }
  void add(const QString& code, const QString& amount) {
    // A row maps the number of a field to its text: 140 is the code and 154 the amount.
    rows.push_back(std::make_shared<TradeRow>(TradeRow{{140, code}, {154, amount}}));
  }

  TestFolders folders;
  QString path = QString::fromStdString(folders.root()) + "/sheet.xls";
  const TradeColumns columns{{140, "证券代码"}, {154, "金额"}};
  const std::vector<int> widths{80, 5000};
  TradeRows rows;
};

}  // namespace

TEST_F(GridExport, CodesStayTextsAndAmountsAreNumbers) {
  // 00012345 must stay a text because a number would lose its zeros, and sixteen digits because a
  // double can't be relied on to hold them. "=1+2" must not turn into a formula, and an empty
  // amount gives an empty cell.
  for (const QString& amount :
       QStringList{"-12.50", "5000000000", "00012345", "1234567890123456", "=1+2", "-", "", "0"})
    add(rows.empty() ? QString("000001") : "600000", amount);
  // The last row holds "0" but was edited, and the sheet has to show the entered 500.
  rows.back()->edits[154] = "500";
  // The message repeats the title as it is, while the name of the sheet has "_" for the slash and
  // the brackets, which Excel doesn't allow there.
  EXPECT_EQ(run("持仓/[A]", {{"人民币: 余额:1.00"}}), "导出持仓/[A]成功!");
  EXPECT_EQ(readSheet(path),
            (QStringList{"持仓__A_", "'人民币: 余额:1.00'||", "||", "'证券代码'|'金额'|", "'000001'|-12.5|",
                         "'600000'|5000000000|", "'600000'|'00012345'|", "'600000'|'1234567890123456'|",
                         "'600000'|'=1+2'|", "'600000'|'-'|", "'600000'||", "'600000'|500|"}));
  // A title that looks like a path must give a plain file name. The day and time follow with their
  // zeros kept, so 9:30:05 becomes 093005.
  EXPECT_EQ(exportFileName("../持仓", {{2026, 12, 31}, {9, 30, 5}}), "__持仓_20261231_093005.xls");
}

// Beyond 7 MB the file needs a list of its own tables of sectors.
TEST_F(GridExport, ALargeSheetIsWhole) {
  // The leading number makes each text different, so none can be stored once for several rows.
  // 4000 texts of 1000 characters at two bytes are 8,000,000 bytes.
  for (int row = 0; row < 4000; ++row) add(QString::number(row).leftJustified(1000, u'股'), QString::number(row));
  EXPECT_EQ(run({}), "导出查询成功!");
  EXPECT_GT(QFileInfo(path).size(), 7'500'000);
  const QStringList lines = readSheet(path);
  // The name of the sheet, the row of titles and 4000 rows.
  ASSERT_EQ(lines.size(), 4002);
  EXPECT_EQ(lines.last(), "'" + rows.back()->text(140) + "'|3999|");
}

TEST_F(GridExport, AFailureIsToldAndLeavesNoFile) {
  add("000001", "1");
  // An .xls sheet ends at 65536 rows, so these rows and their titles are one too many. The new
  // entries all point to the first row, which keeps the test small.
  rows.resize(65536, rows.front());
  EXPECT_TRUE(run("持仓").startsWith("导出持仓失败!"));
  EXPECT_FALSE(QFileInfo::exists(path));
  rows.resize(1);
  // The folder in this path doesn't exist, so here it is the opening of the file that fails, not
  // the size of the list.
  path += "/missing/sheet.xls";
  EXPECT_EQ(run("持仓"), "导出持仓失败!\n无法写入文件:" + path);
}
