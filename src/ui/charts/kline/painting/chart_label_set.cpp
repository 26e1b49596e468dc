/*
 * Builds the texts around and on the chart as a list of labels with frame, colour and font,
 * without drawing them. klineLabels runs a KlineLabelMaker through price scale, pane scales, dates
 * and extreme marks, then takes its list. The switches and the source label are made one by one by
 * their own functions, since they depend on other conditions. Places come from the layout helpers,
 * and texts are measured before they are placed.
 */
#include "ui/charts/kline/painting/chart_label_set.h"

#include <algorithm>

#include "ui/charts/indicators/indicator_panes.h"
#include "ui/charts/kline/layout/axis_texts.h"
#include "ui/charts/kline/layout/label_places.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colour_keys.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kSmallestScaleFont = 8;

// Collects labels for one picture. It holds references to the state and colours, so it must not
// outlive them, and it expects at least one bar, because addDates reads the first and the last.
class KlineLabelMaker {
 public:
  KlineLabelMaker(const KlineState& state, const ChartColours& colours, const UiColours& ui)
      : m_state(state),
        m_colours(colours),
        m_scaleColour(state.mode.dynamic && state.options.layout.brokerProfile ? ui.GGHQ4_LabTxtColor
                                                                               : colours.HQ_TIMECOLOR) {}

  // At both ends and on the grid lines; on fewer of these where they would touch.
  void addPriceScale() {
    const QRectF& pane = m_state.layout.prices();
    const ValueRange range = m_state.scale.range;
    // Indices above 1000 show whole points, as decimals would only take up width.
    const int decimals = m_state.isIndex() && range.max > 1000 ? 0 : m_state.decimals();
    // Halving gives 4, 2 or 1 steps, so the texts between the ends stay on the quarter lines of
    // the grid. With a font of 10, a pane 60 points high has 15 per step, less than the 17 needed,
    // and falls back to 2 steps.
    int steps = 4;
    while (steps > 1 && pane.height() / steps < 1.7 * kScaleFont) steps /= 2;
    for (int step = 0; step <= steps && hasRoomForTwo(pane); ++step) {
      // Share 0 is the top, where the highest value stands. A range from 10 to 12 in four steps
      // gives 12, 11.5, 11, 10.5 and 10.
      const float share = float(step) / float(steps);
      addScaleText(GetMainAxis(decimals, range.max - share * (range.max - range.min)), pane, share);
    }
  }

  void addPaneScale(const QRectF& pane, const ScaleTexts& texts) {
    if (!hasRoomForTwo(pane)) return;  // a volume without its unit would mislead
    addScaleText(texts.top, pane, 0);
    addScaleText(texts.bottom, pane, 1);
  }

  void addDates() {
    const QRectF& row = m_state.layout.dates;
    if (row.isNull()) return;
    const KlineOptions& options = m_state.options;
    const BarPeriod unit = m_state.period.unit;
    // The callback decides between the first and last form of a date. Minute periods ignore it and
    // show day and time at both ends.
    const auto textOf = [&](int index, auto dateText) {
      const Analyse_Unit& bar = m_state.series[index];
      return IsMinutePeriod(unit) ? dayAndTimeText(bar.date, bar.time)
                                  : dateText(bar.date, unit, options.fullFirstDate || options.layout.brokerProfile);
    };
    const QString first = textOf(m_state.window.first, firstDateText);
    const QString last = textOf(m_state.axis.bars.end() - 1, lastDateText);
    QRectF frame = row.translated(0, 1);
    // Width is reserved for the last date first, so in a narrow row it is the first date that
    // gives way.
    double taken = frame.left() + labelWidth(last);
    if (first != last && taken + labelWidth(first) + 5 <= frame.right()) {
      labels.push_back({.text = first, .frame = frame, .colour = m_colours.HQ_TIMECOLOR2});
      taken += labelWidth(first) + 5;
    }
    // Where a short series leaves the right of the pane empty, its last date stands under its last bar.
    const BarAxis& axis = m_state.axis;
    // centreOf(end) is the middle of the slot after the last bar; half a pitch back is the right
    // edge of the last bar's slot.
    const double barsEnd = axis.centreOf(axis.bars.end()) - axis.pitch / 2;
    // Never further left than `taken`, or the two dates would overlap. With two dates 60 points
    // wide in a row that starts at 0, `taken` is 125: bars that end at 200 put the right edge
    // there, bars that end at 100 put it at 125.
    if (barsEnd + axis.pitch < frame.right()) frame.setRight(std::max(barsEnd, taken));
    labels.push_back({.text = last, .frame = frame, .colour = m_colours.HQ_TIMECOLOR2, .alignment = Qt::AlignRight});
  }

  void addExtremeMark(PriceExtreme extreme, float price) {
    const QString text = priceText(price, m_state.decimals());
    // Measured in the font that the label is given below; the two must change together.
    const QRectF frame = extremeMarkFrame(m_state, extreme, labelWidth(text, kScaleFont));
    labels.push_back({.text = text,
                      .frame = frame,
                      .colour = m_colours.HQ_GRAPHCOLOR,
                      .fontSize = kScaleFont,
                      .background = veilOf(m_colours)});
  }

  static bool hasRoomForTwo(const QRectF& pane) { return pane.height() >= 2 * kScaleFont; }

  ChartLabels labels;

