// The screen of the password form. Its run tag is "0,host type".
#pragma once

#include "ui/trading/screens/trade_screen.h"

class ETradePasswordView;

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
