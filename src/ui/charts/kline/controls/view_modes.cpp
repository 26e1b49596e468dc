// The controls that only some owners of a K-line chart ask for: its own period bar, the buttons for the full screen,
// for a side panel and for an overlaid index, and the band of an interval.
#include "settings/user_settings.h"
#include "ui/charts/kline/controls/period_bar.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/kline/model/interval_statistics.h"
#include "ui/charts/kline/painting/chart_label_set.h"
#include "ui/charts/parts/image_buttons.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"

namespace {

constexpr double kButtonGap = 5, kButtonHeight = 17, kLegendTitleRoom = 58;
constexpr int kButtonFont = 11;

// A text 22.7 wide gives a button of 27.
double buttonWidth(const QString& text) { return std::floor(labelWidth(text)) + 5; }

// Text buttons that share the row of a pane with its legend.
struct LegendButtons {
  ChartLabels& labels;
  const ColourInfo& colours;

  // Returns the stored label, so that a caller can restyle it in place.
  ChartLabel& add(const QString& text, const QPointF& corner, Callback<> action) const {
    return labels.emplace_back(ChartLabel{.text = text,
                                          .frame = {corner, QSizeF(buttonWidth(text), kButtonHeight)},
                                          .colour = colours.GGHQ4_LabTxtColor,
                                          .fontSize = kButtonFont,
                                          .alignment = Qt::AlignHCenter,
                                          .background = colours.GGHQ4_LabBackColor,
                                          .action = std::move(action)});
  }

  // At the right end, `limit`, which moves to the left. Null when the legend's title needs the room.
  ChartLabel* addBehind(const QRectF& legend, double& limit, const QString& text, Callback<> action) const {
    // With a limit of 300 and a button 30 wide, the button starts at 270 and the limit becomes
    // 265, so the next one lands to its left. The legend must then start at 212 or before. On
    // refusal the limit is untouched.
    const double left = limit - buttonWidth(text);
    if (legend.isNull() || left < legend.left() + kLegendTitleRoom) return nullptr;
    limit = left - kButtonGap;
    return &add(text, {left, legend.y()}, std::move(action));
  }

  // In front of a legend without a title, which is pushed to the right. Null when it has no room for that.
  ChartLabel* addInFront(QRectF& legend, const QString& text, double width, Callback<> action) const {
    // A button of 80 needs a legend at least 85 wide. It starts 5 inside the legend, whose left
    // edge then moves to the button's right edge, so that a second call places its button behind
    // the first.
    if (legend.width() < width + kButtonGap) return nullptr;
    ChartLabel& button = add(text, {legend.left() + kButtonGap, legend.y()}, std::move(action));
    button.frame.setWidth(width);
    button.background = QColor();
    button.border = colours.GGHQ4_BtnFrameColor2;
    legend.setLeft(button.frame.right());
    return &button;
  }
};

}  // namespace

// --- periods ---

void EVyrFxtView::choosePeriod(KlinePeriod period) {
  m_state.mode.showsNetValues = false;
  m_state.period = period;
  // Comes last, so that the series restarts with the new period already in the state.
  restartSeries();
}

void EVyrFxtView::placePeriodBar() {
  const bool isShown = !m_state.layout.periodBar.isNull();
  // Made when the layout first gives it a place; afterwards it is hidden and shown again, not made
  // anew.
  if (isShown && !m_zqsegment) addSubview(m_zqsegment = new KlinePeriodBar(*this));
  if (m_zqsegment) m_zqsegment->setVisible(isShown);
  if (!isShown) return;
  const KlineMode& mode = m_state.mode;
  // m_breedPeriods is copied here. The owner's periods are appended to the copy, so they do not
  // pile up in the member with each call.
  PeriodChoice choice = mode.vertical
                            ? m_breedPeriods
                            : standardPeriods({m_custom.bminute_fen, mode.hasFiveDayTab, mode.hasUnderlyingTab});
  addOwnersPeriods(choice, send(m_delegate, &FxtDelegate::GetParms, QVariantMap{{"MSGTYPE", "GETZDZQDATA"}}));
  m_zqsegment->ResetZqTitle(std::move(choice));
}

// --- buttons ---

void EVyrFxtView::SetVertFullMode(bool vertical) {
  KlineMode mode = m_state.mode;
  mode.vertical = vertical;
  mode.drags = true;
  // Once the vertical form has been asked for, the offer remains when the chart leaves it.
  mode.offersFullScreen |= vertical;
  setMode(mode);
}

void EVyrFxtView::OnFullScreen() {
  CloseFxtCrosss();
  send(m_delegate, &FxtDelegate::OnFxtSingleClick);
}

void EVyrFxtView::OnL2Expand(bool isExpanded) {
  // When the button isn't offered, the state stays as it is, and OnHpClick then reports that
  // unchanged state to the owner.
  if (!m_state.mode.offersSidePanel || m_custom.m_bhideZSTExpandButton) return;
  m_state.mode.isExpanded = isExpanded;
  redraw();
}

void EVyrFxtView::OnHpClick() {
  CloseFxtCrosss();
  OnL2Expand(!m_state.mode.isExpanded);
  send(m_delegate, &FxtDelegate::OnFxtL2Expand, m_state.mode.isExpanded);
}

