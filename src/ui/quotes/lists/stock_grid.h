// The table of a `StockSource`: cells, widths, sort marks, the chosen row, a last row that adds securities, dragging.
//
// What is chosen is a security, not a place: its mark follows it through sorting and refreshes, and is gone while the
// list doesn't hold it. A refresh never scrolls, and changes no width while the pointer is over the table.
#pragma once

#include <optional>

#include "ui/quotes/lists/stock_source.h"
#include "ui/widgets/quote_table.h"

struct StockGridDelegate {
  virtual void OnRowClicked(const StockRow& /*row*/) {}  // with either button; it is chosen by then
  virtual void OnRowOpened(const StockRow& /*row*/) {}   // a double click
  virtual void OnHeaderClicked(int /*colid*/) {}
  virtual void OnAddRowClicked() {}
  virtual void OnRowDropped(const StockKey& /*stock*/, int /*before*/) {}
  virtual void OnGridResized() {}
  virtual void OnRowsShown() {}  // the rows or their quotes have changed

 protected:
  ~StockGridDelegate() = default;
};

struct StockGridLook {
  QString rows = "SCGrid", header = "SCGridHead";  // sections of the colour and size sets
  bool fillsWidth = false;                         // the columns share the width, and nothing scrolls sideways
  bool hasTopLine = false;
  bool capsNames = false;  // a name gets no more room than six Chinese characters take
  bool hasAddRow = false;
  bool allowsDragging = false;  // while the rows are in their own order
  double height = 0;            // of rows and header, in place of the sections' own
};

class StockGrid : public NSRightClickSelTableView {
 public:
  explicit StockGrid(StockGridLook look);

  Weak<StockGridDelegate> m_delegate;
  // The source stays the caller's, and lives until another one is set or the table is gone.
  void setSource(StockSource* source);
  void changeScheme();
  // Stands in the middle while there are no rows.
  void setEmptyText(const QString& text);

  const StockRow* stockAt(int row) const;  // nullptr for what is no row of a security
  GridCell cellAt(int row, int column) const;

  const std::optional<StockKey>& chosenStock() const { return m_chosen; }
  int chosenRow() const;  // -1 while no row is marked
  void choose(std::optional<StockKey> stock);
  void scrollToRow(int row);

  // The rows that have room under the header, and those of securities that are wholly in sight.
  int GetViewShowRows() const;
  int GetFirstRow() const;
  int GetEndRow() const;
  void scrollByPages(int pages);
  // The names stay at the left edge when they would be scrolled out of sight: their column then, else -1.
  int heldColumn() const;

  void setFrame(const QRectF& frame) override;

 protected:
  void scrollContentsBy(int dx, int dy) override;
  int scrolledFrom() const override { return heldColumn() < 0 ? 0 : columnWidth(heldColumn()); }
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex&, const QEvent*) const override {
    return QItemSelectionModel::NoUpdate;
  }

 private:
  class Model;
  class NamesTitle;
  // The left button is down on a row.
  struct Press {
    StockRow row{};
    QPoint at{};
    int dropBefore = -1;  // while it is dragged
  };

  int stockCount() const;
  bool isAddRow(int row) const { return m_look.hasAddRow && row == stockCount(); }
  void OnRowsChanged();
  void markChosenRow();
  void measureColumns();
  void applyWidths();
  void placeHeldColumn();
  void paintHeldColumn(QPainter& painter) const;
  void followDrag();

  const StockGridLook m_look;
  Model* const m_model;
  NamesTitle* const m_namesTitle;
  Weak<StockSource> m_source;
  std::optional<StockKey> m_chosen;
  std::vector<double> m_needs;  // the widest that each column has had to be
  bool m_hasMeasuredQuotes = false;
  QString m_emptyText;
  std::optional<Press> m_press;
  QPoint m_pointer;
  Timer m_dragScroll;
};
