// Two lists above each other: the query that the frame item names, and the query pages that field 8 of its run tag
// names. The shown one of those is refreshed every minute.
#pragma once

#include "platform/base/timers.h"
#include "ui/trading/screens/trade_screen.h"

class VyrComboQueryController : public TradeScreen {
 public:
  using TradeScreen::TradeScreen;

  void OnWebTime();

 protected:
  void viewDidLoad() override;
  void viewDidAppear() override { m_timer = every(kQueryRefreshSeconds, this, &VyrComboQueryController::OnWebTime); }
  void viewDidDisappear() override { m_timer = {}; }
  void layOut(const QSizeF& size) override;

 private:
  Page* m_queryvc = nullptr;
  VyrTabViewController* m_downtab = nullptr;
  View* m_line = nullptr;
  Timer m_timer;
};
