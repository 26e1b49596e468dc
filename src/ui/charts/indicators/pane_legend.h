// The row above a pane: the formula's name with its parameters, then the values of its lines at one bar, each in the
// colour of its line.
//
//   MACD(12,26,9)  DIF 0.35  DEA 0.21  MACD 0.28
//
// A value that has no room is left out, and a shorter one after it may take its place.
#pragma once

#include <QRectF>

#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/indicators/pane_look.h"
#include "ui/charts/parts/chart_labels.h"

struct LegendPlace {
  QRectF row{};              // from where the title begins to where the last value must end
  Callback<> onTitle{};      // opens the choice of formulas; without it the title has no arrow
  bool isLandscape = false;  // there the values show even when the settings lay legends over their panes
  // For the volume legend of the latest quote: skips missing values, and stops at the first one that has no room.
  bool isPlain = false;
};

// The title, then one label for each value that is shown. A bar that the output doesn't have stands for its last.
ChartLabels legendOf(ChartKind chart, int pane, const IndicatorOutput& output, int bar, const LegendPlace& place,
                     const PaneLook& look);

// The trend chart writes the ends of a pane's scale into its left corners; of volumes, which begin at 0, the upper one.
ChartLabels rangeLabelsOf(const IndicatorOutput& output, const PaneGrid& grid, const PaneLook& look);
