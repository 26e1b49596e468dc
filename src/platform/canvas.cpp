/*
 * Paints in a view's own points on top of a QPainter, with the y axis turned upwards where the
 * view counts from below. The constructor saves the painter's state and the destructor restores
 * it, so the painter must outlive the canvas. Stroke and fill are kept twice: slanted lines use
 * the painter's pen, while level and upright lines and rectangles are filled with the kept
 * colours, without antialiasing. Texts undo the turn while they are painted.
 */
#include "platform/canvas.h"

#include <QApplication>
#include <QFontMetricsF>
#include <QPainter>
#include <vector>

QFont systemFont(double size, bool bold) {
  QFont font = QApplication::font();
  // Qt refuses a pixel size of 0 and would keep the application's own.
  font.setPixelSize(std::max(1, pixelOf(size)));
  font.setBold(bold);
  return font;
}

QSizeF textSize(const QString& text, const QFont& font, double maxWidth) {
  if (text.isEmpty()) return {0, 0};
  const QFontMetricsF metrics(font);
  // A single line that fits needs no layout.
  if (!text.contains(u'\n'))
    if (const double width = metrics.horizontalAdvance(text); width <= maxWidth) return {width, metrics.height()};
  // The height is only room enough for the lines. A word wider than `maxWidth` can stick out, so
  // the width is capped below.
  const QSizeF size = metrics.boundingRect(QRectF(0, 0, maxWidth, 1e6), Qt::TextWordWrap, text).size();
  return {std::min(size.width(), maxWidth), size.height()};
}

Canvas::Canvas(QPainter& painter, const QSizeF& size, Origin origin)
    : m_painter(painter),
      m_size(size),
      m_origin(origin),
      m_pixel(1 / std::max(1.0, std::abs(painter.deviceTransform().m11()))) {
  m_painter.save();
  m_painter.setRenderHint(QPainter::Antialiasing);
  if (m_origin == Origin::bottomLeft) {
    // Points are scaled first and then shifted: in a view 100 high, y = 10 becomes -10 and then
    // 90.
    m_painter.translate(0, m_size.height());
    m_painter.scale(1, -1);
  }
}

Canvas::~Canvas() { m_painter.restore(); }

void Canvas::setStroke(const QColor& color, double width, const QList<double>& dashes) {
  m_stroke = color;
  m_width = width;
  m_dashes = dashes;
  QPen pen(color, width);
  // Other caps would lengthen the dashes and eat into the gaps.
  pen.setCapStyle(Qt::FlatCap);
  if (!dashes.isEmpty()) {
    QList<double> pattern = dashes;  // Qt counts in widths of the pen
    // Lengths of 4 and 2 with a width of 2 become 2 and 1. `m_dashes` keeps the points, since
    // crispLine measures for itself.
    for (double& length : pattern) length /= std::max(width, 0.01);
    pen.setDashPattern(pattern);
  }
  m_painter.setPen(pen);
}

void Canvas::setFill(const QColor& color) {
  m_fill = color;
  m_painter.setBrush(color);
}

void Canvas::line(double x1, double y1, double x2, double y2) {
  if (!std::isfinite(x1) || !std::isfinite(y1) || !std::isfinite(x2) || !std::isfinite(y2)) return;
  const double width = std::max(m_width, m_pixel);
  // The whole points that lie before the coordinate: a width of 1 at y = 10 covers 10 to 11, a
  // width of 3 covers 9 to 12.
  const double before = std::floor(width / 2);
  if (y1 == y2) return crispLine(QRectF(std::min(x1, x2), y1 - before, std::abs(x2 - x1), width), true);
  if (x1 == x2) return crispLine(QRectF(x1 - before, std::min(y1, y2), width, std::abs(y2 - y1)), false);
  m_painter.drawLine(QPointF(x1, y1), QPointF(x2, y2));
}

void Canvas::crispLine(const QRectF& line, bool level) {
  // Bounds the number of dashes for coordinates far outside.
  const QRectF visible = line & QRectF(-1e5, -1e5, 2e5, 2e5);
  if (m_dashes.isEmpty()) {
    m_painter.setRenderHint(QPainter::Antialiasing, false);
    m_painter.fillRect(visible, m_stroke);
    m_painter.setRenderHint(QPainter::Antialiasing);
    return;
  }
  std::vector<QRectF> dashes;
  const double length = level ? visible.width() : visible.height();
  double at = 0;
  for (qsizetype i = 0; at < length; ++i) {
    // The least length keeps the loop moving when a dash is 0.
    const double dash = std::max(m_dashes[i % m_dashes.size()], 0.5);
    const double end = std::min(at + dash, length);
    // Even steps are lines, odd ones gaps: 4 and 2 over a length of 10 paint 0 to 4 and 6 to 10.
    // As `i` counts on past the end of the pattern, a single length serves as line and gap in
    // turn.
    if (i % 2 == 0)
      dashes.push_back(level ? QRectF(visible.x() + at, visible.y(), end - at, visible.height())
                             : QRectF(visible.x(), visible.y() + at, visible.width(), end - at));
    at += dash;
  }
  fillRects(dashes, m_stroke);
}

void Canvas::fillRect(const QRectF& rect) {
  m_painter.setRenderHint(QPainter::Antialiasing, false);
  m_painter.fillRect(rect, m_fill);
  m_painter.setRenderHint(QPainter::Antialiasing);
}

void Canvas::strokeRect(const QRectF& rect) {
  // In a rectangle thinner than the stroke, the sides shrink to fit inside.
  const double width = std::min({std::max(m_width, m_pixel), rect.width(), rect.height()});
  crispLine(QRectF(rect.x(), rect.y(), rect.width(), width), true);
  crispLine(QRectF(rect.x(), rect.bottom() - width, rect.width(), width), true);
  crispLine(QRectF(rect.x(), rect.y(), width, rect.height()), false);
  crispLine(QRectF(rect.right() - width, rect.y(), width, rect.height()), false);
}

void Canvas::text(const QString& text, const QRectF& rect, const QFont& font, const QColor& color, int flags,
                  Qt::TextElideMode elide) {
  if (text.isEmpty()) return;
  m_painter.save();
  QRectF place = rect;
  if (m_origin == Origin::bottomLeft) {
    // The constructor's two steps undone in reverse order; the rectangle is turned over instead.
    m_painter.scale(1, -1);
    m_painter.translate(0, -m_size.height());
    place = turnedOver(rect, m_size.height());
  }
  m_painter.setFont(font);
  m_painter.setPen(color);
  const bool shorten = elide != Qt::ElideNone;
  m_painter.drawText(place, flags | Qt::TextDontClip,
                     shorten ? QFontMetricsF(font).elidedText(text, elide, rect.width()) : text);
  // Also brings back the pen that setStroke has set.
  m_painter.restore();
}

void Canvas::text(const QString& text, const QPointF& at, const QFont& font, const QColor& color) {
  const double height = QFontMetricsF(font).height();
  // Where the view counts from below, `at` is the lower left corner of the text.
  this->text(text, QRectF(at, QSizeF(1e4, height)), font, color);
}
