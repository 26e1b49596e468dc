/*
 * Paints the lowest layers of the chart, each over the one before: background, a second background
 * for dynamic mode, frames, grid lines and the marked interval. paintKlineBase takes all positions
 * from the layout and the interval in the state, so both must be up to date. It fills the whole
 * widget, so it has to run before anything else is drawn.
 */
#include "ui/charts/kline/painting/base_painter.h"

#include "platform/canvas.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/ui_colour_keys.h"

namespace {

constexpr double kFrameLine = 0.5;
constexpr size_t kPanesWithGrid = 3;

void paintPaneFrames(Canvas& canvas, const KlineLayout& layout, const QColor& colour, const QColor& topLine) {
  canvas.setStroke(colour, kFrameLine);
  for (const QRectF& pane : layout.panes)
    if (!pane.isEmpty()) canvas.strokeRect(pane.adjusted(-layout.frameOverhang, 0, 0, 0));
  const QRectF& prices = layout.prices();
  // Stroked after the frames, since it covers the upper edge of the price pane's frame.
  canvas.setStroke(topLine, kFrameLine);
  if (!prices.isEmpty()) canvas.line(prices.left() - layout.frameOverhang, prices.top(), prices.right(), prices.top());
}

void paintPaneGrids(Canvas& canvas, const KlineLayout& layout, const QColor& colour) {
  canvas.setStroke(colour, kFrameLine, {1, 1});
  for (size_t index = 0; index < kPanesWithGrid; ++index) {
    const QRectF& pane = layout.panes[index];
    const int rows = index == kPricePane ? 4 : 2;
    // Starts at 1 because the frame already draws the edge. A price pane 200 points high gets
    // lines at 50, 100 and 150, where a scale of four steps puts its texts; the other panes get
    // one in the middle.
    for (int row = 1; row < rows && pane.height() > 1; ++row) {
      const double y = pane.top() + pane.height() * row / rows;
      canvas.line(pane.left(), y, pane.right() - 1, y);
    }
  }
}

}  // namespace

void paintKlineBase(Canvas& canvas, const KlineState& state, const ChartColours& colours, const UiColours& ui) {
  const KlineLayout& layout = state.layout;
  const QRectF allPanes(layout.prices().topLeft(), QPointF(layout.prices().right(), layout.bottom()));
  canvas.setFill(colours.HQ_BACKCOLOR);
  canvas.fillRect(QRectF(QPointF(), layout.size).adjusted(0, 0, 1, 1));  // the widget is rounded to whole pixels
  // With equal colours the second fill would change nothing.
  if (state.mode.dynamic && colours.HQ_BACKCOLOR_FULLFXT != colours.HQ_BACKCOLOR) {
    canvas.setFill(colours.HQ_BACKCOLOR_FULLFXT);
    canvas.fillRect(allPanes.adjusted(-3, 0, 0, 0));
  }
  paintPaneFrames(canvas, layout, colours.HQ_FXTHERICOLOR, ui.GGK_TopLineColor);
  paintPaneGrids(canvas, layout, EVyrGetData::GetNSColor3(colours.HQ_FXTHERICOLOR, colours.HQ_FXTHERIALPHA));
  if (const auto& interval = state.interval) {
    canvas.setFill(EVyrGetData::GetNSColor3(colours.XSKX_K1_AreaColor, colours.HQ_FXTHERIALPHA));
    // One rectangle over the height of all panes, so the band also crosses the space between them.
    canvas.fillRect(QRectF(interval->left, allPanes.y(), interval->right - interval->left, allPanes.height()));
  }
}
