#include "ui/charts/indicators/bar_shapes.h"

#include "platform/canvas.h"

namespace {

constexpr double kClosestSeparateBars = 2;

const QColor& colourOfCandle(const zb_Unit::Candle& prices, const ChartColours& colours, const QColor& fall) {
  return prices.close > prices.open ? colours.HQ_KPCOLOR : prices.close < prices.open ? fall : colours.HQ_LEVELCOLOR;
}

}  // namespace

BarShapes::BarShapes(Canvas& canvas, const PaneGrid& grid, const PaneLook& look, double width)
    : m_canvas(canvas), m_grid(grid), m_look(look), m_width(std::max(canvas.snapped(width), canvas.pixel())) {
  if (grid.axis.pitch < kClosestSeparateBars) m_spans.emplace(canvas);
}

BarShapes::~BarShapes() {
  for (const auto& [colour, rects] : m_rects) m_canvas.fillRects(rects, colour);
  m_canvas.fillRects(m_hollows, m_look.colours.HQ_BACKCOLOR);
}

QRectF BarShapes::placeOf(double x, double y1, double y2, double halfWidth) const {
  QRectF place = m_canvas.upright(x, m_canvas.snapped(y1), m_canvas.snapped(y2), halfWidth);
  if (place.width() < m_width) place = {m_canvas.snapped(x - m_width / 2), place.y(), m_width, place.height()};
  if (place.height() < m_canvas.pixel()) place.setTop(place.bottom() - m_canvas.pixel());
  return place;
}

void BarShapes::fill(const QRectF& rect, const QColor& colour) {
  auto same = std::ranges::find(m_rects, colour, [](const auto& rects) { return rects.first; });
  if (same == m_rects.end()) same = m_rects.insert(same, {colour, {}});
  same->second.push_back(rect);
}

void BarShapes::box(double x, double y1, double y2, double halfWidth, const QColor& colour) {
  if (m_spans) return m_spans->add(x, y1, y2, colour);
  if (std::isfinite(y1 + y2)) fill(placeOf(x, y1, y2, halfWidth), colour);
}

void BarShapes::outline(double x, double y1, double y2, double halfWidth, const QColor& colour) {
  if (m_spans || !std::isfinite(y1 + y2)) return box(x, y1, y2, halfWidth, colour);
  const QRectF place = placeOf(x, y1, y2, halfWidth);
  if (std::min(place.width(), place.height()) <= 2 * m_width) return fill(place, colour);
  fill({place.left(), place.top(), place.width(), m_width}, colour);
  fill({place.left(), place.bottom() - m_width, place.width(), m_width}, colour);
  fill({place.left(), place.top(), m_width, place.height()}, colour);
  fill({place.right() - m_width, place.top(), m_width, place.height()}, colour);
}

void BarShapes::body(double x, double y1, double y2, bool rises) {
  const double halfWidth = m_grid.axis.halfWidth;
  box(x, y1, y2, halfWidth, rises ? m_look.colours.HQ_KPCOLOR : m_look.colours.HQ_KNCOLOR2);
  if (m_spans || !rises || m_look.hasSolidCandles() || !std::isfinite(y1 + y2)) return;
  const QRectF inside = placeOf(x, y1, y2, halfWidth).adjusted(m_width, m_width, -m_width, -m_width);
  if (inside.isValid()) m_hollows.push_back(inside);
}

void BarShapes::candle(double x, const zb_Unit::Candle& prices) {
  if (m_look.hasBarsForCandles()) return priceBar(x, prices, 1.5, m_look.colours.HQ_KNCOLOR2);
  const double high = m_grid.yOf(prices.high), open = m_grid.yOf(prices.open);
  const double low = m_grid.yOf(prices.low), close = m_grid.yOf(prices.close);
  if (std::isnan(high + open + low + close)) return;
  const QColor& colour = colourOfCandle(prices, m_look.colours, m_look.colours.HQ_KNCOLOR2);
  stick(x, high, low, colour);
  if (prices.close == prices.open)
    box(x, open, close, m_grid.axis.halfWidth, colour);
  else
    body(x, open, close, prices.close > prices.open);
}

void BarShapes::priceBar(double x, const zb_Unit::Candle& prices, double tick, const QColor& fall) {
  const double high = m_grid.yOf(prices.high), open = m_grid.yOf(prices.open);
  const double low = m_grid.yOf(prices.low), close = m_grid.yOf(prices.close);
  if (std::isnan(high + open + low + close)) return;
  const QColor& colour = colourOfCandle(prices, m_look.colours, fall);
  stick(x, high, low, colour);
  if (m_spans) return;
  const QRectF line = placeOf(x, high, low, 0);
  const double length = m_canvas.snapped(tick);
  fill({line.left() - length, m_canvas.snapped(open - m_width / 2), length + m_width, m_width}, colour);
  fill({line.left(), m_canvas.snapped(close - m_width / 2), length + m_width, m_width}, colour);
}
