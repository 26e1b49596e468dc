// The times below a trend chart and its upright grid lines. Each kind of market has its own choice of times; where a
// time stands always follows from the security's trading sessions, so a label never names another minute than the
// one above it.
#pragma once

#include <QString>
#include <vector>

#include "ui/charts/intraday/chart_state.h"
#include "ui/charts/intraday/model/chart_geometry.h"

struct TrendTimeLabel {
  QString text{};
  double left = 0, width = 0;
  Qt::AlignmentFlag alignment = Qt::AlignHCenter;  // the side of the text that stands at its time
};

struct TrendTimeAxis {
  std::vector<double> lines{};           // from the left, those of the auction area included
  std::vector<TrendTimeLabel> labels{};  // from the left; inside the plot, and none touches another
};

TrendTimeAxis trendTimeAxisOf(const TrendState& state, const TrendGeometry& geometry);

// 570 is "09:30"; minutes go on past midnight, so 1500 is "01:00".
QString minuteOfDayText(int minute);
// 20240305 is "03-05"; empty for what is no date.
QString monthAndDayText(int date);
