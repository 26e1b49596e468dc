// "Buy at this price": how an order book asks for an order ticket without knowing one.
//
// The book posts `kQuickBuyNotice` or `kQuickSellNotice`, with itself as the sender and with "HOSTFLAG" ("1" for the
// credit account), "ZQCODE", "ZQSETCODE", "ZQNAME" and, when the click was on a level, its "PRICE".
#pragma once

#include <QString>
#include <QVariantMap>

#include "platform/notifications.h"
#include "ui/services/app_services.h"

inline constexpr char kQuickBuyNotice[] = "ACTION_SDMR";
inline constexpr char kQuickSellNotice[] = "ACTION_SDMC";

// Whoever answers these notices stands under this key in the application's object centre. Without one, the menus of
// the books don't offer quick orders.
inline constexpr char kQuickOrderDesk[] = "QuickOrderDesk";
inline bool offersQuickOrders() { return appServices().CenterobjectForKey(kQuickOrderDesk) != nullptr; }

struct QuickOrder {
  enum class Side { buy, sell };
  enum class Account { ordinary, credit };

  Side side = Side::buy;
  Account account = Account::ordinary;
  int market = 0;
  QString code{}, name{};
  QString price{};  // empty: the ticket chooses
};

template <class Sender>
void postQuickOrder(const QuickOrder& order, const Sender* book) {
  QVariantMap info{{"HOSTFLAG", QString::number(order.account == QuickOrder::Account::credit)},
                   {"ZQCODE", order.code},
                   {"ZQSETCODE", QString::number(order.market)},
                   {"ZQNAME", order.name}};
  if (!order.price.isEmpty()) info.insert("PRICE", order.price);
  NotificationCenter::shared().post(
      order.side == QuickOrder::Side::buy ? QString(kQuickBuyNotice) : QString(kQuickSellNotice), book, info);
}
