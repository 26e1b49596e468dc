/*
 * Turns a finished chip distribution into the two things the panel shows: strokes and areas on a
 * canvas, and a list of labels for the rows of figures. DrawChip builds a ChipHistogram, which
 * fixes the levels in sight, their grouping and the widest line once, so that each area drawn over
 * it shares its proportions. chipFigures goes through a ChipRowWriter, whose labels are appended
 * from back to front: backgrounds must go in before the texts that lie on them. Nothing is kept
 * between calls.
 */
#include "ui/charts/kline/chips/chip_painter.h"

#include <QPainter>
#include <cmath>

#include "platform/canvas.h"
#include "settings/screen_texts.h"
#include "ui/theme/chart_colours.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr double kChipLine = 0.5, kChipLineDistance = 1.5, kChipTextInset = 4;
constexpr int kChipFont = 12, kSmallestChipFont = 8;

// The histogram first, then the ages.
std::array<QColor, kChipAges.size() + 1> ageColours(ChipType type, const ChartColours& c) {
  // Index 0 is the histogram's colour, so the colour of an age is at its index plus one, as
  // DrawChip and chipFigures read it.
  if (type == ChipType::older)
    return {c.CMFB_OutColor0, c.CMFB_OutColor1, c.CMFB_OutColor2, c.CMFB_OutColor3,
            c.CMFB_OutColor4, c.CMFB_OutColor5, c.CMFB_OutColor6};
  return {c.CMFB_InColor0, c.CMFB_InColor1, c.CMFB_InColor2, c.CMFB_InColor3,
          c.CMFB_InColor4, c.CMFB_InColor5, c.CMFB_InColor6};
}

// Where levels lie too close to be told apart, one line stands for the sum of several. Showing one of them instead
// would be noise: a bar of an expensive share fills only every tenth or hundredth level.
class ChipHistogram {
 public:
  // Both arguments are kept by reference and have to outlive the histogram. The group and the
  // bounds must be set before the widest line is measured, because lines() reads them.
  ChipHistogram(const ChipDistribution& chips, const PriceScale& scale) : m_chips(chips), m_scale(scale) {
    const double levels = double(chips.volumes.size()), pointsPerLevel = chips.step * scale.pointsPerPrice();
    // The negated test catches NaN as well as zero. The bounds then stay 0, so lines() finds
    // nothing and nothing is drawn.
    if (!(pointsPerLevel > 0)) return;
    m_group = size_t(std::clamp(std::ceil(kChipLineDistance / pointsPerLevel) - 1, 1.0, levels + 1));
    // Prices are counted in steps, then made relative to the first level. With a step of 0.01, a
    // lowest of 1000 and a range from 10.255 to 10.405, the first level is 1026 - 1000 = 26 and
    // the end 1040 - 1000 + 1 = 41. A range wholly beyond the levels clamps both to the same
    // value, which leaves no lines.
    m_first = size_t(std::clamp(std::ceil(scale.range.min / chips.step) - double(chips.lowest), 0.0, levels));
    m_end = size_t(std::clamp(std::floor(scale.range.max / chips.step) - double(chips.lowest) + 1, 0.0, levels));
    for (const Line& line : lines([&](size_t level) { return chips.volumes[level]; }))
      m_widest = std::max(m_widest, line.volume);
  }

  // Sorts the lines into strokes at or below the close and strokes above it, and fills each set in
  // one call. The middle cost's stroke is painted last because it covers a stroke already there.
  void paintLevels(Canvas& canvas, const QColor& inProfit, const QColor& atLoss, const QColor& middle) const {
    const double close = m_chips.levelOf(m_chips.close);
    // A negative level stands for a missing middle cost; the test in the loop rejects it.
    const double middleLevel = m_chips.middleCost ? m_chips.levelOf(*m_chips.middleCost) : -1;
    // Lines with less than a whole pixel between them are made to touch; a gap after every second or third would
    // flicker. The overlap makes up for the rounding of prices, which else opens a gap where two lines meet in the
    // middle of a pixel.
    constexpr double overlap = 0.01;
    const double distance = double(m_group) * m_chips.step * m_scale.pointsPerPrice();
    const double thickness = distance < 2 ? distance + overlap : 1;
    std::vector<QRectF> profits, losses, middles;
    for (const Line& line : lines([&](size_t level) { return m_chips.volumes[level]; })) {
      const QPointF end = endOf(line);
      const QRectF stroke(QPointF(m_scale.pane.left(), end.y() - thickness / 2), end + QPointF(0, thickness / 2));
      (line.level <= close ? profits : losses).push_back(stroke);
      // The middle cost belongs to the line whose group spans it. In groups of 3 with lines at
      // levels 4 and 7, level 5.4 picks the line at 4. Level 5.5 fits both, and the assignment
      // keeps only the later one.
      if (std::abs(line.level - middleLevel) <= double(m_group) / 2 && middleLevel >= 0) middles = {stroke};
    }
    canvas.fillRects(profits, inProfit);
    canvas.fillRects(losses, atLoss);
    if (middle.isValid()) canvas.fillRects(middles, middle);
  }

