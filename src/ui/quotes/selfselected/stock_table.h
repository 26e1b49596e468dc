// `VyrZXGTableViewController`: the table of one of the user's groups, with the commands that edit it
// (stock_commands.cpp). Its last row opens the quick search, which adds to the group.
//
// The group whose table came on screen last is the present one: the search and the buttons of other screens add to it,
// and every page of lists shows it when it appears, also after the next start.
#pragma once

#include "ui/quotes/lists/stock_table_page.h"
#include "ui/quotes/selfselected/stock_list.h"

class VyrZXGTableViewController : public StockTablePage {
 public:
  VyrZXGTableViewController(const StockGroup& group, bool isCompact, bool isMultiWindow);

  NSZXGArrayDataSource& zxgItems() { return static_cast<NSZXGArrayDataSource&>(source()); }
  void addToZXG(const StockKey& stock) { copyZXGToGroup({kDefaultGroup, kDefaultGroupName}, stock); }

 private:
  std::unique_ptr<StockSource> makeSource() override;
  StockTableRules makeRules() override;
  void viewDidAppear() override;
  void zxgChanged(const Notice& notice);

  // --- commands; each names its security, whatever the table shows by then ---
  void fillMenu(QMenu& menu, const StockRow* row) override;
  void OnAddRowClicked() override;
  void OnRowDropped(const StockKey& stock, int before) override;
  void zxgDelete(const StockKey& stock);
  void copyZXGToGroup(const StockGroup& target, const StockKey& stock);
  void moveZXGToGroup(const StockGroup& target, const StockKey& stock);
  void moveToTop(const StockKey& stock);
  void zxgDeleteAll();
  void OnDeleteAllZxgInGroup(int button);

  const StockGroup m_group;
};
