#include "ui/widgets/grid_rows.h"

#include <QGuiApplication>
#include <QPaintEvent>
#include <QPainter>
#include <QStyledItemDelegate>

#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"

namespace {

constexpr double kChosenMark = 2;
constexpr int kSmallestCellFont = 9;

QFont smallerFont(QFont font, int points) {
  font.setPixelSize(std::max(kSmallestCellFont, QFontInfo(font).pixelSize() - points));
  return font;
}

double cellTextWidth(const QString& text, const QFont& font) {
  return text.isEmpty() ? 0 : QFontMetricsF(font).horizontalAdvance(text);
}

double markWidth(const GridCell& cell, const QFont& font) {
  return cell.mark.isEmpty() ? 0 : cellTextWidth(cell.mark, smallerFont(font, 3)) + 2;
}

// A text that is too wide gets a smaller font, and as a last resort an ellipsis.
void drawFitted(QPainter& painter, const QString& text, const QRectF& rect, QFont font, const QColor& color,
                Qt::Alignment alignment) {
  if (text.isEmpty()) return;
  double width = cellTextWidth(text, font);
  while (width > rect.width() && QFontInfo(font).pixelSize() > kSmallestCellFont) {
    font = smallerFont(font, 1);
    width = cellTextWidth(text, font);
  }
  const QFontMetricsF metrics(font);
  const double free = std::max(0.0, rect.width() - width);
  const double x = rect.x() + (alignment & Qt::AlignRight ? free : alignment & Qt::AlignHCenter ? free / 2 : 0);
  painter.setFont(font);
  painter.setPen(color);
  painter.drawText(QPointF(pixelOf(x), pixelOf(rect.center().y() - metrics.height() / 2 + metrics.ascent())),
                   width > rect.width() ? metrics.elidedText(text, Qt::ElideRight, rect.width()) : text);
}

GridCell gridCellAt(const QModelIndex& index) {
  if (const QVariant whole = index.data(GridRole::cell); whole.canConvert<GridCell>()) return whole.value<GridCell>();
  const QVariant color = index.data(Qt::ForegroundRole), alignment = index.data(Qt::TextAlignmentRole);
  return {.text = index.data().toString(),
          .color = color.typeId() == QMetaType::QBrush ? color.value<QBrush>().color() : color.value<QColor>(),
          .alignment = alignment.isValid() ? Qt::Alignment(alignment.toInt()) : Qt::AlignLeft,
          .image = index.data(Qt::DecorationRole).value<QPixmap>()};
}

// Paints what a cell holds; the table has painted the row below it.
class GridCellDelegate : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    const GridCell cell = gridCellAt(index);
    const QRectF rect = QRectF(option.rect).adjusted(kGridCellMargin, 0, -kGridCellMargin, -1);
    if (!cell.image.isNull()) {
      const QSizeF size = cell.image.deviceIndependentSize();
      painter->drawPixmap(pixelOf(rect.center().x() - size.width() / 2), pixelOf(rect.center().y() - size.height() / 2),
                          cell.image);
      return;
    }
    const QVariant ownFont = index.data(Qt::FontRole);
    const QFont font = ownFont.isValid() ? ownFont.value<QFont>() : option.font;
    const auto colorOf = [&](const QColor& color) {
      return color.isValid() ? color : option.palette.color(QPalette::Text);
    };
    QRectF line = rect;
    if (!cell.lower.isEmpty()) {
      line = QRectF(rect.x(), rect.y() + 1, rect.width(), rect.height() / 2);
      drawFitted(*painter, cell.lower, line.translated(0, line.height() - 2),
                 cell.isLowerSmall ? smallerFont(font, 1) : font, colorOf(cell.lowerColor), cell.alignment);
    }
    if (!cell.mark.isEmpty())
      drawFitted(*painter, cell.mark, line, smallerFont(font, 3), colorOf(cell.markColor), Qt::AlignRight);
    drawFitted(*painter, cell.text, line.adjusted(0, 0, -markWidth(cell, font), 0), font, colorOf(cell.color),
               cell.alignment);
  }
};

