/*
 * Shows the stocks of one zone in a table and keeps its data source in step with the zone and with
 * the number of visible rows. The zone and the two display flags decide the columns and rules; the
 * row count is measured from the table and passed to the source, also to a new one. For the zone
 * of last viewed securities, a switch on the stock page reloads the rows, or is remembered while
 * the list is hidden.
 */
#include "ui/quotes/lists/list_page.h"

#include "platform/base/values.h"
#include "ui/shell/groups/group_menu.h"
#include "ui/theme/size_set.h"

VyrMultiStockViewController::VyrMultiStockViewController(const VyrItemInfo& item, const QVariantMap& param)
    : StockTablePage(item, param), m_zone(GetZone(item.zones.value(0)).value_or(Zone{})) {
  // A column of 0, or a tag without one, keeps the zone's own order, and its type is then not read
  // either.
  if (const int column = intOf(item.runTagField(0)); column != 0) {
    m_zone.nsortcolid = column;
    m_zone.nsorttype = intOf(item.runTagField(1));
  }
}

void VyrMultiStockViewController::SetZone(const Zone& zone) {
  m_zone = zone;
  // The zone must be set before this, because makeSource reads it.
  replaceSource();
  if (isViewLoaded()) tableView().m_bscrollwheelflag = rows().isServerList();
}

std::unique_ptr<StockSource> VyrMultiStockViewController::makeSource() {
  auto source = std::make_unique<VyrMultiStockDataSource>(
      m_zone, m_bzhsortflag ? rankingColumns(m_zone) : GetColumns(m_zone, m_bgggnflag ? QString("ZXGGG") : QString()));
  // A new source takes over the count measured earlier; 0 means that nothing has been measured
  // yet.
  if (m_shownRows > 0) source->SetShowRows(m_shownRows);
  return source;
}

StockTableRules VyrMultiStockViewController::makeRules() {
  const bool isViewedLast = rows().isViewedLast();  // its rows would reorder with every click
  return {.look = {.fillsWidth = m_bzhsortflag,
                   .height = m_bzhsortflag ? VyrSizeSet::sharedInstance().GetSize("SCGrid", "Height2") : 0},
          .sorts = !m_bzhsortflag,
          .recordsHistory = !isViewedLast,
          .reportsFirstRow = !m_bzhsortflag && !isViewedLast};
}

void VyrMultiStockViewController::viewDidAppear() {
  // SetZone skips this flag while the view isn't loaded, so it is set again here.
  tableView().m_bscrollwheelflag = rows().isServerList();
  fitRows();
  StockTablePage::viewDidAppear();
  // The exchange empties the stored security, so it is selected at one appearance and not again at
  // the next.
  if (const auto security = std::exchange(m_toSelect, std::nullopt)) InitWithGGInfos(*security);
}

void VyrMultiStockViewController::fillMenu(QMenu& menu, const StockRow* row) {
  if (row) appendGroupMenu(menu, row->stock.code, row->stock.setcode);
}

void VyrMultiStockViewController::turnPage(bool isDown) {
  if (!rows().isServerList())
    StockTablePage::turnPage(isDown);
  else if (isDown)
    rows().PageDown();
  else
    rows().PageUp();
}

void VyrMultiStockViewController::OnStockPageSwitched(const SecurityInfo& security) {
  if (m_zone.zoneID != kViewedLastZone) return StockTablePage::OnStockPageSwitched(security);
  // Only the latest security is kept while hidden; it is selected in viewDidAppear.
  if (!isShown()) {
    m_toSelect = security;
    return;
  }
  // The rows are reloaded before the selection, since the old ones may not contain this security
  // yet.
  reloadRows();
  InitWithGGInfos(security);
}

// A list without room, folded away or not laid out yet, keeps its number of rows.
bool VyrMultiStockViewController::fitRows() {
  const int count = tableView().GetViewShowRows();
  if (count == 0) return false;
  m_shownRows = count;
  return rows().SetShowRows(count);
}

void VyrMultiStockViewController::OnGridResized() {
  if (!fitRows() || !isShown()) return;
  // Each further change of size sets the timer anew, so the refresh waits for a pause of 0.2
  // seconds in the resizing. The reset inside ends the repetition after one run.
  m_resizePause = every(0.2, this, [this] {
    RefreshView();
    m_resizePause.reset();
  });
}
