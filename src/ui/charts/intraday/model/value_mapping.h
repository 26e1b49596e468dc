// Where a price, a volume or an open interest stands in a trend chart, and what stands at a point of it.
// Every value keeps one point off the edges of its pane, so that a line along an edge stays visible.
#pragma once

#include <optional>

#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/intraday/model/chart_geometry.h"
#include "ui/charts/intraday/model/price_range.h"

class TrendScales {
 public:
  TrendScales() = default;
  TrendScales(const TrendState& state, const TrendGeometry& geometry, const TrendRanges& ranges);

  const TrendRanges& ranges() const { return m_ranges; }
  // One day has its previous close at half the height, with a scale of its own on either side. Several days have one
  // even scale, and so has a formula that replaces the prices and never reaches that close.
  double middlePrice() const;
  double yOfPrice(float price) const;
  float priceAt(double y) const;

  // In the first lower pane.
  double yOfVolume(double volume) const;
  double yOfInterest(double interest) const;
  double auctionBarLength(double volume) const;  // whatever its sign

 private:
  TrendRanges m_ranges;
  PaneGrid m_prices;
  QRectF m_volumePane;
};

// The price that is pinned to half the height of the price pane, if any.
std::optional<float> middlePriceOf(const TrendState& state);

// The minute under x; right of the last one that has come, that one. Nothing without minutes.
std::optional<int> heldMinuteAt(const TrendState& state, const TrendGeometry& geometry, double x);
