#include "ui/trading/grid/grid_export.h"

#include <QFileDialog>
#include <QRegularExpression>

#include "foundation/system/replace_file.h"
#include "platform/base/notifications.h"
#include "platform/canvas.h"
#include "settings/screen_texts.h"
#include "trading/login_notices.h"
#include "ui/trading/grid/xls_workbook.h"

namespace {

QString exportTitle(const QString& menuTitle) { return menuTitle.isEmpty() ? QString("查询") : menuTitle; }

// Funds account, shareholder, security, order, contract and bank account.
bool namesSomething(int field) { return std::ranges::count(std::array{121, 123, 140, 146, 759, 1103}, field) > 0; }

void addCell(XlsWorkbook& book, int row, int column, const QString& text, bool isName) {
  if (text.isEmpty()) return;
  if (const std::optional<int> decimals = isName ? std::nullopt : GetDigLabelFlag(text))
    book.addNumber(row, column, text.toDouble(), *decimals);
  else
    book.addText(row, column, text);
}

XlsWorkbook workbookOf(const ExportedGrid& grid) {
  XlsWorkbook book(exportTitle(grid.menuTitle));
  std::vector<double> widths(grid.widths.begin(), grid.widths.end());
  int row = 0;
  for (const QStringList& line : grid.lines) {
    widths.resize(std::max(widths.size(), size_t(line.size())));
    for (int column = 0; column < line.size(); ++column) {
      addCell(book, row, column, line[column], false);
      // A line of one cell overflows into its empty neighbours, so it doesn't widen the column.
      if (line.size() > 1) widths[column] = std::max(widths[column], textSize(line[column], systemFont(16)).width());
    }
    ++row;
  }
  if (row > 0) ++row;

  for (int column = 0; column < std::ssize(widths); ++column) book.setColumnWidth(column, widths[column]);
  for (int column = 0; column < std::ssize(grid.columns); ++column)
    addCell(book, row, column, grid.columns[column].title, true);
  for (const TradeRowPtr& cells : grid.rows) {
    ++row;
    for (int column = 0; column < std::ssize(grid.columns); ++column) {
      const int field = grid.columns[column].ncolid;
      addCell(book, row, column, cells->shown(field), namesSomething(field));
    }
  }
  return book;
}

}  // namespace

std::optional<int> GetDigLabelFlag(QStringView text) {
  constexpr int kExactDigits = 15;
  if (text.startsWith(u'-')) text = text.sliced(1);
  const qsizetype point = text.indexOf(u'.');
  const qsizetype digits = std::ranges::count_if(text, [](QChar one) { return one >= u'0' && one <= u'9'; });
  if (digits == 0 || digits > kExactDigits || digits + (point >= 0) != text.size()) return std::nullopt;
  if (text.size() > 1 && text[0] == u'0' && point != 1) return std::nullopt;
  return point < 0 ? 0 : int(text.size() - point - 1);
}

QString exportFileName(const QString& menuTitle, const QDateTime& now) {
  return exportTitle(menuTitle).replace(QRegularExpression(R"(^\.+|[/\\\x00-\x1f])"), "_") +
         now.toString("_yyyyMMdd_HHmmss") + ".xls";
}

void askForExportPath(QWidget* window, const QString& menuTitle, const Callback<QString>& chosen) {
  auto* dialog = new QFileDialog(window, VyrUtil::F("导出"), QDir::homePath(), "*.xls");
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setAcceptMode(QFileDialog::AcceptSave);
  dialog->setDefaultSuffix("xls");
  dialog->selectFile(exportFileName(menuTitle, QDateTime::currentDateTime()));
  dialog->setLabelText(QFileDialog::Accept, VyrUtil::F("确 定"));
  QObject::connect(dialog, &QFileDialog::fileSelected, dialog, chosen);
  NotificationCenter::shared().observe(dialog, notice::kTradeLocked, &QDialog::reject);
  dialog->open();
}

QString exportGrid(const ExportedGrid& grid, const QString& path) {
  const QString subject = "导出" + exportTitle(grid.menuTitle);
  const XlsWorkbook book = workbookOf(grid);
  if (!book.isComplete()) return subject + "失败!\n内容超出了工作表的容量,请缩小查询范围。";
  switch (foundation::replaceFile(path.toStdString(), book.bytes())) {
    case foundation::ReplaceResult::done: return subject + "成功!";
    case foundation::ReplaceResult::diskFull: return subject + "失败!\n磁盘空间不足:" + path;
    default: return subject + "失败!\n无法写入文件:" + path;
  }
}
