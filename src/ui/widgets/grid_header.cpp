#include "ui/widgets/grid_header.h"

#include <QMouseEvent>
#include <QPainter>
#include <utility>

#include "platform/canvas.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/grid_rows.h"

namespace {

constexpr double kSortMarkSize = 12;

}  // namespace

NSVyrHeaderView::NSVyrHeaderView(QWidget* parent) : QHeaderView(Qt::Horizontal, parent) {
  setSectionsClickable(true);
  setHighlightSections(false);
  setMinimumSectionSize(1);
  viewport()->setAttribute(Qt::WA_Hover);
}

void NSVyrHeaderView::setHeight(double height) {
  m_height = pixelOf(height);
  setFixedHeight(m_height);
}

QSize NSVyrHeaderView::sizeHint() const { return m_height > 0 ? QSize(length(), m_height) : QHeaderView::sizeHint(); }

void NSVyrHeaderView::setSortMark(int column, SortType type) {
  if (column == m_sortColumn && type == m_sortType) return;
  m_sortColumn = column;
  m_sortType = type;
  viewport()->update();
}

double NSVyrHeaderView::widthFor(const QString& title) const {
  return textSize(title, font()).width() + kSortMarkSize + 2 * kGridCellMargin;
}

void NSVyrHeaderView::paintEvent(QPaintEvent* event) {
  QHeaderView::paintEvent(event);
  if (!m_backcolor.isValid()) return;
  const int end = length() - offset();
  QPainter(viewport()).fillRect(end, 0, std::max(0, width() - end), height(), m_backcolor);
}

bool NSVyrHeaderView::viewportEvent(QEvent* event) {
  const QEvent::Type type = event->type();
  if (type == QEvent::HoverEnter || type == QEvent::HoverMove || type == QEvent::HoverLeave) {
    const bool isInside = type != QEvent::HoverLeave;
    const int near = isInside ? logicalIndexAt(static_cast<QHoverEvent*>(event)->position().toPoint()) : -1;
    if (std::exchange(m_near, near) != near) viewport()->update();
  }
  const bool isUsed = QHeaderView::viewportEvent(event);
  // Qt's own signals leave out the edges of a title, which are for resizing.
  if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick) {
    const auto* click = static_cast<QMouseEvent*>(event);
    const int column = logicalIndexAt(click->position().toPoint());
    if (click->button() == Qt::LeftButton && column >= 0) onTitle(column);
  }
  return isUsed;
}

// The title under the pointer is as bright as the cells.
QColor NSVyrHeaderView::titleColour(int column) const {
  return m_textcolor.isValid() && column != m_near ? m_textcolor : palette().color(QPalette::Text);
}

void NSVyrHeaderView::paintSection(QPainter* painter, const QRect& rect, int column) const {
  if (!m_backcolor.isValid()) return QHeaderView::paintSection(painter, rect, column);
  painter->fillRect(rect, m_backcolor);
  const QString title = model()->headerData(column, Qt::Horizontal).toString();
  Canvas canvas(*painter, size(), Origin::topLeft);
  const QRectF cell = rect;
  if (m_gridcolor.isValid()) {
    canvas.setStroke(m_gridcolor);
    if (!title.isEmpty()) canvas.line(cell.right() - 1, cell.top(), cell.right() - 1, cell.bottom());
    if (m_btopgridflag) canvas.line(cell.topLeft(), cell.topRight());
    canvas.line(cell.left(), cell.bottom() - 1, cell.right(), cell.bottom() - 1);
  }

  // Title and mark are aligned as one.
  const QVariant wanted = model()->headerData(column, Qt::Horizontal, Qt::TextAlignmentRole);
  const int alignment = wanted.isValid() ? wanted.toInt() : int(defaultAlignment());
  const double mark = column == markedColumn() ? kSortMarkSize : 0;
  const QRectF room = cell.adjusted(kGridCellMargin + (column == 0 ? m_firstInset : 0), 0, -kGridCellMargin, 0);
  const double text = std::min(textSize(title, font()).width(), room.width() - mark);
  const double free = room.width() - text - mark;
  const double x = room.x() + (alignment & Qt::AlignRight ? free : alignment & Qt::AlignHCenter ? free / 2 : 0);
  canvas.text(title, QRectF(x, cell.y(), text + 1, cell.height()), font(), titleColour(column),
              Qt::AlignLeft | Qt::AlignVCenter, Qt::ElideRight);
  if (mark == 0) return;
  const QPixmap image = VyrUtil::GetVyrSkinImg2(
      "VyrJyPlugin_Resource", m_sortType == SortType::descending ? QAnyStringView("upd_quick") : "up_quick");
  painter->setRenderHint(QPainter::SmoothPixmapTransform);
  painter->drawPixmap(QRectF(pixelOf(x + text + 1), pixelOf(cell.center().y() - mark / 2), mark, mark), image,
                      image.rect());
}
