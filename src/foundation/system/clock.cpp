#include "foundation/system/clock.h"

#include <array>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <mutex>
#include <optional>

namespace {

using std::chrono::duration_cast;
using std::chrono::milliseconds;

int dateNumber(const std::tm& day) { return (day.tm_year + 1900) * 10000 + (day.tm_mon + 1) * 100 + day.tm_mday; }

std::chrono::sys_days dayOf(int date) {
  const auto number = static_cast<unsigned>(date);
  return std::chrono::year(static_cast<int>(number / 10000)) / std::chrono::month(number / 100 % 100) /
         std::chrono::day(number % 100);
}

std::time_t toTime(int year, int month, int day, int hour, int minute, int second) {
  std::tm local{};
  local.tm_year = year - 1900;
  local.tm_mon = month - 1;
  local.tm_mday = day;
  local.tm_hour = hour;
  local.tm_min = minute;
  local.tm_sec = second;
  local.tm_isdst = -1;  // the calendar knows when summer time holds
  // The C library renews its copy of the zone's name here, under a lock that the thread sanitizer can't see.
  static std::mutex zoneLock;
  const std::lock_guard held(zoneLock);
  return std::mktime(&local);
}

// Three numbers with a separator between them; characters after a number don't count.
std::optional<std::array<int, 3>> threeNumbers(std::string_view text, char separator) {
  std::array<int, 3> numbers{};
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    const std::size_t end = text.find(separator);
    if ((end == std::string_view::npos) != (i + 1 == numbers.size())) return std::nullopt;
    const std::string_view part = text.substr(0, end);
    std::from_chars(part.data(), part.data() + part.size(), numbers[i]);
    if (i + 1 < numbers.size()) text.remove_prefix(end + 1);
  }
  return numbers;
}

template <typename... Numbers>
std::string print(const char* format, Numbers... numbers) {
  char text[96];
  const int length = std::snprintf(text, sizeof text, format, numbers...);
  return {text, static_cast<std::size_t>(length)};
}

struct LocalMilliseconds {
  std::tm local;
  int milliseconds;
};

LocalMilliseconds split(std::int64_t ms) {
  const std::int64_t part = (ms % 1000 + 1000) % 1000;
  return {clibLocalTime((ms - part) / 1000), static_cast<int>(part)};
}

}  // namespace

std::uint32_t GetTickCount() {
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  return static_cast<std::uint32_t>(duration_cast<milliseconds>(now).count());
}

std::int64_t clibGetTimeMs() {
  return duration_cast<milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

std::uint32_t clibElapsed(std::int64_t time, std::int64_t start) {
  if (time == 0 || start == 0 || time <= start) return 0;
  return static_cast<std::uint32_t>(time - start);
}

void GetLocalTime(SYSTEMTIME* time) {
  const auto [local, ms] = split(clibGetTimeMs());
  const auto field = [](int value) { return static_cast<std::uint16_t>(value); };
  *time = {.wYear = field(local.tm_year + 1900),
           .wMonth = field(local.tm_mon + 1),
           .wDayOfWeek = field(local.tm_wday),
           .wDay = field(local.tm_mday),
           .wHour = field(local.tm_hour),
           .wMinute = field(local.tm_min),
           .wSecond = field(local.tm_sec),
           .wMilliseconds = field(ms)};
}

std::tm clibLocalTime(std::time_t time) {
  std::tm local{};
  localtime_r(&time, &local);
  return local;
}

int clibGetToday() { return clibTimeToDate(std::time(nullptr)); }

int clibTimeToDate(std::time_t time) { return dateNumber(clibLocalTime(time)); }

std::time_t clibMakeTime(int date, int time) {
  return toTime(date / 10000, date / 100 % 100, date % 100, time / 10000, time / 100 % 100, time % 100);
}

int clibDaysBetween(int a, int b) { return static_cast<int>((dayOf(a) - dayOf(b)).count()); }

std::time_t clibParseDateTime(std::string_view text) {
  const std::size_t blank = text.find(' ');
  if (blank == std::string_view::npos || text.find(' ', blank + 1) != std::string_view::npos) return 0;
  const auto date = threeNumbers(text.substr(0, blank), '-');
  const auto time = threeNumbers(text.substr(blank + 1), ':');
  if (!date || !time) return 0;
  return toTime((*date)[0], (*date)[1], (*date)[2], (*time)[0], (*time)[1], (*time)[2]);
}

std::string clibFormatDateTime(std::time_t time) { return clibFormatDate(time) + " " + clibFormatTime(time); }

std::string clibFormatDate(std::time_t time) { return clibFormatDateNumber(clibTimeToDate(time)); }

std::string clibFormatTime(std::time_t time) {
  const std::tm local = clibLocalTime(time);
  return print("%02d:%02d:%02d", local.tm_hour, local.tm_min, local.tm_sec);
}

std::string clibFormatDateNumber(int date) {
  return print("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
}

std::string clibFormatTimeMs(std::int64_t ms) {
  if (ms == 0) return {};
  const auto [local, part] = split(ms);
  return print("%02d:%02d:%02d.%03d", local.tm_hour, local.tm_min, local.tm_sec, part);
}

std::string clibFormatDateTimeMs(std::int64_t ms) {
  const auto [local, part] = split(ms);
  return print("%04d-%02d-%02d/%02d:%02d:%02d.%03d", local.tm_year + 1900, local.tm_mon + 1, local.tm_mday,
               local.tm_hour, local.tm_min, local.tm_sec, part);
}