void drawCheckBox(Canvas& canvas, const TableRow& look, const QPointF& corner, int row) {
  constexpr double thickness = 2;
  if (look.m_ckboxcolor.isValid()) {
    canvas.setStroke(look.m_ckboxcolor);
    canvas.strokeRect(QRectF(corner, QSizeF(15, 15)));
  }
  if (!send(look.m_delegate, &TableRowDelegate::IsRowSelflag, row)) return;
  const auto stroke = [&](QPointF from, QPointF to) { canvas.line(corner + from, corner + to); };
  if (look.m_ckselcolor_fail.isValid() && send(look.m_delegate, &TableRowDelegate::IsRowSelflag_Fail, row)) {
    canvas.setStroke(look.m_ckselcolor_fail, thickness);
    stroke({4, 4}, {11, 11});
    stroke({4, 11}, {11, 4});
  } else if (look.m_ckselcolor.isValid()) {
    canvas.setStroke(look.m_ckselcolor, thickness);
    stroke({3.5, 7.5}, {6.5, 10.5});
    stroke({6.5, 10.5}, {11.5, 4.5});
  }
}

}  // namespace

double gridCellWidth(const GridCell& cell, const QFont& font) {
  const double lower = cellTextWidth(cell.lower, cell.isLowerSmall ? smallerFont(font, 1) : font);
  return std::ceil(std::max(cellTextWidth(cell.text, font) + markWidth(cell, font), lower)) + 2 * kGridCellMargin;
}

void TableRow::draw(Canvas& canvas, const QRectF& frame, const std::vector<double>& edges, int row, Kind kind,
                    bool isSelected, bool isNear) const {
  if (m_backcolor.isValid()) {
    canvas.setFill(m_backcolor);
    canvas.fillRect(frame);
  }
  if (isNear && !isSelected && kind != Kind::filler && m_selcolor.isValid()) {
    QColor tint = m_selcolor;
    tint.setAlphaF(0.4f);
    canvas.setFill(tint);
    canvas.fillRect(QRectF(frame.topLeft(), QPointF(edges.empty() ? frame.x() + 100 : edges.back(), frame.bottom())));
  }
  if (kind == Kind::filler) return;
  const double end = edges.empty() ? frame.x() + 100 : edges.back();
  if (m_gridcolor.isValid()) {
    canvas.setStroke(m_gridcolor);
    canvas.line(frame.x(), frame.bottom() - 1, end, frame.bottom() - 1);
    for (const double edge : edges)
      if (kind == Kind::data || edge == end) canvas.line(edge - 1, frame.top(), edge - 1, frame.bottom());
  }
  const bool isCurrent = !m_bcheckboxflag || send(m_delegate, &TableRowDelegate::IsEndSelflag, row);
  if (isSelected && isCurrent && m_selcolor.isValid()) {
    canvas.setFill(m_selcolor);
    canvas.fillRect(QRectF(frame.x(), frame.y(), end - frame.x(), frame.height()));
    canvas.setFill(QGuiApplication::palette().color(QPalette::Highlight));
    canvas.fillRect(QRectF(frame.x(), frame.y(), kChosenMark, frame.height()));
  }
  if (m_bcheckboxflag) drawCheckBox(canvas, *this, {frame.x() + 5, std::floor(frame.center().y() - 7.5)}, row);
}

GridTable::GridTable() : m_header(new NSVyrHeaderView(this)) {
  setHorizontalHeader(m_header);
  setItemDelegate(new GridCellDelegate(this));
  verticalHeader()->hide();
  verticalHeader()->setMinimumSectionSize(1);
  verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
  setFrameShape(QFrame::NoFrame);
  setShowGrid(false);
  setWordWrap(false);
  setCornerButtonEnabled(false);
  setTabKeyNavigation(false);
  setEditTriggers(NoEditTriggers);
  setSelectionBehavior(SelectRows);
  setSelectionMode(SingleSelection);
  viewport()->setAttribute(Qt::WA_Hover);
  setHorizontalScrollMode(ScrollPerPixel);
  setVerticalScrollMode(ScrollPerItem);
  // A click on a header sorts or does nothing; it never chooses a column.
  disconnect(m_header, SIGNAL(sectionPressed(int)), this, nullptr);
  disconnect(m_header, SIGNAL(sectionEntered(int)), this, nullptr);
}