 private:
  void addScaleText(QString text, const QRectF& pane, double share) {
    if (text.isEmpty()) return;
    const QRectF frame = scaleTextFrame(m_state.layout, pane, pane.top() + share * pane.height());
    // A number that is too long even for the smallest font drops its decimals. Large ones are in 万 or 亿, as in
    // legends.
    bool isNumber = false;
    const double value = text.toDouble(&isNumber);
    // Reads `text` by reference, so the second call measures the number without its decimals.
    const auto fits = [&] { return labelWidth(text, kSmallestScaleFont) <= frame.width() + 2; };
    // Texts that don't parse as a number skip both ways of shortening and can only get a smaller
    // font.
    if (isNumber && !fits()) text = priceText(value, 0);
    if (isNumber && (std::abs(value) >= 1e6 || !fits()))
      text = (value < 0 ? QString("-") : QString()) + FormatWanYi(std::abs(value));
    labels.push_back({.text = text,
                      .frame = frame,
                      .colour = m_scaleColour,
                      .fontSize = fittedFontSize(text, frame.width() - 2, kScaleFont, kSmallestScaleFont),
                      .alignment = m_state.layout.scalesAlignRight ? Qt::AlignRight : Qt::AlignLeft});
  }

  const KlineState& m_state;
  const ChartColours& m_colours;
  const QColor m_scaleColour;
};

// The label stays while new bars are loading, so that a second click finds it. All switches are as wide as the
// adjustment label.
std::optional<ChartLabel> switchLabel(const QString& text, int slot, const KlineState& state, const UiColours& ui,
                                      bool framed) {
  // Measured from the adjustment's name even for other switches, which keeps slots equally wide
  // whatever text they hold.
  const QRectF frame = adjustmentLabelFrame(state, std::floor(labelWidth(adjustmentName(state.adjustment))) + 5, slot);
  if (!state.quote || frame.isNull()) return std::nullopt;
  // A switch has either a border or a background: the default QColor stands for the one it goes
  // without.
  return ChartLabel{.text = text,
                    .frame = frame,
                    .colour = ui.GGHQ4_LabTxtColor,
                    .fontSize = kScaleFont,
                    .alignment = Qt::AlignHCenter,
                    .background = framed ? QColor() : ui.GGHQ4_LabBackColor,
                    .border = framed ? ui.GGHQ4_BtnFrameColor2 : QColor()};
}

}  // namespace

// Shared by the extreme marks and the texts of gaps, so a change shows in both.
QColor veilOf(const ChartColours& colours) { return EVyrGetData::GetNSColor3(colours.HQ_BACKCOLOR, 0.7); }

// An average can lie above all the volumes that are visible.
float volumeScaleTop(const KlineState& state, const PaneGrid& grid) {
  // A largest volume of 500000 in units of 100 gives 5050 with its one percent of headroom. If an
  // average takes the grid up to 5200, that wins.
  return std::max(state.extremes.volume * 1.01f / state.security.volumeUnit, grid.range.max);
}

ChartLabels klineLabels(const KlineState& state, const IndicatorPanes& panes, const ChartColours& colours,
                        const UiColours& ui) {
  // The steps below index the first and last bar, which an empty series lacks.
  if (state.series.empty()) return {};
  KlineLabelMaker maker(state, colours, ui);
  maker.addPriceScale();
  for (int pane = 1; pane < kPaneCount; ++pane) {
    const IndicatorOutput* output = panes.output(pane);
    if (!output) continue;
    const PaneGrid& grid = panes.grid(pane);
    // Volume panes get their top from volumeScaleTop; the others show the range of their grid.
    maker.addPaneScale(grid.rect, output->isVolume() ? GetVolAxis(volumeScaleTop(state, grid))
                                                     : GetZbAxis(output->name, grid.range, state.decimals()));
  }
  maker.addDates();
  if (state.showsPrices && KlineLabelMaker::hasRoomForTwo(state.layout.prices())) {
    maker.addExtremeMark(PriceExtreme::highest, state.extremes.prices.max);
    maker.addExtremeMark(PriceExtreme::lowest, state.extremes.prices.min);
  }
  // A member isn't moved implicitly on return; without std::move the whole list would be copied.
  return std::move(maker.labels);
}

std::optional<ChartLabel> adjustmentLabel(const KlineState& state, const UiColours& ui, bool framed, int slot) {
  // chipLabel takes slot 0, which is also the default here. A caller that shows both has to pass
  // another slot, or they get the same frame.
  return offersAdjustment(state) ? switchLabel(adjustmentName(state.adjustment), slot, state, ui, framed)
                                 : std::nullopt;
}

std::optional<ChartLabel> chipLabel(const KlineState& state, const UiColours& ui, bool framed, bool isOpen) {
  std::optional<ChartLabel> label = switchLabel("筹码", 0, state, ui, framed);
  // The image follows the panel's state, so the label has to be made again after each toggle.
  if (label) label->rightImage = VyrUtil::GetVyrSkinImg2("VyrCore", isOpen ? "chip_hide" : "chip_show");
  return label;
}

ChartLabel quoteSourceLabel(const KlineState& state, const ChartColours& colours) {
  // The frame has a fixed size and isn't measured, so a longer text needs a wider one.
  return {.text = "行情由Orvane公司提供",
          .frame = {state.layout.prices().topLeft() + QPointF(10, 20), QSizeF(200, 19)},
          .colour = colours.HQ_GRAPHCOLOR,
          .fontSize = kScaleFont};
}
