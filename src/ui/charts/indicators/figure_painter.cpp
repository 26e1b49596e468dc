/*
 * Paints the results of formula lines that are shapes rather than curves, taking values bar by bar
 * from the line and positions from the pane's grid. `paintFigures` chooses the painter by the kind
 * of drawing, while `paintBackgroundLine` is a separate entry for fills behind the chart. Candles,
 * and sticks that aren't dashed, are collected in a `BarShapes` and appear when their function
 * returns; slopes and rectangles are drawn at once. A bar without a value is skipped, and in a
 * band it also ends the current stretch.
 */
#include "ui/charts/indicators/figure_painter.h"

#include <QLinearGradient>
#include <QPainter>
#include <ranges>

#include "platform/canvas.h"
#include "ui/charts/indicators/mark_painter.h"

namespace {

void paintFormulaCandles(const LinePaint& paint) {
  const ChartColours& colours = paint.look.colours;
  BarShapes shapes = paint.shapes();
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar)
    if (const auto prices = paint.at(bar).GetKValue())
      shapes.candle(paint.grid.xOf(bar), *prices, paint.mapping, candleColour(*prices, colours, colours.HQ_KNCOLOR2));
}

// --- sticks ---

// A negative width means that of a candle, 0 a thin line. In the trend chart a bar counts as 0.1 points wide.
double halfWidthOfStick(const LinePaint& paint, float width) {
  if (formula::isNearZero(width)) return 0;
  // Only the sign of a negative width counts: -1 and -5 give the same stick.
  if (width < 0) return paint.grid.axis.halfWidth * paint.line.thickness;
  const double barWidth = paint.grid.chart == ChartKind::trend ? 0.1 : paint.grid.axis.barWidth;
  // With width 3 and bars 10 points wide, this is 3 * 10 * 0.16 + 1 = 5.8 points to each side. The
  // added 1 keeps narrow sticks visible, and the pane's width is the limit.
  return std::min(width * barWidth * 0.16 + 1, paint.grid.rect.width());
}

void paintFormulaSticks(const LinePaint& paint) {
  using Fill = zb_Unit::Stick::Fill;
  // Dashes can't be told apart on crowded bars, so dashed sticks then take the path of outlines,
  // which become spans.
  const bool hasRoomForDashes = paint.grid.axis.pitch >= BarShapes::kCrowdedPitch;
  // The stroke serves the dashed sticks alone; the others hand their colour to `shapes`. Dashed
  // ones are drawn inside the loop, so the others come to lie over them.
  paint.canvas.setStroke(paint.colour, paint.width(), {3, 3});
  BarShapes shapes = paint.shapes();
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const auto stick = paint.at(bar).GetStickValue();
    if (!stick) continue;
    const double x = paint.grid.xOf(bar), from = paint.yOf(stick->from), to = paint.yOf(stick->to);
    const double halfWidth = halfWidthOfStick(paint, stick->width);
    if (stick->fill == Fill::solid)
      shapes.box(x, from, to, halfWidth, paint.colour);
    else if (stick->fill == Fill::dashed && hasRoomForDashes)
      paint.canvas.strokeRect(shapes.placeOf(x, from, to, halfWidth));
    else
      shapes.outline(x, from, to, halfWidth, paint.colour);
  }
}

// --- bands ---

// A band at one place.
struct BandSection {
  double x, first, second;  // a smaller y is a higher value
  // Positive where the first line is the higher value, negative where the second is, and 0 where
  // they touch.
  double depth() const { return second - first; }
};

// Fills each stretch between two crossings as one shape, so that no seams show between the bars.
class BandStretch {
 public:
  BandStretch(QPainter& painter, const zb_Unit::Band& colours) : m_painter(painter), m_colours(colours) {}

  void add(const BandSection& section) {
    // `m_depth` skips zeros, so lines that touch and part again on the same side don't count as
    // crossing.
    if (!m_sections.empty() && m_depth * section.depth() < 0) {
      const BandSection last = m_sections.back();
      // The share of the way at which the depth reaches 0: from 2 to -6 it is 2 / 8 = 0.25. If the
      // lines already touched at the last section, it is 0 and the crossing falls on that section.
      const double share = last.depth() / (last.depth() - section.depth());
      const double y = std::lerp(last.first, section.first, share);
      const BandSection crossing{std::lerp(last.x, section.x, share), y, y};
      // The crossing closes the old stretch and, added again after `end` has cleared the sections,
      // opens the new one, so the two colours meet in one point.
      m_sections.push_back(crossing);
      end();
      m_sections.push_back(crossing);
    }
    m_sections.push_back(section);
    if (section.depth() != 0) m_depth = section.depth();
  }

