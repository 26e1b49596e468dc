/*
 * Gives the panes of a K-line chart their legends for the bar at the window's cursor: drawCaption
 * settles a row for the pane, or skips it and leaves its legend empty, and lets IndicatorPanes
 * build the labels.
 */
#include "ui/charts/kline/captions/caption.h"

#include "ui/charts/kline/chart_state.h"

KlineLegends drawCaption(const KlineState& state, const IndicatorPanes& panes, double priceRowEnd,
                         const ChartColours& colours, const KlineTitleActions& onTitle) {
  KlineLegends legends;
  for (int pane = 0; pane < kPaneCount; ++pane) {
    QRectF row = state.layout.legends[std::size_t(pane)];
    // A classic chart that shows the latest quote leaves the lower half of the title free, so a
    // title 40 high gives the legend its last 20.
    if (pane == kPricePane && state.showsLatest() && state.mode.classic)
      row = state.layout.title.adjusted(0, state.layout.title.height() / 2, 0, 0);
    const IndicatorOutput* output = panes.output(pane);
    const bool isLatestVolume = state.showsLatest() && output && output->isVolume();
    if (row.isNull() || (state.showsLatest() && pane == kFirstLowerPane && !isLatestVolume)) continue;
    if (!state.mode.landscape) row.setLeft(row.left() + 5);
    if (pane == kPricePane) row.setRight(priceRowEnd);
    legends[std::size_t(pane)] = panes.legend(pane, state.window.cursor,
                                              {.row = row,
                                               .onTitle = onTitle[std::size_t(pane)],
                                               .isLandscape = state.mode.landscape,
                                               .isPlain = isLatestVolume},
                                              colours);
  }
  return legends;
}
