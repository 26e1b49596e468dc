// Where the texts of a K-line chart stand that follow its panes and bars.
#pragma once

#include <QRectF>

#include "ui/charts/kline/chart_state.h"

constexpr int kScaleFont = 11;

// A scale text beside `y`. At the top and the bottom of its pane it moves inside, so that it stays beside the pane.
QRectF scaleTextFrame(const KlineLayout& layout, const QRectF& pane, double y);

enum class PriceExtreme { highest, lowest };

// How many points of the bars' height a text in this frame would cover.
double candlesUnder(const KlineState& state, const QRectF& frame);

// A text of `width` above the high or below the low of a bar, and inside the pane. It stands to the right of the bar,
// or to the left where there is more room.
QRectF extremeMarkFrame(const KlineState& state, PriceExtreme extreme, double width);

// Of a button of the classic form. Slot 1 lies above the scale, 2 to 5 follow it leftwards, and 6 and 7 cover the ends
// of the price scale. Empty for any other.
QRectF GetRectFromPos(const KlineLayout& layout, int slot);

// A label of `width` in the top row, after `slot` others from its right end; null when the legend's title would be
// covered.
QRectF adjustmentLabelFrame(const KlineState& state, double width, int slot = 0);
