// What lies behind the lines of a trend chart.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

// The tint of the auction area in every pane.
void paintAuctionArea(Canvas& canvas, const TrendPicture& picture);
// Frames, level lines, time lines, and the dashed line through the middle of the prices. The dashed line leaves gaps
// for the `labels` on it, since a dash before a number looks like a minus sign.
void paintTrendGrid(Canvas& canvas, const TrendPicture& picture, std::span<const ChartLabel> labels);
