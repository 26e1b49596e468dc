/*
 * Builds the tab lists of a period bar from built-in, owner's or user's periods and finds the tab
 * for a chart.
 */
#include "ui/quotes/stockpage/chart_tabs.h"

#include "marketdata/kline_bars.h"

using marketdata::BarPeriod;

// The multiple is 0 here, not the struct's default of 1. Equality compares it too, so a row of the
// user's matches dailyBars() only with a multiple of 0.
static ChartChoice barsOf(BarPeriod period) { return {ChartChoice::Chart::kline, int(period), 0}; }

ChartChoice ChartChoice::dailyBars() { return barsOf(BarPeriod::day); }

ChartTabs builtInChartTabs(bool shortTitles) {
  const QString line = shortTitles ? QString() : QString("线");
  // The order is a contract: ownChartTabs() looks charts up by place, and userChartTabs() takes
  // the first two as the trends.
  return {{"分时", ChartChoice::trendOf(1)},         {"五日", ChartChoice::trendOf(5)},
          {"1分", barsOf(BarPeriod::minute)},        {"5分", barsOf(BarPeriod::minutes5)},
          {"15分", barsOf(BarPeriod::minutes15)},    {"30分", barsOf(BarPeriod::minutes30)},
          {"60分", barsOf(BarPeriod::minutes60)},    {"日" + line, barsOf(BarPeriod::day)},
          {"周" + line, barsOf(BarPeriod::week)},    {"月" + line, barsOf(BarPeriod::month)},
          {"季" + line, barsOf(BarPeriod::quarter)}, {"年" + line, barsOf(BarPeriod::year)}};
}

ChartTabs ownChartTabs(const QStringList& titles, const QList<int>& numbers) {
  const ChartTabs builtIn = builtInChartTabs();
  ChartTabs tabs;
  for (int place = 0; place < titles.size(); ++place)
    tabs.append({titles[place], builtIn.value(numbers.value(place, place)).choice});
  return tabs;
}

ChartTabs userChartTabs(const QList<PeriodRow>& trends, const QList<PeriodRow>& klines) {
  ChartTabs tabs;
  for (const PeriodRow& row : trends) tabs.append({row.name, ChartChoice::trendOf(row.multiple)});
  // If either list is empty, the two built-in trends replace the trends collected so far; K-lines
  // of the user's still follow. The result therefore has at least one tab.
  if (trends.isEmpty() || klines.isEmpty()) tabs = builtInChartTabs().first(2);
  for (const PeriodRow& row : klines)
    tabs.append({row.name, ChartChoice{ChartChoice::Chart::kline, row.period, row.multiple}});
  return tabs;
}

QStringList titlesOf(const ChartTabs& tabs) {
  QStringList titles;
  for (const ChartTab& tab : tabs) titles << tab.title;
  return titles;
}

int nearestTab(const ChartTabs& tabs, const ChartChoice& choice) {
  int nearest = -1;
  for (int place = 0; place < tabs.size(); ++place) {
    const std::optional<ChartChoice>& offered = tabs[place].choice;
    // An exact match replaces whatever was found before, while one of the same kind counts only as
    // long as nothing was found. Tabs without a choice match nothing.
    if (offered == choice || (nearest < 0 && offered && offered->chart == choice.chart)) nearest = place;
  }
  return nearest;
}
