// The bars or minutes of a chart as the formula engine takes them.
#pragma once

#include <span>
#include <vector>

#include "formula/engine/bar.h"
#include "ui/charts/indicators/security_facts.h"
#include "ui/charts/records/kline_bar.h"
#include "ui/charts/records/trend_point.h"

struct FormulaBars {
  std::vector<tag_BarInfo> bars{};
  // Of a trend chart: the minute that each bar came from, for minutes before the first trade make none. Empty when
  // every bar of the chart is here.
  std::vector<int> places{};
  int length = 0;  // bars or minutes of the chart
  int period = 0, adjustment = 0;

  // The engine's bar for one of the chart; null for a minute that has none.
  const tag_BarInfo* at(int place) const;
  friend bool operator==(const FormulaBars& a, const FormulaBars& b);
};

FormulaBars formulaBarsOf(std::span<const Analyse_Unit> bars, int period, int adjustment, const SecurityFacts& facts);

// The money that was traded in a minute, as far as its price and volume tell.
float turnoverOfMinute(const Minute_Unit& minute, const ChartSecurity& security);

// `dates` are those of the days, oldest first, each `minutesPerDay` long; without any the quote's date counts, or
// today's. A suspended share without trades has no bars.
FormulaBars formulaBarsOf(std::span<const Minute_Unit> minutes, std::span<const int> dates, int minutesPerDay,
                          const SecurityFacts& facts);
