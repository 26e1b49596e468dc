#include "ui/quotes/selfselected/stock_table.h"

#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"

VyrZXGTableViewController::VyrZXGTableViewController(const StockGroup& group, bool isCompact, bool isMultiWindow)
    : m_group(group) {
  m_bgggnflag = isCompact;
  m_bdwkpflag = isMultiWindow;
  NotificationCenter::shared().observe(this, GroupNotice::changed, &VyrZXGTableViewController::zxgChanged);
}

std::unique_ptr<StockSource> VyrZXGTableViewController::makeSource() {
  return std::make_unique<NSZXGArrayDataSource>(m_group, m_bgggnflag);
}

StockTableRules VyrZXGTableViewController::makeRules() {
  return {.look = {.rows = "ZXGrid", .header = "ZXGridHead", .hasAddRow = true, .allowsDragging = true},
          .isWatchList = true};
}

void VyrZXGTableViewController::viewDidAppear() {
  appServices().SetKeyGuyGroup(m_group.key);
  CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  if (std::exchange(settings.m_zxgGroupName, m_group.key) != m_group.key) settings.flush();
  StockTablePage::viewDidAppear();
}

// Off screen the table reads its group when it appears again.
void VyrZXGTableViewController::zxgChanged(const Notice& notice) {
  if (isShown() && concernsGroup(notice, m_group.key)) reloadRows();
}
