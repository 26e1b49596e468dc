// The buttons in the head of a K-line chart that isn't a stack of panes, and what an owner may ask about its picture.
#include "settings/user_settings.h"
#include "ui/charts/kline/controls/period_bar.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/kline/layout/axis_texts.h"
#include "ui/charts/kline/layout/label_places.h"
#include "ui/charts/parts/image_buttons.h"
#include "ui/charts/parts/quote_caption.h"
#include "ui/theme/ui_colours.h"

// Neither a vertical chart nor one of another form shares these labels: the vertical form returns
// before anything is added, since its own buttons are placed by addButtons.
void EVyrFxtView::addHeadButtons() {
  if (m_state.mode.vertical) return;
  // The label stands left of the side panel and is left out when the panes are fixed or when
  // trades are analysed.
  if (!m_state.mode.hasFixedPanes() && !m_state.mode.tradeAnalysis)
    m_labels.push_back(closeButtonLabel(width() - m_state.panes.sidePanel, m_state.layout.title.height(),
                                        m_state.mode.landscape, {this, &EVyrFxtView::OnExitFullScreen}));
  if (m_custom.bvobeflag) m_labels.push_back({.frame = {0, 0, 20, 20}, .action = {this, &EVyrFxtView::OnSetView}});
  if (m_state.mode.dynamic && m_state.mode.classic) ProcessGnBtn();
}

void EVyrFxtView::ProcessGnBtn() {
  const auto add = [&](const QString& title, int slot, Callback<> action) {
    const QRectF frame = GetRectFromPos(m_state.layout, slot);
    // A slot with an empty rectangle gets no button.
    if (frame.isEmpty()) return;
    // The legend of the title row must end 5 before the leftmost button there. Taking the minimum
    // makes the result independent of the order in which the buttons are added.
    if (frame.intersects(m_state.layout.title)) m_legendLimit = std::min(m_legendLimit, frame.left() - 5);
    m_labels.push_back({.text = title,
                        .frame = frame,
                        .colour = uiColours().GGHQ4_LabTxtColor,
                        .alignment = Qt::AlignHCenter,
                        .background = uiColours().GGHQ4_LabBackColor,
                        .action = std::move(action)});
  };
  const KlineButtonSlots& places = m_state.mode.buttons;
  // Computed now and captured by value, because the menu opens on a later click, when the locals
  // of this method are gone.
  const QPoint belowPeriods = GetRectFromPos(m_state.layout, places.period).bottomLeft().toPoint();
  const auto offerPeriods = [this, belowPeriods] {
    popUpPeriods(*this, belowPeriods, barPeriods(m_custom.bminute_fen), [this](const EVyrSegDict1& entry) {
      if (const auto period = periodNamed(entry.html)) choosePeriod(*period);
    });
  };
  const auto openHistory = [this] {
    showFxtCross();
    OnHisZst();
  };
  add("分时", places.trend, {this, [this] { send(m_delegate, &FxtDelegate::switchToZst); }});
  add("指标", places.formula, m_chooser.titleActions()[2]);
  add("周期", places.period, {this, offerPeriods});
  // The history button opens the trend of a single past day, so minute periods go without it.
  if (!IsMinutePeriod(m_state.period.unit)) add("历史", places.history, {this, openHistory});
}

void EVyrFxtView::OnExitFullScreen() {
  CloseFxtCrosss();
  send(m_delegate, &FxtDelegate::OnFxtDoubleClick);
}

void EVyrFxtView::OnSetView() { send(m_delegate, &FxtDelegate::OnModifyZb, m_panes.formulas().name(kPricePane)); }

void EVyrFxtView::ShowQkFlag(bool marksGaps) {
  m_state.mode.marksGaps = marksGaps;
  redraw();
}

// A security is not overlaid with itself: its index must differ in code or in market. Without a
// quote there is nothing to compare, and the answer is no.
bool EVyrFxtView::IsRightLay() const {
  const std::optional<EVyrSinHqInfo>& quote = m_state.quote;
  return m_state.mode.allowsOverlay && quote && !quote->zscode_fxt.isEmpty() &&
         (quote->gpcode != quote->zscode_fxt || quote->setcode != quote->zssetcode_fxt);
}

bool EVyrFxtView::wantsOverlay() const {
  // OnLayNameClick sets the type to 0, which is how the user switches the overlay off while
  // IsRightLay still holds.
  return IsRightLay() && m_custom.m_nautolayType_fxt > 0 && IsLayPeriod(m_state, m_custom);
}

double EVyrFxtView::GetKLineHeight() const {
  // Half of the distance down to the lower edge of the prices when their pane is maximised, else
  // the whole of it.
  return m_state.layout.prices().bottom() / (m_state.panes.maximised == kPricePane ? 2 : 1);
}

QString EVyrFxtView::GetAxisPrice(int line) const {
  const ValueRange range = m_state.scale.range;
  return GetMainAxis(m_state.isIndex() && range.max > 1000 ? 0 : m_state.decimals(),
                     range.max - float(line) * (range.max - range.min) / 8);
}
