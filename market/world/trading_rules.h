// What an order may look like: price steps, the day's limits, lots, and the price cage. Written for the market alone,
// so that it checks the client's rules independently.
#pragma once

#include <cstdint>

#include "market/world/order_book.h"
#include "market/world/securities.h"

namespace market {

struct PriceRange {
  Price lowest = 0, highest = 0;  // both 0: no limit

  bool holds(Price price) const { return highest == 0 || (price >= lowest && price <= highest); }
};

// The step between two prices at this height.
Price tickAt(const Security& security, Price price);
// The nearest price that is a whole number of ticks.
Price toTick(const Security& security, double price);

// Percent that a price may move from the previous close; 0 without a limit.
int limitPercent(const Security& security);
// Beijing and the equities exchange never go beyond the percentage, the others take the nearest price.
PriceRange limitsAround(const Security& security, Price previousClose, int percent);
inline PriceRange dayLimits(const Security& security) {
  return limitsAround(security, security.previousClose, limitPercent(security));
}

struct LotRule {
  int least = 100;                // of a purchase
  int step = 100;                 // above it
  std::int64_t most = 1'000'000;  // of one order
  std::int64_t mostAtMarket = 1'000'000;
};
LotRule lotRule(const Security& security);

// The prices that continuous trading accepts: a buyer's at most 102 % of the best offer or 10 ticks above it, a
// seller's the mirror image; 5 % in Beijing. `best` is the best price of the other side.
PriceRange priceCage(const Security& security, Side side, Price best);

}  // namespace market
