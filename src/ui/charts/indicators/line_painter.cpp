/*
 * Paints the lines of an indicator into one pane, clipped to it. Where both entry points are used,
 * drawZbBackground has to come first, since what it fills should lie under the rest. drawZb then
 * picks the lines that have something to show and hands each, bundled as a LinePaint, to
 * paintInStyle, which chooses a painter by line style. Points carry NaN as y where a bar has no
 * value: painters that join points keep such entries, so that the line breaks there, while those
 * of dots and crosses drop them first.
 */
#include "ui/charts/indicators/line_painter.h"

#include <QPainter>

#include "platform/canvas.h"
#include "ui/charts/indicators/figure_painter.h"
#include "ui/charts/indicators/mark_painter.h"

namespace {

// Clips painting to a pane, and restores the painter's state afterwards.
class PaneClip {
 public:
  PaneClip(Canvas& canvas, const QRectF& pane) : m_painter(canvas.painter()) {
    m_painter.save();
    // The clip grows outwards to whole units around the pane. One that the caller has set stays in
    // force, as the two are intersected.
    m_painter.setClipRect(pane.toAlignedRect(), m_painter.hasClipping() ? Qt::IntersectClip : Qt::ReplaceClip);
  }
  ~PaneClip() { m_painter.restore(); }

 private:
  QPainter& m_painter;
};

// Entry i belongs to bar `bars.first + i`, because bars without a value keep their entry.
// paintColouredLine counts on this. A negative count would become huge in the cast.
std::vector<QPointF> pointsOfLine(const LinePaint& paint) {
  std::vector<QPointF> points(std::size_t(paint.bars.count));
  int bar = paint.bars.first;
  for (QPointF& point : points) point = paint.pointAt(bar++);
  return points;
}

std::vector<QPointF> placedPointsOfLine(const LinePaint& paint) {
  std::vector<QPointF> points = pointsOfLine(paint);
  std::erase_if(points, [](const QPointF& point) { return std::isnan(point.y()); });
  return points;
}

void paintPolyline(const LinePaint& paint, double width, const QList<double>& dashes = {}) {
  paint.canvas.setStroke(paint.colour, width, dashes);
  paint.canvas.polyline(pointsOfLine(paint));
}

// Smaller than two points a dot can't be seen, and up to three a square looks rounder than a blurred circle.
void paintDots(Canvas& canvas, std::span<const QPointF> centres, double diameter, const QColor& colour) {
  const double side = canvas.snapped(std::max(diameter, 2.0));
  std::vector<QRectF> dots;
  dots.reserve(centres.size());
  for (const QPointF& centre : centres)
    dots.emplace_back(canvas.snapped(centre.x() - side / 2), canvas.snapped(centre.y() - side / 2), side, side);
  if (side <= 3) return canvas.fillRects(dots, colour);
  canvas.painter().setPen(Qt::NoPen);
  canvas.painter().setBrush(colour);
  for (const QRectF& dot : dots) canvas.painter().drawEllipse(dot);
}

// A bar that closes at its open is compared with the previous close.
bool volumeRises(const tag_BarInfo& bar, const tag_BarInfo* before) {
  if (bar.close != bar.open) return bar.close > bar.open;
  // With no earlier bar it counts as rising, and with a close equal to the one before as falling.
  return !before || bar.close > before->close;
}

const QColor& colourOfMinute(float close, float before, const ChartColours& colours) {
  if (close > before) return colours.HQ_KPCOLOR;
  return close < before ? colours.HQ_KNCOLOR2 : colours.HQ_LEVELCOLOR;
}

void paintVolumeSticks(const LinePaint& paint) {
  const bool isTrend = paint.grid.chart == ChartKind::trend;
  const bool skipsZero = isTrend || paint.grid.scale == PaneScale::volumes;
  // With the bottom at 200 and a width of 1 the foot is at 198.5. The y of a tiny volume can be as
  // low as 199.5, and the `min` below then keeps the stick's top from lying under its foot.
  const double foot = paint.grid.rect.bottom() - 1 - paint.width() / 2;
  const ChartColours& colours = paint.look.colours;
  BarShapes shapes = paint.shapes();
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const tag_BarInfo *own = paint.look.bars.at(bar), *before = paint.look.bars.at(bar - 1);
    const QPointF point = paint.pointAt(bar);
    if (!own || std::isnan(point.y()) || (skipsZero && paint.at(bar).GetValue() < 0.00001f)) continue;
    const double top = std::min(point.y(), foot);
    if (isTrend) {
      shapes.stick(point.x(), top, foot,
                   colourOfMinute(own->close, before ? before->close : paint.look.closeBefore, colours));
    } else {
      const bool rises = volumeRises(*own, before);
      shapes.body(point.x(), top, foot, rises ? colours.HQ_KPCOLOR : colours.HQ_KNCOLOR2, rises);
    }
  }
}

