// Flash orders, "闪电买入" and "闪电卖出": answers the quick orders of the order books and the quick search
// (ui/shell/quick_orders.h) with a small ticket that floats above the main window, filled with the security and the
// clicked price, with the focus in the quantity field.
//
// The window closes when the order has gone out and wasn't refused, when trading locks, and when no account of its side
// is left. The tickets are kept, so an order that is under way still holds back the next one of its ticket.
#pragma once

#include <QObject>
#include <map>
#include <memory>

#include "platform/base/notifications.h"
#include "ui/shell/quick_orders.h"
#include "ui/trading/screens/order_screen.h"

class VyrJyCoreV2;

class FlashOrders : public QObject, public Receiver {
 public:
  // It is registered in the object centre for as long as it lives. The core outlives it.
  explicit FlashOrders(VyrJyCoreV2& core);
  ~FlashOrders() override;

  OrderScreen* shownScreen() const;  // null while no flash order is open

 private:
  void OnQuickOrder(const Notice& notice);
  void OnLockTip();
  OrderScreen& screenFor(const QuickOrder& order, HostType side);
  void show(OrderScreen& screen, const QString& title);
  void OnBaseQuote(const Notice& notice);
  void OnAccountsChanged();
  void close();

  VyrJyCoreV2& m_core;
  std::map<QString, std::unique_ptr<OrderScreen>> m_screens;  // by run tag
};
