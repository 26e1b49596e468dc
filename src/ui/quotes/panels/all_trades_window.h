// The latest 1000 trades of one security as a table, in the shared tool window. It follows them while its end is in
// sight, and stands still for a user who has scrolled up to read older ones.
//
// With the setting `m_bfulltick_l2zbcjmx`, a security with level 2 has a bar above the table: 分笔成交 are the trades
// as the ordinary servers sum them up, 逐笔成交 the single ones of the level-2 servers.
#pragma once

#include <vector>

#include "marketdata/security_key.h"
#include "platform/view_controller.h"
#include "ui/quotes/panels/trade_texts.h"
#include "ui/shell/page/panel_life.h"

class SorvelScrollView;
class TabrelControl;
class QTableView;

class EMFullTickController : public ViewController {
 public:
  EMFullTickController();
  ~EMFullTickController() override;

  // Shows the window, or brings it to the front, at the latest trade. It closes when the `opener` leaves the screen.
  void open(QWidget* opener = nullptr);
  bool isOpen() const { return m_life.isOnScreen(); }

  void InitWithGGInfos(const SecurityInfo& security);
  void ChangeScheme();

  PanelLife m_life{Callback<>(this, &EMFullTickController::FetchTickInfo)};

  TabrelControl* segments() const { return m_tickseg; }  // null until the view is loaded
  int numberOfRows() const { return int(m_tickarr.size()); }
  TradeTexts row(int index) const { return tradeTexts(m_tickarr.at(std::size_t(index)), m_security); }

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override { m_life.setOnScreen(true); }
  void viewDidDisappear() override { m_life.setOnScreen(false); }

 private:
  class Rows;

  void GenL2Seg(View& page);
  void placeSegments();
  void OnTickL2Click();
  bool showsLatest() const;
  void FetchTickInfo();
  void OnHQTickRecive(const Answer& answer, const marketdata::SecurityKey& asked);
  void setTrades(std::vector<TickInfo> trades);
  void showTitle() const;

  ShownSecurity m_security;
  std::vector<TickInfo> m_tickarr;
  const std::unique_ptr<Rows> m_rows;
  QTableView* m_table = nullptr;
  SorvelScrollView* m_scroll = nullptr;
  TabrelControl* m_tickseg = nullptr;
};
