// Dates and times of the bars and of the user's machine, and their conversions.
//
//   formula date   1040229 is 29 February 2004: years count from 1900
//   formula time   93000 is 9:30:00
//   day number     0 is 19 December 1990, the day on which trading began in Shanghai
#include <algorithm>
#include <chrono>

#include "formula/functions/families.h"
#include "formula/functions/frame/host_data.h"

namespace formula {
namespace {

template <auto ofBar>
void atEachBar(CCalcContext& context, Block& out, Arguments) {
  std::ranges::transform(context.pBars, out.line().begin(), [](const tag_BarInfo& bar) { return float(ofBar(bar)); });
}

constexpr int yearOfBar(const tag_BarInfo& bar) { return bar.year; }
constexpr int monthOfBar(const tag_BarInfo& bar) { return bar.month; }
constexpr int dayOfBar(const tag_BarInfo& bar) { return bar.day; }
constexpr int hour(const tag_BarInfo& bar) { return bar.hour; }
constexpr int minute(const tag_BarInfo& bar) { return bar.minute; }
constexpr int date(const tag_BarInfo& bar) { return formulaDate(dateOf(bar)); }
constexpr int hourAndMinute(const tag_BarInfo& bar) { return bar.hour * 100 + bar.minute; }
constexpr int time(const tag_BarInfo& bar) { return hourAndMinute(bar) * 100 + bar.second; }
int weekday(const tag_BarInfo& bar) { return DayOfWeekOfDate(dateOf(bar)); }

// Weeks begin on Sunday; the first is the one with 1 January.
int weekOfYear(const tag_BarInfo& bar) {
  const Date newYear{bar.year, 1, 1};
  return (DayOfWeekOfDate(newYear) + DaysSince1980(dateOf(bar)) - DaysSince1980(newYear)) / 7 + 1;
}

Date dateAt(const CalcTime& time) { return {time.GetYear(), time.GetMonth(), time.GetDay()}; }

void daysToToday(CCalcContext& context, Block& out, Arguments) {
  const int today = DaysSince1980(dateAt(CalcTime()));
  std::ranges::transform(context.pBars, out.line().begin(),
                         [=](const tag_BarInfo& bar) { return float(today - DaysSince1980(dateOf(bar))); });
}

// --- the same at every bar ---

template <auto number>
void everywhere(CCalcContext& context, Block& out, Arguments) {
  std::ranges::fill(out.line(), float(number(context)));
}

int periodType(const CCalcContext& context) { return RemapPeriodCode(context.nPeriod); }
int minutesOfDay(const CCalcContext& context) { return context.times.minutes(); }
int machineDate(const CCalcContext&) { return formulaDate(dateAt(CalcTime())); }
int machineWeekday(const CCalcContext&) { return DayOfWeekOfDate(dateAt(CalcTime())); }
int machineTime(const CCalcContext&) {
  const CalcTime now;
  return now.GetHour() * 10000 + now.GetMinute() * 100 + now.GetSecond();
}

// By the time of the quote, which the chart knows. All minutes of the day when the quote isn't of today, and on
// charts that don't know.
int minutesFromOpen(const CCalcContext& context) {
  bool answered = false;
  const auto clock = fetchRecord<CurrentTimeRecord>(context, {}, &answered);
  const bool isOfAnotherDay = clock.u8(0) != 0;
  if (!answered || isOfAnotherDay) return context.times.minutes();
  const int time = clock.i32(76);
  int minute = time / 10000 * 60 + time / 100 % 100;
  if (context.nSetCode > 2) {
    minute -= context.times.delay;
    if (context.times.end > 1440 && minute < context.times.start) minute += 1440;  // after midnight
  }
  return TradingMinuteIndex(minute, context.times);
}

void fromOpen(CCalcContext& context, Block& out, Arguments in) {
  if (hasHostData(context)) everywhere<minutesFromOpen>(context, out, in);
}

// --- conversions ---

template <auto convert>
void eachNumber(CCalcContext&, Block& out, Arguments in) {
  std::ranges::transform(in[0], out.line().begin(), [](float x) { return isValid(x) ? float(convert(x)) : kInvalid; });
}

constexpr std::chrono::sys_days kFirstTradingDay = std::chrono::year(1990) / 12 / 19;
constexpr int kFirstTradingDate = 901219, kLastDate = 1341231, kMostDays = 100000;

float dayNumber(float formulaDate) {
  const int date = rounded(formulaDate);
  if (date < kFirstTradingDate || date > kLastDate) return kInvalid;
  const std::chrono::year_month_day day{std::chrono::year(date / 10000 + 1900),
                                        std::chrono::month(unsigned(date / 100 % 100)),
                                        std::chrono::day(unsigned(date % 100))};
  return day.ok() ? float((std::chrono::sys_days(day) - kFirstTradingDay).count()) : kInvalid;
}

float dateOfDayNumber(float number) {
  const int days = rounded(number);
  if (number <= -tolerance(number) || days >= kMostDays) return kInvalid;
  const std::chrono::year_month_day day(kFirstTradingDay + std::chrono::days(days));
  return float(formulaDate({int(day.year()), int(unsigned(day.month())), int(unsigned(day.day()))}));
}

float secondsOfDay(float formulaTime) {
  const int time = rounded(formulaTime);
  const int minutes = time / 100 % 100, seconds = time % 100;
  if (time < 0 || time >= 240000 || minutes > 59 || seconds > 59) return kInvalid;
  return float(time / 10000 * 3600 + minutes * 60 + seconds);
}

float timeOfSeconds(float number) {
  const int seconds = rounded(number);
  if (seconds < 0 || seconds >= 24 * 3600) return kInvalid;
  return float(seconds / 3600 * 10000 + seconds / 60 % 60 * 100 + seconds % 60);
}

constexpr Function dateFunctions[] = {
    {"YEAR", "", 0, Shape::none, "年份", atEachBar<yearOfBar>},
    {"MONTH", "", 0, Shape::none, "月份", atEachBar<monthOfBar>},
    {"DAY", "", 0, Shape::none, "日", atEachBar<dayOfBar>},
    {"HOUR", "", 0, Shape::none, "小时", atEachBar<hour>},
    {"MINUTE", "", 0, Shape::none, "分钟", atEachBar<minute>},
    {"DATE", "", 0, Shape::none, "日期", atEachBar<date>},
    {"TIME", "", 0, Shape::none, "时间(时分)", atEachBar<hourAndMinute>},
    {"TIME2", "", 0, Shape::none, "时间(时分秒)", atEachBar<time>},
    {"PERIOD", "", 0, Shape::none, "周期类型", everywhere<periodType>},
    {"WEEKDAY", "", 0, Shape::none, "星期", atEachBar<weekday>},
    {"WEEKOFYEAR", "", 0, Shape::none, "年内星期", atEachBar<weekOfYear>},
    {"DAYSTOTODAY", "", 0, Shape::none, "离今天的天数", daysToToday},
    {"FROMOPEN", "", 0, Shape::none, "当前离开盘分钟数", fromOpen},
    {"TOTALFZNUM", "", 0, Shape::none, "总分钟数", everywhere<minutesOfDay>},
    {"DATETODAY", "", 0, Shape::one, "转换天数", eachNumber<dayNumber>},
    {"DAYTODATE", "", 0, Shape::one, "转换日期", eachNumber<dateOfDayNumber>},
    {"TIMETOSEC", "", 0, Shape::one, "当日秒数", eachNumber<secondsOfDay>},
    {"SECTOTIME", "", 0, Shape::one, "转换时间", eachNumber<timeOfSeconds>},
    {"MACHINEDATE", "", 0, Shape::none, "当前系统的日期", everywhere<machineDate>},
    {"MACHINETIME", "", 0, Shape::none, "当前系统的时间", everywhere<machineTime>},
    {"MACHINEWEEK", "", 0, Shape::none, "当前系统的星期", everywhere<machineWeekday>},
};

}  // namespace

FunctionFamily dates() { return dateFunctions; }

}  // namespace formula
