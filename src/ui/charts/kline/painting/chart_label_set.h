// The texts of a K-line chart other than its legends. They are made anew with each picture, in the present colours.
#pragma once

#include "ui/charts/kline/chart_state.h"
#include "ui/charts/parts/chart_labels.h"

class IndicatorPanes;
struct ChartColours;
struct UiColours;

// Scales of all panes, first and last date, highest and lowest price; none without bars.
ChartLabels klineLabels(const KlineState& state, const IndicatorPanes& panes, const ChartColours& colours,
                        const UiColours& ui);

// The background that keeps a text readable where it covers bars or lines.
QColor veilOf(const ChartColours& colours);

// The volume at the top of a volume pane, in the units of its scale.
float volumeScaleTop(const KlineState& state, const PaneGrid& grid);

// Says how prices are adjusted, where the user has the choice.
std::optional<ChartLabel> adjustmentLabel(const KlineState& state, const UiColours& ui, bool framed, int slot = 0);
// Opens and closes the chip panel, from the first slot.
std::optional<ChartLabel> chipLabel(const KlineState& state, const UiColours& ui, bool framed, bool isOpen);
// Names the vendor of live quotes from Hong Kong.
ChartLabel quoteSourceLabel(const KlineState& state, const ChartColours& colours);
