// The base of the screens that host one trading grid. The grid asks the broker whenever the screen appears, after a
// login while it is shown, and every minute, since orders are filled by themselves.
#pragma once

#include "platform/base/timers.h"
#include "ui/trading/screens/trade_screen.h"

class TradeGrid;

class GridScreen : public TradeScreen {
 public:
  using TradeScreen::TradeScreen;

  TradeGrid* grid() const { return m_grid; }  // null until the view is made

  void RefreshView() override;
  void RefreshView2() override;
  void changeScheme() override;

 protected:
  void host(TradeGrid* grid, const QString& featureId);

  void layOut(const QSizeF& size) override;
  QColor background() const override;
  void viewDidAppear() override;
  void viewDidDisappear() override;
  void OnLoginSuc(const Notice&) override;

 private:
  TradeGrid* m_grid = nullptr;
  Timer m_timer;
};