void GridTable::setScheme(QAnyStringView rows, QAnyStringView header) {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  const VyrSizeSet& sizes = VyrSizeSet::sharedInstance();
  m_row.m_backcolor = colors.GetColor(rows, "BackColor");
  m_row.m_selcolor = colors.GetColor(rows, "BackColor_Sel");
  m_row.m_gridcolor = colors.GetColor(rows, "DivideColor");
  m_header->m_backcolor = colors.GetColor(header, "BackColor");
  m_header->m_textcolor = colors.GetColor(header, "CtrlTxtColor");
  m_header->m_gridcolor =
      colors.ColorExist(header, "DownLineColor") ? colors.GetColor(header, "DownLineColor") : m_row.m_gridcolor;
  setFont(sizes.GetBoldFont(rows, "Font"));
  m_header->setFont(sizes.GetBoldFont(header, "Font"));
  m_header->setHeight(sizes.GetSize(header, "Height"));
  setRowHeights(sizes.GetSize(rows, "Height"));
  m_header->viewport()->update();
  viewport()->update();
}

void GridTable::setRowHeights(double height) {
  if (pixelOf(height) != verticalHeader()->defaultSectionSize())
    verticalHeader()->setDefaultSectionSize(std::max(1, pixelOf(height)));
}

void GridTable::followPointer() {
  const int near = viewport()->underMouse() ? rowAt(viewport()->mapFromGlobal(QCursor::pos()).y()) : -1;
  if (std::exchange(m_near, near) != near) viewport()->update();
}

bool GridTable::viewportEvent(QEvent* event) {
  const QEvent::Type type = event->type();
  if (type == QEvent::HoverEnter || type == QEvent::HoverMove || type == QEvent::HoverLeave) followPointer();
  return Placed::viewportEvent(event);
}

// Other rows come under a pointer that stands still.
void GridTable::scrollContentsBy(int dx, int dy) {
  Placed::scrollContentsBy(dx, dy);
  if (dy != 0) followPointer();
}

// Rows and cells are painted here, and only the visible ones: Qt's own painting would put its highlight over the rows.
void GridTable::paintEvent(QPaintEvent* event) {
  QPainter painter(viewport());
  const QRect area = event->rect();
  if (m_row.m_backcolor.isValid()) painter.fillRect(area, m_row.m_backcolor);
  if (!model()) return;
  std::vector<int> columns;
  std::vector<double> edges;
  for (int place = 0; place < m_header->count(); ++place) {
    const int column = m_header->logicalIndex(place), x = columnViewportPosition(column);
    if (isColumnHidden(column)) continue;
    edges.push_back(x + columnWidth(column));
    if (x <= area.right() && edges.back() > area.left()) columns.push_back(column);
  }
  QStyleOptionViewItem option;
  initViewItemOption(&option);
  const int start = scrolledFrom();
  for (int row = std::max(0, rowAt(area.top())); row < model()->rowCount(); ++row) {
    if (isRowHidden(row)) continue;
    const int y = rowViewportPosition(row), height = rowHeight(row), left = -m_header->offset();
    if (y > area.bottom()) break;
    {
      Canvas canvas(painter, viewport()->size(), Origin::topLeft);
      m_row.draw(canvas, QRectF(left, y, viewport()->width() - left, height), edges, row,
                 TableRow::Kind(model()->index(row, 0).data(GridRole::rowKind).toInt()),
                 selectionModel()->isRowSelected(row), row == m_near);
    }
    for (const int column : columns) {
      const QModelIndex index = model()->index(row, column);
      const int inset = column == 0 ? int(m_header->m_firstInset) : 0;
      // At the edges a text fits into what is seen of its cell: 3029.30 without its first digit is another price.
      option.rect = QRect(columnViewportPosition(column) + inset, y, columnWidth(column) - inset, height)
                        .intersected({start, y, viewport()->width() - start, height});
      if (option.rect.isEmpty()) continue;
      itemDelegateForIndex(index)->paint(&painter, option, index);
    }
  }
}
