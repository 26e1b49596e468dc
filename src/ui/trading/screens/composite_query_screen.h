// Two lists above each other: the query that the frame item names, and the query pages that field 8 of its run tag
// names.
#pragma once

#include "ui/trading/screens/trade_screen.h"

class VyrComboQueryController : public TradeScreen {
 public:
  using TradeScreen::TradeScreen;

 protected:
  void viewDidLoad() override;
  void layOut(const QSizeF& size) override;

 private:
  Page* m_queryvc = nullptr;
  VyrTabViewController* m_downtab = nullptr;
  View* m_line = nullptr;
};
