// What the composite screens ask of the page that carries an order ticket. They make it by the name of its class,
// "VyrTradeController2022" or "VyrTradeController", from their own frame item.
#pragma once

#include "ui/trading/screens/trade_screen.h"

// Implemented by the composite screens.
struct TradeQueryDelegate {
  virtual bool IsSameTradeQueryView(const Page* queryPage) const = 0;  // whether it is one of their own

 protected:
  ~TradeQueryDelegate() = default;
};

class TicketScreen : public TradeScreen {
 public:
  using TradeScreen::TradeScreen;

  // The host sets these before the view is made.
  Weak<TradeQueryDelegate> m_delegate;
  double m_fwtwidth = 310, m_fwtheight = 310;

  // The least room in which all rows of the ticket fit, once the view is made. The host gives it no less.
  virtual QSizeF neededSize() const { return {}; }

  virtual void SetQueryDelegate(View* queryList) = 0;  // of the first query page; may be null, and may come again
  virtual void ChangeWtPrice(const SecurityInfo& quoted, const QString& price) = 0;
  virtual void UpdateBhxj(const PageMessage& protectivePrices) = 0;
};
