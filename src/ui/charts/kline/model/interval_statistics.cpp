/*
 * Converts a marked band of x into places in the window, and such places into the figures for
 * statistics. Places count from the window's first bar, so the window's start is added before the
 * series is read. The band's edges are passed through from the state and not recomputed from the
 * bars.
 */
#include "ui/charts/kline/model/interval_statistics.h"

#include <cmath>

#include "ui/charts/kline/chart_state.h"

std::optional<BarInterval> barsBetween(const KlineState& state, double left, double right) {
  // Written as a negation so that NaN is refused as well.
  if (!(left < right)) return std::nullopt;
  const double firstCentre = state.axis.centreOf(state.window.first), half = state.axis.halfWidth;
  // With the first centre at 10, a pitch of 8 and half bodies of 3, left = 20 gives 1.625 and so
  // place 2, whose body begins at 23. Place 1 spans 15 to 21 and is cut by the edge.
  const double first = std::max(0.0, std::ceil((left + half - firstCentre) / state.axis.pitch));
  const double last = std::min(state.window.count - 1.0, std::floor((right - half - firstCentre) / state.axis.pitch));
  return first <= last ? std::optional(BarInterval{int(first), int(last)}) : std::nullopt;
}

QVariantMap intervalFigures(const KlineState& state, BarInterval bars) {
  if (state.series.empty()) return {};
  // Places may be negative: in a window starting at bar 100, -100 is the oldest bar.
  const int oldest = -state.window.first, newest = state.series.size() - 1 - state.window.first;
  const int first = std::clamp(bars.first, oldest, newest), last = std::clamp(bars.last, first, newest);
  const auto barAt = [&](int place) { return state.series[state.window.first + place]; };
  const auto volumeAt = [&](int place) { return QString::number(barAt(place).volumn, 'f', 0); };
  const auto endAt = [&](int place, double x) {
    return QVariantMap{{"CLOSE", barAt(place).closep},
                       {"INDEX", place},
                       {"DATE", barAt(place).date},
                       {"VOL", volumeAt(place)},
                       {"XPOS", x}};
  };
  QVariantList all;
  for (int place = first; place <= last; ++place)
    all << QVariantMap{{"close", barAt(place).closep}, {"volume", volumeAt(place)}};
  // Without a marked band both positions are -1.
  const KlineInterval band = state.interval.value_or(KlineInterval{-1, -1});
  return {{"STARTDICT", endAt(first, band.left)},
          {"ENDDICT", endAt(last, band.right)},
          {"XSFLAG", state.decimals()},
          {"CLOSEVOL", all}};
}
