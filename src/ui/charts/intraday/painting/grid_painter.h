// What lies behind the lines of a trend chart.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

// The tint of the auction area in every pane.
void paintAuctionArea(Canvas& canvas, const TrendPicture& picture);
// Frames, level lines, time lines, and the dashed line through the middle of the prices. That one spares the `labels`
// on it, before which a dash would read as a minus sign.
void paintTrendGrid(Canvas& canvas, const TrendPicture& picture, std::span<const ChartLabel> labels);
