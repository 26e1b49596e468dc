// The page of one security: lists at the left, charts and company texts in the middle, the side panel at the right. It
// draws nothing itself; it keeps its parts on the same security and folds them away when the user wants so.
//
// The frame configuration decides which parts there are:
//
//   ZXZJLL    the lists
//   GGINFO    a chart page in the middle with these tabs below it; else
//   GGINFO3   tabs in the middle, and with GGINFO6 more tabs below them
//   GGINFO5   a web page beside the side panel; else
//   GGINFO4   tabs in place of the side panel
//
// Under the ID "GGCOMBO_DWKP" it has the lists and a chart page only.
#pragma once

#include "platform/base/notifications.h"
#include "ui/quotes/panels/all_trades_window.h"
#include "ui/quotes/stockpage/composed_page.h"
#include "ui/quotes/stockpage/stock_page_layout.h"

class VyrFxZstViewController;
class VyrTabViewController;

class VyrGgComboController : public ComposedPage {
 public:
  using ComposedPage::ComposedPage;
  ~VyrGgComboController() override;

  void OnSwitchGg(const SecurityInfo& security) override;
  void OnPushVC(const PageMessage& message) override;
  void UpdateGgTitlex() override;
  void SWitchGg_F5() override;
  void SWitchGg_F9() override;
  void SWitchGg_F10() override;
  void SWitchGg_Zst() override;

  bool IsHaveCbl() const;  // the web page knows securities of this kind
  StockPageFrames frames() const { return framesFor(m_panes); }

 protected:
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;
  void viewWillAppear() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;

 private:
  bool isReduced() const { return m_item.itemID == "GGCOMBO_DWKP"; }
  VyrTabViewController* addTabs(const QString& id, bool isPartOfStockPage = true);
  void addRightSide();
  void addMiddle();
  void postTitle();
  void OnQuickSearchOrder(const Notice& notice);
  void OnActionHqF1();
  void showSecurity(const SecurityInfo& security);
  void subscribe(const SecurityInfo& security);
  void takePanes(const SidePanes& panes);
  StockPageFrames framesFor(StockPagePanes panes) const;

  StockPagePanes m_panes;
  QSizeF m_size;
  SecurityInfo m_subscribed;
  VyrTabViewController* m_lists = nullptr;
  VyrFxZstViewController* m_chart = nullptr;
  VyrTabViewController* m_mainTabs = nullptr;  // where there is no chart page
  VyrTabViewController* m_foot = nullptr;
  VyrTabViewController* m_lower = nullptr;
  Page* m_side = nullptr;
  Page* m_web = nullptr;
  EMFullTickController m_allTrades;  // for F1; it stays while the side panel is folded
};
