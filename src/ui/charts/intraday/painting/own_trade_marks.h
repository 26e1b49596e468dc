// Where the user's own trades and cost price stand in the trend of one day.
#pragma once

#include "ui/charts/indicators/trade_marks.h"
#include "ui/charts/intraday/painting/trend_picture.h"

// One icon for each minute with trades. A cost outside the scale has no line.
ChartMarks trendTradeMarks(const TrendPicture& picture, const OwnHolding& holding);
