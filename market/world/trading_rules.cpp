/*
 * Works out the bounds of an order from a security's kind and, for some kinds, from its name or
 * code as well. The percentage from limitPercent goes into limitsAround to make the day's range,
 * while priceCage combines a percentage with ten steps from tickAt. Nothing is stored between
 * calls. A range with both ends 0 stands for no limit.
 */
#include "market/world/trading_rules.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace market {
namespace {

constexpr int highestPrice = std::numeric_limits<Price>::max();

// In Hong Kong the step grows with the price; prices have three decimals.
struct Tier {
  Price below, tick;
};
constexpr Tier hongKongTiers[] = {{250, 1},      {500, 5},       {10'000, 10},   {20'000, 20},
                                  {100'000, 50}, {200'000, 100}, {500'000, 200}, {highestPrice, 500}};

}  // namespace

Price tickAt(const Security& security, Price price) {
  if (security.kind == Kind::repurchase) return 5;
  if (security.kind != Kind::hongKong && security.kind != Kind::warrant) return 1;
  // The search stops short of the last tier, so a price that fits no earlier one lands there.
  // `below` is exclusive: 249 has a step of 1, 250 already one of 5.
  return std::find_if(std::begin(hongKongTiers), std::end(hongKongTiers) - 1,
                      [price](const Tier& tier) { return price < tier.below; })
      ->tick;
}

Price toTick(const Security& security, double price) {
  // Half the range leaves room to round up by a tick without overflow.
  const double limited = std::clamp(price, 0.0, highestPrice / 2.0);
  const Price tick = tickAt(security, Price(limited));
  // With a tick of 10, 1004 becomes 1000 and 1005 becomes 1010. A price of 0 comes out as one
  // tick.
  return std::max<Price>(Price(std::floor(limited / tick + 0.5)) * tick, tick);
}

int limitPercent(const Security& security) {
  const bool isNew = security.isFirstDay() || security.name.starts_with('C');
  // World::beginNextDay writes the C, which keeps a share without a limit after its first day.
  if (isNew && isShare(security.kind)) return 0;
  const bool isUnreformed = security.name.starts_with('S') && security.name.find("ST") == std::string::npos;
  switch (security.kind) {
    case Kind::mainBoard:
    case Kind::bShare: return isUnreformed ? 5 : 10;
    case Kind::chiNext:
    case Kind::star:
    case Kind::convertible: return 20;
    case Kind::beijing: return 30;
    case Kind::equitiesExchange: return 5;
    case Kind::fund: return security.code.starts_with("588") || security.code.starts_with("589") ? 20 : 10;
    case Kind::future: return security.code.ends_with("L9") ? 0 : 10;  // not of the index of a variety
    case Kind::indexFuture: return 10;
    default: return 0;
  }
}

PriceRange limitsAround(const Security& security, Price previousClose, int percent) {
  if (percent == 0) return {};
  // At a close of 1235 and 30 percent the exact ends are 864.5 and 1605.5. Staying within gives
  // 865 and 1605, rounding to the nearest 865 and 1606.
  const std::int64_t close = previousClose, low = close * (100 - percent), high = close * (100 + percent);
  const bool staysWithin = security.kind == Kind::beijing || security.kind == Kind::equitiesExchange;
  return {Price((low + (staysWithin ? 99 : 50)) / 100), Price((high + (staysWithin ? 0 : 50)) / 100)};
}

LotRule lotRule(const Security& security) {
  switch (security.kind) {
    case Kind::chiNext: return {100, 100, 300'000, 150'000};
    case Kind::star: return {200, 1, 100'000, 50'000};
    case Kind::beijing:
    case Kind::equitiesExchange: return {100, 1};
    case Kind::convertible:
    case Kind::bond:
    case Kind::repurchase: return {10, 10};
    case Kind::hongKong:
    case Kind::warrant: {
      constexpr int lots[] = {100, 200, 500, 1000, 2000};
      // A code ending in 7 takes index 2, a lot of 500. The code must not be empty.
      const int lot = lots[std::size_t(security.code.back() - '0') % std::size(lots)];
      return {lot, lot, 3000 * lot, 3000 * lot};
    }
    case Kind::unitedStates:
    case Kind::option:
    case Kind::future:
    case Kind::indexFuture: return {1, 1};
    default: return {};
  }
}

PriceRange priceCage(const Security& security, Side side, Price best) {
  // Depends on the order of Kind: whatever is declared before beijing is caged too.
  const bool caged = security.kind <= Kind::beijing;
  if (!caged || best == 0) return {};
  const bool beijing = security.kind == Kind::beijing;
  const std::int64_t percent = beijing ? 5 : 2;
  const Price ticks = 10 * tickAt(security, best);
  // Beijing rounds towards the best price, the others to the nearest.
  if (side == Side::buy) {
    const auto highest = Price((best * (100 + percent) + (beijing ? 0 : 50)) / 100);
    // Ten ticks win at low prices. With a tick of 1 and 2 percent, a best of 300 allows 310 rather
    // than 306, one of 1000 allows 1020.
    return {1, std::max(highest, best + ticks)};
  }
  const auto lowest = Price((best * (100 - percent) + (beijing ? 99 : 50)) / 100);
  // At a best of 8 ten ticks would lead below zero, so 1 is the floor.
  return {std::max(1, std::min(lowest, best - ticks)), highestPrice};
}

}  // namespace market
