// How the K-line chart writes its scales and dates. Scales show the exact value at their place, not round steps.
#pragma once

#include <QString>

#include "ui/charts/indicators/value_range.h"
#include "ui/charts/kline/model/period.h"

// With four decimals at most.
QString GetMainAxis(int decimals, float price);

// The volume scale counts in steps of `divisor` units, so that five digits are enough.
struct VolumeSteps {
  double divisor = 1;
  QString name{};  // "X1000"; empty for 1
};
VolumeSteps GetVolUnit(float largestUnits);

// The texts at the ends of a pane's scale.
struct ScaleTexts {
  QString top{}, bottom{};
  bool operator==(const ScaleTexts&) const = default;
};
ScaleTexts GetVolAxis(float largestUnits);
ScaleTexts GetZbAxis(const QString& formula, ValueRange range, int priceDecimals);

// The dates under the first and the last visible bar. `full`: with year, month and day, whatever the period.
QString firstDateText(int date, BarPeriod unit, bool full);
QString lastDateText(int date, BarPeriod unit, bool full);
QString dayAndTimeText(int date, int second);  // in their place where bars are shorter than a day: "03/05 14:30"

int GetWeek(int date);         // 0 is Sunday; -1 for what is no date of the years 1600 to 4000
QString GetWeekStr(int date);  // "日", "一" …
