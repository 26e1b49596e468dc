// What a view paints with. Coordinates count from the view's own corner, and texts stay upright.
#pragma once

#include <QColor>
#include <QFont>
#include <QList>
#include <QPointF>
#include <QRectF>
#include <QSizeF>
#include <QString>
#include <span>

#include "platform/geometry.h"

class QPainter;
class QPainterPath;

// The system's font; sizes are in points of the screen's layout.
QFont systemFont(double size, bool bold = false);

// The size of a text that is broken into lines at `maxWidth`. An empty text has none.
QSizeF textSize(const QString& text, const QFont& font = systemFont(12), double maxWidth = 310);

// For outlines that are filled. A point that is not a number leaves the path as it is, and so does a line that has
// nowhere to begin. True when the outline has begun.
bool safeMoveToPoint(QPainterPath& path, double x, double y);
void safeAddLineToPoint(QPainterPath& path, double x, double y);

class Canvas {
 public:
  Canvas(QPainter& painter, const QSizeF& size, Origin origin);
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  void setStroke(const QColor& color, double width = 1, const QList<double>& dashes = {});  // lengths of lines and gaps
  void setFill(const QColor& color);

  // Level and upright lines are crisp: one of width 1 at y fills the row of pixels that begins at y.
  // A line with a coordinate that is not a number is left out.
  void line(double x1, double y1, double x2, double y2);
  void line(const QPointF& from, const QPointF& to) { line(from.x(), from.y(), to.x(), to.y()); }
  void fillRect(const QRectF& rect);
  void strokeRect(const QRectF& rect);  // along the inside

  // --- for charts, whose frames hold thousands of shapes; see also column_spans.h ---

  // A line through points that go from left to right, with the stroke. A point that is not a number leaves a gap.
  // It is painted segment by segment, and where points are closer than the line is wide as one span a column:
  // stroking a long path takes seconds.
  void polyline(std::span<const QPointF> points);
  // On whole pixels, and each at least one pixel wide and high. Those that are not numbers are left out.
  void fillRects(std::span<const QRectF> rects, const QColor& color);
  // The pixels of a stick at x, and with `halfWidth` of a bar around it. Bars of one width are equally wide wherever
  // they stand, and have their stick in the very middle.
  QRectF upright(double x, double y1, double y2, double halfWidth = 0) const;
  double pixel() const { return m_pixel; }  // of the screen, in points
  double snapped(double edge) const { return std::floor(edge / m_pixel + 0.5) * m_pixel; }

  // Nothing is cut off and nothing is broken unless `flags` say so (Qt::TextWordWrap); with `elide` a text that is too
  // wide ends in "…".
  void text(const QString& text, const QRectF& rect, const QFont& font = systemFont(12),
            const QColor& color = Qt::black, int flags = Qt::AlignLeft | Qt::AlignTop,
            Qt::TextElideMode elide = Qt::ElideNone);
  void text(const QString& text, const QPointF& at, const QFont& font = systemFont(12),
            const QColor& color = Qt::black);

  // For paths, gradients and clips, in the same coordinates; its own texts would stand on their heads
  // where a view counts from below.
  QPainter& painter() { return m_painter; }

 private:
  void crispLine(const QRectF& line, bool level);

  QPainter& m_painter;
  const QSizeF m_size;
  const Origin m_origin;
  const double m_pixel;
  QColor m_stroke = Qt::black;
  double m_width = 1;
  QList<double> m_dashes;
  QColor m_fill = Qt::white;
};
