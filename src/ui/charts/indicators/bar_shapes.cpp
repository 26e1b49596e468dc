/*
 * Shapes become rectangles sorted by colour, and these reach the canvas only when the object is
 * destroyed, so its lifetime decides when they show. `placeOf` turns coordinates into whole pixels
 * for filled and outlined shapes alike. Where the bars are crowded, `m_spans` exists and takes the
 * shapes in place of the rectangles.
 */
#include "ui/charts/indicators/bar_shapes.h"

#include "platform/canvas.h"
#include "settings/user_settings.h"
#include "ui/theme/chart_colour_keys.h"

CandleStyle candleStyleOf(const CustomSetting& settings, bool inTrendOfStockPage) {
  // A number outside the enum counts as hollow, so 7 gives hollow. In the trend chart only `bars`
  // survives from this setting; otherwise `nklinetype_gg` decides.
  const bool isKnown = settings.nklinetype >= 0 && settings.nklinetype <= int(CandleStyle::bars);
  const CandleStyle style = isKnown ? CandleStyle(settings.nklinetype) : CandleStyle::hollow;
  if (!inTrendOfStockPage || style == CandleStyle::bars) return style;
  return settings.nklinetype_gg == 0 ? CandleStyle::solid : CandleStyle::hollow;
}

// Returns a reference to one of the arguments, so `fall` and `colours` must outlive its use.
const QColor& candleColour(const zb_Unit::Candle& prices, const ChartColours& colours, const QColor& fall) {
  return prices.close > prices.open ? colours.HQ_KPCOLOR : prices.close < prices.open ? fall : colours.HQ_LEVELCOLOR;
}

BarShapes::BarShapes(Canvas& canvas, const BarAxis& axis, CandleStyle style, const QColor& background, double width)
    : m_canvas(canvas),
      m_halfWidth(axis.halfWidth),
      m_style(style),
      m_background(background),
      m_width(std::max(canvas.snapped(width), canvas.pixel())) {
  if (axis.pitch < kCrowdedPitch) m_spans.emplace(canvas);
}

BarShapes::~BarShapes() {
  // Colours are painted in the order of their first use. The hollows must follow, or the sticks
  // would show through the candles.
  for (const auto& [colour, rects] : m_rects) m_canvas.fillRects(rects, colour);
  m_canvas.fillRects(m_hollows, m_background);
}

QRectF BarShapes::placeOf(double x, double y1, double y2, double halfWidth) const {
  if (!std::isfinite(y1 + y2)) return {};
  const double top = m_canvas.snapped(std::min(y1, y2) - m_width / 2);
  // Both edges are snapped before the width is added, so a flat shape with y1 = y2 is still
  // exactly one line high.
  const double bottom = m_canvas.snapped(std::max(y1, y2) - m_width / 2) + m_width;
  const QRectF place = m_canvas.upright(x, top, bottom, halfWidth);
  const bool isThinnerThanLine = place.width() < m_width - m_canvas.pixel() / 2;
  return isThinnerThanLine ? QRectF(m_canvas.snapped(x - m_width / 2), top, m_width, bottom - top) : place;
}

void BarShapes::fill(const QRectF& rect, const QColor& colour) {
  if (rect.isEmpty()) return;
  auto same = std::ranges::find(m_rects, colour, [](const auto& rects) { return rects.first; });
  // A new colour goes to the end, which keeps the order of painting.
  if (same == m_rects.end()) same = m_rects.insert(same, {colour, {}});
  same->second.push_back(rect);
}

void BarShapes::outline(double x, double y1, double y2, double halfWidth, const QColor& colour) {
  const QRectF place = placeOf(x, y1, y2, halfWidth);
  if (m_spans || std::min(place.width(), place.height()) <= 2 * m_width) return box(x, y1, y2, halfWidth, colour);
  fill({place.left(), place.top(), place.width(), m_width}, colour);
  fill({place.left(), place.bottom() - m_width, place.width(), m_width}, colour);
  fill({place.left(), place.top(), m_width, place.height()}, colour);
  fill({place.right() - m_width, place.top(), m_width, place.height()}, colour);
}

void BarShapes::body(double x, double y1, double y2, const QColor& colour, bool rises) {
  if (m_spans) return m_spans->add(x, y1, y2, colour);
  const QRectF place = placeOf(x, y1, y2, m_halfWidth);
  fill(place, colour);
  // An empty place gets a negative size here, so it leaves no hollow behind.
  const QRectF inside = place.adjusted(m_width, m_width, -m_width, -m_width);
  if (rises && m_style != CandleStyle::solid && std::min(inside.width(), inside.height()) > m_canvas.pixel() / 2)
    m_hollows.push_back(inside);
}

// The open points to the left, the close to the right.
void BarShapes::ticks(double x, double open, double close, const QColor& colour) {
  // If either price is missing, neither tick is drawn.
  if (!std::isfinite(open + close)) return;
  const double length = m_canvas.snapped(1.5);
  fill(placeOf(x, open, open, 0).adjusted(-length, 0, 0, 0), colour);
  fill(placeOf(x, close, close, 0).adjusted(0, 0, length, 0), colour);
}
