// What the price of a security leaves out of its money. How many units of its underlying one contract stands for:
// prices are those of one unit, amounts those of contracts.
#pragma once

#include "market/world/calendar.h"
#include "market/world/securities.h"

namespace market {

constexpr double moneyOfARepurchase = 100;  // of each piece, whatever its rate

// For which its money is held when it is lent on `date`. The code ends in the days agreed.
inline int daysOfRepurchase(const Security& security, int date) {
  const int agreed = security.code.back() - '0' + (security.market == 1 ? 0 : 1);
  const int begin = nextTradingDay(date);
  const int end = nextTradingDay(nextTradingDay(addDays(date, agreed - 1)));
  return int((beginOfDay(end) - beginOfDay(begin)) / 86'400);
}

// Treasury and company bonds trade at their price without the interest since the last coupon; the buyer pays it
// besides. In cents for a piece of 100 yuan.
constexpr int accruedInterest(const Security& security) { return security.kind == Kind::bond ? 125 : 0; }

inline int contractSize(const Security& security) {
  switch (security.kind) {
    case Kind::option: return 10'000;    // shares of the fund
    case Kind::future: return 10;        // tonnes
    case Kind::indexFuture: return 300;  // yuan a point
    default: return 1;
  }
}

}  // namespace market
