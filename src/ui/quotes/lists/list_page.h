// `VyrMultiStockViewController`: the list of one zone. The run tag of its item, "column,type", overrides the zone's
// order.
//
// On the stock page (`m_bgggnflag`) it has the narrow columns; in a ranking window (`m_bzhsortflag`) three, and its
// order is fixed. A list of the server shows one page, as many rows as fit, which keys and wheel turn.
#pragma once

#include "ui/quotes/lists/list_source.h"
#include "ui/quotes/lists/stock_table_page.h"

class VyrMultiStockViewController : public StockTablePage {
 public:
  // Of the item's first zone.
  explicit VyrMultiStockViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {});

  // Shows the first page of another zone.
  void SetZone(const Zone& zone);
  const Zone& zone() const { return m_zone; }

 protected:
  std::unique_ptr<StockSource> makeSource() override;
  StockTableRules makeRules() override;
  void fillMenu(QMenu& menu, const StockRow* row) override;
  void turnPage(bool isDown) override;
  void OnStockPageSwitched(const SecurityInfo& security) override;
  void OnGridResized() override;
  void viewDidAppear() override;

 private:
  VyrMultiStockDataSource& rows() { return static_cast<VyrMultiStockDataSource&>(source()); }
  bool fitRows();

  Zone m_zone;
  std::optional<SecurityInfo> m_toSelect;  // at the next appearance
  int m_shownRows = 0;
  Timer m_resizePause;
};
