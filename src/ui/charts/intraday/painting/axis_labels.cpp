/*
 * Builds the texts of the scales as a list of labels and paints nothing itself. The times come
 * first and depend on their own switch. After them the classic form puts prices and volumes in the
 * margin right of the panes, while the other forms put them inside the panes on a half-transparent
 * plate. Both ways read the same ranges and middle price from the picture's scales, so the texts
 * agree with the lines drawn through those scales. The width of the classic margin is worked out
 * here too, from the same text functions.
 */
#include "ui/charts/intraday/painting/axis_labels.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "securities/index_codes.h"
#include "ui/theme/chart_colours.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kAxisFontSize = 11;

// The lines often cross the scales, most of all where the day begins. They still show through, or the last minutes of
// the day would be hidden.
QColor plateOf(const TrendPicture& picture) { return EVyrGetData::GetNSColor3(picture.colours.HQ_BACKCOLOR, 0.7); }

// The room for a row of scale texts inside a pane.
QRectF scaleRow(const QRectF& pane, double top) {
  return {pane.left() + 2, top, pane.width() - 4, labelHeight(kAxisFontSize)};
}

// The frame is as wide as its text, not as the row, so a plate behind it covers no more than
// needed. With left alignment the row's width plays no part. Finish with the returned reference
// before adding another label, since a growing list may move its elements.
ChartLabel& addScaleText(ChartLabels& labels, const QString& text, const QRectF& row, const QColor& colour,
                         Qt::AlignmentFlag alignment = Qt::AlignLeft) {
  QRectF frame(row.topLeft(), QSizeF(labelWidth(text, kAxisFontSize), row.height()));
  if (alignment == Qt::AlignRight) frame.moveRight(row.right());
  if (alignment == Qt::AlignHCenter) frame.moveCenter(row.center());
  labels.push_back({.text = text, .frame = frame, .colour = colour, .fontSize = kAxisFontSize, .alignment = alignment});
  return labels.back();
}

// The whole condition before the question mark chooses 0, so a missing quote is not dereferenced.
// An index whose highest price is 1000 or more also drops its decimals.
int scaleDecimals(const TrendState& state, const TrendRanges& ranges) {
  return !state.series.quote || (state.isIndex() && ranges.highestPrice >= 1000) ? 0 : state.series.quote->dataPreMac;
}

void addPriceScale(ChartLabels& labels, const TrendPicture& picture) {
  const TrendState& state = picture.state;
  const TrendRanges& ranges = picture.scales.ranges();
  const QRectF& pane = picture.geometry.pricePane();
  const double height = labelHeight(kAxisFontSize), close = state.previousClose();
  // The highest and the lowest price are the least this scale shows, so a pane without room for
  // two rows gets none.
  if (ranges.highestPrice < kLeastTrendPrice || pane.height() < 2 * height) return;

  const int decimals = scaleDecimals(state, ranges);
  const QColor plate = plateOf(picture);
  const ChartColours& colours = picture.colours;
  // Colours compare with the previous close, or with the middle of the pane where there is no
  // usable close.
  const double middle = picture.scales.middlePrice(), level = close > kLeastTrendPrice ? close : middle;
  const auto add = [&](const QString& text, double top, const QColor& colour, Qt::AlignmentFlag alignment) {
    ChartLabel& label = addScaleText(labels, text, scaleRow(pane, top), colour, alignment);
    label.background = plate;
    label.frame.adjust(0, 2, 0, -2);  // hardly higher than the digits, to hide little of the lines
  };
  const auto addRow = [&](double price, double top) {
    if (price < kLeastTrendPrice) return;
    // Over several days even the highest price may lie below the previous close.
    const QColor& colour = std::abs(price - level) < kLeastTrendPrice ? colours.HQ_GRAPHCOLOR
                           : price > level                            ? colours.HQ_KPCOLOR
                                                                      : colours.HQ_KNCOLOR;
    add(priceText(price, decimals), top, colour, Qt::AlignLeft);
    // The change needs a close to divide by: 10.35 against 10 gives 3.5 percent, and without a
    // close the row has its price alone.
    if (close <= kLeastTrendPrice) return;
    add(percentText((price - close) * 100 / close), top, colour, Qt::AlignRight);
  };
  addRow(ranges.highestPrice, pane.top() + 2);
  // The middle row needs room for a third text, or it would run into the other two.
  if (pane.height() >= 3 * height && !state.mode.isCompact) addRow(middle, pane.center().y() - height / 2);
  addRow(ranges.lowestPrice, pane.bottom() - height - 1);

  // A large chart also names the two lines between these.
  constexpr QSizeF large(480, 240);
  if (pane.width() < large.width() || pane.height() < large.height() || state.mode.isCompact) return;
  // Each text stands just above the line at a quarter of the height from its edge. The average
  // fits that line because the scale is even within each half: a middle of 10 and a highest of
  // 10.4 give 10.2.
  addRow(std::midpoint<double>(middle, ranges.highestPrice), pane.top() + pane.height() / 4 - height - 1);
  addRow(std::midpoint<double>(middle, ranges.lowestPrice), pane.bottom() - pane.height() / 4 - height - 1);
}

// The factor for the kind of security is applied first, and the limits then test the result.
// 250000 becomes 25 in units of ten thousand, while 80000 is still written out in full.
QString volumeScaleText(const TrendState& state, double volume) {
  volume *= securities::minuteVolumeUnit(state.security.kind);
  if (volume > 1e8) return priceText(volume / 1e8, 1) + "亿";
  return volume > 1e5 ? priceText(volume / 1e4, 1) + "万" : priceText(volume, 0);
}

