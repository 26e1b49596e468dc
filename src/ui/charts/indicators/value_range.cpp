/*
 * Works out the vertical scale of a chart pane from the values that a formula draws on the visible
 * bars. `drawnRange` gathers the lowest and highest of these, and the functions for the lower
 * panes and the price pane adjust that span by the kind of chart and formula. Nothing is stored
 * between calls, so a scale has to be computed again whenever the bars, the output or the prices
 * change.
 */
#include "ui/charts/indicators/value_range.h"

#include <algorithm>

namespace {

ValueRange unitedRange(ValueRange a, ValueRange b) { return {std::min(a.min, b.min), std::max(a.max, b.max)}; }

ValueRange openedWhenFlat(ValueRange range) {
  if (range.max - range.min >= 0.00001f) return range;
  if (range.max == 0 && range.min == 0) return {0, 0.0102f};
  // A flat line at 10 gets 0.8 to 10.2. At -10 the two products are -0.8 and -10.2, in the wrong
  // order, hence the min and max below.
  const float near = float(range.min * 0.08), far = float(range.max * 1.02);
  return {std::min(near, far), std::max(near, far)};
}

// An end of the range that the formula has extended gets the margin twice, the other end once.
ValueRange widenedPrices(ValueRange prices, ValueRange drawn) {
  // Prices of 10 to 11 under a line reaching 12 unite to 10 to 12, spaced to 9.9 to 12.12. Only
  // the upper end was extended, so 10 to 12.12 goes on to the second margin and ends as 9.9 to
  // about 12.24.
  const ValueRange united = unitedRange(prices, drawn);
  if (united == prices) return prices;
  const ValueRange spaced = withPriceMargin(united);
  return withPriceMargin(
      {united.min < prices.min ? spaced.min : prices.min, united.max > prices.max ? spaced.max : prices.max});
}

}  // namespace

BarSpan BarSpan::within(int bars) const {
  // With 5 bars, a span of 10 from -2 becomes 0 to 5, and one that starts at 8 becomes empty at 5.
  const int from = std::clamp(first, 0, bars);
  return {from, std::clamp(end(), from, bars) - from};
}

std::optional<ValueRange> drawnRange(const IndicatorOutput& output, BarSpan bars) {
  constexpr float kLargest = std::numeric_limits<float>::max();
  // The range starts inside out, so the first valid value sets both ends; if none comes, it stays
  // so and the result is empty.
  ValueRange range{kLargest, -kLargest};
  const auto include = [&](float value) {
    if (formula::isValid(value)) range = unitedRange(range, {value, value});
  };
  // Must precede `of`, which doesn't check that the span fits the column.
  bars = bars.within(output.bars);
  for (const IndicatorLine& line : output.lines) {
    if (line.style == LineStyle::hidden || line.columns.empty()) continue;
    if (line.drawing == Drawing::value) {
      const bool hasSticks = line.style == LineStyle::volumeSticks || line.style == LineStyle::colourSticks;
      const bool standsOnZero = hasSticks && output.place == FormulaPlace::ownPane && !output.isMacd();
      for (const float value : bars.of(line.columns.front())) {
        include(value);
        // Zero joins only along with a valid value, so a column without any still counts as
        // drawing nothing.
        if (standsOnZero && formula::isValid(value)) include(0);
      }
      continue;
    }
    for (int bar = bars.first; bar < bars.end(); ++bar) {
      include(zb_Unit(line, bar).GetValue_Min());
      include(zb_Unit(line, bar).GetValue_Max());
    }
  }
  return range.min <= range.max ? std::optional(range) : std::nullopt;
}

ValueRange CalcMaxMin_unit(ChartKind chart, const IndicatorOutput& output, BarSpan bars, ValueRange prices) {
  if (chart == ChartKind::trend && output.isSar()) return {};
  const std::optional<ValueRange> drawn = drawnRange(output, bars);
  ValueRange range = drawn.value_or(ValueRange{});
  // -3 to 1 becomes -3 to 3, while -1 to 3 stays as it is.
  if (output.isMacd()) range.max = std::max(std::abs(range.max), std::abs(range.min));
  if (output.isVolume()) range.min = 0;
  // Starts again from what was drawn: with nothing drawn, the 0 to 0 used above would pull the
  // scale down to zero.
  if (output.followsPrices()) range = unitedRange(drawn.value_or(prices), prices);
  return chart == ChartKind::kline ? openedWhenFlat(range) : range;
}

ValueRange pricesUnder(ChartKind chart, const IndicatorOutput& output, BarSpan bars, ValueRange prices,
                       bool keepsPrices) {
  const std::optional<ValueRange> drawn = drawnRange(output, bars);
  if (!drawn) return prices;
  if (output.place == FormulaPlace::inPlaceOfPrices) {
    if (chart == ChartKind::kline) return withPriceMargin(openedWhenFlat(*drawn));
    return drawn->min < drawn->max ? *drawn : prices;
  }
  if (keepsPrices) return prices;
  if (chart == ChartKind::kline) return widenedPrices(prices, *drawn);
  // A drawn range of exactly 0 to 0 is ignored, since uniting it would stretch the prices down to
  // zero.
  return *drawn == ValueRange{} ? prices : unitedRange(prices, *drawn);
}

float priceMargin(ValueRange prices) {
  // Keeps the division below from a zero or negative divisor.
  if (prices.min <= 0.01f) return 0.00015f;
  const float spread = (prices.max - prices.min) / prices.min;
  return spread >= 0.1 ? 0.01f : spread >= 0.01 ? 0.0015f : spread >= 0.0001 ? 0.00015f : spread;
}

ValueRange withPriceMargin(ValueRange prices) {
  const float margin = priceMargin(prices);
  // The absolute values make a negative end move outwards too.
  return {prices.min - margin * std::abs(prices.min), prices.max + margin * std::abs(prices.max)};
}
