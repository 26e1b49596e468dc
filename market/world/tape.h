// What was traded today: every trade, the minutes and the totals. All that the market tells of a day comes from here.
#pragma once

#include <cstdint>
#include <vector>

#include "market/world/trading_day.h"

namespace market {

enum class TradeSide : std::uint8_t { bought, sold, neither, afterHours = 5 };

struct Trade {
  std::int32_t second = 0;
  Price price = 0;
  std::int64_t shares = 0;  // of an index: money in units of 10,000
  TradeSide side{};
};

// Totals up to some time of the day.
struct Totals {
  std::int64_t shares = 0;
  double amount = 0;  // money
};

struct TapeMinute {
  Price last = 0;              // 0: no trade so far
  Price lead = 0;              // of an index
  Totals totals{};             // at its end
  std::int64_t netBought = 0;  // so far: bought at the ask less sold at the bid
};

class Tape {
 public:
  explicit Tape(const TradingDay& day) : day_(&day), minutes_(day.minutes()) {}

  // `traded` is what changed hands by it.
  void add(const Trade& trade, const Totals& traded, Price lead = 0);
  // Trades at the closing price count for themselves.
  void addAfterHours(const Trade& trade);
  // Something else than a trade changed.
  void touch(int second) {
    changed_ = second;
    ++snapshot_;
  }

  const std::vector<Trade>& trades() const { return trades_; }
  const std::vector<Trade>& afterHours() const { return afterHours_; }
  // Minutes that had no trade repeat the one before: the first `count`.
  std::vector<TapeMinute> minutes(std::size_t count) const;

  Price open = 0, high = 0, low = 0, last = 0, lead = 0;
  Totals totals{};
  std::int64_t soldAtBid = 0, boughtAtAsk = 0, afterHoursShares = 0;

  int snapshot() const { return snapshot_; }
  int changed() const { return changed_; }  // the second of the last change
  // The price some time ago: of the last trade before `second`.
  Price priceBefore(int second) const;

 private:
  const TradingDay* day_;
  std::vector<Trade> trades_, afterHours_;
  std::vector<TapeMinute> minutes_;
  int snapshot_ = 0, changed_ = 0;
};

}  // namespace market
