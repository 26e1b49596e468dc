// Where bar i and value v stand in a pane. Painters, scale texts and the cross-hair all ask here.
#pragma once

#include <QRectF>
#include <algorithm>
#include <limits>
#include <optional>

#include "ui/charts/indicators/value_range.h"

// The horizontal axis, the same for all panes of a chart.
struct BarAxis {
  BarSpan bars;
  double firstX = 0;     // the centre of bar `bars.first`
  double pitch = 1;      // from one bar to the next
  double barWidth = 0;   // of a candle as the zoom gives it; 0 in the trend chart, whose bars are lines
  double halfWidth = 0;  // of a candle's body as it is painted

  double centreOf(int bar) const { return firstX + (bar - bars.first) * pitch; }
};

enum class PaneScale {
  prices,      // the range fills the pane
  fromBottom,  // the minimum lies on the pane's bottom, the maximum 8 points below its top
  centred,     // 4 points stay free at both ends
  volumes,     // from 0 on the bottom to the maximum at the top
};

// The vertical half of a `PaneGrid`, worked out once for the thousands of values of a line.
struct ValueMapping {
  // Values rise evenly from `lowest`, which stands `base` points above the pane's bottom.
  struct Stretch {
    double lowest = 0, base = 0, pointsPerValue = 0;
  };

  Stretch lower, upper;  // the same, unless each half has a scale of its own
  double bottom = 0, height = 0;
  bool dropsOutside = false;

  // Above the pane's bottom; below 0 or beyond the pane's height for a value outside the range.
  double heightOf(float value) const {
    const Stretch& stretch = value < upper.lowest ? lower : upper;
    return stretch.base + (value - stretch.lowest) * stretch.pointsPerValue;
  }
  // At least half a point inside the pane. NaN for "no value", which `Canvas` leaves out.
  double yOf(float value) const {
    const double wanted = heightOf(value), inside = std::max(0.5, std::min(wanted, height - 0.5));
    const bool hasPlace = formula::isValid(value) && !(dropsOutside && inside != wanted);
    return hasPlace ? bottom - inside : std::numeric_limits<double>::quiet_NaN();
  }
};

struct PaneGrid {
  ChartKind chart = ChartKind::kline;
  QRectF rect{};
  BarAxis axis{};
  ValueRange range{};
  PaneScale scale = PaneScale::fromBottom;
  std::optional<float> middlePrice{};  // inside the range it stands at half the height, each half with its own scale
  bool dropsOutside = false;           // a value beyond the range has no place, instead of one on the edge

  // The trend chart keeps its first and last minute inside the pane.
  double xOf(int bar) const {
    const double x = axis.centreOf(bar);
    return chart == ChartKind::trend ? std::min(std::max(x, rect.left() + 1), rect.right()) : x;
  }
  ValueMapping mapping() const;
  double yOf(float value) const { return mapping().yOf(value); }
  float valueAt(double y) const;
};

PaneScale scaleOf(ChartKind chart, const IndicatorOutput& output);
