/*
 * Turns prices, volumes, indicator values and dates into the short texts along the chart's edges.
 * The functions hold no state, so a text depends on the arguments alone. Scale texts first choose
 * a unit and a number of decimals from the size of the value, then leave the writing to the shared
 * number helpers. Date texts are cut out of one slashed date, and how much is kept depends on the
 * bar period.
 */
#include "ui/charts/kline/layout/axis_texts.h"

#include <QDate>
#include <algorithm>
#include <cmath>

#include "formula/functions/frame/series.h"
#include "ui/widgets/number_texts.h"

namespace {

// On-balance volume runs into the hundreds of millions, below zero too.
QString balanceText(float value, int priceDecimals) {
  // A number of decimals outside 0 to 3 counts as 3.
  const bool isUsual = priceDecimals >= 0 && priceDecimals <= 3;
  const int decimals = isUsual ? priceDecimals : 3;
  if (std::abs(value) > 1e8f) return priceText(value / 1e6, priceDecimals == 3 ? 2 : 0) + "百万";
  // Negative values lose their decimals here: -2,500,000 is written as -250 before the unit, while
  // 2,500,000 keeps up to two.
  if (std::abs(value) > 1e6f) return priceText(value / 1e4, value < 0 ? 0 : std::min(decimals, 2)) + "万";
  return priceText(value, decimals);
}

}  // namespace

QString GetMainAxis(int decimals, float price) {
  return formula::isValid(price) ? priceText(price, std::clamp(decimals, 0, 4)) : QString();
}

// Tested from the largest threshold down, so the first match wins: 300,000,000 passes 1e8 and gets
// the divisor 10,000, which leaves 30000 to write. Below 100,000 the default divisor 1 stays.
VolumeSteps GetVolUnit(float largestUnits) {
  if (largestUnits > 1e13f) return {1e9, "X10亿"};
  if (largestUnits > 1e12f) return {1e8, "X1亿"};
  if (largestUnits > 1e11f) return {1e7, "X1千万"};
  if (largestUnits > 1e10f) return {1e6, "X1百万"};
  if (largestUnits > 1e8f) return {1e4, "X1万"};
  if (largestUnits >= 1e7f) return {1000, "X1000"};
  if (largestUnits >= 1e6f) return {100, "X100"};
  if (largestUnits >= 1e5f) return {10, "X10"};
  return {};
}

ScaleTexts GetVolAxis(float largestUnits) {
  const VolumeSteps steps = GetVolUnit(largestUnits);
  return {priceText(largestUnits / steps.divisor, 0), steps.name};
}

ScaleTexts GetZbAxis(const QString& formula, ValueRange range, int priceDecimals) {
  if (!formula::isValid(range.min) || !formula::isValid(range.max)) return {};
  if (formula == "OBV") return {balanceText(range.max, priceDecimals), balanceText(range.min, priceDecimals)};
  // The bottom text stays empty for this formula.
  if (formula == "AMO") return {.top = priceText(range.max, 0)};
  const int decimals = priceDecimals >= 3 ? 3 : 2;
  return {computedText(range.max, decimals), computedText(range.min, decimals)};
}

QString firstDateText(int date, BarPeriod unit, bool full) {
  const QString text = slashedDate(date);
  if (full) return text;
  if (IsMinutePeriod(unit)) return text.right(5);
  // For 5 March 2024 a calendar period keeps 24/03 and a daily one 24/03/05.
  return isCalendarPeriod(unit) ? text.right(8).left(5) : text.right(8);
}

QString lastDateText(int date, BarPeriod unit, bool full) {
  const QString text = slashedDate(date);
  if (full) return text;
  if (IsMinutePeriod(unit)) return text.right(5);
  if (unit == BarPeriod::week || unit == BarPeriod::month) return text.chopped(3);
  return isCalendarPeriod(unit) ? firstDateText(date, unit, full) : text;
}

QString dayAndTimeText(int date, int second) {
  // `second` counts from midnight: 52200 gives 14:30.
  return slashedDate(date).right(5) + QString::asprintf(" %02i:%02i", second / 3600, second % 3600 / 60);
}

int GetWeek(int date) {
  const int year = date / 10000, month = date / 100 % 100, day = date % 100;
  if (year < 1600 || year > 4000 || month < 1 || month > 12 || day < 1 || day > 31) return -1;
  // QDate numbers Monday 1 to Sunday 7; the remainder turns Sunday into 0, which GetWeekStr() uses
  // as its index.
  return QDate(year, month, 1).addDays(day - 1).dayOfWeek() % 7;
}

QString GetWeekStr(int date) {
  const int day = GetWeek(date);
  return day < 0 ? QString() : QString(QStringView(u"日一二三四五六")[day]);
}