void EVyrFxtView::OnLayNameClick() {
  // wantsOverlay needs a type above 0, so this keeps the overlay off after the owner has cleared
  // it.
  m_custom.m_nautolayType_fxt = 0;
  saveSharedChoices();
  send(m_delegate, &FxtDelegate::ClearLayZs);
}

void EVyrFxtView::addButtons() {
  if (m_state.series.empty()) return;
  const KlineMode& mode = m_state.mode;
  KlineLayout& layout = m_state.layout;
  // A reference, because addInFront must narrow the legend of the layout itself for the text that
  // is drawn there.
  QRectF& priceLegend = layout.legends[kPricePane];
  const LegendButtons buttons{m_labels, uiColours()};

  // Unlike wantsOverlay this ignores the chosen type, so the button is still there after the user
  // has removed the overlay.
  const bool offersOverlay = IsRightLay() && IsLayPeriod(m_state, m_custom);
  const Callback<> chooseOverlay{this, [this] { send(m_delegate, &FxtDelegate::OnSelLayGp); }};
  if (m_custom.bvobeflag && mode.vertical) {
    if (offersOverlay)
      if (ChartLabel* button = buttons.addInFront(priceLegend, "叠加", 80, chooseOverlay))
        button->rightImage = VyrUtil::GetVyrSkinImg2("VyrCore", "lay_triangle");
    // The adjustment comes second and so stands to the right of the overlay button, or at the
    // start of the legend when there is none.
    if (const auto adjustment = adjustmentLabel(m_state, uiColours(), true, 0))
      buttons.addInFront(priceLegend, adjustment->text, 48, {this, &EVyrFxtView::OnFqClick});
  } else if (offersOverlay) {
    buttons.addBehind(priceLegend, m_legendLimit, "叠加", chooseOverlay);
    const Callback<> removeOverlay{this, &EVyrFxtView::OnLayNameClick};
    // The first call has moved the limit, so the name of the overlaid index stands to the left of
    // "叠加". It is missing when the legend's title leaves too little room.
    ChartLabel* label = m_state.showsOverlay
                            ? buttons.addBehind(priceLegend, m_legendLimit, "X " + GetZsName(), removeOverlay)
                            : nullptr;
    if (label) {
      label->colour = uiColours().PZDJSZ_FxtDjColor1;
      label->background = QColor();
    }
  }

  if (!mode.vertical) return;
  // A square of 25 whose top is 28 above the lower edge of the prices, so that 3 stay free below
  // it.
  if (mode.offersFullScreen)
    m_labels.push_back(imageButtonIn({layout.prices().bottomLeft() + QPointF(50, -28), QSizeF(25, 25)},
                                     chartImage("fullscreen", false), {this, &EVyrFxtView::OnFullScreen}));
  const KlinePaneChoice& panes = m_state.panes;
  // The maximised pane has the only legend in question; otherwise the count of lower panes picks
  // it, held to 0 to 2, so that a count of 4 uses legend 2.
  const QRectF& lastLegend = layout.legends[size_t(panes.maximised.value_or(std::clamp(panes.count, 0, 2)))];
  if (mode.offersSidePanel && !m_custom.m_bhideZSTExpandButton && !panes.showsPricesAlone() && !lastLegend.isNull()) {
    const QString text = mode.isExpanded ? QString("收缩") : QString("展开");
    // Moved left by its own width, so that the button ends at the right edge of the legend.
    buttons.add(text, lastLegend.topRight() - QPointF(buttonWidth(text), 0), {this, &EVyrFxtView::OnHpClick});
  }
}

// --- an interval ---

QVariantMap EVyrFxtView::SetMatchZone(bool movesBand, double left, double right) {
  // Equal edges remove the band. The figures are worked out in either case, and the result is
  // empty when no bars lie between the edges.
  if (movesBand) markInterval(left != right ? std::optional(KlineInterval{left, right}) : std::nullopt);
  const std::optional<BarInterval> bars = barsBetween(m_state, left, right);
  return bars ? intervalFigures(m_state, *bars) : QVariantMap();
}

QVariantMap EVyrFxtView::SetMatchZone2(bool movesBand, int first, int last) {
  // An interval needs two different places in ascending order. Anything else clears the band, if
  // it may be moved, and gives no figures.
  if (first >= last || m_state.series.empty()) {
    if (movesBand) markInterval({});
    return {};
  }
  const VisibleWindow& window = m_state.window;
  // Places count from the first visible bar. With 500 bars and a window that starts at 400, the
  // newest has place 99.
  const int newest = m_state.series.size() - 1 - window.first;
  // A start beyond the newest bar falls back to the first visible one.
  if (first > newest) first = 0;
  if (movesBand) {
    const auto edgeOf = [&](double place) { return m_state.layout.prices().x() + place * m_state.pitch.step; };
    const bool reachesEnd = last >= newest || last == window.count - 1;
    // With a step of 8, places 10 to 20 cover 80 to 168 from the left edge of the prices, as the
    // last bar counts in full. An interval that reaches the newest or the last visible bar extends
    // to the edge of the chart.
    markInterval(KlineInterval{edgeOf(first), reachesEnd ? width() : edgeOf(last + 1.0)});
  }
  return intervalFigures(m_state, {first, last});
}
