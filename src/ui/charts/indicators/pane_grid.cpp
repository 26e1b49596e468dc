/*
 * Turns a pane's range and scale into stretches, each a straight line from values to heights above
 * the bottom, which `mapping` gives to painters and `valueAt` reads backwards for a y.
 */
#include "ui/charts/indicators/pane_grid.h"

namespace {

// Values from `lowest` to `highest` over `height` points; `flat` is where they all stand when the two are equal.
ValueMapping::Stretch stretchOf(double lowest, double highest, double base, double height, double flat) {
  // A slope of 0 puts every value at `flat` and avoids dividing by zero.
  if (highest <= lowest) return {lowest, flat, 0};
  return {lowest, base, height / (highest - lowest)};
}

ValueMapping::Stretch wholeStretch(const PaneGrid& grid) {
  const double height = grid.rect.height();
  const auto [min, max] = grid.range;
  switch (grid.scale) {
    case PaneScale::fromBottom: return stretchOf(min, max, 0, height - 8, height - 8);
    case PaneScale::centred: return stretchOf(min, max, 4, height - 8, height / 2);
    case PaneScale::volumes: return stretchOf(0, max, 0, height, 0);
    case PaneScale::prices: break;
  }
  return stretchOf(min, max, 0, height, height / 2);
}

}  // namespace

ValueMapping PaneGrid::mapping() const {
  // An empty `middlePrice` compares as less than any number, so it gives no halves.
  const bool hasHalves = scale == PaneScale::prices && middlePrice > range.min && middlePrice < range.max;
  const double half = rect.height() / 2;
  // With a range from 9 to 12, a middle of 10 and a height of 100, 9.5 stands at 25 and 11 at 75.
  return {.lower = hasHalves ? stretchOf(range.min, *middlePrice, 0, half, half) : wholeStretch(*this),
          .upper = hasHalves ? stretchOf(*middlePrice, range.max, half, half, half) : wholeStretch(*this),
          .bottom = rect.bottom(),
          .height = rect.height(),
          .dropsOutside = dropsOutside};
}

float PaneGrid::valueAt(double y) const {
  const ValueMapping::Stretch stretch = y > rect.center().y() ? mapping().lower : mapping().upper;
  // With no slope there is nothing to invert, so any y gives the one value.
  if (stretch.pointsPerValue <= 0) return float(stretch.lowest);
  return float(stretch.lowest + (rect.bottom() - y - stretch.base) / stretch.pointsPerValue);
}

PaneScale scaleOf(ChartKind chart, const IndicatorOutput& output) {
  if (output.place != FormulaPlace::ownPane) return PaneScale::prices;
  if (output.isMacd()) return PaneScale::centred;
  return chart == ChartKind::kline && output.isVolume() ? PaneScale::volumes : PaneScale::fromBottom;
}
