// The figures above a trend chart. The landscape form has the caption of parts/quote_caption.h, a past day a line with
// its date, and the classic form a strip above each pane:
//
//   时间 10:30  价格 10.35  涨幅 3.50%
//   成交量 200  持仓量 12.5万
#pragma once

#include <optional>

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

// For the minute under the cross-hair, else for the latest quote. Empty in the forms that have none. The arrow of the
// landscape form shows whether the price stands above or below the previous close.
ChartLabels drawZsCaption(const TrendPicture& picture, std::optional<int> cursor, bool hasArrow);
