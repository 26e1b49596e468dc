/*
 * Turns a ChartMenu record into a context menu and shows it at the pointer. A callback for the
 * selected line study short-circuits everything else. Otherwise the group entries, the pane counts
 * and the jump to the stock page are added, under separate conditions. The entries run long after
 * the filling has returned, so they hold copies of the callbacks and of the security.
 */
#include "ui/charts/parts/chart_menu.h"

#include <QContextMenuEvent>
#include <QMenu>

#include "ui/charts/indicators/pane_formula.h"
#include "ui/services/app_services.h"
#include "ui/shell/groups/group_menu.h"
#include "ui/shell/shell_notices.h"

namespace {

QAction* addChartMenuEntry(QMenu& menu, const QString& title, const std::function<void()>& action) {
  QAction* entry = menu.addAction(title);
  QObject::connect(entry, &QAction::triggered, entry, action);
  return entry;
}

// The user counts the price pane too.
void addPaneCounts(QMenu& menu, int lowerPanes, const Callback<int>& setLowerPanes) {
  for (int count = 0; count < kPaneCount; ++count) {
    // The callback gets the number of lower panes, one less than the title says: "3个窗口" calls
    // setLowerPanes(2).
    QAction* entry = addChartMenuEntry(menu, QString::number(count + 1) + "个窗口", [=] { setLowerPanes(count); });
    entry->setCheckable(count == lowerPanes);
    entry->setChecked(count == lowerPanes);
  }
}

void SwitchToGg(const SecurityInfo& security) {
  postSecurityOpened(security.code, security.setcode);
  appServices().SWitchGg2(security.code, security.setcode, security.name, {});
}

}  // namespace

void fillChartMenu(QMenu& menu, const ChartMenu& content) {
  if (content.deleteStudy) {
    addChartMenuEntry(menu, "删除画线", content.deleteStudy);
    return;
  }
  const SecurityInfo& security = content.security;
  if (!security.isEmpty()) appendGroupMenu(menu, security.code, security.setcode);
  if (content.setLowerPanes) addPaneCounts(*menu.addMenu("指标窗口个数"), content.lowerPanes, content.setLowerPanes);
  if (content.leadsToStockPage && !security.isEmpty())
    addChartMenuEntry(menu, "跳转到个股", [security] { SwitchToGg(security); });
}

void popUpChartMenu(QWidget& chart, const QContextMenuEvent& event, const ChartMenu& content) {
  auto menu = std::make_unique<QMenu>(&chart);
  fillChartMenu(*menu, content);
  // An empty menu is still owned here and dies with the pointer. Past this line Qt owns it, and
  // closing it deletes it.
  if (menu->isEmpty()) return;
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu.release()->popup(event.globalPos());
}
