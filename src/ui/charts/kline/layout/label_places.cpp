/*
 * Computes frames for texts and buttons that must follow the panes, the bars or the price scale.
 * It reads a finished layout and chart state and changes neither. The mark of an extreme takes the
 * longest path: a frame on either side of the bar, a choice between them by room and by covered
 * candles, then a lift above the ex-rights marks.
 */
#include "ui/charts/kline/layout/label_places.h"

#include <algorithm>
#include <cmath>

#include "ui/charts/kline/controls/ex_rights_marks.h"

QRectF scaleTextFrame(const KlineLayout& layout, const QRectF& pane, double y) {
  constexpr double height = 20, inset = 6;
  // The centre of the text stays 6 points inside the pane: with a pane from 20 to 220, y = 20
  // gives 26. In a pane lower than 12 points the two limits would cross, so the pane's own centre
  // is taken.
  const double middle = std::max(std::min(y, pane.bottom() - inset), std::min(pane.top() + inset, pane.center().y()));
  return {layout.scales.x(), middle - height / 2, layout.scales.width(), height};
}

double candlesUnder(const KlineState& state, const QRectF& frame) {
  const BarAxis& axis = state.axis;
  // Rounding up gives the first bar at or right of x. Widening the frame by half a body on both
  // sides also catches bars whose centre lies outside but whose body reaches in.
  const auto barAt = [&](double x) { return axis.bars.first + int(std::ceil((x - axis.firstX) / axis.pitch)); };
  const int end = std::min(barAt(frame.right() + axis.halfWidth), axis.bars.end());
  double covered = 0;
  for (int index = std::max(barAt(frame.left() - axis.halfWidth), axis.bars.first); index < end; ++index) {
    const Analyse_Unit& bar = state.series[index];
    // y grows downwards, so the high is the upper edge. Bars wholly above or below the frame would
    // give a negative overlap, which counts as 0.
    const double top = std::max(state.scale.yOf(bar.highp), frame.top());
    covered += std::max(0.0, std::min(state.scale.yOf(bar.lowp), frame.bottom()) - top);
  }
  return covered;
}

namespace {

// The marks of ex-rights days stand along the foot of the pane.
QRectF aboveExRightsMarks(const KlineState& state, QRectF frame) {
  constexpr double markSize = 12;
  if (!IsCqcxPeriod(state)) return frame;
  const double marksTop = state.layout.prices().bottom() - markSize;
  // The loop ends after the first lift, since the frame's bottom is then no longer below the
  // marks. A frame that is already higher isn't touched.
  for (int index = state.axis.bars.first; index < state.axis.bars.end() && frame.bottom() > marksTop; ++index)
    if (state.series[index].fSettle < 0 &&
        std::abs(state.axis.centreOf(index) - frame.center().x()) < (frame.width() + markSize) / 2)
      frame.moveBottom(marksTop);
  return frame;
}

QRectF besideExtreme(const KlineState& state, PriceExtreme extreme, double width) {
  constexpr double height = 12, distance = 6, gap = 4;
  const QRectF& pane = state.layout.prices();
  const bool isHighest = extreme == PriceExtreme::highest;
  const int index = isHighest ? state.extremes.highest : state.extremes.lowest;
  const Analyse_Unit& bar = state.series[index];
  const double y = isHighest ? std::max(state.scale.yOf(bar.highp) - height - distance, pane.top() + 1)
                             : std::min(state.scale.yOf(bar.lowp) + distance, pane.bottom() - height - 1);

  // The text's centre stays at least 23 points from the bar's: a text 30 wide needs 8 points of
  // distance, since 8 + 15 = 23. Wide bars push it further out.
  const double x = state.axis.centreOf(index), away = std::max(state.axis.halfWidth + gap, 23 - width / 2);
  const QRectF right(x + away, y, width, height), left(x - away - width, y, width, height);
  const double scaleEnd = pane.left() + (state.layout.scales.x() == pane.x() ? 45 : 1);  // when it lies in the pane
  // The left side is ruled out first. When the scale lies over the pane's left edge, the right
  // frame is also pushed clear of its 45 points.
  if (left.left() < scaleEnd)
    return right.translated(scaleEnd > pane.left() + 1 ? std::max(0.0, scaleEnd - right.left()) : 0, 0);
  if (right.right() > pane.right() - 1) return left;
  // With room on both sides the one covering less candle height wins, and a tie goes to the right.
  return candlesUnder(state, left) < candlesUnder(state, right) ? left : right;
}

}  // namespace

QRectF extremeMarkFrame(const KlineState& state, PriceExtreme extreme, double width) {
  // The side is chosen before the lift, so the candles are measured at the unlifted height.
  return aboveExRightsMarks(state, besideExtreme(state, extreme, width));
}

QRectF GetRectFromPos(const KlineLayout& layout, int slot) {
  constexpr double width = 46, height = 22, gap = 7;
  const QRectF& pane = layout.prices();
  const QRectF first(pane.right() + gap, 2, width, height);
  // Neighbouring slots are 53 points apart, 46 of width and 7 of gap, so slot 3 lies 106 points
  // left of slot 1.
  if (slot >= 1 && slot <= 5) return first.translated(-(slot - 1) * (width + gap), 0);
  if (slot == 6 || slot == 7) return {first.x(), slot == 6 ? pane.top() : pane.bottom() - height, width, height};
  return {};
}

QRectF adjustmentLabelFrame(const KlineState& state, double width, int slot) {
  constexpr double legendTitle = 58, gap = 5;
  const QRectF& row = state.layout.legends[kPricePane];
  // A scale column at the right is added to the row's width, so that labels may stand above it.
  // With a width of 40, slot 1 begins its right edge 45 points further left than slot 0.
  const double right = row.right() + (state.mode.vertical && state.mode.scaleAtRight ? 45 : 0) - slot * (width + gap);
  if (row.isNull() || right - width < row.left() + legendTitle) return {};
  return {right - width, row.y(), width, row.height()};
}