// Those of MACD have a scale of their own: the value that lies furthest from zero takes half the pane.
void paintColourSticks(const LinePaint& paint) {
  const PaneGrid& grid = paint.grid;
  const double zero = paint.yOf(0);
  if (std::isnan(zero)) return;
  const ChartColours& colours = paint.look.colours;
  const QRectF zeroLine(grid.rect.left(), zero - paint.width() / 2, grid.rect.width(), paint.width());
  paint.canvas.fillRects({&zeroLine, 1}, colours.HQ_AXISCOLOR);

  // This is 0 when the range holds nothing but zero. The loop then doesn't run, which avoids a
  // division by zero, and only the zero line is painted.
  const double furthest = std::max(std::abs(grid.range.max), std::abs(grid.range.min));
  const double longest = std::max(1.0, grid.rect.height() / 2 - 2);
  BarShapes above = paint.shapes(), below = paint.shapes();
  for (int bar = paint.bars.first; bar < paint.bars.end() && furthest > 0; ++bar) {
    const float value = paint.at(bar).GetValue();
    if (!formula::isValid(value)) continue;
    const bool hasOwnScale = grid.scale == PaneScale::centred;
    // In a pane 100 high `longest` is 48. With a range from -2 to 4, a value of 4 reaches 48
    // points up and -2 reaches 24 points down, as y grows downwards. The clamp stops values beyond
    // the range at the full length.
    const double end = hasOwnScale ? zero - longest * std::clamp(value / furthest, -1.0, 1.0) : paint.yOf(value);
    if (value > 0)
      above.stick(grid.xOf(bar), zero, end, colours.HQ_KPCOLOR);
    else
      below.stick(grid.xOf(bar), zero, end, colours.HQ_KNCOLOR2);
  }
}

// Coloured by the direction in which the line goes on; at its end, and where it is flat, by the direction before.
void paintTurningDots(const LinePaint& paint) {
  const std::vector<QPointF> points = placedPointsOfLine(paint);
  std::vector<QPointF> rising, falling;
  for (std::size_t i = 0; i < points.size(); ++i) {
    // A smaller y is higher up, so y > next means that the line rises. The last point is its own
    // successor and so looks back: for y of 50, 40 and 45 the first dot is rising, the other two
    // falling.
    const double y = points[i].y(), next = points[std::min(i + 1, points.size() - 1)].y();
    const bool rises = y > next || (y == next && i > 0 && points[i - 1].y() > y);
    (rises ? rising : falling).push_back(points[i]);
  }
  paintDots(paint.canvas, rising, paint.width() + 0.7, paint.look.colours.HQ_KPCOLOR);
  paintDots(paint.canvas, falling, paint.width() + 0.7, paint.look.colours.HQ_KNCOLOR2);
}

void paintLineSticks(const LinePaint& paint) {
  const ValueRange range = paint.grid.range;
  // Each bound is halved before the sum, so that two huge floats can't overflow. A range from 10
  // to 20 gives 15.
  const double foot = paint.yOf(paint.grid.chart == ChartKind::trend ? 0 : range.min / 2 + range.max / 2);
  {
    // The shapes end with this block, so whether they paint at once or on destruction, it happens
    // before the line is drawn.
    BarShapes shapes = paint.shapes();
    for (const QPointF& point : pointsOfLine(paint)) shapes.stick(point.x(), foot, point.y(), paint.colour);
  }
  paintPolyline(paint, paint.width());
}

void paintCrosses(const LinePaint& paint) {
  std::vector<QLineF> strokes;
  const double arm = 1.5;  // from the middle of a pixel, so that a cross fills three by three
  for (const QPointF& point : placedPointsOfLine(paint)) {
    // A point at 10.3 gets its centre at 10.5, and its arms run from 9 to 12. The first stroke
    // falls from left to right, the second rises.
    const QPointF centre(std::floor(point.x()) + 0.5, std::floor(point.y()) + 0.5);
    strokes.emplace_back(centre - QPointF(arm, arm), centre + QPointF(arm, arm));
    strokes.emplace_back(centre - QPointF(arm, -arm), centre + QPointF(arm, -arm));
  }
  paint.canvas.setStroke(paint.colour, std::max(paint.width(), paint.canvas.pixel()));
  paint.canvas.painter().drawLines(strokes.data(), int(strokes.size()));
}

