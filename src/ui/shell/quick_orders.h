// "Buy at this price": how an order book asks for an order ticket without knowing one.
//
// The book posts `kQuickBuyNotice` or `kQuickSellNotice`, with itself as the sender and with "HOSTFLAG" ("1" for the
// credit account), "ZQCODE", "ZQSETCODE", "ZQNAME" and, when the click was on a level, its "PRICE".
//
// The quick search posts them without "ZQCODE", which only the pages of a security hear. The first one on screen posts
// the order for its security, with the "HOSTFLAG" "-1" (`answerFlashOrder` in ui/quotes/lists/search_commands.h).
#pragma once

#include <QString>
#include <QVariantMap>
#include <optional>

#include "platform/base/notifications.h"
#include "ui/services/app_services.h"

inline constexpr char kQuickBuyNotice[] = "ACTION_SDMR";
inline constexpr char kQuickSellNotice[] = "ACTION_SDMC";

// The receiver of these notices is registered under this key in the application's object centre. Without one, the menus
// of the books don't offer quick orders.
inline constexpr char kQuickOrderDesk[] = "QuickOrderDesk";
inline bool offersQuickOrders() { return appServices().CenterobjectForKey(kQuickOrderDesk) != nullptr; }

struct QuickOrder {
  enum class Side { buy, sell };
  enum class Account { either = -1, ordinary, credit };  // either: the credit account only when there is no other

  Side side = Side::buy;
  Account account = Account::ordinary;
  int market = 0;
  QString code{}, name{};
  QString price{};  // empty: the ticket chooses
};

inline QuickOrder::Side quickOrderSide(const QString& noticeName) {
  return noticeName == QLatin1String(kQuickBuyNotice) ? QuickOrder::Side::buy : QuickOrder::Side::sell;
}

// Nothing for the quick search's call.
inline std::optional<QuickOrder> quickOrderOf(const Notice& notice) {
  if (!notice.userInfo.contains("ZQCODE")) return std::nullopt;
  const auto text = [&](const char* key) { return notice.userInfo.value(QLatin1String(key)).toString(); };
  return QuickOrder{quickOrderSide(notice.name),
                    QuickOrder::Account(text("HOSTFLAG").toInt()),
                    text("ZQSETCODE").toInt(),
                    text("ZQCODE"),
                    text("ZQNAME"),
                    text("PRICE")};
}

template <class Sender>
void postQuickOrder(const QuickOrder& order, const Sender* book) {
  QVariantMap info{{"HOSTFLAG", QString::number(int(order.account))},
                   {"ZQCODE", order.code},
                   {"ZQSETCODE", QString::number(order.market)},
                   {"ZQNAME", order.name}};
  if (!order.price.isEmpty()) info.insert("PRICE", order.price);
  NotificationCenter::shared().post(
      order.side == QuickOrder::Side::buy ? QString(kQuickBuyNotice) : QString(kQuickSellNotice), book, info);
}
