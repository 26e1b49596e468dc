// The menu and the buttons of a trend chart.
#include <QContextMenuEvent>

#include "ui/charts/intraday/input/cursor_box.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/parts/chart_menu.h"
#include "ui/charts/parts/pane_maximising.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/shell/core/core_object.h"

void EVyrZstView::contextMenuEvent(QContextMenuEvent* event) {
  if (m_box->isVisible() && m_box->frame().contains(event->pos())) return;
  const TrendSecurity& security = m_state.security;
  ChartMenu menu{.security = {.code = security.code, .setcode = security.market, .name = security.name},
                 .lowerPanes = m_state.hidesLowerPanes() ? 0 : m_state.options.lowerPanes,
                 .leadsToStockPage = mode().leadsToStockPage};
  if (mode().onStockPage && mode().form == TrendForm::stockPage) menu.setLowerPanes = {this, &EVyrZstView::ResetFtNum};
  popUpChartMenu(*this, *event, menu);
}

// With 0 lower panes the cross-hair still follows the pointer, which it doesn't when the owner has hidden the panes.
void EVyrZstView::ResetFtNum(int lowerPanes) {
  VyrCore::sharedInstance().GetCustomSetting().nftnum_ggzst = lowerPanes;
  HideFtFlag(false);
  saveSharedChoices();
}

void EVyrZstView::handleLongPressGestures(const QPointF& point) {
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  if (mode().form != TrendForm::stockPage || m_state.hidesLowerPanes()) return;
  if (!settings.b3zstfxtflag && !settings.m_blp_showcross) return;
  const std::optional<int> pane = paneAt(m_geometry.panes, point);
  if (!pane || (pane != kPricePane && !settings.m_blp_ftmax)) return;
  m_formulaClick.takeBack(m_panes.formulas());
  CloseGgZstCross();  // the first of the two clicks may have shown it
  TrendMode changed = mode();
  changed.maximisedPane = maximisedAfterClick(changed.maximisedPane, *pane);
  setMode(changed);
}

void EVyrZstView::OnclickJhjj() {
  bool& isShown = VyrCore::sharedInstance().GetCustomSetting().bJhjj_showflag;
  isShown = !isShown;
  saveSharedChoices();
}

void EVyrZstView::OnKcbPhView() { send(m_delegate, &ZstDelegate::OnKcbPhZst); }

void EVyrZstView::OnStepDay(bool earlier) { send(m_delegate, &ZstDelegate::dealTheDirection2, earlier); }

// The state of both arrows is kept in the settings, so that all charts and the page's own arrows agree.
void EVyrZstView::OnSideArrow(Qt::Edge edge) {
  CloseGgZstCross();
  CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  if (edge == Qt::RightEdge)
    settings.nzstlrflag = int(m_state.options.showsRightPane ? RightPane::hidden : RightPane::shown);
  else
    settings.nzstlrflag2 = int(m_state.options.showsLeftPane ? LeftPane::hidden : LeftPane::shown);
  saveSharedChoices();
  send(vcdelegate, &VyrVCProtocol::OnPushVC,
       sidePanesMessage(
           {RightPane(settings.nzstlrflag), LeftPane(settings.nzstlrflag2), LowerPane(settings.nzstudflag)}));
}
