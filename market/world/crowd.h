// The "crowd": the simulated other traders of one security. They assume a fair value that drifts through the day, and
// keep the book alive around it: about half their orders wait near the value, a quarter trades at once, the others are
// taken back.
#pragma once

#include <cstdint>
#include <vector>

#include "market/world/climate.h"
#include "market/world/dice.h"
#include "market/world/order_book.h"
#include "market/world/trading_day.h"
#include "market/world/trading_rules.h"

namespace market {

// What the crowd trades on a usual day; of contracts, their number.
double usualVolumeOf(const Security& security, const TradingDay& day);

class Crowd {
 public:
  // All four outlive the crowd.
  Crowd(const Security& security, const TradingDay& day, Climate& climate, std::uint64_t seed);

  // Milliseconds until somebody acts again.
  std::int64_t pause();
  // One event of an auction: orders gather, and may be taken back while `mayCancel`.
  void gather(OrderBook& book, int second, bool mayCancel);
  // One event of continuous trading.
  void trade(OrderBook& book, int second, std::vector<Fill>& fills);
  std::int64_t orderSize();  // in whole lots

  // From now on the value goes on from this price.
  void believe(Price price, int second);

 private:
  double valueAt(int second);
  double drift(std::size_t minute);
  Order order(Price price) { return {.id = 0, .price = price, .shares = orderSize()}; }
  // The price so many ticks from the middle, to where this side waits; 0 when there is none.
  Price away(Side side, Price middle, int ticks) const;
  void waitNear(OrderBook& book, Price middle, std::vector<Fill>& fills);
  void takeBack(OrderBook& book);
  void follow(OrderBook& book, Price middle, std::vector<Fill>& fills);
  void fillUp(OrderBook& book, Price middle);

  const Security& security_;
  const TradingDay& day_;
  Climate& climate_;
  std::uint64_t seed_;
  std::uint64_t subject_;
  Dice dice_;
  PriceRange limits_;
  LotRule lots_;
  double usualSize_;
  double deviation_;         // of the value in a minute
  std::vector<double> own_;  // its own walk, by minute
  double shift_ = 0;         // what `believe` added
  std::size_t minute_ = SIZE_MAX;
  double from_ = 0, to_ = 0;  // the value's logarithm over this minute
};

}  // namespace market
