// The texts of a trend chart's scales. Prices stand inside the price pane at its left edge, their changes at its right
// edge, the times in their own row.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

ChartLabels trendAxisLabels(const TrendPicture& picture);
// The right margin that the scales of the classic form need.
double classicScaleWidth(const TrendState& state, const TrendRanges& ranges);
