#include "ui/charts/indicators/pane_grid.h"

#include <limits>

namespace {

constexpr double kNowhere = std::numeric_limits<double>::quiet_NaN();

// A stretch of the pane's height over which values rise evenly.
struct ScaleStretch {
  double lowest, highest;  // values
  double bottom, height;   // points above the pane's bottom
};

ScaleStretch stretchOf(const PaneGrid& grid, bool isUpperHalf) {
  const double height = grid.rect.height();
  const auto [min, max] = grid.range;
  switch (grid.scale) {
    case PaneScale::fromBottom: return {min, max, 0, height - 8};
    case PaneScale::centred: return {min, max, 4, height - 8};
    case PaneScale::volumes: return {0, max, 0, height};
    case PaneScale::prices: break;
  }
  if (!grid.middlePrice) return {min, max, 0, height};
  if (isUpperHalf) return {*grid.middlePrice, max, height / 2, height / 2};
  return {min, *grid.middlePrice, 0, height / 2};
}

}  // namespace

double PaneGrid::heightOf(float value) const {
  const ScaleStretch stretch = stretchOf(*this, middlePrice && value >= *middlePrice);
  if (stretch.highest <= stretch.lowest) {
    if (scale == PaneScale::volumes) return 0;
    return scale == PaneScale::fromBottom ? stretch.height : rect.height() / 2;
  }
  return stretch.bottom + stretch.height * (value - stretch.lowest) / (stretch.highest - stretch.lowest);
}

double PaneGrid::yOf(float value) const {
  if (!formula::isValid(value)) return kNowhere;
  const double height = heightOf(value);
  const double inside = std::max(0.5, std::min(height, rect.height() - 0.5));
  return dropsOutside && inside != height ? kNowhere : rect.bottom() - inside;
}

float PaneGrid::valueAt(double y) const {
  const ScaleStretch stretch = stretchOf(*this, y <= rect.center().y());
  if (stretch.height <= 0) return range.max;
  const double share = (rect.bottom() - y - stretch.bottom) / stretch.height;
  return float(stretch.lowest + share * (stretch.highest - stretch.lowest));
}

PaneScale scaleOf(ChartKind chart, const IndicatorOutput& output) {
  if (output.place != FormulaPlace::ownPane) return PaneScale::prices;
  if (output.isMacd()) return PaneScale::centred;
  return chart == ChartKind::kline && output.isVolume() ? PaneScale::volumes : PaneScale::fromBottom;
}
