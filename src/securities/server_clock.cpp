/*
 * Turns seconds since 1970 into a date and a second of the day at UTC+8, and works out the trading
 * minute that charts have reached.
 */
#include "securities/server_clock.h"

#include <chrono>

namespace securities {

ExchangeTime exchangeTime(std::int64_t secondsSince1970) {
  const auto time = std::chrono::sys_seconds(std::chrono::seconds(secondsSince1970)) + std::chrono::hours(8);
  const auto midnight = std::chrono::floor<std::chrono::days>(time);
  const std::chrono::year_month_day day(midnight);
  return {int(day.year()) * 10000 + int(unsigned(day.month())) * 100 + int(unsigned(day.day())),
          int((time - midnight).count())};
}

ExchangeTime alignedWithQuote(ExchangeTime server, ExchangeTime quote) {
  // The date must match. A quote ahead of the server gives a negative difference and is taken too.
  return quote.date == server.date && server.second - quote.second < 60 ? quote : server;
}

int CurrentMinuteIndex(const TradingHours& hours, ExchangeTime now, int quoteDate) {
  return quoteDate < now.date ? hours.minutes() : hours.minuteOf(now.second / 60);
}

}  // namespace securities