void addVolumeScale(ChartLabels& labels, const TrendPicture& picture) {
  const QRectF pane = picture.geometry.volumePane();
  const double volume = picture.scales.ranges().volume;
  if (pane.height() < labelHeight(kAxisFontSize) || volume <= 0) return;
  addScaleText(labels, volumeScaleText(picture.state, volume), scaleRow(pane, pane.top() + 1),
               picture.colours.HQ_TIMECOLOR)
      .background = plateOf(picture);
}

// Five prices and two volumes, beside their lines.
void addMarginScales(ChartLabels& labels, const TrendPicture& picture) {
  const TrendRanges& ranges = picture.scales.ranges();
  const ChartColours& colours = picture.colours;
  const double height = labelHeight(kAxisFontSize), middle = picture.scales.middlePrice();
  const auto add = [&](const QString& text, const QRectF& pane, double share, const QColor& colour) {
    // The text is centred on its line, then pushed back into the pane. In a pane from 20 down, a
    // text 16 high on the top line would begin at 12 and is moved to 20.
    const double top =
        std::min(std::max(pane.top() + share * pane.height() - height / 2, pane.top()), pane.bottom() - height);
    if (picture.geometry.rowHeight >= 2 * height && !pane.isEmpty())
      addScaleText(labels, text, {pane.right() + 2, top, 0, height}, colour);
  };
  if (ranges.highestPrice < kLeastTrendPrice) return;
  for (int row = 0; row <= 4; ++row) {
    // The weights run 1, 0.5, 0, 0.5, 1, away from the middle on either side. With 10 in the
    // middle, 10.4 highest and 9.6 lowest, the rows read 10.4, 10.2, 10, 9.8 and 9.6.
    const double price = std::lerp(middle, row < 2 ? ranges.highestPrice : ranges.lowestPrice, std::abs(row - 2) / 2.0);
    add(priceText(price, scaleDecimals(picture.state, ranges)), picture.geometry.pricePane(), row / 4.0,
        row < 2   ? colours.HQ_KPCOLOR
        : row > 2 ? colours.HQ_KNCOLOR
                  : colours.HQ_GRAPHCOLOR);
  }
  // The full volume belongs to the top edge and half of it to half the height, matching how
  // volumes are scaled from the bottom.
  for (const double share : {0.0, 0.5})
    if (ranges.volume > 0)
      add(volumeScaleText(picture.state, ranges.volume * (1 - share)), picture.geometry.volumePane(), share,
          colours.HQ_TIMECOLOR);
}

// Reads the last minute, so there must be at least one; addPastDayCaption checks that before it
// calls.
QString pastDayVolumeText(const TrendState& state) {
  const TrendMarket market = state.security.marketKind();
  const bool isMoney = state.isIndex() || market == TrendMarket::currencies || market == TrendMarket::globalIndexes;
  const QString last = volumeText(state.tradedIn(state.series.minutes.back()));
  if (!state.options.brokerEdition) return isMoney ? "成交额 " + last : "成交量   现手 " + last;
  const EVyrSinHqInfo& quote = *state.series.quote;
  return isMoney ? "额: " + volumeText(quote.amount) + "   现额: " + last
                 : "量: " + volumeText(double(quote.volume)) + "   现手: " + last;
}

void addPastDayCaption(ChartLabels& labels, const TrendPicture& picture) {
  const QRectF pane = picture.geometry.volumePane();
  if (pane.isEmpty() || picture.state.series.minutes.empty()) return;
  // The row begins above the pane, in the strip between it and the pane over it, so the caption
  // covers no bars.
  addScaleText(labels, pastDayVolumeText(picture.state), scaleRow(pane, pane.top() - labelHeight(kAxisFontSize) - 1),
               picture.colours.HQ_TIMECOLOR);
}

}  // namespace

ChartLabels trendAxisLabels(const TrendPicture& picture) {
  ChartLabels labels;
  const QRectF& row = picture.geometry.timeRow;
  const TrendMode& mode = picture.state.mode;
  if (!mode.hidesTimes)
    for (const TrendTimeLabel& time : picture.timeAxis.labels)
      addScaleText(labels, time.text, {time.left, row.top() + 1, time.width, row.height()},
                   picture.colours.HQ_TIMECOLOR, time.alignment);
  if (mode.hidesScales) return labels;
  if (mode.form == TrendForm::classic) {
    addMarginScales(labels, picture);
    return labels;
  }
  addPriceScale(labels, picture);
  // The past day's caption takes the place of the volume scale. With formulas running, or in a
  // compact chart, the pane gets neither.
  if (mode.showsPastDay())
    addPastDayCaption(labels, picture);
  else if (!mode.runsFormulas() && !mode.isCompact)
    addVolumeScale(labels, picture);
  return labels;
}

double classicScaleWidth(const TrendState& state, const TrendRanges& ranges) {
  const QString price = priceText(ranges.highestPrice, scaleDecimals(state, ranges));
  // Rounded up, with at least 30 points for the text. The margin texts begin 2 points right of the
  // pane, so the 5 added leave 3 behind the widest one: 41.2 gives 47.
  return std::ceil(std::max({30.0, labelWidth(price), labelWidth(volumeScaleText(state, ranges.volume))})) + 5;
}