  void end() {
    QPolygonF shape;
    // The outline runs forward along the first line and back along the second.
    for (const BandSection& section : m_sections) shape << QPointF(section.x, section.first);
    for (const BandSection& section : m_sections | std::views::reverse) shape << QPointF(section.x, section.second);
    const QColor& colour = m_depth < 0 ? m_colours.below : m_colours.above;
    // A pen of width 0 is one pixel wide whatever the scale, so even a very flat stretch stays
    // visible.
    m_painter.setPen(QPen(colour, 0));
    m_painter.setBrush(colour);
    if (m_sections.size() > 1) m_painter.drawPolygon(shape);
    m_sections.clear();
    m_depth = 0;
  }

 private:
  QPainter& m_painter;
  // A copy, because the band that it comes from lives for just one turn of the loop in
  // `paintBand`.
  const zb_Unit::Band m_colours;
  std::vector<BandSection> m_sections;
  double m_depth = 0;  // the last sign that wasn't 0
};

void paintBand(const LinePaint& paint) {
  const bool isDense = paint.grid.axis.pitch <= paint.canvas.pixel();
  ColumnSpans spans(paint.canvas);
  std::optional<BandStretch> stretch;
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const auto band = paint.at(bar).GetBandValue();
    // A bar without a band passes `kInvalid`, so that the one NaN test below catches it too.
    // `band` may be read only after that test.
    const BandSection section{paint.grid.xOf(bar), paint.yOf(band ? band->first : formula::kInvalid),
                              paint.yOf(band ? band->second : formula::kInvalid)};
    if (std::isnan(section.depth())) {
      if (stretch) stretch->end();
    } else if (isDense) {
      spans.add(section.x, section.first, section.second, section.depth() < 0 ? band->below : band->above);
    } else {
      // Made once, with the colours of the first band found; later bars don't change them. Dense
      // bars take their own colours instead.
      if (!stretch) stretch.emplace(paint.canvas.painter(), *band);
      stretch->add(section);
    }
  }
  // `BandStretch` doesn't draw when destroyed, so the last stretch must be ended here.
  if (stretch) stretch->end();
}

// --- slope lines ---

// `way` is 1 to the right and -1 to the left; a vertical line goes up for 1. Vertical and horizontal lines measure
// their length in points. All others measure it in bars, and skip every second bar.
void paintSlopeOneWay(const LinePaint& paint, int bar, const zb_Unit::Slope& slope, int way) {
  constexpr float kUpright = 10000;
  const PaneGrid& grid = paint.grid;
  const double x = grid.xOf(bar), y = paint.yOf(slope.start);
  if (std::abs(slope.perBar - kUpright) < 0.0001f) {
    // Ends one point inside the pane. `std::clamp` would be undefined in a pane less than 2 points
    // high, where the lower limit exceeds the upper.
    const double end = std::max(grid.rect.top() + 1, std::min(y - way * double(slope.length), grid.rect.bottom() - 1));
    return paint.canvas.line(paint.canvas.snapped(x - 0.5), y, paint.canvas.snapped(x - 0.5), end);
  }
  if (std::abs(slope.perBar) < 0.0001f)
    return paint.canvas.line(x, y, std::clamp(x + way * double(slope.length), grid.rect.left(), grid.rect.right()), y);

  // Steps to the last or first shown bar: with bars 0 to 99, bar 97 has 2 to the right and 97 to
  // the left.
  const int room = way > 0 ? paint.bars.end() - 1 - bar : bar - paint.bars.first;
  const auto heightAt = [&](int step) {
    // To the left the slope is subtracted, so both halves form one straight line.
    return paint.mapping.heightOf(slope.start + float(way * step) * slope.perBar);
  };
  const auto pointAt = [&](int step) {
    return QPointF(grid.xOf(bar + way * step), grid.rect.bottom() - heightAt(step));
  };
  const double riseOfBar = heightAt(1) - heightAt(0);
  // In a pane 100 high, a line at height 40 that rises 5 a bar reaches the top after (100 - 40) /
  // 5 = 12 bars; falling 5 a bar, it reaches the bottom after 8. Without a rise the quotient is
  // useless, and `room` replaces it below.
  const double barsToEdge = ((riseOfBar > 0 ? grid.rect.height() : 0) - heightAt(0)) / riseOfBar;
  const int steps = formula::truncated(std::min({double(room), double(slope.length), riseOfBar ? barsToEdge : room}));
  // The stride must be at least 1, or the loop below would never advance when `steps` is 0.
  const int stride = grid.axis.pitch < 1 ? std::max(steps, 1) : 1;  // gaps narrower than a point don't show
  std::vector<QLineF> dashes;
  // Five steps with stride 1 give dashes from 0 to 1, 2 to 3 and 4 to 5. On narrow bars the stride
  // is 5, which gives a single dash from 0 to 5.
  for (int step = stride; step <= steps; step += 2 * stride) dashes.emplace_back(pointAt(step - stride), pointAt(step));
  paint.canvas.painter().drawLines(dashes.data(), int(dashes.size()));
}

