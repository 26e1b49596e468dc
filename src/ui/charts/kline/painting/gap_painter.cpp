/*
 * Finds price gaps that are still open among the visible bars, and turns them into bands and
 * texts. markedGaps applies the chart's settings to openGaps; its result is meant for both
 * paintGaps and gapLabels, which share bandOf so that texts sit against their bands. The order
 * from newest to oldest matters throughout: it decides which gaps are kept and which texts get a
 * place first.
 */
#include "ui/charts/kline/painting/gap_painter.h"

#include <algorithm>

#include "platform/canvas.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/charts/kline/layout/label_places.h"
#include "ui/charts/kline/painting/chart_label_set.h"
#include "ui/theme/chart_colour_keys.h"
#include "ui/widgets/number_texts.h"

namespace {

QRectF bandOf(const KlineState& state, const PriceGap& gap) {
  const double left = state.axis.centreOf(gap.bar) + state.axis.halfWidth + 0.5;
  const double top = state.scale.yOf(gap.prices.max), bottom = state.scale.yOf(gap.prices.min);
  // Half a point stays free above and below: a gap from 100 to 110 is filled from 100.5 to 109.5.
  // A very thin one still gets half a point, so that it shows.
  return {left, top + 0.5, state.layout.prices().right() - 1 - left, std::max(0.5, bottom - 1 - top)};
}

}  // namespace

std::vector<PriceGap> openGaps(std::span<const Analyse_Unit> bars, BarSpan visible, int most) {
  std::vector<PriceGap> gaps;
  if (visible.count < 2) return gaps;
  // The range of all visible bars to the right of the one being looked at.
  ValueRange later{bars[size_t(visible.end() - 1)].lowp, bars[size_t(visible.end() - 1)].highp};
  for (int index = visible.end() - 2; index >= visible.first && std::ssize(gaps) < most; --index) {
    const Analyse_Unit& bar = bars[size_t(index)];
    // After a high of 10, later bars with lows of 10.5 and 10.2 leave only 10 to 10.2 open.
    if (later.min > bar.highp)
      gaps.push_back({index, true, {bar.highp, later.min}});
    else if (later.max < bar.lowp)
      gaps.push_back({index, false, {later.max, bar.lowp}});
    // Widened only after the comparison, or the bar would be compared with itself and no gap
    // found.
    later = {std::min(later.min, bar.lowp), std::max(later.max, bar.highp)};
  }
  return gaps;
}

std::vector<PriceGap> markedGaps(const KlineState& state) {
  if (!state.mode.marksGaps || !state.showsPrices || state.isDotLine()) return {};
  return openGaps(state.series.bars(), state.axis.bars, state.options.mostGaps);
}

void paintGaps(Canvas& canvas, const KlineState& state, std::span<const PriceGap> gaps, const QColor& colour) {
  std::vector<QRectF> bands;
  for (const PriceGap& gap : gaps) bands.push_back(bandOf(state, gap));
  canvas.fillRects(bands, colour);
}

ChartLabels gapLabels(const KlineState& state, std::span<const PriceGap> gaps, const ChartColours& colours,
                      std::span<const ChartLabel> taken) {
  ChartLabels labels;
  if (!state.options.gapTexts) return labels;
  const QRectF& pane = state.layout.prices();
  for (const PriceGap& gap : gaps) {
    const QString text =
        priceText(gap.prices.max, state.decimals()) + "-" + priceText(gap.prices.min, state.decimals());
    const QRectF band = bandOf(state, gap);
    const double width = labelWidth(text), height = labelHeight();
    // The preferred side comes first, the opposite one second.
    for (const bool below : {gap.isUp, !gap.isUp}) {
      // Near the right edge the text moves left to stay in the pane, and may then start before its
      // band.
      const QRectF frame(std::min(band.left() + 2, pane.right() - width - 2),
                         below ? band.bottom() + 0.5 : band.top() - 0.5 - height, width, height);
      const auto covers = [&](const ChartLabel& other) { return other.frame.intersects(frame); };
      if (!pane.contains(frame) || std::ranges::any_of(taken, covers) || std::ranges::any_of(labels, covers)) continue;
      // Where the pane ends, the text of a new gap would hide the latest bars.
      if (frame.left() < band.left() && candlesUnder(state, frame) > 0) continue;
      labels.push_back({.text = text, .frame = frame, .colour = colours.HQ_GRAPHCOLOR, .background = veilOf(colours)});
      // One text for each gap. If neither side passes the checks, the gap keeps its band without a
      // text.
      break;
    }
  }
  return labels;
}
