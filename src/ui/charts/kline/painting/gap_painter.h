// Gaps in the prices that no later visible bar has closed. Each is a band from its bar to the right edge of the pane.
#pragma once

#include <span>
#include <vector>

#include "ui/charts/indicators/value_range.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/charts/records/kline_bar.h"

struct ChartColours;
struct KlineState;

struct PriceGap {
  int bar = 0;  // the one before the jump
  bool isUp = false;
  ValueRange prices{};  // what is still open

  bool operator==(const PriceGap&) const = default;
};

// The newest first.
std::vector<PriceGap> openGaps(std::span<const Analyse_Unit> bars, BarSpan visible, int most);
// Those that the chart marks as it is set.
std::vector<PriceGap> markedGaps(const KlineState& state);

void paintGaps(Canvas& canvas, const KlineState& state, std::span<const PriceGap> gaps, const QColor& colour);
// "12.56-12.34" below the band of a gap up, above that of a gap down. A text that would cover one of `taken` or that
// of a newer gap changes sides, or is left out.
ChartLabels gapLabels(const KlineState& state, std::span<const PriceGap> gaps, const ChartColours& colours,
                      std::span<const ChartLabel> taken);
