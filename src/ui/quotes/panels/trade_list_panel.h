// The page of the latest trades: it asks for them while it is on screen and draws them.
#pragma once

#include "marketdata/security_key.h"
#include "ui/shell/page/page.h"
#include "ui/shell/page/panel_life.h"

class TradeListView;

// What the base-quote panel tells a list of trades. An update for another security than the one shown is ignored.
struct GgTickDelegate {
  virtual void UpdateXsflag(int decimals, const QString& code, int setcode, double close) = 0;

 protected:
  ~GgTickDelegate() = default;
};

class VyrTickViewController : public VyrMacBaseViewController, public GgTickDelegate {
 public:
  using VyrMacBaseViewController::VyrMacBaseViewController;

  TradeListView& list();  // its view

  void ShowDividflag(bool shown);
  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;
  void UpdateXsflag(int decimals, const QString& code, int setcode, double close) override;
  // For a host that routes an order book's answer here: the list draws no levels, but takes close and decimals. False
  // for an error.
  bool OnHQMmpRecive(const Answer& answer);

  PanelLife m_life{Callback<>(this, &VyrTickViewController::FetchMmpInfo)};

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override { m_life.setOnScreen(true); }
  void viewDidDisappear() override { m_life.setOnScreen(false); }

 private:
  void FetchMmpInfo();
  void OnHQTickRecive(const Answer& answer, const marketdata::SecurityKey& asked);
};
