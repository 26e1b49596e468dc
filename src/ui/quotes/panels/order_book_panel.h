// The page of the order book: it asks for the levels of its security while it is on screen and draws them.
#pragma once

#include "marketdata/security_key.h"
#include "ui/quotes/panels/order_book_rows.h"
#include "ui/shell/page/page.h"
#include "ui/shell/page/panel_life.h"

class OrderBookView;
struct Notice;

// What the base-quote panel tells an order book. An update for another security than the one shown is ignored.
struct GgMmpDelegate {
  virtual void UpdateMmpInfo(int phase, double limitUp, double limitDown, const QString& code, int setcode) = 0;

 protected:
  ~GgMmpDelegate() = default;
};

class VyrMmpViewController : public VyrMacBaseViewController, public GgMmpDelegate {
 public:
  using VyrMacBaseViewController::VyrMacBaseViewController;

  OrderBookView& book();  // its view

  void SetTickFlag(BookLayout layout);
  void ResetMenu(int pageMode);
  void InitWithGGInfos(const SecurityInfo& security) override;
  void cleanscreen() { InitWithGGInfos({}); }
  void changeScheme() override;

  void UpdateMmpInfo(int phase, double limitUp, double limitDown, const QString& code, int setcode) override;
  void UpdateKsszt(int phase, const QString& code, int setcode);
  void UpdateZtj(double limitUp, const QString& code, int setcode);
  void UpdateDtj(double limitDown, const QString& code, int setcode);
  // From an order ticket, for the security "ZQCODE" and "ZQSETCODE"; see `OrderBookView::UpdateZdxPrice`.
  void UpdateZdxPrice(const QVariantMap& prices);

  // Whether a quick order (ui/shell/quick_orders.h) comes from this book.
  bool IsSameMmpview(const Notice& quickOrder);

  PanelLife m_life{Callback<>(this, &VyrMmpViewController::FetchMmpInfo)};

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override { m_life.setOnScreen(true); }
  void viewDidDisappear() override { m_life.setOnScreen(false); }

 private:
  void FetchMmpInfo();
  void OnHQMmpRecive(const Answer& answer, const marketdata::SecurityKey& asked);
  bool shows(const QString& code, int setcode) const;

  int m_pageMode = 0;
};