  // Draws one volume per level as a filled shape. Lengths are relative to the widest line of the
  // whole distribution, not of this area, so areas can be compared with the histogram behind them.
  // Levels that lines() leaves out are bridged by a straight edge.
  template <class VolumeOf>
  void paintArea(Canvas& canvas, VolumeOf volumeOf, const QColor& fill, const QColor& outline) const {
    QPolygonF edge;
    for (const Line& line : lines(volumeOf)) edge << endOf(line);
    if (edge.isEmpty()) return;
    // Two corners on the pane's left border close the shape at its lowest and highest line.
    edge.prepend({m_scale.pane.left(), edge.first().y()});
    edge.append({m_scale.pane.left(), edge.last().y()});
    QPainter& painter = canvas.painter();
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(Qt::NoPen);
    painter.setBrush(fill);
    painter.drawPolygon(edge);
    painter.setRenderHint(QPainter::Antialiasing);
    canvas.setStroke(outline, kChipLine);
    // Stops short of the closing side, so no outline runs along the left border.
    for (qsizetype index = 1; index < edge.size(); ++index) painter.drawLine(edge[index - 1], edge[index]);
  }

 private:
  struct Line {
    double level = 0, volume = 0;
  };

  // Sums the levels in sight by group, from the lowest price up, and leaves out sums below
  // kLeastChips. The last group may be shorter than the others.
  template <class VolumeOf>
  std::vector<Line> lines(VolumeOf volumeOf) const {
    std::vector<Line> found;
    for (size_t first = m_first; first < m_end; first += m_group) {
      const size_t end = std::min(first + m_group, m_end);
      // The middle of the group: levels 3 to 5 give 4, levels 4 and 5 give 4.5.
      Line line{.level = double(first + end - 1) / 2};
      for (size_t level = first; level < end; ++level) line.volume += volumeOf(level);
      if (line.volume >= kLeastChips) found.push_back(line);
    }
    return found;
  }

  // Divides by the widest line, which is 0 when the histogram has no lines.
  QPointF endOf(const Line& line) const {
    return {m_scale.pane.left() + m_scale.pane.width() * line.volume / m_widest,
            m_scale.within(m_scale.yOf(float(m_chips.priceOf(line.level))))};
  }

  const ChipDistribution& m_chips;
  const PriceScale& m_scale;
  size_t m_first = 0, m_end = 0;  // the levels in sight
  size_t m_group = 1;
  double m_widest = 0;
};

QString chipShareText(double share) { return percentText(100 * share, 1); }

class ChipRowWriter {
 public:
  explicit ChipRowWriter(const QRectF& rows) : m_rows(rows) {}

  // Draws a text, and after it a value in its own colour. Returns the rest of the row.
  QRectF write(int row, const QString& title, const QColor& colour, const QString& value = {},
               const QColor& valueColour = {}) {
    const QString text = VyrUtil::F(title);
    QRectF frame = chipRow(m_rows, row).adjusted(kChipTextInset, 0, -kChipTextInset, 0);
    // Title and value are fitted together, so they share one size and the value fits behind the
    // title.
    const int size = fittedFontSize(text + value, frame.width(), fontSize(), kSmallestChipFont);
    labels.push_back({.text = text, .frame = frame, .colour = colour, .fontSize = size});
    frame.setLeft(frame.left() + labelWidth(text, size));
    if (!value.isEmpty()) labels.push_back({.text = value, .frame = frame, .colour = valueColour, .fontSize = size});
    return frame;
  }

  // Two less than the row's height, within 8 and 12: rows of 11 give 9, rows of 15 give 12.
  int fontSize() const { return std::clamp(int(m_rows.height() / kChipRows) - 2, kSmallestChipFont, kChipFont); }

  ChartLabels labels;

 private:
  const QRectF m_rows;
};

void writeProfitBar(ChipRowWriter& writer, double share, const ChartColours& colours) {
  constexpr double leastInset = 10;
  const QRectF bar = writer.write(0, "获利比例:    ", colours.CMFB_TxtColor).adjusted(0, 2, 0, -2);
  if (bar.width() <= 0) return;
  const QString text = chipShareText(share);
  const double profit = share * bar.width(), width = labelWidth(text, writer.fontSize());
  // Centres the text in the profit part, but starts it at least 10 from the left and ends it
  // within the bar. In a bar of 200 with a text of 40, a share of 0.9 gives (180 - 40) / 2 = 70; a
  // share of 0.1 would give -10 and is raised to 10.
  const double inset = std::min(std::max(leastInset, (profit - width) / 2), bar.width() - width);
  writer.labels.push_back({.frame = bar, .background = colours.CMFB_ZBColor2});
  if (profit > 0)
    writer.labels.push_back(
        {.frame = {bar.topLeft(), QSizeF(profit, bar.height())}, .background = colours.CMFB_ZBColor1});
  writer.labels.push_back({.text = text,
                           .frame = bar.adjusted(inset, 0, 0, 0),
                           .colour = colours.CMFB_TxtColor2,
                           .fontSize = writer.fontSize()});
}

