// The screen of a query list.
#pragma once

#include "ui/trading/screens/grid_screen.h"

class BarPushButton;
class ETradeUserInfoView;

// Its run tag is that of query/query_setup.h. Field 4 gives it a button that shows and hides the list: 1 while the list
// is hidden at first, 2 while it is shown.
class VyrQueryController : public GridScreen {
 public:
  using GridScreen::GridScreen;

  ETradeUserInfoView* list() const { return m_queryview; }
  View* GetQueryView() override;  // the list keeps its rows from now on
  void RefreshView2() override;
  void OnPushVC(const PageMessage& message) override;
  void OnShowHideClick();

 protected:
  void viewDidLoad() override;
  void layOut(const QSizeF& size) override;

 private:
  void showList(bool isShown);
  void OnDBPHzfxChange(const Notice& notice);

  ETradeUserInfoView* m_queryview = nullptr;
  BarPushButton* m_showhideButton = nullptr;
};
