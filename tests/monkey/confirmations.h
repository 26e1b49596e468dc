// The questions that the user has agreed to, held against the orders that reached the broker. Each order uses up an
// agreement, so one that comes twice is found like one that was never confirmed.
#pragma once

#include <QRegularExpression>
#include <QStringList>
#include <vector>

#include "market/test_controls.h"
#include "trading/ordering/order_fields.h"

class Confirmations {
 public:
  void agreedTo(const QString& question) {
    const auto find = [&](const QString& pattern) { return QRegularExpression(pattern).match(question).captured(1); };
    const QString parts = find("共有?(\\d+)笔");
    if (question.startsWith("撤单确认") || question.startsWith("转账提示")) return;
    if (question.contains("请确认以下信息"))
      m_all.push_back({find("股票代码: +(\\S+)"),
                       parts.isEmpty() ? find("(?:委托数量|申购数量|还款金额): +(\\d+)").toLongLong() : 0,
                       std::max(1LL, parts.toLongLong())});
    else if (question.contains("申购"))  // the marked rows of a list
      m_all.push_back({kAnyCode, 0, std::max(1LL, parts.toLongLong())});
  }
  std::size_t count() const { return m_all.size(); }

  // Cancels and extensions of contracts travel under the same function, but make no order.
  static bool isOrder(const market::Seen& request) {
    using namespace OrderFunction;
    const int function = request.function;
    return (function == order || function == conversion || function == starOrder || function == connectOrder) &&
           field(request, kIsCancel) != "1" && field(request, OrderField::flag).toInt() != kExtension;
  }

  // False when no agreement is left for it.
  bool useFor(const market::Seen& order) {
    const qint64 quantity = field(order, kQuantity).toLongLong();
    for (const QString& code : {field(order, kCode), kAnyCode})
      for (Agreement& each : m_all) {
        // Bonds may be confirmed in lots of ten.
        const bool fits = each.quantity == 0 || each.quantity == quantity || each.quantity * 10 == quantity;
        if (each.ordersLeft > 0 && each.code == code && fits) return --each.ordersLeft, true;
      }
    return false;
  }

 private:
  static constexpr int kCode = 140, kQuantity = 144, kIsCancel = 167;
  static constexpr int kExtension = 93;
  static inline const QString kAnyCode = "*";

  struct Agreement {
    QString code;     // empty for a repayment
    qint64 quantity;  // 0: of several orders
    qint64 ordersLeft;
  };

  static QString field(const market::Seen& request, int number) {
    const auto found = request.fields.find(number);
    return found == request.fields.end() ? QString() : QString::fromStdString(found->second);
  }

  std::vector<Agreement> m_all;
};
