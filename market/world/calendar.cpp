/*
 * Converts between YYYYMMDD numbers and the day counts of std::chrono, which handle months and
 * leap years. Trading days are found by stepping one day at a time until isTradingDay agrees. Only
 * isDate judges whether a number is a date; the other functions compute with what they get, so
 * they need a valid one.
 */
#include "market/world/calendar.h"

#include <chrono>

namespace market {
namespace {

using namespace std::chrono;

year_month_day parts(int date) {
  return year_month_day(year(date / 10'000), month(unsigned(date / 100 % 100)), day(unsigned(date % 100)));
}

int dateOf(sys_days days) {
  const year_month_day date(days);
  return int(date.year()) * 10'000 + int(unsigned(date.month())) * 100 + int(unsigned(date.day()));
}

// Moves before it tests, so a trading day never yields itself: forwards from 30 September the
// first candidate to pass is 8 October, or the Monday after if that is a weekend.
int step(int date, int direction) {
  do date = addDays(date, direction);
  while (!isTradingDay(date));
  return date;
}

}  // namespace

bool isDate(int date) { return date >= 1990'01'01 && date <= 2099'12'31 && parts(date).ok(); }

int addDays(int date, int count) { return dateOf(sys_days(parts(date)) + days(count)); }

int weekday(int date) { return int(std::chrono::weekday(sys_days(parts(date))).c_encoding()); }

std::int64_t beginOfDay(int date) {
  // Midnight in UTC+8 comes eight hours before midnight UTC, so 19700101 gives -28,800.
  return duration_cast<seconds>(sys_days(parts(date)).time_since_epoch()).count() - 8 * 3600;
}

bool isTradingDay(int date) {
  const int day = weekday(date), inYear = date % 10'000;
  const bool holiday = inYear == 101 || (inYear >= 201 && inYear <= 207) || (inYear >= 1001 && inYear <= 1007);
  return day != 0 && day != 6 && !holiday;
}

int previousTradingDay(int date) { return step(date, -1); }
int nextTradingDay(int date) { return step(date, 1); }

bool isNewYorkSummer(int date) {
  const year inYear = parts(date).year();
  const sys_days begin = sys_days(inYear / March / Sunday[2]), end = sys_days(inYear / November / Sunday[1]);
  return sys_days(parts(date)) >= begin && sys_days(parts(date)) < end;
}

}  // namespace market
