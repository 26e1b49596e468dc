// The moves of the market that an owner has handed to a trend chart: a dot on the price line, and the move's name in a
// box that covers neither the line nor another box.
#pragma once

#include "ui/charts/intraday/painting/trend_picture.h"
#include "ui/charts/parts/chart_labels.h"

struct MoveMark {
  QPointF dot{};
  ChartLabel box{};  // its frame is null where there is no room
};

// Above and below the line in turn. A move at a time that has no minute is left out.
std::vector<MoveMark> moveMarksOf(const TrendPicture& picture);
void drawDpyd(Canvas& canvas, std::span<const MoveMark> marks);
