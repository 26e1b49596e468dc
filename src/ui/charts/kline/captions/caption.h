// Which legends the K-line chart shows, for which bar and where.
#pragma once

#include <array>

#include "ui/charts/indicators/indicator_panes.h"

struct KlineState;

using KlineLegends = std::array<ChartLabels, kPaneCount>;
using KlineTitleActions = std::array<Callback<>, kPaneCount>;

// For the bar of the window's cursor; none without bars, and in a form without titles. The row of the price pane ends
// at `priceRowEnd`, before the labels that share it. While the chart shows the latest quote, the first lower pane has
// a legend for volumes only.
KlineLegends drawCaption(const KlineState& state, const IndicatorPanes& panes, double priceRowEnd,
                         const ChartColours& colours, const KlineTitleActions& onTitle);
