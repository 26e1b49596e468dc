// The past of one security, made up backwards from today's previous close, so that the last bar and the quote agree by
// construction: daily bars, dividends, and the minutes of each day.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "market/world/dice.h"
#include "market/world/tape.h"
#include "market/world/trading_day.h"
#include "market/world/trading_rules.h"

namespace market {

// A change of price without trade: the holders got cash or new shares. Per 10 shares.
struct Dividend {
  int date = 0;
  int cash = 0;   // in hundredths of the currency
  int bonus = 0;  // shares
};

struct DayBar {
  int date = 0;
  Price previousClose = 0;  // after a dividend the price without it
  Price open = 0, high = 0, low = 0, close = 0;
  Totals totals{};
  std::int64_t floatShares = 0;
  bool hasDividend = false;
};

struct MinuteBar {
  int minute = 0;  // of the trading day
  Price open = 0, high = 0, low = 0, close = 0;
  Totals totals{};             // of this minute alone
  std::int64_t netBought = 0;  // by its end; of today only
};

class History {
 public:
  static constexpr std::size_t mostDays = 2500;

  struct Market {
    std::uint64_t seed = 1;
    int date = 0;                            // today
    const std::vector<int>* days = nullptr;  // trading days before today, the latest first
  };
  // How much is traded on an ordinary day. The money of a share is 0 where the price tells it.
  struct Usual {
    double shares = 0, moneyPerShare = 0;
  };

  History(const Security& security, const TradingDay& day, const Market& market, Usual usual);

  // Today joins the past as it was traded, but for its minutes: they are made up, too.
  void endDay(const Tape& today);

  // The latest first; fewer when the security was listed later.
  std::span<const DayBar> days(std::size_t count);
  // The earliest first; that of today too.
  const std::vector<Dividend>& dividends() const { return dividends_; }
  std::vector<MinuteBar> minutes(const DayBar& bar) const;

 private:
  void addDay(int date);
  double amountOf(double price, std::int64_t shares) const;
  void makeDividends();
  const Dividend* dividendOn(int date) const;
  double change(int date, Dice& dice) const;
  Price previousFor(Price close, double change) const;

  const Security& security_;
  const TradingDay& day_;
  Market market_;
  Usual usual_;
  std::uint64_t subject_;
  std::vector<Dividend> dividends_;
  std::vector<DayBar> days_;
};

// The price that goes on from `close` without the dividend.
Price withoutDividend(Price close, const Dividend& dividend, int decimals);

}  // namespace market
