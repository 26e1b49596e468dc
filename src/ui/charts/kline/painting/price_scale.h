// The one mapping between prices and heights in the price pane: for candles, gaps, studies, chips and the cross-hair.
#pragma once

#include <QRectF>
#include <algorithm>

#include "ui/charts/indicators/value_range.h"

struct PriceScale {
  QRectF pane{};
  ValueRange range{};  // fills the pane

  double pointsPerPrice() const { return range.max > range.min ? pane.height() / (double(range.max) - range.min) : 0; }
  double yOf(float price) const { return pane.bottom() - (double(price) - range.min) * pointsPerPrice(); }
  // At least half a point inside the pane.
  double within(double y) const { return std::min(std::max(y, pane.top() + 0.5), pane.bottom() - 0.5); }
  // 0 without a range.
  double priceAt(double y) const {
    return pointsPerPrice() > 0 ? range.min + (pane.bottom() - within(y)) / pointsPerPrice() : 0;
  }
};
