// A workbook of one sheet as an .xls file (BIFF8 in a compound file). Cells are texts or numbers, never formulas: a
// text that begins with "=" stays a text, also when it is edited.
//
//   XlsWorkbook book("持仓");
//   book.addText(0, 0, "000001");
//   book.addNumber(0, 1, 12.5, 2);     // shows as 12.50
//   replaceFile(path, book.bytes());
#pragma once

#include <QHash>
#include <QStringList>
#include <string>

class XlsWorkbook {
 public:
  static constexpr int kRows = 65536, kColumns = 256;
  static constexpr int kLongestText = 4000;  // what one record takes

  // The name is cut to 31 characters, and loses those that a sheet's name can't have.
  explicit XlsWorkbook(const QString& sheetName);

  void setColumnWidth(int column, double points);
  // Row by row, and from left to right.
  void addText(int row, int column, const QString& text);
  void addNumber(int row, int column, double value, int decimals);

  // False when a cell lay outside the sheet or a text was too long: it is missing then.
  bool isComplete() const { return m_isComplete; }
  std::string bytes() const;

 private:
  bool takes(int row, int column);
  std::string globals(size_t sheetOffset) const;
  std::string sheet() const;

  QString m_name;
  std::string m_columns, m_cells;  // records
  QStringList m_texts;             // shared by the cells
  QHash<QString, int> m_textPlaces;
  int m_textCells = 0, m_rowEnd = 0, m_columnEnd = 0;
  bool m_isComplete = true;
};
