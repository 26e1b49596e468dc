// Where the texts of a K-line chart stand that follow its panes and bars.
#pragma once

#include <QRectF>

#include "ui/charts/kline/chart_state.h"

constexpr int kScaleFont = 11;

// A scale text beside `y`. At the top and the bottom of its pane it moves inside, so that it stays beside the pane.
QRectF scaleTextFrame(const KlineLayout& layout, const QRectF& pane, double y);

enum class PriceExtreme { highest, lowest };

// A text of `width` above the high or below the low of a bar. It stays in the pane, and off the bar itself.
QRectF extremeMarkFrame(const KlineState& state, PriceExtreme extreme, double width);

// A label of `width` at the right end of the top row; null when the legend's title would be covered.
QRectF adjustmentLabelFrame(const KlineState& state, double width);
