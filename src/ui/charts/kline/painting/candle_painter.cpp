#include "ui/charts/kline/painting/candle_painter.h"

#include <vector>

#include "platform/canvas.h"
#include "platform/column_spans.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/theme/chart_colour_keys.h"

namespace {

// Closer than this, bars are one pixel wide whatever their style.
constexpr double kCrowdedPitch = 2;

// Gathers the shapes of bars of one colour, and paints them together.
class CandleShapes {
 public:
  CandleShapes(Canvas& canvas, const KlineState& state, CandleStyle style)
      : m_canvas(canvas), m_state(state), m_style(style), m_line(canvas.upright(0, 0, 0).width()) {}

  // `factor` turns the bar's prices into those of the scale.
  void add(const Analyse_Unit& bar, double x, float factor = 1) {
    const auto edge = [&](float price) { return m_canvas.snapped(m_state.scale.yOf(price * factor) - m_line / 2); };
    const double open = edge(bar.openp), close = edge(bar.closep);
    const QRectF stick = m_canvas.upright(x, edge(bar.highp), edge(bar.lowp) + m_line);
    m_outlines.push_back(stick);
    if (m_style == CandleStyle::bars) {
      constexpr double tick = 1.5;
      m_outlines.emplace_back(stick.left() - m_canvas.snapped(tick), open, m_canvas.snapped(tick), m_line);
      m_outlines.emplace_back(stick.right(), close, m_canvas.snapped(tick), m_line);
      return;
    }
    const QRectF body =
        m_canvas.upright(x, std::min(open, close), std::max(open, close) + m_line, m_state.axis.halfWidth);
    if (body.width() > stick.width()) m_outlines.push_back(body);
    const QRectF inside = body.adjusted(m_line, m_line, -m_line, -m_line);
    const double least = m_canvas.pixel() / 2;
    if (m_style == CandleStyle::hollow && bar.closep > bar.openp && inside.width() > least && inside.height() > least)
      m_insides.push_back(inside);
  }

  void paint(const QColor& colour, const QColor& background) const {
    m_canvas.fillRects(m_outlines, colour);
    m_canvas.fillRects(m_insides, background);
  }

 private:
  Canvas& m_canvas;
  const KlineState& m_state;
  const CandleStyle m_style;
  const double m_line;
  std::vector<QRectF> m_outlines, m_insides;
};

// Into {rising, falling, level}.
size_t directionOf(const Analyse_Unit& bar) { return bar.closep > bar.openp ? 0 : bar.closep < bar.openp ? 1 : 2; }

}  // namespace

void paintCandles(Canvas& canvas, const KlineState& state, const ChartColours& colours) {
  const std::array byDirection{colours.HQ_KPCOLOR, colours.HQ_KNCOLOR2, colours.HQ_LEVELCOLOR};
  const BarAxis& axis = state.axis;
  if (axis.pitch < kCrowdedPitch) {
    const PriceScale scale = state.scale;
    ColumnSpans spans(canvas);
    for (int index = axis.bars.first; index < axis.bars.end(); ++index) {
      const Analyse_Unit& bar = state.series[index];
      spans.add(axis.centreOf(index), scale.yOf(bar.highp), scale.yOf(bar.lowp), byDirection[directionOf(bar)]);
    }
    return;
  }
  const CandleShapes none(canvas, state, state.options.candles);
  std::array shapes{none, none, none};
  for (int index = axis.bars.first; index < axis.bars.end(); ++index)
    shapes[directionOf(state.series[index])].add(state.series[index], axis.centreOf(index));
  for (size_t direction = 0; direction < shapes.size(); ++direction)
    shapes[direction].paint(byDirection[direction], colours.HQ_BACKCOLOR);
}

void paintOverlayCandles(Canvas& canvas, const KlineState& state, const QColor& colour, const QColor& background) {
  const auto factor = overlayFactor(state.series.bars(), state.axis.bars, state.overlay);
  if (!factor) return;
  CandleShapes shapes(canvas, state, state.options.overlayAsBars ? CandleStyle::bars : state.options.candles);
  for (int index = state.axis.bars.first; index < state.axis.bars.end(); ++index)
    if (const Analyse_Unit* bar = GetZsUnit(state.overlay, state.series[index].date))
      shapes.add(*bar, state.axis.centreOf(index), *factor);
  shapes.paint(colour, background);
}

void paintDotLine(Canvas& canvas, const KlineState& state, const QColor& colour) {
  std::vector<QPointF> closes;
  std::vector<QRectF> dots;
  for (int index = state.axis.bars.first; index < state.axis.bars.end(); ++index) {
    const QPointF close(state.axis.centreOf(index), state.scale.yOf(state.series[index].closep));
    closes.push_back(close);
    if (state.axis.pitch >= kCrowdedPitch) dots.emplace_back(close - QPointF(1.5, 1.5), QSizeF(3, 3));
  }
  canvas.fillRects(dots, colour);
  canvas.setStroke(colour, 0.75);
  canvas.polyline(closes);
}
