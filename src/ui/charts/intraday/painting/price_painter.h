// What a trend chart paints in its price pane.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"

// The gradient below the price line. It is opaque, so it comes right after the background.
void paintPriceArea(Canvas& canvas, const TrendPicture& picture);
// The match prices of the opening auction, with a dot each where there is room.
void paintAuctionPrices(Canvas& canvas, const TrendPicture& picture);
// The lead bars of an index, the price line and the average line.
void paintPriceLines(Canvas& canvas, const TrendPicture& picture);
