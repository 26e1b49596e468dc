// What a view paints with. Coordinates count from the view's own corner, and texts stay upright.
#pragma once

#include <QColor>
#include <QFont>
#include <QList>
#include <QPointF>
#include <QRectF>
#include <QSizeF>
#include <QString>

#include "platform/geometry.h"

class QPainter;

// The system's font; sizes are in points of the screen's layout.
QFont systemFont(double size, bool bold = false);

// The size of a text that is broken into lines at `maxWidth`. An empty text has none.
QSizeF textSize(const QString& text, const QFont& font = systemFont(12), double maxWidth = 310);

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
  double thinnest() const;

  QPainter& m_painter;
  const QSizeF m_size;
  const Origin m_origin;
  QColor m_stroke = Qt::black;
  double m_width = 1;
  QList<double> m_dashes;
  QColor m_fill = Qt::white;
};
