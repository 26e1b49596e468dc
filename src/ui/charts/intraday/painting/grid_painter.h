// What lies behind the lines of a trend chart.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"

// The tint of the auction area in every pane.
void paintAuctionArea(Canvas& canvas, const TrendPicture& picture);
// Frames, level lines, time lines, and the dashed line through the middle of the prices.
void paintTrendGrid(Canvas& canvas, const TrendPicture& picture);
