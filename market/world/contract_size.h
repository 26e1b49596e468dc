// How many units of its underlying one contract stands for. Prices are those of one unit, amounts those of contracts.
#pragma once

#include "market/world/securities.h"

namespace market {

constexpr double moneyOfARepurchase = 100;  // of each piece, whatever its rate

inline int contractSize(const Security& security) {
  switch (security.kind) {
    case Kind::option: return 10'000;    // shares of the fund
    case Kind::future: return 10;        // tonnes
    case Kind::indexFuture: return 300;  // yuan a point
    default: return 1;
  }
}

}  // namespace market
