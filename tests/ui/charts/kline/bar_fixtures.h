// Bars for the tests of the K-line chart.
#pragma once

#include <QDate>
#include <cmath>
#include <vector>

#include "ui/charts/records/kline_bar.h"

// The date of day `number` of a market that never closes.
inline int dateOfBar(int number) {
  const QDate day = QDate(1990, 1, 1).addDays(number);
  return day.year() * 10000 + day.month() * 100 + day.day();
}

// The days from `first` to before `end`; a day has the same prices wherever it is asked for.
inline std::vector<Analyse_Unit> dayBars(int first, int end) {
  const auto priceOf = [](int day) { return std::round(float(1000 + 150 * std::sin(day / 9.0) + day % 7 * 9)) / 100; };
  std::vector<Analyse_Unit> bars;
  for (int day = first; day < end; ++day) {
    const float open = priceOf(day - 1), close = priceOf(day);
    bars.push_back({.date = dateOfBar(day),
                    .openp = open,
                    .highp = std::max(open, close) + 0.1f,
                    .lowp = std::min(open, close) - 0.1f,
                    .closep = close,
                    .volumn = float(1'000'000 + day % 11 * 100'000)});
  }
  return bars;
}
