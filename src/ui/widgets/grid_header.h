// The header of all tables: a flat background, a line after every titled column, and a mark at the sorted one.
// Titles and their alignment are the model's header data.
#pragma once

#include <QColor>
#include <QHeaderView>

#include "platform/base/callback.h"

// The numbers are those of the configuration and of the quote server.
enum class SortType { none = 0, descending = 1, ascending = 2 };

class NSVyrHeaderView : public QHeaderView {
 public:
  explicit NSVyrHeaderView(QWidget* parent = nullptr);

  // A change shows with the next `viewport()->update()`. Without a background the header is Qt's own.
  QColor m_backcolor, m_gridcolor, m_textcolor;
  bool m_btopgridflag = false;  // a line along the top, too
  double m_firstInset = 0;      // what stands left of the texts in the first column

  Callback<int> onTitle;  // the title of this column was clicked; twice for a double click

  void setHeight(double height);
  void setSortMark(int column, SortType type);
  int markedColumn() const { return m_sortType == SortType::none ? -1 : m_sortColumn; }
  // What a column needs for its title and the mark.
  double widthFor(const QString& title) const;

  QSize sizeHint() const override;

 protected:
  bool viewportEvent(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void paintSection(QPainter* painter, const QRect& rect, int column) const override;

 private:
  QColor titleColour(int column) const;

  int m_height = 0;
  int m_near = -1;  // the column under the pointer
  int m_sortColumn = -1;
  SortType m_sortType = SortType::none;
};
