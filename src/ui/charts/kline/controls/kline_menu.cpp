/*
 * Opens the context menu of the chart and applies the number of lower panes chosen in it, which is
 * kept in the shared settings.
 */
#include "settings/user_settings.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/parts/chart_menu.h"
#include "ui/charts/parts/shared_choices.h"

void EVyrFxtView::contextMenuEvent(QContextMenuEvent* event) {
  ChartMenu menu{.security = {.code = m_state.security.code, .setcode = m_state.security.market},
                 .lowerPanes = m_state.panes.count};
  if (m_state.mode.onStockPage) menu.setLowerPanes = {this, &EVyrFxtView::ResetFtNum};
  m_studies.moveSelectionTo(event->pos());
  // Asked after the selection has moved to the click, so that the entry deletes the study there.
  if (m_studies.selected()) menu.deleteStudy = {&m_studies, &DrawingTool::OnDelDTLine};
  popUpChartMenu(*this, *event, menu);
}

void EVyrFxtView::ResetFtNum(int lowerPanes) {
  m_custom.nftnum_ggfxt = lowerPanes;
  HideFtFlag(false);
  saveSharedChoices();
}
