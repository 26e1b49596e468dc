// The look of all tables: rows with a background, grid lines, a band for the chosen one and check boxes, and cells that
// fit their text into their width.
//
//   auto* table = new GridTable;
//   table->setModel(model);
//   table->setScheme("SCGrid", "SCGridHead");   // again when the scheme has changed
//
// A model gives texts, colours and alignments in the usual roles, or all at once as a `GridCell` in `GridRole::cell`.
#pragma once

#include <QColor>
#include <QPixmap>
#include <QTableView>
#include <vector>

#include "platform/canvas.h"
#include "platform/element.h"
#include "ui/widgets/grid_header.h"

inline constexpr double kGridCellMargin = 4;

struct GridCell {
  QString text{};
  QColor color{};
  Qt::Alignment alignment = Qt::AlignRight;
  QString mark{};  // small, at the right end of the first line
  QColor markColor{};
  QString lower{};  // a second line
  QColor lowerColor{};
  bool isLowerSmall = false;
  QPixmap image{};  // in the middle, in place of the texts
};
Q_DECLARE_METATYPE(GridCell)

namespace GridRole {
inline constexpr int cell = Qt::UserRole;
inline constexpr int rowKind = Qt::UserRole + 1;  // a `TableRow::Kind` as a number, asked of the first column
}  // namespace GridRole

// The width that a cell needs in this font.
double gridCellWidth(const GridCell& cell, const QFont& font);

// What tables with check boxes are asked about a row.
struct TableRowDelegate {
  virtual bool IsRowSelflag(int /*row*/) const { return false; }       // it is ticked
  virtual bool IsRowSelflag_Fail(int /*row*/) const { return false; }  // and what was done with it has failed
  virtual bool IsEndSelflag(int /*row*/) const { return false; }       // it is the current one

 protected:
  ~TableRowDelegate() = default;
};

// How rows are painted. What has no colour is left out.
struct TableRow {
  enum class Kind {
    data,
    filler,   // background only
    closing,  // no lines between its columns
  };

  QColor m_backcolor{}, m_selcolor{}, m_gridcolor{};
  bool m_bcheckboxflag = false;  // the first 25 points hold a check box
  QColor m_ckboxcolor{}, m_ckselcolor{}, m_ckselcolor_fail{};
  Weak<TableRowDelegate> m_delegate{};

  // `frame` begins at the first column, `edges` are the right edges of the columns in the same coordinates.
  // `isNear`: the pointer is on the row.
  void draw(Canvas& canvas, const QRectF& frame, const std::vector<double>& edges, int row, Kind kind, bool isSelected,
            bool isNear = false) const;
};

// Whole rows are chosen, one at a time, and nothing is edited.
class GridTable : public Placed<QTableView> {
 public:
  GridTable();

  TableRow m_row;  // a change shows with the next `viewport()->update()`
  NSVyrHeaderView* headerView() const { return m_header; }
  // Colours, fonts and heights of rows and header from these sections of the colour and size sets.
  void setScheme(QAnyStringView rows, QAnyStringView header);
  void setRowHeights(double height);

 protected:
  void paintEvent(QPaintEvent* event) override;
  bool viewportEvent(QEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  virtual int scrolledFrom() const { return 0; }  // the columns that scroll sideways are seen from here on

 private:
  void followPointer();

  NSVyrHeaderView* const m_header;
  int m_near = -1;  // the row under the pointer
};
