// The latest 1000 trades of one security as a table, in the shared tool window. It asks when it is opened and when its
// security changes, and has no timer, so that the rows stand still while the user reads them.
#pragma once

#include <vector>

#include "marketdata/security_key.h"
#include "platform/view_controller.h"
#include "ui/quotes/panels/trade_texts.h"
#include "ui/shell/page/panel_life.h"

class SorvelScrollView;
class QTableView;

class EMFullTickController : public ViewController {
 public:
  EMFullTickController();
  ~EMFullTickController() override;

  // Shows the window, or brings it to the front and asks again.
  void open();
  bool isOpen() const { return m_life.isOnScreen(); }

  void InitWithGGInfos(const SecurityInfo& security);
  // From the base quote.
  void UpdateXsflag(int decimals, float close, const QString& name);
  void ChangeScheme();

  int numberOfRows() const { return int(m_tickarr.size()); }
  TradeTexts row(int index) const { return tradeTexts(m_tickarr.at(std::size_t(index)), m_security); }

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override { m_life.setOnScreen(true); }
  void viewDidDisappear() override { m_life.setOnScreen(false); }

 private:
  class Rows;

  void FetchTickInfo();
  void OnHQTickRecive(const Answer& answer, const marketdata::SecurityKey& asked);
  void setTrades(std::vector<TickInfo> trades);
  void showTitle() const;

  PanelLife m_life{Callback<>(this, &EMFullTickController::FetchTickInfo), [] { return 0.0; }};
  ShownSecurity m_security;
  std::vector<TickInfo> m_tickarr;
  const std::unique_ptr<Rows> m_rows;
  QTableView* m_table = nullptr;
  SorvelScrollView* m_scroll = nullptr;
};