void paintSlopes(const LinePaint& paint) {
  paint.canvas.setStroke(paint.colour, std::max(paint.width(), paint.canvas.pixel()));
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const auto slope = paint.at(bar).GetSLValue();
    if (!slope || std::isnan(paint.yOf(slope->start))) continue;
    if (slope->goesRight) paintSlopeOneWay(paint, bar, *slope, 1);
    if (slope->goesLeft) paintSlopeOneWay(paint, bar, *slope, -1);
  }
}

// --- areas ---

void paintRelativeRectangle(const LinePaint& paint) {
  // The rectangle belongs to the pane and not to a bar, so the first shown bar speaks for all.
  const auto shape = paint.at(paint.bars.first).GetRectRelValue();
  if (!shape || paint.bars.count == 0) return;
  const QRectF& pane = paint.grid.rect;
  const auto corner = [&](int x, int y) {
    // Corners are in thousandths of the pane: 250 in a pane 400 wide lies 100 points from its left
    // edge.
    return pane.topLeft() + QPointF(x * pane.width(), y * pane.height()) / 1000;
  };
  const QRectF rect = QRectF(corner(shape->left, shape->top), corner(shape->right, shape->bottom)).normalized();
  if (!rect.isEmpty()) paint.canvas.fillRects({&rect, 1}, shape->colour);
}

void fillWithGradient(Canvas& canvas, const QRectF& rect, const zb_Unit::Background& fill, bool isHorizontal) {
  if (fill.from == fill.to) return canvas.fillRects({&rect, 1}, fill.from);
  QLinearGradient gradient(rect.topLeft(), isHorizontal ? rect.topRight() : rect.bottomLeft());
  gradient.setStops({{0, fill.from}, {1, fill.to}});
  canvas.painter().setRenderHint(QPainter::Antialiasing, false);
  canvas.painter().fillRect(rect, gradient);
}

void fillPane(Canvas& canvas, const PaneGrid& grid, const zb_Unit::Background& fill) {
  // Two black colours mean that the fill is an image. The direction of a gradient comes from the
  // kind of chart here, not from the fill.
  if (fill.from != Qt::black || fill.to != Qt::black)
    return fillWithGradient(canvas, grid.rect, fill, grid.chart == ChartKind::kline);
  const QPixmap image = formulaImage(fill.image);
  if (image.isNull()) return;
  // Each side is limited on its own and the whole image is drawn: one of 300 by 100 in a pane of
  // 200 by 150 is squeezed to 200 by 100.
  const QSizeF size = fill.isStretched ? grid.rect.size() : image.deviceIndependentSize().boundedTo(grid.rect.size());
  canvas.painter().setRenderHint(QPainter::SmoothPixmapTransform);
  canvas.painter().drawPixmap(QRectF(grid.rect.topLeft(), size), image, image.rect());
}

}  // namespace

void paintFigures(const LinePaint& paint) {
  switch (paint.line.drawing) {
    case Drawing::candle: return paintFormulaCandles(paint);
    case Drawing::stick: return paintFormulaSticks(paint);
    case Drawing::band: return paintBand(paint);
    case Drawing::slope: return paintSlopes(paint);
    case Drawing::rectangle: return paintRelativeRectangle(paint);
    default: return;
  }
}

void paintBackgroundLine(Canvas& canvas, const IndicatorLine& line, const PaneGrid& grid, BarSpan bars) {
  for (int bar = bars.first; bar < bars.end(); ++bar) {
    const auto fill = zb_Unit(line, bar).GetGbkValue();
    if (!fill) continue;
    if (line.drawing == Drawing::background) return fillPane(canvas, grid, *fill);
    // Neighbouring bars with a fill are joined, so a gradient runs once over them all, in the
    // colours of the first. With a pitch of 8, bars 3 to 5 make one rectangle 24 wide.
    const double left = grid.axis.centreOf(bar) - grid.axis.pitch / 2;
    while (bar + 1 < bars.end() && zb_Unit(line, bar + 1).GetGbkValue()) ++bar;
    const double right = grid.axis.centreOf(bar) + grid.axis.pitch / 2;
    fillWithGradient(canvas, {left, grid.rect.top(), right - left, grid.rect.height()}, *fill, fill->isHorizontal);
  }
}