// The way to each bar has the bar's own colour.
void paintColouredLine(const LinePaint& paint, double width) {
  const std::vector<QPointF> points = pointsOfLine(paint);
  const auto colourAt = [&](std::size_t place) { return paint.at(paint.bars.first + int(place)).GetLineColour(); };
  // Neighbours of one colour share a polyline. With points 0 to 4, where 1 and 2 are red and 3 and
  // 4 green, 0 to 2 are joined in red and 2 to 4 in green; point 2 is in both, so no gap opens
  // between them.
  for (std::size_t start = 0, end = 1; end < points.size(); ++end) {
    const QColor colour = colourAt(end);
    if (end + 1 < points.size() && colourAt(end + 1) == colour) continue;
    paint.canvas.setStroke(colour, width);
    paint.canvas.polyline(std::span(points).subspan(start, end - start + 1));
    start = end;
  }
}

void paintPlainLine(const LinePaint& paint) {
  const double width = paint.look.lineWidth * paint.line.thickness;
  // Drawing functions are painted whatever the line's thickness; a width of 0 hides only a line of
  // plain values.
  if (paint.line.drawing != Drawing::value) {
    paintFigures(paint);
    paintMarks(paint);
  } else if (width > 0) {
    paint.line.columns.size() > 1 ? paintColouredLine(paint, width) : paintPolyline(paint, width);
  }
}

void paintInStyle(const LinePaint& paint) {
  const double circle = paint.grid.chart == ChartKind::kline ? 3 : paint.width() + 0.7;
  switch (paint.line.style) {
    case LineStyle::plain: return paintPlainLine(paint);
    case LineStyle::volumeSticks: return paintVolumeSticks(paint);
    case LineStyle::colourSticks: return paintColourSticks(paint);
    case LineStyle::turningDots: return paintTurningDots(paint);
    case LineStyle::lineSticks: return paintLineSticks(paint);
    case LineStyle::dots:
    case LineStyle::circleDots: return paintDots(paint.canvas, placedPointsOfLine(paint), circle, paint.colour);
    case LineStyle::pointDots: return paintDots(paint.canvas, placedPointsOfLine(paint), 2, paint.colour);
    case LineStyle::crossDots: return paintCrosses(paint);
    case LineStyle::dashed: return paintPolyline(paint, paint.width(), {3, 3});
    default: return;
  }
}

void paintPricesBehind(Canvas& canvas, const PaneGrid& grid, const PaneLook& look, BarSpan bars) {
  BarShapes shapes(canvas, grid.axis, CandleStyle::bars, look.colours.HQ_BACKCOLOR);
  const ValueMapping mapping = grid.mapping();
  for (int place = bars.first; place < bars.end(); ++place) {
    const tag_BarInfo* bar = look.bars.at(place);
    if (!bar) continue;
    const zb_Unit::Candle prices{bar->high, bar->open, bar->low, bar->close};
    shapes.candle(grid.xOf(place), prices, mapping, candleColour(prices, look.colours, look.colours.HQ_KNCOLOR));
  }
}

bool hasValuesAt(const IndicatorLine& line, BarSpan bars) {
  if (line.columns.empty()) return false;
  // A drawing function counts as having something to show without a look at its values. For plain
  // values the first column decides, so the check for no columns must come before `front()`.
  return line.drawing != Drawing::value || std::ranges::any_of(bars.of(line.columns.front()), formula::isValid);
}

}  // namespace

void drawZbBackground(Canvas& canvas, const IndicatorOutput& output, const PaneGrid& grid, const PaneLook& look) {
  const BarSpan bars = grid.axis.bars.within(output.bars);
  for (const IndicatorLine& line : output.lines) {
    if (line.drawing != Drawing::background && line.drawing != Drawing::stripes) continue;
    const PaneClip clip(canvas, grid.rect);
    paintBackgroundLine(canvas, line, grid, bars);
  }
  // Bands take a second pass, so that they lie over backgrounds and stripes whatever the order of
  // the lines in the output.
  for (const IndicatorLine& line : output.lines) {
    if (line.drawing != Drawing::band || !hasValuesAt(line, bars)) continue;
    const PaneClip clip(canvas, grid.rect);
    paintFigures({canvas, grid, look, line, {}, bars});
  }
}

void drawZb(Canvas& canvas, const IndicatorOutput& output, const PaneGrid& grid, const PaneLook& look,
            bool withAverages) {
  const BarSpan bars = grid.axis.bars.within(output.bars);
  const PaneClip clip(canvas, grid.rect);
  if (grid.chart == ChartKind::kline && output.place == FormulaPlace::ownPane && output.followsPrices())
    paintPricesBehind(canvas, grid, look, bars);
  for (int number = 0; number < std::ssize(output.lines); ++number) {
    const IndicatorLine& line = output.lines[std::size_t(number)];
    // Bands are left to drawZbBackground. Without averages a line needs a style other than plain,
    // such as volume sticks, to be painted.
    if (line.drawing != Drawing::band && hasValuesAt(line, bars) && (withAverages || line.style != LineStyle::plain))
      paintInStyle({canvas, grid, look, line, GetLineColor(output, number, look.colours), bars});
  }
}
