// Dates, periods, codes and prices as the functions of the language need them.
#pragma once

#include <array>
#include <cstdint>
#include <ctime>
#include <span>
#include <string_view>

#include "formula/engine/bar.h"
#include "foundation/text/byte_text.h"

namespace formula {

// The codes of periods. Charts, stored parameters and `X#WEEK` use them.
namespace period {
constexpr int minutes5 = 0, minutes15 = 1, minutes30 = 2, minutes60 = 3, day = 4, week = 5, month = 6, minute = 7,
              severalMinutes = 8, severalDays = 9, season = 10, year = 11, seconds5 = 12;
constexpr int highest = 24;
constexpr int none = 255;
constexpr bool isOfWholeDays(int code) {
  return (code >= day && code <= month) || (code >= severalDays && code <= year);
}
}  // namespace period

// When a security trades, in minutes after midnight; on past 1440 when the day does.
struct TradingTimes {
  struct Segment {
    int open = 0, close = 0;
  };
  std::array<Segment, 4> segments;  // an unused one opens and closes at the same minute
  int start = 0, end = 0;           // of the trading day
  int delay = 0;                    // of the quotes

  int minutes() const;
};

struct Date {
  int year = 0, month = 0, day = 0;
  friend bool operator==(const Date&, const Date&) = default;
};
constexpr Date dateOf(const tag_BarInfo& bar) { return {bar.year, bar.month, bar.day}; }
constexpr int calendarDate(const tag_BarInfo& bar) { return bar.year * 10000 + bar.month * 100 + bar.day; }

// The form in which formulas compare dates: 1040229 is 29 February 2004. Before 1900 it is the month and the day alone.
constexpr int formulaDate(Date date) {
  return (date.year < 1900 ? 0 : (date.year - 1900) * 10000) + date.month * 100 + date.day;
}
// Moments in their order.
constexpr std::uint64_t momentOf(const tag_BarInfo& bar) {
  std::uint64_t moment = bar.year;
  for (const std::uint8_t part : {bar.month, bar.day, bar.hour, bar.minute, bar.second}) moment = moment << 8 | part;
  return moment;
}

// 2 for 1 January 1980. Dates before 1980 and what is no date count as far as they make sense.
int DaysSince1980(Date date);
// 0 is Sunday.
int DayOfWeekOfDate(Date date);
// Days from `b` to `a`, both yyyymmdd. What is no date from 1980 on counts as today.
int DaysBetweenDates(int a, int b);

// Which trading minute a minute of the day is: 1 up to the first open, in a break and after the close the minutes
// that have passed.
int TradingMinuteIndex(int minuteOfDay, const TradingTimes& times);

// Whether two bars lie in the same longer period.
bool IsSamePeriod(const TradingTimes& times, const tag_BarInfo& a, const tag_BarInfo& b, int period);

// What `PERIOD` gives for a period's code.
int RemapPeriodCode(int period);

// Whether formulas take the security for an index.
bool IsIndexCode(std::string_view code, int setcode);

// "SH600000", "600000SZ" and "47_IFL0" are a setcode and a code. Without a mark the setcode stays as it was.
void ParseMarketCode(std::string_view reference, int& setcode, TClibStr& code);

// The lowest and highest price of the `count` bars up to `last`, which lies inside `bars`.
void BarsHighLow(std::span<const tag_BarInfo> bars, int last, int count, float& low, float& high);

}  // namespace formula

// The local time at which it was made.
class CalcTime {
 public:
  CalcTime();

  int GetYear() const { return time_.tm_year + 1900; }
  int GetMonth() const { return time_.tm_mon + 1; }
  int GetDay() const { return time_.tm_mday; }
  int GetHour() const { return time_.tm_hour; }
  int GetMinute() const { return time_.tm_min; }
  int GetSecond() const { return time_.tm_sec; }

 private:
  std::tm time_;
};
