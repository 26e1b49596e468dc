// The small buttons and marks that lie on a trend chart.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

struct TrendActions {
  Callback<> switchAuction{}, openAfterHours{};
  Callback<> dayBefore{}, dayAfter{};  // of a past day
  Callback<> foldLeft{}, foldRight{};  // the panes beside the chart, or unfold them
};

struct OwnerActions {
  Callback<> chooseOverlay{}, dropOverlay{}, showSeats{}, expand{}, enterFullScreen{}, showKlines{};
};

// Empty for a chart that has no such switch.
QRectF auctionSwitchFrame(const TrendState& state, const TrendGeometry& geometry);

ChartLabels trendControls(const TrendPicture& picture, const TrendActions& actions);
// Those that the chart's mode asks for.
ChartLabels ownerControls(const TrendPicture& picture, const OwnerActions& actions);
// In the lower right corner of the first lower pane, or of the prices where there is none.
ChartLabel delayNoticeLabel(const TrendPicture& picture, const QString& text);
