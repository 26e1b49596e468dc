// Two arrows under the prices, by which a page that asks for them lets the user fold the panes beside the chart. Their
// states are those of the settings, which the page's own arrows change too.
#include "settings/user_settings.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/theme/ui_colours.h"

namespace {

constexpr int kPaneShown = 1, kPaneFolded = 2;

}  // namespace

void EVyrFxtView::ShowLeftRightIcon3(int right, int left) {
  // Changed as a copy and handed over whole through setMode. For both arguments 0 hides the arrow,
  // and another value is the state wanted for its pane.
  KlineMode mode = m_state.mode;
  // The exchange returns the former flag, so this is true when no arrows were there before the
  // call.
  const bool areNew = !std::exchange(mode.hasSideArrows, right != 0 || left != 0);
  mode.hidesRightArrow = right == 0;
  mode.hidesLeftArrow = left == 0;
  setMode(mode);
  if (!mode.hasSideArrows || !mode.vertical) return;
  // A request to fold a pane is turned into showing it unless m_bshowlrflag is set; other states
  // pass unchanged.
  const auto allowed = [&](int state) { return state == kPaneFolded && !m_custom.m_bshowlrflag ? kPaneShown : state; };
  const std::pair states(right == 0 ? m_custom.nzstlrflag : allowed(right),
                         left == 0 ? m_custom.nzstlrflag2 : allowed(left));
  // The settings are written only when a state differs. A hidden arrow compares equal, as its
  // stored state was taken over above.
  if (states != std::pair(m_custom.nzstlrflag, m_custom.nzstlrflag2)) {
    std::tie(m_custom.nzstlrflag, m_custom.nzstlrflag2) = states;
    m_custom.flush();
  }
  // When the arrows first appear, the page is told the states, so that its panes agree with them.
  if (areNew) PushLrMsg();
}

void EVyrFxtView::ShowLeftRightIcon(int right) {
  // The other arrow keeps its stored state if it is on show; otherwise 0 keeps it hidden.
  ShowLeftRightIcon3(right, m_state.mode.hasSideArrows && !m_state.mode.hidesLeftArrow ? m_custom.nzstlrflag2 : 0);
}

void EVyrFxtView::ShowLeftRightIcon2(int left) {
  ShowLeftRightIcon3(m_state.mode.hasSideArrows && !m_state.mode.hidesRightArrow ? m_custom.nzstlrflag : 0, left);
}

void EVyrFxtView::OnLeftRightFxt(int CustomSetting::*state) {
  CloseFxtCrosss();
  // Every state other than shown becomes shown, so a value outside the two constants is mended by
  // the first click.
  m_custom.*state = m_custom.*state == kPaneShown ? kPaneFolded : kPaneShown;
  saveSharedChoices();
  PushLrMsg();
}

void EVyrFxtView::PushLrMsg() {
  send(vcdelegate, &VyrVCProtocol::OnPushVC,
       sidePanesMessage({.right = RightPane(m_custom.nzstlrflag), .left = LeftPane(m_custom.nzstlrflag2)}));
}

void EVyrFxtView::addSideArrows() {
  const auto add = [&](const QRectF& frame, int CustomSetting::*state, bool foldsToRight) {
    if (frame.isNull()) return;
    // The arrow points the way the pane would move. The right one reads "›" while its pane is
    // shown and "‹" when it is folded; for the left one it is the reverse.
    m_labels.push_back({.text = (m_custom.*state == kPaneShown) == foldsToRight ? QString("›") : QString("‹"),
                        .frame = frame,
                        .colour = uiColours().GGHQ4_LabTxtColor,
                        .fontSize = 14,
                        .alignment = Qt::AlignHCenter,
                        .background = uiColours().GGHQ4_LabBackColor,
                        .action = {this, [this, state] { OnLeftRightFxt(state); }}});
  };
  if (!m_state.mode.hidesRightArrow) add(m_state.layout.rightArrow, &CustomSetting::nzstlrflag, true);
  if (!m_state.mode.hidesLeftArrow) add(m_state.layout.leftArrow, &CustomSetting::nzstlrflag2, false);
}
