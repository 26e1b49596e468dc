// The small buttons and marks that lie on a trend chart.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

struct TrendActions {
  Callback<> switchAuction{}, openAfterHours{};
};

// Empty for a chart that has no such switch.
QRectF auctionSwitchFrame(const TrendState& state, const TrendGeometry& geometry);

ChartLabels trendControls(const TrendPicture& picture, const TrendActions& actions);
