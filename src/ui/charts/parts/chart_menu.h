// The context menu of both charts. It is made each time that it opens, so its check marks are never stale.
#pragma once

#include "platform/base/callback.h"
#include "ui/shell/page/security_info.h"

class QContextMenuEvent;
class QMenu;
class QWidget;

// An entry without a callback is left out.
struct ChartMenu {
  SecurityInfo security{};  // without a code there is nothing to add to a group or to open
  int lowerPanes = 0;
  Callback<int> setLowerPanes{};  // 0 to 5
  bool leadsToStockPage = false;
  Callback<> deleteStudy{};  // of the selected line study; then this is the only entry
};

void fillChartMenu(QMenu& menu, const ChartMenu& content);
// Returns at once; the menu deletes itself.
void popUpChartMenu(QWidget& chart, const QContextMenuEvent& event, const ChartMenu& content);
