/*
 * Runs the formula of each pane and keeps its output beside the grid that places it on the screen.
 * The security must be set first, then the quote, then the bars or minutes, because the conversion
 * of bars reads the facts of both. `layOut` does the computing; legends and painting use what it
 * stored, so new bars show only after another `layOut`.
 */
#include "ui/charts/indicators/indicator_panes.h"

#include "formula/engine/storage/formula_store.h"
#include "settings/default_indicators.h"
#include "ui/charts/indicators/line_painter.h"
#include "ui/charts/parts/chart_colour_sets.h"
#include "ui/shell/core/core_object.h"

namespace {

// If the prices never moved, widen the range, or they would all lie on one edge.
ValueRange openedPrices(ValueRange prices) {
  // A constant 10 gives 8.8 to 11.1. At 0 a size of 0.1 stands in, or the range would stay empty.
  if (prices.max > prices.min) return prices;
  const float size = prices.max == 0 ? 0.1f : std::abs(prices.max);
  return {prices.max - 0.12f * size, prices.max + 0.11f * size};
}

}  // namespace

IndicatorPanes::IndicatorPanes(ChartKind chart)
    : m_chart(chart),
      m_formulas(chart, VyrCore::sharedInstance().GetKRumb(), VyrCore::sharedInstance().GetZbxxInfo()),
      m_runner(chart, VyrCore::sharedInstance().GetKRumb()) {}

void IndicatorPanes::setSecurity(int market, const QString& code) {
  VyrCore& core = VyrCore::sharedInstance();
  const std::string engineCode = code.toStdString();
  // Without a code the volume unit is 1, and the store isn't asked.
  m_runner.setSecurity({.market = market,
                        .code = code,
                        .kind = core.kindOf(market, code),
                        .category = core.GetKRumb().GetStockCategory(market, engineCode),
                        .volumeUnit = code.isEmpty() ? 1 : core.GetKRumb().GetVolumeUnit(market, engineCode),
                        .hours = core.hoursOf(market, code)});
  // Reads the facts that were set just above, so it can't come earlier.
  m_formulas.setBreed(GetZBSys_BreedType(m_runner.facts().security()));
  // With this setting on, each change of security puts the trend chart's first two panes back to
  // minute prices and volume.
  if (m_chart == ChartKind::trend && core.GetCustomSetting().m_bxcssxsflag) {
    m_formulas.SetInitZb(kMinutePrices.toString(), kPricePane);
    m_formulas.SetInitZb("VOL", kFirstLowerPane);
  }
  // Drops the outputs of the previous security, so nothing of it is painted before the next
  // `layOut`.
  m_panes = {};
}

// Bars that are already converted don't change with the quote. Their date and an index's counts
// come from it, so the bars must be set again to follow it.
void IndicatorPanes::setQuote(const EVyrSinHqInfo& quote) { m_runner.facts().setQuote(quote); }

void IndicatorPanes::setBaseQuote(const EVyrSinHqInfo& quote) { m_runner.facts().setBaseQuote(quote); }

void IndicatorPanes::setBars(std::span<const Analyse_Unit> bars, int period, int adjustment) {
  m_runner.setBars(formulaBarsOf(bars, period, adjustment, m_runner.facts()));
}

void IndicatorPanes::setMinutes(std::span<const Minute_Unit> minutes, std::span<const int> dates, int minutesPerDay) {
  m_runner.setBars(formulaBarsOf(minutes, dates, minutesPerDay, m_runner.facts()));
}

std::shared_ptr<const IndicatorOutput> IndicatorPanes::compute(int pane) {
  const tag_INDEXINFO* formula = m_formulas.record(pane);
  // A pane without a formula gives null, which the other methods take as nothing to show.
  return formula ? m_runner.calZBFromKrumb(*formula) : nullptr;
}

ValueRange IndicatorPanes::layOut(const PaneFrames& frames) {
  // Only candles get the widened range; a trend chart's prices are taken as they come.
  const ValueRange prices = m_chart == ChartKind::kline ? openedPrices(frames.prices) : frames.prices;
  for (int number = 0; number < kPaneCount; ++number) {
    const QRectF& rect = frames.rects[std::size_t(number)];
    auto& [output, grid] = m_panes[std::size_t(number)];
    // A pane without area isn't computed, and its old output is released.
    output = rect.height() > 0.0001 && rect.width() > 0 ? compute(number) : nullptr;
    // Starts from a fresh grid, so a lower pane without output keeps no scale or range from the
    // last layout.
    grid = {.chart = m_chart, .rect = rect, .axis = frames.axis};
    if (number == kPricePane) {
      grid.scale = PaneScale::prices;
      grid.dropsOutside = VyrCore::sharedInstance().GetCustomSetting().bnoyxztzb;
      // `dropsOutside` must be set before this, as it is passed on. Without a formula the pane
      // still shows the prices.
      grid.range = output ? pricesUnder(m_chart, *output, frames.axis.bars, prices, grid.dropsOutside) : prices;
      grid.middlePrice = frames.middlePrice;
    } else if (output) {
      grid.scale = scaleOf(m_chart, *output);
      grid.range = CalcMaxMin_unit(m_chart, *output, frames.axis.bars, prices);
    }
  }
  // The price pane's range may differ from the prices passed in, so the caller gets it back.
  return grid(kPricePane).range;
}

// `at` throws for a number outside the panes, negative ones included.
const IndicatorOutput* IndicatorPanes::output(int pane) const { return m_panes.at(std::size_t(pane)).output.get(); }

const PaneGrid& IndicatorPanes::grid(int pane) const { return m_panes.at(std::size_t(pane)).grid; }

bool IndicatorPanes::replacesPrices() const {
  return output(kPricePane) && output(kPricePane)->place == FormulaPlace::inPlaceOfPrices;
}

PaneLook IndicatorPanes::lookIn(const ChartColours& colours) const {
  VyrCore& core = VyrCore::sharedInstance();
  // Filled by position, so the order must match `PaneLook`. The settings are read anew at each
  // call.
  return {colours,          chartTheme(isLandscape), core.GetCustomSetting(),
          m_runner.facts(), m_runner.bars(),         core.GetPosInfo().GGK_fxt_xxx,
          closeBefore,      isTrendOfStockPage};
}

ChartLabels IndicatorPanes::legend(int pane, int bar, const LegendPlace& place, const ChartColours& colours) const {
  return output(pane) ? legendOf(m_chart, pane, *output(pane), bar, place, lookIn(colours)) : ChartLabels();
}

void IndicatorPanes::paintBackground(Canvas& canvas, int pane, const ChartColours& colours) const {
  if (output(pane)) drawZbBackground(canvas, *output(pane), grid(pane), lookIn(colours));
}

void IndicatorPanes::paint(Canvas& canvas, int pane, const ChartColours& colours) const {
  const IndicatorOutput* lines = output(pane);
  if (!lines) return;
  const PaneLook look = lookIn(colours);
  const bool isBelowTrend = m_chart == ChartKind::trend && pane != kPricePane;
  // The background comes first, or it would cover the lines. The price pane's isn't painted here
  // and takes a call of `paintBackground` of its own.
  if (pane != kPricePane) paintBackground(canvas, pane, colours);
  // The last argument is false only for a volume formula in the first pane below a trend chart.
  drawZb(canvas, *lines, grid(pane), look, !(isBelowTrend && pane == kFirstLowerPane && lines->isVolume()));
  // Labels follow the lines so that they stay readable on top.
  if (isBelowTrend && writesRanges) paintLabels(canvas, rangeLabelsOf(*lines, grid(pane), look));
}
