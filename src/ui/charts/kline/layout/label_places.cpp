#include "ui/charts/kline/layout/label_places.h"

#include <algorithm>

QRectF scaleTextFrame(const KlineLayout& layout, const QRectF& pane, double y) {
  constexpr double height = 20, inset = 6;
  const double middle = std::max(std::min(y, pane.bottom() - inset), std::min(pane.top() + inset, pane.center().y()));
  return {layout.scales.x(), middle - height / 2, layout.scales.width(), height};
}

QRectF extremeMarkFrame(const KlineState& state, PriceExtreme extreme, double width) {
  constexpr double room = 80, height = 12, distance = 6, gap = 3;
  const QRectF& pane = state.layout.prices();
  const bool isHighest = extreme == PriceExtreme::highest;
  const int index = isHighest ? state.extremes.highest : state.extremes.lowest;
  const double x = state.axis.centreOf(index), half = state.axis.halfWidth + gap;
  const double high = state.scale.yOf(state.series[index].highp), low = state.scale.yOf(state.series[index].lowp);

  const double roomLeft = std::max(std::min(x - 17, pane.right() - room - 1), pane.left() + 1);
  const double y =
      isHighest ? std::max(high - height - distance, pane.top()) : std::min(low + distance, pane.bottom() - height);
  QRectF frame(roomLeft + (room - width) / 2, y, width, height);
  if (frame.intersects(QRectF(x - half, high - 1, 2 * half, low - high + 2)))
    frame.moveLeft(x + half + width < pane.right() ? x + half : std::max(x - half - width, pane.left() + 1));
  return frame;
}

QRectF adjustmentLabelFrame(const KlineState& state, double width) {
  constexpr double legendTitle = 58;
  const QRectF& row = state.layout.legends[kPricePane];
  const double right = state.mode.scaleAtRight ? row.right() + 45 : row.right();
  if (row.isNull() || right - width < row.left() + legendTitle) return {};
  return {right - width, row.y(), width, row.height()};
}
