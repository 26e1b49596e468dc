// The page of the quote panel. It asks for the base quote of its security while it is on screen, and passes it on: to
// its views, to the order book and the list of trades that are linked to it, and by a notice to the title bar. Outside
// the stock page it opens the window of all trades on F1.
//
// `m_ntickflag` is its `PanelForm`. It tells `vcdelegate` whenever it wants another height (panel_messages.h).
#pragma once

#include "platform/owned.h"
#include "ui/charts/records/base_quote_feed.h"
#include "ui/quotes/panels/all_trades_window.h"
#include "ui/quotes/panels/order_book_panel.h"
#include "ui/quotes/panels/trade_list_panel.h"

class EVyrBaseInfoView;
class EVyrBaseInfoView_mini;

class VyrBaseInfoViewController : public VyrMacBaseViewController {
 public:
  explicit VyrBaseInfoViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {});
  ~VyrBaseInfoViewController() override;

  Weak<GgTickDelegate> m_tickdelegate;
  Weak<GgMmpDelegate> m_mmpdelegate;

  EVyrBaseInfoView& panel();  // its view
  double contentHeight();
  // So many rows of the grid, however many figures the security has; below 0: all of them.
  void SetBaseLine(int rows);
  // A second view of the same quote (price_pick_panel.h), which replaces an earlier one. The caller places it.
  View* GenMiniView();
  EMFullTickController& allTrades() { return m_pfullvc; }

  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;

  const EVyrSinHqInfo& quote() const { return m_sinHqInfo; }
  QVariantMap GetSecuAsDict() const;  // "ZQCODE", "ZQSETCODE", "TARGET", and an empty "ZQNAME"
  QVariantMap GetSecuAsDict1() const { return GetSecuAsDict(); }
  bool IsZsFlag() const { return m_sinHqInfo.zsflag; }
  bool IsDelayHq() const;      // unless delayed quotes count as live ones
  int GetDelayHqNum() const;   // its minutes
  int GetDelayHqNum2() const;  // the minutes that the panel's tip names

  PanelLife m_life{Callback<>(this, &VyrBaseInfoViewController::FetchBaseInfo)};

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override;
  void viewDidDisappear() override { m_life.setOnScreen(false); }

 private:
  void FetchBaseInfo() { m_baseQuote.ask(); }
  void OnHQBaseRecive(const EVyrSinHqInfo& quote);
  void fetchUnderlying();
  void OnUnderlying(const Answer& answer, const marketdata::SecurityKey& asked);
  void OnActionHqF1(const Notice& notice);
  void OnGghq_Title() const;
  void passQuoteOn();

  BaseQuoteFeed m_baseQuote{m_life, {this, &VyrBaseInfoViewController::OnHQBaseRecive}};
  EVyrSinHqInfo m_sinHqInfo;
  securities::Kind m_gglb = securities::Kind::NONE;
  int m_ncustombaseline = -1;
  Owned<EVyrBaseInfoView_mini> m_ebasemini;
  EMFullTickController m_pfullvc;
};
