// Where the panes and rows of a trend chart lie, and where a minute stands. The price pane is four rows high, every
// lower pane one:
//
//   left        left + auctionWidth        right
//    | 竞价                                   |   title row
//    | auction   | pane 0                    |
//    |           09:30              15:00    |   time row
//    |           | legend, pane 1            |
//    |           | legend, pane 2 ...        |
#pragma once

#include <QRectF>
#include <array>

#include "ui/charts/indicators/pane_formula.h"
#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/intraday/chart_state.h"

struct TrendGeometry {
  static constexpr double kLegendHeight = 19;

  double left = 0, right = 0;  // of the plot, the auction area included
  double auctionWidth = 0;
  double rowHeight = 0;
  double minuteStep = 1;
  // Without the auction area. A pane that doesn't show is empty.
  std::array<QRectF, kPaneCount> panes{};
  QRectF timeRow{}, tabRow{};
  QRectF caption{}, sidePanel{};  // empty in the forms without them

  const QRectF& pricePane() const { return panes[0]; }
  QRectF volumePane() const;  // the first lower pane that shows
  QRectF withAuction(const QRectF& pane) const { return {left, pane.top(), right - left, pane.height()}; }

  // Where so many trading minutes have passed.
  double xOfOffset(double minutes) const { return left + auctionWidth + minutes * minuteStep; }
  // The same for the point of a minute, which stays off the left edge and never passes the right one.
  double xOfMinute(int index) const;
  BarAxis axisOfMinutes(int count) const { return {.bars = {0, count}, .firstX = xOfOffset(0), .pitch = minuteStep}; }
  // The nearest minute, from 0 on; it may not have come yet.
  int minuteAt(double x) const;
  // The auction area spans 09:15 to 09:25.
  double xOfAuctionSecond(int secondOfDay) const;
};

// The trading minutes across the plot: of one day, or of all days that were asked for.
int minutesAcross(const TrendState& state);

// `scaleWidth` is the right margin of the classic form.
TrendGeometry trendGeometryOf(const TrendState& state, const QSizeF& viewSize, double scaleWidth = 35);
