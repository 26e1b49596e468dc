// The screens of the order lists and of the password form. Their run tags are "0,host type".
#pragma once

#include "ui/trading/screens/grid_screen.h"

class ETradePasswordView;

// The id of its frame item says which list it is (cancel/cancel_queries.h).
class VyrCancelController : public GridScreen {
 public:
  using GridScreen::GridScreen;

 protected:
  void viewDidLoad() override;
};

class VyrPasswordController : public TradeScreen {
 public:
  using TradeScreen::TradeScreen;

  ETradePasswordView* form() const { return m_passview; }
  void changeScheme() override;

 protected:
  void viewDidLoad() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;
  void layOut(const QSizeF& size) override;
  void OnLoginSuc(const Notice&) override;

 private:
  ETradePasswordView* m_passview = nullptr;
};
