// Collects upright shapes (sticks, boxes, candles) and paints them together when it is destroyed: crisp, and one span a
// column where the bars stand too close to tell apart. Prices, volumes and the figures of formulas all go through
// here, so that they stand on the same pixels.
#pragma once

#include <QColor>
#include <QRectF>
#include <optional>
#include <vector>

#include "platform/column_spans.h"
#include "ui/charts/indicators/pane_grid.h"

class Canvas;
class CustomSetting;
struct ChartColours;

enum class CandleStyle { hollow, solid, bars };  // how a rise looks; `bars` have ticks for open and close

// The trend chart of the stock page has a setting of its own for candles, in which 0 is solid.
CandleStyle candleStyleOf(const CustomSetting& settings, bool inTrendOfStockPage = false);

// `fall` is the colour of a bar that closes below its open.
const QColor& candleColour(const zb_Unit::Candle& prices, const ChartColours& colours, const QColor& fall);

class BarShapes {
 public:
  static constexpr double kThinLine = 0.75;
  static constexpr double kCrowdedPitch = 2;  // closer than this, every shape is one pixel wide

  // `width` is that of sticks and outlines. Shapes come from left to right; one with a NaN is left out.
  BarShapes(Canvas& canvas, const BarAxis& axis, CandleStyle style, const QColor& background, double width = kThinLine);
  ~BarShapes();

  void stick(double x, double y1, double y2, const QColor& colour) { box(x, y1, y2, 0, colour); }
  void box(double x, double y1, double y2, double halfWidth, const QColor& colour) {
    m_spans ? m_spans->add(x, y1, y2, colour) : fill(placeOf(x, y1, y2, halfWidth), colour);
  }
  // What lies behind shows through.
  void outline(double x, double y1, double y2, double halfWidth, const QColor& colour);
  // As wide as a candle, and hollow like a candle when it rises.
  void body(double x, double y1, double y2, const QColor& colour, bool rises);

  // `scale` is whatever gives the y of a price by `yOf`.
  void candle(double x, const zb_Unit::Candle& prices, const auto& scale, const QColor& colour) {
    const double high = scale.yOf(prices.high), low = scale.yOf(prices.low);
    stick(x, high, low, colour);
    if (m_spans || std::isnan(high + low)) return;
    if (m_style == CandleStyle::bars)
      ticks(x, scale.yOf(prices.open), scale.yOf(prices.close), colour);
    else
      body(x, scale.yOf(prices.open), scale.yOf(prices.close), colour, prices.close > prices.open);
  }

  // The pixels of a box whose outline passes through y1 and y2.
  QRectF placeOf(double x, double y1, double y2, double halfWidth) const;

 private:
  void ticks(double x, double open, double close, const QColor& colour);
  void fill(const QRectF& rect, const QColor& colour);

  Canvas& m_canvas;
  const double m_halfWidth;
  const CandleStyle m_style;
  const QColor m_background;
  const double m_width;
  std::optional<ColumnSpans> m_spans;
  std::vector<std::pair<QColor, std::vector<QRectF>>> m_rects;
  std::vector<QRectF> m_hollows;  // painted last
};
