// Collects the upright shapes of one line (sticks, boxes, candles) and paints them together when it goes: crisp, on
// the pixels of the chart's own candles, and one span a column where the bars stand too close to tell apart.
#pragma once

#include <QColor>
#include <QRectF>
#include <optional>
#include <vector>

#include "platform/column_spans.h"
#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/indicators/pane_look.h"

class Canvas;

// One output line on its way to the screen.
struct LinePaint {
  Canvas& canvas;
  const PaneGrid& grid;
  const PaneLook& look;
  const IndicatorLine& line;
  QColor colour;
  BarSpan bars;  // those on screen that the line has

  double width() const { return line.thickness * 0.75; }
  zb_Unit at(int bar) const { return {line, bar}; }
  // With a y that is NaN where a plain line has no value.
  QPointF pointAt(int bar) const { return {grid.xOf(bar), grid.yOf(at(bar).GetValue())}; }
};

class BarShapes {
 public:
  // `width` is that of sticks and outlines. Shapes come from left to right; one with a NaN is left out.
  BarShapes(Canvas& canvas, const PaneGrid& grid, const PaneLook& look, double width);
  explicit BarShapes(const LinePaint& paint) : BarShapes(paint.canvas, paint.grid, paint.look, paint.width()) {}
  ~BarShapes();

  void stick(double x, double y1, double y2, const QColor& colour) { box(x, y1, y2, 0, colour); }
  void box(double x, double y1, double y2, double halfWidth, const QColor& colour);
  // What lies behind shows through.
  void outline(double x, double y1, double y2, double halfWidth, const QColor& colour);
  // As wide as a candle, and hollow like a candle when it rises.
  void body(double x, double y1, double y2, bool rises);

  void candle(double x, const zb_Unit::Candle& prices);
  // From high to low, with the open as a tick to the left and the close to the right.
  void priceBar(double x, const zb_Unit::Candle& prices, double tick, const QColor& fall);

 private:
  QRectF placeOf(double x, double y1, double y2, double halfWidth) const;
  void fill(const QRectF& rect, const QColor& colour);

  Canvas& m_canvas;
  const PaneGrid& m_grid;
  const PaneLook& m_look;
  const double m_width;
  std::optional<ColumnSpans> m_spans;
  std::vector<std::pair<QColor, std::vector<QRectF>>> m_rects;
  std::vector<QRectF> m_hollows;  // painted last, in the colour of the background
};
