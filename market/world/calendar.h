// Days as YYYYMMDD and times of a day in seconds, UTC+8. Trading days are Monday to Friday without New Year, the first
// seven days of February and of October.
#pragma once

#include <cstdint>

namespace market {

constexpr int atTime(int hours, int minutes, int seconds = 0) { return hours * 3600 + minutes * 60 + seconds; }
// HHMMSS; a time past midnight counts on from 0.
constexpr int clockDigits(int second) {
  second = (second % 86'400 + 86'400) % 86'400;
  return second / 3600 * 10'000 + second / 60 % 60 * 100 + second % 60;
}

bool isDate(int date);
// `days` may be negative.
int addDays(int date, int days);
int weekday(int date);  // 0 is Sunday
// Seconds since 1970 at which the day begins in UTC+8.
std::int64_t beginOfDay(int date);

bool isTradingDay(int date);
int previousTradingDay(int date);
int nextTradingDay(int date);

// Whether New York has summer time: it opens an hour earlier then.
bool isNewYorkSummer(int date);

}  // namespace market
