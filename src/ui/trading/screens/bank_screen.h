// The screen of the bank form. Its run tag is "kind,host type,container": kind 0 moves money in, 1 out, 2 asks the bank
// for its balance and 3 moves it between funds accounts. The container's queries stand below the form.
#pragma once

#include "ui/trading/screens/trade_screen.h"

class ETradeBankView;

class VyrBankController : public TradeScreen {
 public:
  using TradeScreen::TradeScreen;

  ETradeBankView* form() const { return m_bankview; }
  void changeScheme() override;

 protected:
  void viewDidLoad() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;
  void layOut(const QSizeF& size) override;
  void OnLoginSuc(const Notice&) override;
  void OnQuitJy(const Notice& notice) override { OnLoginSuc(notice); }

 private:
  ETradeBankView* m_bankview = nullptr;
  VyrTabViewController* m_uptab = nullptr;
  View* m_line = nullptr;
};
