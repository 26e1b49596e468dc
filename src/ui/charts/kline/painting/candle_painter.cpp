/*
 * Draws the visible bars of the price pane in one of three forms. They share the axis for
 * horizontal places and the state's price scale for heights, so an overlaid index has to be scaled
 * to the security's prices first.
 */
#include "ui/charts/kline/painting/candle_painter.h"

#include <vector>

#include "platform/canvas.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/theme/chart_colour_keys.h"

namespace {

zb_Unit::Candle pricesOfBar(const Analyse_Unit& bar, float factor = 1) {
  // Candle is filled by position, so the order high, open, low, close matters.
  return {bar.highp * factor, bar.openp * factor, bar.lowp * factor, bar.closep * factor};
}

}  // namespace

void paintCandles(Canvas& canvas, const KlineState& state, const ChartColours& colours) {
  const PriceScale scale = state.scale;
  BarShapes shapes(canvas, state.axis, state.options.candles, colours.HQ_BACKCOLOR);
  for (int index = state.axis.bars.first; index < state.axis.bars.end(); ++index) {
    const zb_Unit::Candle prices = pricesOfBar(state.series[index]);
    shapes.candle(state.axis.centreOf(index), prices, scale, candleColour(prices, colours, colours.HQ_KNCOLOR2));
  }
}

void paintOverlayCandles(Canvas& canvas, const KlineState& state, const QColor& colour, const QColor& background) {
  // An index that opens at 3000 over a security that opens at 15 gets the factor 0.005, so its
  // high of 3100 is drawn at 15.5. Bars are then paired by date, and a day that the index lacks
  // stays blank.
  const auto factor = overlayFactor(state.series.bars(), state.axis.bars, state.overlay);
  if (!factor) return;
  BarShapes shapes(canvas, state.axis, state.options.overlayAsBars ? CandleStyle::bars : state.options.candles,
                   background);
  for (int index = state.axis.bars.first; index < state.axis.bars.end(); ++index)
    if (const Analyse_Unit* bar = GetZsUnit(state.overlay, state.series[index].date))
      shapes.candle(state.axis.centreOf(index), pricesOfBar(*bar, *factor), state.scale, colour);
}

void paintDotLine(Canvas& canvas, const KlineState& state, const QColor& colour) {
  std::vector<QPointF> closes;
  std::vector<QRectF> dots;
  for (int index = state.axis.bars.first; index < state.axis.bars.end(); ++index) {
    const QPointF close(state.axis.centreOf(index), state.scale.yOf(state.series[index].closep));
    closes.push_back(close);
    // Squares of 3 points, centred on the close. Below the crowded pitch only the line is left.
    if (state.axis.pitch >= BarShapes::kCrowdedPitch) dots.emplace_back(close - QPointF(1.5, 1.5), QSizeF(3, 3));
  }
  canvas.fillRects(dots, colour);
  canvas.setStroke(colour, 0.75);
  canvas.polyline(closes);
}
