// What lies under the bars of a K-line chart: background, frames of the panes, grid, and the band of a marked interval.
#pragma once

class Canvas;
struct ChartColours;
struct KlineState;
struct UiColours;

void paintKlineBase(Canvas& canvas, const KlineState& state, const ChartColours& colours, const UiColours& ui);
