/*
 * Calendar dates become day counts through daysOf, and both the day differences and the week
 * comparison rest on those counts. Intraday bars go from a minute of the day to a trading minute
 * in TradingMinuteIndex and from there to a part of the day, so breaks take no room in a period.
 * IsSamePeriod chooses between these ways by the period code. The remaining functions read market
 * references and find price extremes. No state is kept, but numbers that are no date depend on the
 * clock.
 */
#include "formula/engine/dates_and_periods.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "formula/functions/frame/series.h"
#include "foundation/system/clock.h"
#include "foundation/text/numbers.h"
#include "securities/code_tests.h"

namespace formula {
namespace {

using std::chrono::sys_days;

// Invalid months and days, as in an empty bar, are clamped to the calendar.
sys_days daysOf(Date date) {
  const std::chrono::year_month_day first{
      std::chrono::year(date.year), std::chrono::month(unsigned(std::clamp(date.month, 1, 12))), std::chrono::day(1)};
  // Adding the day as an offset accepts days that the month lacks: 31 April gives 1 May, and day 0
  // the last day of the month before.
  return sys_days(first) + std::chrono::days(date.day - 1);
}

// Rounds down below zero too: -1 by 7 gives -(7 / 7) = -1, where plain division gives 0 and would
// join the weeks on either side of day 0.
constexpr int floorDivide(int value, int by) { return value >= 0 ? value / by : -((by - 1 - value) / by); }

sys_days dayOfNumber(int date) {
  const std::chrono::year_month_day day{std::chrono::year(date / 10000), std::chrono::month(unsigned(date / 100 % 100)),
                                        std::chrono::day(unsigned(date % 100))};
  if (date >= 19800101 && day.ok()) return day;
  const CalcTime now;
  return daysOf({now.GetYear(), now.GetMonth(), now.GetDay()});
}

// Bars carry the minute in which they end: that of 9:35 belongs to the first five minutes.
int minuteWithin(const tag_BarInfo& bar, const TradingTimes& times) {
  const int minute = bar.hour * 60 + bar.minute - (bar.second == 0 ? 1 : 0);
  return times.end > 1440 && minute < times.start ? minute + 1440 : minute;  // after midnight
}

bool isSamePartOfDay(const TradingTimes& times, const tag_BarInfo& a, const tag_BarInfo& b, int minutes) {
  const auto part = [&](const tag_BarInfo& bar) {
    // The index counts from 1, hence the subtraction. With an open at 9:30, the bar of 9:35 has
    // index 5 and part 4 / 5 = 0, that of 9:36 index 6 and part 1.
    return (TradingMinuteIndex(minuteWithin(bar, times), times) - 1) / minutes;
  };
  return dateOf(a) == dateOf(b) && part(a) == part(b);
}

int setcodeOfMark(std::string_view mark) { return mark == "SZ" ? 0 : mark == "SH" ? 1 : mark == "BJ" ? 2 : -1; }

}  // namespace

int TradingTimes::minutes() const {
  int sum = 0;
  for (const Segment& segment : segments) sum += segment.close - segment.open;
  return sum;
}

int DaysSince1980(Date date) { return (daysOf(date) - daysOf({1980, 1, 1})).count() + 2; }

int DayOfWeekOfDate(Date date) { return int(std::chrono::weekday(daysOf(date)).c_encoding()); }

int DaysBetweenDates(int a, int b) { return (dayOfNumber(a) - dayOfNumber(b)).count(); }

int TradingMinuteIndex(int minuteOfDay, const TradingTimes& times) {
  int passed = 0;
  bool opened = false;
  for (const TradingTimes::Segment& segment : times.segments) {
    if (segment.open >= segment.close) continue;
    // Needs the segments in ascending order. With 570 to 690 and 780 to 900, minute 700 stops here
    // and gives the 120 minutes passed, while 780 gives 121.
    if (minuteOfDay < segment.open) break;
    opened = true;
    if (minuteOfDay < segment.close) return passed + minuteOfDay - segment.open + 1;
    passed += segment.close - segment.open;
  }
  return opened ? passed : 1;
}

bool IsSamePeriod(const TradingTimes& times, const tag_BarInfo& a, const tag_BarInfo& b, int code) {
  switch (code) {
    case period::minutes5: return isSamePartOfDay(times, a, b, 5);
    case period::minutes15: return isSamePartOfDay(times, a, b, 15);
    case period::minutes30: return isSamePartOfDay(times, a, b, 30);
    case period::minutes60: return isSamePartOfDay(times, a, b, 60);
    case period::minute: return dateOf(a) == dateOf(b) && minuteWithin(a, times) == minuteWithin(b, times);
    case period::day: return dateOf(a) == dateOf(b);
    // Day 0 of the count is a Sunday, so each block of seven runs from Sunday to Saturday.
    case period::week: return floorDivide(DaysSince1980(dateOf(a)), 7) == floorDivide(DaysSince1980(dateOf(b)), 7);
    case period::month: return a.year == b.year && a.month == b.month;
    case period::season: return a.year == b.year && (a.month + 2) / 3 == (b.month + 2) / 3;
    case period::year: return a.year == b.year;
    default: return false;
  }
}

int RemapPeriodCode(int code) {
  constexpr int remapped[] = {1, 2, 3, 4, 5, 6, 7, 0, 8, 9, 10, 11};
  return code >= 0 && code < int(std::size(remapped)) ? remapped[code] : code;
}

bool IsIndexCode(std::string_view code, int setcode) {
  if (setcode == 0) return code.starts_with("39");
  if (setcode == 1) return code.starts_with("8") || securities::isShanghaiIndexNumber(code);
  return setcode == 2 && securities::isBeijingIndex(code) && code.size() == 6;
}

void ParseMarketCode(std::string_view reference, int& setcode, TClibStr& code) {
  if (const int front = setcodeOfMark(reference.substr(0, 2)); front >= 0) {
    setcode = front;
    code = TClibStr(reference.substr(2));
    return;
  }
  const std::size_t digits = std::min(reference.find_first_not_of("0123456789"), reference.size());
  if (digits > 0 && digits < 5 && digits < reference.size() && reference[digits] == '_') {
    setcode = int(clibAtol(reference.substr(0, digits)));
    code = TClibStr(reference.substr(digits + 1));
    return;
  }
  // A mark behind counts only after exactly six characters; at any other length the last letters
  // stay part of the code.
  if (const int behind = reference.size() == 8 ? setcodeOfMark(reference.substr(6)) : -1; behind >= 0) {
    setcode = behind;
    reference = reference.substr(0, 6);
  }
  code = TClibStr(reference);
}

void BarsHighLow(std::span<const tag_BarInfo> bars, int last, int count, float& low, float& high) {
  // In 64 bits the difference cannot overflow, whatever the count. A count that reaches before the
  // first bar starts at 0, and one of zero or less leaves the last bar alone.
  const std::int64_t first = std::clamp<std::int64_t>(std::int64_t(last) - count + 1, 0, last);
  low = bars[std::size_t(first)].low;
  high = bars[std::size_t(first)].high;
  for (const tag_BarInfo& bar : bars.subspan(std::size_t(first), std::size_t(last - first) + 1)) {
    // A price must pass the extreme by the tolerance to replace it, so tiny differences leave the
    // earlier value.
    if (bar.high >= high + tolerance(bar.high)) high = bar.high;
    if (bar.low <= low - tolerance(bar.low)) low = bar.low;
  }
}

}  // namespace formula

// Reads the clock once, so that year, month and day belong to one moment even around midnight.
CalcTime::CalcTime() : time_(clibLocalTime(std::time(nullptr))) {}
