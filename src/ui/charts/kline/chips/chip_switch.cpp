// How the K-line chart opens its chip panel and makes room for it.
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/shell/core/core_object.h"

void EVyrFxtView::OnChipClick() {
  CloseFxtCrosss();
  m_wantsChips = !m_wantsChips;
  redraw();
  askForOlderBars();
}

void EVyrFxtView::EnableCmfb() {
  m_wantsChips = true;
  redraw();
  askForOlderBars();
}

bool EVyrFxtView::IsChipFlag() const { return m_wantsChips && offersChips(m_state, m_custom); }

double EVyrFxtView::chipPanelWidth() const {
  constexpr double leastForFigures = 150;
  if (!IsChipFlag()) return 0;
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  const double share = m_state.mode.landscape ? sizes.HP_Width2 : sizes.SP_Width2;
  // The share of the chart's width, but at least 150 or half the chart, whichever is less. With a
  // share of 0.2, a chart of 1000 gives 200 and one of 240 gives 120.
  return std::round(std::max(width() * share, std::min(leastForFigures, width() / 2.0)));
}

// Creates the panel when it is first wanted and only hides it afterwards. The result is dropped
// once, on the change from shown to hidden; a panel already hidden is left alone.
void EVyrFxtView::UpdateRightView() {
  if (!m_chips && IsChipFlag()) {
    m_chips = new EChipView(m_state, {this, &EVyrFxtView::OnChipClick},
                            {this, [this] { send(m_delegate, &FxtDelegate::OnChipHelp); }});
    addSubview(m_chips);
  }
  if (!m_chips) return;
  if (IsChipFlag())
    m_chips->followLayout();
  else if (!m_chips->isHidden())
    m_chips->forget();
  m_chips->setVisible(IsChipFlag());
}
