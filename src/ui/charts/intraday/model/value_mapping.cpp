/*
 * Turns prices, volumes and open interest into y positions on a trend chart, and a y or an x back
 * into a price or a minute. The constructor fixes the ranges and both panes. Prices then go
 * through the shared pane grid, while volume and interest are plain shares of the lower pane's
 * height, measured up from its bottom.
 */
#include "ui/charts/intraday/model/value_mapping.h"

#include <algorithm>
#include <cmath>

namespace {

// Min over max, since std::clamp is undefined when its bounds cross, as they do in a pane less
// than two points high.
double insidePane(double y, const QRectF& pane) { return std::min(std::max(y, pane.top() + 1), pane.bottom() - 1); }

double shareOf(double part, double whole) { return whole > 0 ? part / whole : 0; }

}  // namespace

TrendScales::TrendScales(const TrendState& state, const TrendGeometry& geometry, const TrendRanges& ranges)
    : m_ranges(ranges),
      m_prices{.chart = ChartKind::trend,
               .rect = geometry.pricePane(),
               .range = {.min = float(ranges.lowestPrice), .max = float(ranges.highestPrice)},
               .scale = PaneScale::prices,
               .middlePrice = middlePriceOf(state)},
      m_volumePane(geometry.volumePane()) {}

double TrendScales::middlePrice() const { return priceAt(m_prices.rect.center().y()); }

double TrendScales::yOfPrice(float price) const {
  // A flat range has no span to divide by, so its one price lies on the centre line, and priceAt
  // answers with it for any y.
  if (m_prices.range.max == m_prices.range.min) return m_prices.rect.center().y();
  return insidePane(m_prices.yOf(price), m_prices.rect);
}

float TrendScales::priceAt(double y) const {
  return m_prices.range.max == m_prices.range.min ? m_prices.range.max : m_prices.valueAt(y);
}

double TrendScales::yOfVolume(double volume) const {
  return insidePane(m_volumePane.bottom() - shareOf(volume, m_ranges.volume) * m_volumePane.height(), m_volumePane);
}

double TrendScales::yOfInterest(double interest) const {
  const double share = shareOf(interest - m_ranges.lowestInterest, m_ranges.highestInterest - m_ranges.lowestInterest);
  return insidePane(m_volumePane.bottom() - share * m_volumePane.height(), m_volumePane);
}

// Measured down from the top of the pane: -50 against a largest 200 in a pane 100 high gives 25.
// Even a zero volume keeps a length of 1 there.
double TrendScales::auctionBarLength(double volume) const {
  const double length = shareOf(std::abs(volume), m_ranges.auctionVolume) * m_volumePane.height();
  return insidePane(m_volumePane.top() + length, m_volumePane) - m_volumePane.top();
}

std::optional<float> middlePriceOf(const TrendState& state) {
  const bool isCentred = !state.mode.showsSeveralDays() && state.previousClose() >= kLeastTrendPrice;
  return isCentred ? std::optional(state.previousClose()) : std::nullopt;
}

std::optional<int> heldMinuteAt(const TrendState& state, const TrendGeometry& geometry, double x) {
  if (state.series.minutes.empty()) return std::nullopt;
  return std::min(geometry.minuteAt(x), int(state.series.minutes.size()) - 1);
}
