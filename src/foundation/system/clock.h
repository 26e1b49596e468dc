// Clocks and calendar. Waits and time-outs use a steady clock, what people read uses the local calendar.
//
//   time value     seconds since 1970          date number   YYYYMMDD
//   milliseconds   since 1970                  time number   HHMMSS
#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

struct SYSTEMTIME {
  std::uint16_t wYear;
  std::uint16_t wMonth;      // 1 to 12
  std::uint16_t wDayOfWeek;  // 0 is Sunday
  std::uint16_t wDay;
  std::uint16_t wHour;
  std::uint16_t wMinute;
  std::uint16_t wSecond;
  std::uint16_t wMilliseconds;
};

// Milliseconds of a steady clock; they wrap, so only differences mean anything.
std::uint32_t GetTickCount();
inline std::uint32_t clibGetTickCount() { return GetTickCount(); }
// Milliseconds since 1970.
std::int64_t clibGetTimeMs();
// Milliseconds from `start` to `time`; 0 when one of them is 0 or `time` isn't later.
std::uint32_t clibElapsed(std::int64_t time, std::int64_t start);

void GetLocalTime(SYSTEMTIME* time);
std::tm clibLocalTime(std::time_t time);

int clibGetToday();
int clibTimeToDate(std::time_t time);
std::time_t clibMakeTime(int date, int time);
// Days from `b` to `a`: positive when `a` is later.
int clibDaysBetween(int a, int b);

// "2024-02-29 09:30:00" in local time; 0 when the text has another form.
std::time_t clibParseDateTime(std::string_view text);
std::string clibFormatDateTime(std::time_t time);
std::string clibFormatDate(std::time_t time);       // "2024-02-29"
std::string clibFormatTime(std::time_t time);       // "09:30:00"
std::string clibFormatDateNumber(int date);         // "2024-02-29"
std::string clibFormatTimeMs(std::int64_t ms);      // "09:30:00.125"; empty for 0
std::string clibFormatDateTimeMs(std::int64_t ms);  // "2024-02-29/09:30:00.125"
