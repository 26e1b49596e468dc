/*
 * Checks how a Unix time becomes the exchange's date and second, eight hours ahead of UTC, and
 * then a trading minute.
 */
#include "securities/server_clock.h"

#include <gtest/gtest.h>

TEST(ServerClock, CountsTheMinutesOfTheExchangesDay) {
  using namespace securities;
  const TradingHours hours{{{570, 690}, {780, 900}}};
  const ExchangeTime one = exchangeTime(1'772'427'600);  // 05:00 UTC
  EXPECT_EQ(std::pair(one.date, one.second), std::pair(2026'03'02, 13 * 3600));
  EXPECT_EQ(exchangeTime(1'772'427'600 + 11 * 3600).date, 2026'03'03);
  // The morning fills 120 minutes, so 13:00 is minute 121; an earlier date counts as a full day of
  // 240.
  EXPECT_EQ(CurrentMinuteIndex(hours, one, 2026'03'02), 121);
  EXPECT_EQ(CurrentMinuteIndex(hours, one, 2026'02'27), 240);
  // A quote less than a minute behind sets the time; from 60 seconds on the clock keeps its own.
  EXPECT_EQ(alignedWithQuote(one, {one.date, one.second - 59}).second, one.second - 59);
  EXPECT_EQ(alignedWithQuote(one, {one.date, one.second - 60}).second, one.second);
}
