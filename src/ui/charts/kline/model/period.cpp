/*
 * Turns a numeric code or a command identifier into a bar unit with its multiple, and sorts units
 * into groups. Both ways in share one path: periodNamed looks up a row of the table and hands its
 * unit to periodOfCode, where codes are checked and multiples limited. The other functions depend
 * on their argument alone.
 */
#include "ui/charts/kline/model/period.h"

#include <algorithm>

namespace {

// Marks the rows whose multiple comes from the caller. Multiples start at 1, so 0 can't clash with
// a real one.
constexpr int kUsersMultiple = 0;

constexpr struct {
  const char* identifier;
  BarPeriod unit;
  int multiple = 1;
} kNamedPeriods[] = {
    {"LAB_FXT_1", BarPeriod::minute},
    {"LAB_FXT_5", BarPeriod::minutes5},
    {"LAB_FXT_15", BarPeriod::minutes15},
    {"LAB_FXT_30", BarPeriod::minutes30},
    {"LAB_FXT_60", BarPeriod::minutes60},
    {"LAB_FXT_120", BarPeriod::severalMinutes, 120},
    {"LAB_FXT_MINN_120", BarPeriod::severalMinutes, 120},
    {"LAB_FXT", BarPeriod::day},
    {"LAB_FXT_Z", BarPeriod::week},
    {"LAB_FXT_Y", BarPeriod::month},
    {"LAB_FXT_3Y", BarPeriod::quarter},
    {"LAB_FXT_12Y", BarPeriod::year},
    {"LAB_FXT_CUSTOM_MINUTE", BarPeriod::severalMinutes, kUsersMultiple},
    {"LAB_FXT_CUSTOM_DAY", BarPeriod::severalDays, kUsersMultiple},
};

}  // namespace

std::optional<KlinePeriod> periodOfCode(int code, int multiple) {
  if ((code < 0 || code > int(BarPeriod::year)) && code != int(BarPeriod::severalSeconds)) return std::nullopt;
  const auto unit = BarPeriod(code);
  const bool hasMultiple =
      unit == BarPeriod::severalSeconds || unit == BarPeriod::severalMinutes || unit == BarPeriod::severalDays;
  // A multiple of 0 becomes 1 and 70000 becomes 65535; for a week the argument is dropped.
  return KlinePeriod{unit, hasMultiple ? std::clamp(multiple, 1, 0xffff) : 1};
}

std::optional<KlinePeriod> periodNamed(const QString& identifier, int multiple) {
  for (const auto& named : kNamedPeriods)
    if (identifier == QLatin1String(named.identifier))
      return periodOfCode(int(named.unit), named.multiple == kUsersMultiple ? multiple : named.multiple);
  return std::nullopt;
}

bool IsMinutePeriod(BarPeriod unit) {
  // Decided by exclusion: severalSeconds counts too, as would a new unit that isn't ruled out
  // here.
  return unit != BarPeriod::day && unit != BarPeriod::severalDays && !isCalendarPeriod(unit);
}

bool isCalendarPeriod(BarPeriod unit) {
  return unit == BarPeriod::week || unit == BarPeriod::month || unit == BarPeriod::quarter || unit == BarPeriod::year;
}

bool takesOverlay(BarPeriod unit) {
  return unit == BarPeriod::day || unit == BarPeriod::week || unit == BarPeriod::month;
}

QString adjustmentName(PriceAdjustment adjustment) {
  switch (adjustment) {
    case PriceAdjustment::forward: return "前复权";
    case PriceAdjustment::backward: return "后复权";
    default: return "不复权";
  }
}