// Fills every row but kChipSelectorRow, which is left free for the panel's selector. A missing
// range or middle cost is shown as zero.
void writeCosts(ChipRowWriter& writer, const ChipDistribution& chips, const ChipReading& reading,
                const ChartColours& colours) {
  const auto price = [&](double value) { return priceText(value, reading.decimals); };
  const QColor &plain = colours.CMFB_TxtColor, &figure = colours.CMFB_TitleTxtColor;
  const double crossPrice = reading.crossPrice.value_or(chips.close);
  const CostRange range = (reading.shows70 ? chips.range70 : chips.range90).value_or(CostRange());
  const double top = std::max(reading.highestInSight, chips.highest);
  // The date is a number of the form yyyymmdd: 20240315 becomes 2024/03/15.
  const QString date = reading.namesDate ? QString::asprintf("%04i/%02i/%02i", chips.date / 10000,
                                                             chips.date / 100 % 100, chips.date % 100)
                                         : QString();
  writeProfitBar(writer, chips.shareAtOrBelow(chips.close), colours);
  writer.write(1, price(crossPrice) + "处获利盘: ", plain, chipShareText(chips.shareAtOrBelow(crossPrice)),
               colours.Default_Up);
  writer.write(2, date + "平均成本: ", plain, priceText(chips.middleCost.value_or(0), std::max(reading.decimals, 2)),
               colours.CMFB_MiddleColor);
  writer.write(4, "价格区间:    ", plain, price(range.low) + '-' + price(range.high), figure);
  // The range's width relative to the highest price: 9 to 11 under a top of 12.5 gives 0.16. The
  // test avoids a division by zero.
  writer.write(5, "集中度: ", plain, chipShareText(top > 0.0001 ? (range.high - range.low) / top : 0), figure);
}

}  // namespace

void DrawChip(Canvas& canvas, const ChipDistribution& chips, ChipType type, const PriceScale& scale,
              const ChartColours& colours) {
  const ChipHistogram histogram(chips, scale);
  if (type == ChipType::whole)
    return histogram.paintLevels(canvas, colours.CMFB_ZBColor1, colours.CMFB_ZBColor2, colours.CMFB_MiddleLineColor);

  // Each area lies within the one before.
  const auto fills = ageColours(type, colours);
  const bool isOlder = type == ChipType::older;
  histogram.paintLevels(canvas, fills[0], fills[0], {});
  // The largest area has to come first, or it would hide the others. What is older than an age
  // shrinks as the age grows, so those ages run upwards; what is within an age grows, so those run
  // downwards.
  for (size_t turn = 0; turn < kChipAges.size(); ++turn) {
    const size_t age = isOlder ? turn : kChipAges.size() - 1 - turn;
    const std::vector<double>& recent = chips.recent[age];
    histogram.paintArea(
        canvas, [&](size_t level) { return isOlder ? chips.volumes[level] - recent[level] : recent[level]; },
        fills[age + 1], colours.CMFB_ZBColor1);
  }
}

QRectF chipRow(const QRectF& rows, int index) {
  const double height = rows.height() / kChipRows;
  return {rows.x(), rows.y() + index * height, rows.width(), height};
}

ChartLabels chipFigures(const ChipDistribution& chips, const ChipReading& reading, const QRectF& rows,
                        const ChartColours& colours) {
  ChipRowWriter writer(rows);
  if (reading.type == ChipType::whole) {
    writeCosts(writer, chips, reading, colours);
    return std::move(writer.labels);
  }
  const bool isOlder = reading.type == ChipType::older;
  // One row for each age. The coloured background is pushed before the row's text, which would
  // else be covered.
  for (size_t age = 0; age < kChipAges.size(); ++age) {
    const double recent = chips.recentTotals[age];
    writer.labels.push_back(
        {.frame = chipRow(rows, int(age)), .background = ageColours(reading.type, colours)[age + 1]});
    writer.write(int(age),
                 QString::number(kChipAges[age]) + (isOlder ? QString("周期前成本 ") : QString("周期内成本 ")) +
                     chipShareText(chips.shareOf(isOlder ? chips.total() - recent : recent)),
                 isOlder ? colours.CMFB_OutTxtColor : colours.CMFB_InTxtColor);
  }
  // The labels are a member of the writer, not a local, so without the move they would be copied.
  return std::move(writer.labels);
}
