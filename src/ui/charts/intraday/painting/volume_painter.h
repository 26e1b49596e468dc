// What a trend chart itself paints in its first lower pane.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"

// Matched volume rises from the bottom, unmatched volume hangs from the top; the colour tells which side is left over.
void paintAuctionVolumes(Canvas& canvas, const TrendPicture& picture);
// For the forms without indicator panes: a bar a minute, and the open interest of futures and options.
void paintMinuteVolumes(Canvas& canvas, const TrendPicture& picture);
