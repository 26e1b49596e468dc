// What the quote lists and the user's groups do alike: a table over a source, its refresh while it is on screen, clicks
// and keys, and what these tell the other pages.
//
//   a click or an arrow key    chooses a security and reports it to `vcdelegate`; a click also records it as viewed
//   a double click or Return   opens it on the stock page
//   a click on a header        sorts: falling, rising, not at all
//
// The current list of a window is the one on screen that was used last. Keys without a sender are for that of the
// active window. Outside the stock page it has the focus when it appears, and reports the security that is chosen in
// it.
#pragma once

#include <memory>

#include "platform/base/notifications.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/shell/page/page.h"

class SorvelScrollView;

struct StockTableRules {
  StockGridLook look{};
  bool sorts = true;
  bool recordsHistory = true;
  // Once after each appearance, so that the panel beside the list shows something. Never on the stock page.
  bool reportsFirstRow = true;
  // Outside the stock page one of its rows is always chosen, and when the last row is removed it reports an empty
  // security. Beside a chart of its own, its arrow keys drive that chart only.
  bool isWatchList = false;
};

class StockTablePage : public Page, public StockGridDelegate, public TableMenuDelegate {
 public:
  explicit StockTablePage(const VyrItemInfo& item = {}, const QVariantMap& param = {});

  // Both are made on first use: set the page's flags before.
  StockGrid& tableView();
  StockSource& source();

  // Marks and shows the row when the list holds it. Reports nothing.
  void SelectSecu(const QString& code, int setcode);
  void InitWithGGInfos(const SecurityInfo& security) override;
  void RefreshView() override;  // refreshes at once, if it is on screen
  void changeScheme() override;
  void FocusTable();
  bool isShown() const { return m_isShown; }

 protected:
  virtual std::unique_ptr<StockSource> makeSource() = 0;
  virtual StockTableRules makeRules() = 0;
  // Entries act on a copy of `row`: the rows may change while the menu is open. It is null where no security was
  // clicked.
  virtual void fillMenu(QMenu& /*menu*/, const StockRow* /*row*/) {}
  virtual void turnPage(bool isDown);
  virtual void OnStockPageSwitched(const SecurityInfo& security);
  // Takes another source from `makeSource`, and refreshes.
  void replaceSource();
  // Reads the securities again, and refreshes.
  void reloadRows();

  void viewDidLoad() override;
  void viewDidAppear() override;  // with `reloadRows`
  void viewDidDisappear() override;

  void OnRowClicked(const StockRow& row) override;
  void OnRowOpened(const StockRow& row) override;
  void OnHeaderClicked(int colid) override;
  void OnRowsShown() override;
  void ResetMenu(QMenu& menu, int row) override;

 private:
  void startTimer();
  void OnTime();
  void OnRefreshed();
  bool takesKey(const Notice& notice);
  void OnArrow(const Notice& notice, int step);
  void OnMsgEnter(const Notice& notice);
  void report(const StockRow& row);
  StockRow chosenStockRow() const;
  void recordViewed(const StockKey& stock) const;
  bool isCurrentIn(const QWidget* window) const;

  StockTableRules m_rules;
  std::unique_ptr<StockSource> m_source;
  SorvelScrollView* m_scroll = nullptr;
  StockGrid* m_table = nullptr;
  bool m_isShown = false;
  bool m_owesFirstReport = false;
  int m_formerRow = 0;  // of the chosen one when a watch list was read: if that is gone, the next one stands there
  Timer m_timer;
  int m_interval = 0;
};
