/*
 * Simulates many traders around a drifting fair value. valueAt works out that value from the walks
 * in drift, and orders are priced in ticks from it. In an auction an event adds or takes back at
 * most one order; in continuous trading it first clears orders mispriced against the value, then
 * acts once at random, then refills the book, while a security that is never traded only gets the
 * refill. The crowd's orders carry id 0, which keeps it from cancelling those of others. The walks
 * don't draw from dice_, so the number of events leaves the value's path unchanged.
 */
#include "market/world/crowd.h"

#include <algorithm>
#include <cmath>

namespace market {
namespace {

// Levels on each side: fillUp works towards the first number and trims beyond the second.
constexpr std::size_t fullDepth = 10, deepest = 40;

// Of the price in one day.
double deviationOf(Kind kind) {
  switch (kind) {
    case Kind::chiNext:
    case Kind::star:
    case Kind::beijing: return 0.022;
    case Kind::fund: return 0.006;
    case Kind::convertible: return 0.01;
    case Kind::bond: return 0.0004;
    case Kind::repurchase: return 0.04;
    case Kind::option:
    case Kind::warrant: return 0.1;
    case Kind::future:
    case Kind::indexFuture: return 0.009;
    case Kind::currency: return 0.002;
    default: return 0.015;
  }
}

constexpr double usualTurnover = 0.015;     // of the float, in a day
constexpr double tradesOfFourHours = 5000;  // at one event a second
constexpr int usualContracts = 10;          // of an order for what isn't traded in shares

bool isTradedInShares(const Security& security) {
  return isShare(security.kind) || security.kind == Kind::hongKong || security.kind == Kind::fund ||
         security.kind == Kind::convertible || security.kind == Kind::unitedStates;
}

// Spreads a usual day's turnover over its trades: a float of 1,000,000,000 shares at one event a
// second gives 15,000,000 / 5,000 = 3,000 shares an order. The cap at a twelfth of the largest
// order leaves orderSize room to vary upwards; clamp needs `least` to be no more than that.
double usualSizeOf(const Security& security, const LotRule& lots) {
  const double trades = security.eventsPerSecond * tradesOfFourHours;
  const double shares =
      isTradedInShares(security) ? double(security.floatShares) * usualTurnover / trades : usualContracts * lots.step;
  return std::clamp(shares, double(lots.least), double(lots.most) / 12);
}

}  // namespace

double usualVolumeOf(const Security& security, const TradingDay& day) {
  if (isTradedInShares(security)) return double(security.floatShares) * usualTurnover;
  const double trades = security.eventsPerSecond * tradesOfFourHours * double(day.minutes()) / 240;
  return trades * usualContracts * lotRule(security).step;
}

// Members are initialised in the order of the class, which matters here: dice_ needs subject_, and
// usualSize_ needs lots_. Independent steps add up by their squares, so a day's deviation is
// divided by the root of its minutes: 0.015 over 240 minutes is about 0.00097 a minute.
Crowd::Crowd(const Security& security, const TradingDay& day, Climate& climate, std::uint64_t seed)
    : security_(security),
      day_(day),
      climate_(climate),
      seed_(seed),
      subject_(subjectOf(security.market, security.code)),
      dice_(seed, Purpose::crowd, subject_),
      limits_(dayLimits(security)),
      lots_(lotRule(security)),
      usualSize_(usualSizeOf(security, lots_)),
      deviation_(deviationOf(security.kind) / std::sqrt(double(std::max<std::size_t>(day.minutes(), 1)))) {}

// At one event a second this is 1 to 2000, about 1000 on average, and never 0.
std::int64_t Crowd::pause() { return 1 + std::int64_t(dice_.uniform() * 2000 / security_.eventsPerSecond); }

void Crowd::gather(OrderBook& book, int second, bool mayCancel) {
  if (mayCancel && dice_.chance(0.2)) return takeBack(book);
  const Side side = dice_.chance(0.5) ? Side::buy : Side::sell;
  const Price middle = toTick(security_, valueAt(second));
  // Nine in ten ask for a better price than the value, some pay more.
  const int distance = security_.habit == Habit::neverTraded ? 3 + int(dice_.below(10)) : int(dice_.below(12)) - 3;
  // A negative distance lies across the middle, so buy orders may stand above sell orders while
  // the auction gathers.
  const Price price = away(side, middle, distance);
  if (price > 0 && limits_.holds(price)) book.wait(side, order(price));
}

void Crowd::trade(OrderBook& book, int second, std::vector<Fill>& fills) {
  const Price middle = toTick(security_, valueAt(second));
  // Leaves before anything is matched, so the crowd shows orders here but makes no trades of its
  // own.
  if (security_.habit == Habit::neverTraded) return fillUp(book, middle);
  follow(book, middle, fills);
  const double kind = dice_.uniform();
  if (kind < 0.55) {
    waitNear(book, middle, fills);
  } else if (kind < 0.8) {
    const Side side = dice_.chance(0.5) ? Side::buy : Side::sell;
    if (const Price best = book.best(opposite(side))) book.trade(side, order(best), fills, false);
  } else {
    takeBack(book);
  }
  fillUp(book, middle);
}

// One order in a hundred is ten times as large. The size is capped, then rounded down to the
// larger of step and unit, then raised to the least: with 100 for all of these, 2,345 becomes
// 2,300 and 40 becomes 100.
std::int64_t Crowd::orderSize() {
  const double size = dice_.lognormal(usualSize_, 0.8) * (dice_.chance(0.01) ? 10 : 1);
  const auto steps = std::int64_t(std::min(size, double(lots_.most))) / std::max(lots_.step, security_.unit);
  return std::max<std::int64_t>(steps * std::max(lots_.step, security_.unit), lots_.least);
}

// Adds in logarithms, as valueAt does: if the value is 1000 and the price 1050, shift_ grows by ln
// 1.05 and the same second now yields 1050. Later drift goes on from there. The price has to be
// above 0.
void Crowd::believe(Price price, int second) { shift_ += std::log(price / valueAt(second)); }

double Crowd::valueAt(int second) {
  const std::size_t minute = day_.minuteOf(second);
  // The ends of a minute are computed once and kept for all its seconds. minute_ starts at
  // SIZE_MAX, so the first call always computes them.
  if (minute != minute_) {
    minute_ = minute;
    from_ = drift(minute);
    to_ = drift(minute + 1);
  }
  // Thirty seconds into a minute the value is halfway between its ends; a second outside the
  // minute is held at the nearer end.
  const double part = std::clamp((second - day_.beginOf(minute)) / 60.0, 0.0, 1.0);
  return security_.previousClose * std::exp(from_ + (to_ - from_) * part + shift_);
}

// Gives the logarithm of the value against the previous close at the start of a minute. own_ grows
// as needed, each step from dice indexed by its place. Step 0 counts fourfold as the opening gap,
// and a first day starts 0.35 higher, which is about 42 percent.
double Crowd::drift(std::size_t minute) {
  const auto step = [&](std::size_t index) {
    return deviation_ * Dice(seed_, Purpose::value, subject_, index).normal();
  };
  if (own_.empty()) own_.push_back(4 * step(0) + (security_.isFirstDay() ? 0.35 : 0));
  while (own_.size() <= minute) own_.push_back(own_.back() + step(own_.size()));
  if (security_.habit == Habit::neverTraded) return 0;
  const double towardsLimit = 0.097 * std::min(1.0, double(minute) / 30);  // which it reaches at 10:00
  if (security_.habit == Habit::risesToLimit) return towardsLimit;
  // exp(0.097) is about 10.2 percent up, but exp(-0.097) only about 9.2 percent down. The factor
  // 1.1 brings the fall to about 10.1 percent, so it too passes a limit of ten percent.
  if (security_.habit == Habit::fallsToLimit) return -1.1 * towardsLimit;
  return own_[minute] + climate_.at(security_, minute);
}

// The step changes with the price, so that of the middle may lead to a price that is no order's.
Price Crowd::away(Side side, Price middle, int ticks) const {
  const Price distance = ticks * tickAt(security_, middle);
  const Price price = side == Side::buy ? middle - distance : middle + distance;
  return price > 0 ? toTick(security_, price) : 0;
}

void Crowd::waitNear(OrderBook& book, Price middle, std::vector<Fill>& fills) {
  const Side side = dice_.chance(0.5) ? Side::buy : Side::sell;
  Price price = away(side, middle, int(dice_.below(fullDepth)));
  // Beyond a limit of the day everybody queues at the limit.
  if (limits_.highest && side == Side::buy && middle > limits_.highest) price = limits_.highest;
  if (limits_.highest && side == Side::sell && middle < limits_.lowest) price = limits_.lowest;
  if (price > 0 && limits_.holds(price)) book.trade(side, order(price), fills);
}

// Only the crowd's own orders are taken back.
void Crowd::takeBack(OrderBook& book) {
  const Side side = dice_.chance(0.5) ? Side::buy : Side::sell;
  if (book.depth(side) == 0) return;
  // Both draws need something to choose from, hence the check for an empty side before them.
  const std::size_t level = dice_.below(book.depth(side));
  const auto& orders = book.level(side, level).orders;
  const std::size_t order = dice_.below(orders.size());
  if (orders[order].id == 0) book.cancelAt(side, level, order);
}

// An order to sell below the value, or to buy above it, finds takers at once.
void Crowd::follow(OrderBook& book, Price middle, std::vector<Fill>& fills) {
  for (const Side side : {Side::buy, Side::sell}) {
    const auto isCheap = [&](Price price) { return side == Side::buy ? price < middle : price > middle; };
    while (book.depth(opposite(side)) > 0 && isCheap(book.best(opposite(side)))) {
      const OrderBook::Level& level = book.level(opposite(side), 0);
      // Asks for all the shares of the best level, so the loop moves on to the next one until the
      // best price is no better than the middle. Price and shares are copied into the order before
      // trade changes the level they come from.
      book.trade(side, {.id = 0, .price = level.price, .shares = level.shares}, fills, false);
    }
  }
}

void Crowd::fillUp(OrderBook& book, Price middle) {
  const Price tick = tickAt(security_, middle);
  // Lets the starting point lie one tick beyond a limit and no further. With the value far above
  // the highest price, the first buy price is then the limit itself, while sell prices fall
  // outside at once and that side gets no new orders. A highest of 0 stands for no limits.
  const Price top = limits_.highest ? std::clamp(middle, limits_.lowest - tick, limits_.highest + tick) : middle;
  for (const Side side : {Side::buy, Side::sell}) {
    // Looks at most 20 ticks away, so a side may stay below 10 levels.
    for (int i = 1; book.depth(side) < fullDepth && i <= int(2 * fullDepth); ++i) {
      const Price price = away(side, top, i);
      if (price <= 0 || !limits_.holds(price)) break;
      if (!book.has(side, price)) book.wait(side, order(price));
    }
    while (book.depth(side) > deepest) {
      const std::size_t last = book.depth(side) - 1;
      // Trimming goes from the farthest level inwards and stops at the first order that isn't the
      // crowd's, even if the side is still too deep.
      if (book.level(side, last).orders.front().id != 0) break;
      book.cancelAt(side, last, 0);
    }
  }
}

}  // namespace market
