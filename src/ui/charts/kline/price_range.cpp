/*
 * Works out which prices the visible bars span, as the basis of the price scale. extremesOf goes
 * over the security's own bars; priceRangeOf widens its result by the overlay, scaled with
 * overlayFactor, and adds the margin. All calls for one picture need the same span of bars, or
 * candles and scale no longer match.
 */
#include "ui/charts/kline/price_range.h"

#include <algorithm>
#include <cmath>

#include "ui/charts/kline/model/bar_series.h"

BarExtremes extremesOf(std::span<const Analyse_Unit> bars, BarSpan visible) {
  if (visible.count < 1) return {};
  const Analyse_Unit& first = bars[size_t(visible.first)];
  // Starts from a real bar, since a start at 0 would stay the lowest price.
  BarExtremes extremes{visible.first, visible.first, {first.lowp, first.highp}};
  for (int index = visible.first; index < visible.end(); ++index) {
    const Analyse_Unit& bar = bars[size_t(index)];
    // Strictly greater, so among equal highs the earliest bar keeps the mark; the same goes for
    // lows.
    if (bar.highp > extremes.prices.max) {
      extremes.prices.max = bar.highp;
      extremes.highest = index;
    }
    if (bar.lowp < extremes.prices.min) {
      extremes.prices.min = bar.lowp;
      extremes.lowest = index;
    }
    extremes.volume = std::max(extremes.volume, bar.volumn);
  }
  return extremes;
}

std::optional<float> overlayFactor(std::span<const Analyse_Unit> bars, BarSpan visible,
                                   std::span<const Analyse_Unit> overlay) {
  // Passes over dates that the overlay lacks and opens near 0, which can't be divided by.
  for (int index = visible.first; index < visible.end() && !overlay.empty(); ++index)
    if (const Analyse_Unit* base = GetZsUnit(overlay, bars[size_t(index)].date); base && std::abs(base->openp) > 1e-5f)
      return bars[size_t(visible.first)].openp / base->openp;
  return std::nullopt;
}

ValueRange priceRangeOf(const BarExtremes& extremes, std::span<const Analyse_Unit> bars, BarSpan visible,
                        std::span<const Analyse_Unit> overlay) {
  ValueRange range = extremes.prices;
  if (const auto factor = overlayFactor(bars, visible, overlay))
    for (int index = visible.first; index < visible.end(); ++index)
      if (const Analyse_Unit* bar = GetZsUnit(overlay, bars[size_t(index)].date))
        for (const float price : {bar->lowp * *factor, bar->highp * *factor})
          range = {std::min(range.min, price), std::max(range.max, price)};
  // Added last, so that it also surrounds the overlay. Own prices of 14 to 16 and an index of 2700
  // to 3100 at a factor of 0.005 give 13.5 to 16 before the margin.
  return withPriceMargin(range);
}
