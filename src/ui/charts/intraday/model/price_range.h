// The ranges of a trend chart's prices, volumes and open interest.
#pragma once

#include "ui/charts/intraday/chart_state.h"

struct TrendRanges {
  // Both 0 while no price is known. One day's range holds the previous close, as a rule in its middle.
  double highestPrice = 0, lowestPrice = 0;
  double volume = 0;         // the top of the volume pane, with room above the highest bar
  double auctionVolume = 0;  // the same for matched and unmatched volume together
  double highestInterest = 0, lowestInterest = 0;
};

TrendRanges trendRangesOf(const TrendState& state);

// Gives a minute without a price that of the minute before, and does the same with an average that is missing or far
// off every price of the day. The first minute falls back on the close before its own day.
void mendMinutes(TrendState& state);
