/*
 * Decides the season by comparing dates as YYYYMMDD numbers. The rule at the end of the zone file
 * is tried first; when it can't be read, the dates of the shipped XML decide. Nothing is kept
 * between calls.
 */
#include "securities/new_york_season.h"

#include <charconv>
#include <chrono>
#include <optional>
#include <vector>

#include "foundation/config/xml/xml_path.h"
#include "foundation/text/gbk_steps.h"

namespace securities {
namespace {

// "M3.2.0": month, week of the month (5 is the last) and day of the week; "/2" for the hour may follow.
std::optional<std::chrono::month_weekday> changeDay(std::string_view rule) {
  if (!rule.starts_with('M')) return std::nullopt;
  unsigned numbers[3]{};
  const char* place = rule.data() + 1;
  const char* const end = rule.data() + rule.size();
  // Each pass steps over the dot after its number, so "M3.2.0" gives 3, 2 and 0. Fewer than three
  // numbers make the rule unreadable; what follows the third is ignored.
  for (unsigned& number : numbers) {
    const auto [next, error] = std::from_chars(place, end, number);
    if (error != std::errc()) return std::nullopt;
    place = next + (next != end && *next == '.');
  }
  const auto [month, week, weekday] = numbers;
  if (month < 1 || month > 12 || week < 1 || week > 4 || weekday > 6) return std::nullopt;
  return std::chrono::month(month) / std::chrono::weekday(weekday)[week];
}

// The second Sunday of March in 2024 gives 20240310.
int dateNumber(int year, std::chrono::month_weekday day) {
  const std::chrono::year_month_day date =
      std::chrono::sys_days(std::chrono::year(year) / day.month() / day.weekday_indexed());
  return year * 10000 + static_cast<int>(static_cast<unsigned>(date.month()) * 100 + static_cast<unsigned>(date.day()));
}

Season seasonFromZone(std::string_view zoneFile, int date) {
  if (!zoneFile.starts_with("TZif") || !zoneFile.ends_with('\n')) return Season::unknown;
  zoneFile.remove_suffix(1);
  // The first of the three parts holds the zone names and isn't needed.
  const std::vector<std::string_view> rule = foundation::splitGbk(zoneFile.substr(zoneFile.rfind('\n') + 1), ',');
  if (rule.size() != 3) return Season::unknown;
  const auto summer = changeDay(rule[1]), winter = changeDay(rule[2]);
  if (!summer || !winter) return Season::unknown;
  const int year = date / 10000;
  // Summer includes its first day and ends before the first day of winter: in 2024 it runs from
  // 20240310 to 20241102.
  return date >= dateNumber(year, *summer) && date < dateNumber(year, *winter) ? Season::summer : Season::winter;
}

Season seasonFromDates(std::string_view mgrule, int date) {
  CXMLPro document("date");
  document.LoadFromBuffer(mgrule);
  const CXMLItemRef dates(&document, CXMLPathItem("a"));
  const int winter = CXMLAttrRef(dates, "winter").GetInt(), summer = CXMLAttrRef(dates, "summer").GetInt();
  const bool winterCame = winter > 0 && date >= winter;
  const bool summerCame = summer > 0 && date >= summer;
  if (!winterCame && !summerCame) return Season::unknown;
  // With winter 20231105 and summer 20240310, both have passed on 20240401 and the later one,
  // summer, holds. Equal dates give winter.
  return summerCame && (!winterCame || summer > winter) ? Season::summer : Season::winter;
}

}  // namespace

Season newYorkSeason(int date, std::string_view zoneFile, std::string_view mgrule) {
  const Season season = seasonFromZone(zoneFile, date);
  return season == Season::unknown ? seasonFromDates(mgrule, date) : season;
}

}  // namespace securities
