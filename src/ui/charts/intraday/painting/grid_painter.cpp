/*
 * Paints the background of a trend chart in two steps: the tint of the auction area, and the grid
 * of frames, level lines and time lines. Grid lines across a pane include the auction area, while
 * time lines take their limits from the pane without it. The canvas keeps the current stroke, so
 * the helpers draw with the colour set before them and the order of the calls decides both colour
 * and overlap.
 */
#include "ui/charts/intraday/painting/grid_painter.h"

#include "platform/canvas.h"

namespace {

constexpr double kGridLineWidth = 0.5;

void paintLevelLine(Canvas& canvas, const QRectF& pane, double shareOfHeight) {
  const double y = pane.top() + shareOfHeight * pane.height();
  canvas.line(pane.left(), y, pane.right(), y);
}

void paintPaneFrame(Canvas& canvas, const QRectF& pane) {
  paintLevelLine(canvas, pane, 0);
  paintLevelLine(canvas, pane, 1);
  canvas.line(pane.topLeft(), pane.bottomLeft());
  // One pixel longer than the pane, to close the corner with the bottom line.
  canvas.line(pane.right(), pane.top(), pane.right(), pane.bottom() + canvas.pixel());
}

void paintTimeLines(Canvas& canvas, const TrendPicture& picture, const QRectF& pane, bool withTradingDay) {
  if (picture.state.mode.showsMovesOnly) return;
  // Without the trading day, just the lines at or left of the pane's own left edge remain.
  for (const double x : picture.timeAxis.lines)
    if (withTradingDay || x <= pane.left()) canvas.line(x, pane.top(), x, pane.bottom());
}

// The labels on the line are ordered from left to right.
void paintLineAroundLabels(Canvas& canvas, const QRectF& pane, std::span<const ChartLabel> labels) {
  constexpr double clearance = 6;
  const double y = pane.center().y();
  double x = pane.left();
  const auto lineTo = [&](double end) {
    // Labels that touch or overlap leave no room between them, and then no piece is drawn. On a
    // line from 0 to 300, a label from 100 to 140 leaves the pieces 0 to 94 and 146 to 300.
    if (end > x) canvas.line(x, y, end, y);
  };
  for (const ChartLabel& label : labels) {
    // Labels wholly above or below the line cause no gap, so a caller may pass labels from
    // elsewhere in the chart.
    if (label.frame.top() > y || label.frame.bottom() < y) continue;
    lineTo(label.frame.left() - clearance);
    x = label.frame.right() + clearance;
  }
  lineTo(pane.right());
}

QColor middleLineColour(const ChartColours& colours) {
  QColor colour = colours.GGK_AxisColor2;
  // The factor thins the colour's own alpha, and just strictly between 0 and 1. At 0 or below, or
  // from 1 up, the colour stays as it is.
  if (colours.HQ_FXTHERIALPHA > 0 && colours.HQ_FXTHERIALPHA < 1)
    colour.setAlphaF(colour.alphaF() * float(colours.HQ_FXTHERIALPHA));
  return colour;
}

}  // namespace

void paintAuctionArea(Canvas& canvas, const TrendPicture& picture) {
  const TrendGeometry& geometry = picture.geometry;
  if (geometry.auctionWidth <= 0) return;
  canvas.setFill(picture.colours.Jhjj_AreaColor);
  for (const QRectF& pane : geometry.panes)
    if (!pane.isEmpty()) canvas.fillRect({geometry.left, pane.top(), geometry.auctionWidth, pane.height()});
}

void paintTrendGrid(Canvas& canvas, const TrendPicture& picture, std::span<const ChartLabel> labels) {
  const TrendGeometry& geometry = picture.geometry;
  if (geometry.pricePane().isEmpty()) return;
  const QRectF prices = geometry.withAuction(geometry.pricePane());
  canvas.setStroke(picture.colours.HQ_AXISCOLOR, kGridLineWidth);
  paintLevelLine(canvas, prices, 0.25);
  paintLevelLine(canvas, prices, 0.75);
  for (std::size_t index = 0; index < geometry.panes.size(); ++index) {
    const QRectF& pane = geometry.panes[index];
    if (pane.isEmpty()) continue;
    paintPaneFrame(canvas, geometry.withAuction(pane));
    // The price pane is left out, as its middle gets the dashed line below.
    if (index > 0) paintLevelLine(canvas, geometry.withAuction(pane), 0.5);
    paintTimeLines(canvas, picture, pane, index <= 1 || picture.state.options.timeLinesInAllPanes);
  }
  // After the frames, so that this colour covers the top edge they have drawn.
  canvas.setStroke(picture.theme.GGK_TopLineColor, kGridLineWidth);
  paintLevelLine(canvas, prices, 0);
  canvas.setStroke(middleLineColour(picture.colours), kGridLineWidth, {3, 7});
  paintLineAroundLabels(canvas, prices, labels);
}
