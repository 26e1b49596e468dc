// What the painters of the trend chart read. The chart computes it before each paint, and nobody changes it after.
#pragma once

#include "ui/charts/intraday/chart_state.h"
#include "ui/charts/intraday/model/chart_geometry.h"
#include "ui/charts/intraday/model/time_axis.h"
#include "ui/charts/intraday/model/value_mapping.h"
#include "ui/theme/chart_colour_keys.h"
#include "ui/theme/layout_metric_keys.h"
#include "ui/theme/ui_colour_keys.h"

class Canvas;

struct TrendPicture {
  const TrendState& state;
  const TrendGeometry& geometry;
  const TrendTimeAxis& timeAxis;
  const TrendScales& scales;
  const ChartColours& colours;
  const UiColours& theme;
  const LayoutMetrics& metrics;
};
