// The span of values that a pane shows, and the rules by which a formula's output gives it.
#pragma once

#include <optional>
#include <span>

#include "ui/charts/indicators/indicator_series.h"

struct ValueRange {
  float min = 0, max = 0;
  friend bool operator==(const ValueRange&, const ValueRange&) = default;
};

// The bars that are on screen, partly visible ones included, by their place in the chart's series.
struct BarSpan {
  int first = 0, count = 0;

  int end() const { return first + count; }
  BarSpan within(int bars) const;  // without those that a series of this length doesn't have
  // The span must lie within the column.
  std::span<const float> of(std::span<const float> column) const {
    return column.subspan(std::size_t(first), std::size_t(count));
  }
};

// The lowest and highest value that the lines draw at these bars; nothing when they draw none.
std::optional<ValueRange> drawnRange(const IndicatorOutput& output, BarSpan bars);

// The scale of a pane below the prices. MACD reaches at least as far up as down, BOLL and SAR hold the prices too,
// volumes begin at 0, and in the K-line chart a flat or empty range is widened.
ValueRange CalcMaxMin_unit(ChartKind chart, const IndicatorOutput& output, BarSpan bars, ValueRange prices);

// The scale of the price pane under its formula: one that lies over the prices widens it, unless `keepsPrices`; one
// that stands in their place replaces it.
ValueRange pricesUnder(ChartKind chart, const IndicatorOutput& output, BarSpan bars, ValueRange prices,
                       bool keepsPrices);

// What the K-line chart leaves free beyond each end of its prices, as a share of that end.
float priceMargin(ValueRange prices);
// Both ends moved outwards by that margin.
ValueRange withPriceMargin(ValueRange prices);
