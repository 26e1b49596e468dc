// The time at the exchanges of the mainland (UTC+8), whatever the zone of this machine, and the trading minute in which
// it lies.
#pragma once

#include <cstdint>

#include "securities/trading_hours.h"

namespace securities {

struct ExchangeTime {
  int date = 0;    // YYYYMMDD
  int second = 0;  // of the day
};

ExchangeTime exchangeTime(std::int64_t secondsSince1970);

constexpr int secondOfDay(int hhmmss) { return hhmmss / 10000 * 3600 + hhmmss / 100 % 100 * 60 + hhmmss % 100; }

// The server's time, or that of a quote of today when the server is less than a minute ahead of it: charts then turn
// to a new minute when the quotes do.
ExchangeTime alignedWithQuote(ExchangeTime server, ExchangeTime quote);

// How many minutes a day's chart has by now, from 1 on. The day of a quote from an earlier date is over.
int CurrentMinuteIndex(const TradingHours& hours, ExchangeTime now, int quoteDate);

}  // namespace securities
