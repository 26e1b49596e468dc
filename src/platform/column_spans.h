// Paints upright lines that stand closer together than pixels: all that fall into one column of pixels become one
// span, in the colour of the longest. That takes a tenth of the time of painting each, and looks the same.
//
//   ColumnSpans sticks(canvas);
//   for (int bar = first; bar < end; ++bar) sticks.add(xOf(bar), zero, yOf(bar), colourOf(bar));
//
// Lines that stand further apart are painted each by itself, one pixel wide. Whoever needs two colours in a column,
// above and below zero, uses two of these.
#pragma once

#include <QColor>
#include <QRectF>
#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

class Canvas;

class ColumnSpans {
 public:
  explicit ColumnSpans(Canvas& canvas);
  ~ColumnSpans();  // paints
  ColumnSpans(const ColumnSpans&) = delete;
  ColumnSpans& operator=(const ColumnSpans&) = delete;

  // From left to right. A line with a coordinate that is not a number is left out.
  void add(double x, double y1, double y2, const QColor& color) {
    if (!std::isfinite(x + y1 + y2)) return;
    if (y1 > y2) std::swap(y1, y2);
    if (x < m_left || x >= m_right) beginColumn(x);
    m_top = std::min(m_top, y1);
    m_bottom = std::max(m_bottom, y2);
    if (y2 - y1 < m_longest) return;
    m_longest = y2 - y1;
    m_color = color;
  }

 private:
  void beginColumn(double x);
  void endColumn();

  Canvas& m_canvas;
  const double m_pixel;
  double m_left = 0, m_right = 0, m_top = 0, m_bottom = 0;
  double m_longest = -1;  // negative before the first line
  QColor m_color;
  std::vector<std::pair<QColor, std::vector<QRectF>>> m_spans;  // by colour
};
