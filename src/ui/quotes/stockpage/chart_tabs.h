// The tabs of a chart page's period bar, and the chart that each of them stands for.
#pragma once

#include <QList>
#include <QStringList>
#include <optional>

#include "ui/shell/core/period_list.h"

struct ChartChoice {
  enum class Chart { trend, kline };

  Chart chart = Chart::trend;
  int period = 0;    // of K-lines: the code of a `marketdata::BarPeriod`
  int multiple = 1;  // the days of a trend; of K-lines as in the user's period list

  static ChartChoice trendOf(int days) { return {Chart::trend, 0, days}; }
  static ChartChoice dailyBars();
  bool isTrend() const { return chart == Chart::trend; }
  bool operator==(const ChartChoice&) const = default;
};

struct ChartTab {
  QString title{};
  std::optional<ChartChoice> choice{};  // none: a click does nothing
};
using ChartTabs = QList<ChartTab>;

// From 分时 to 年线. Their places are the numbers by which owners name the charts.
ChartTabs builtInChartTabs(bool shortTitles = false);
// Titles of an owner with such numbers; a title without one has that of its own place.
ChartTabs ownChartTabs(const QStringList& titles, const QList<int>& numbers);
// The user's lists, trends first.
ChartTabs userChartTabs(const QList<PeriodRow>& trends, const QList<PeriodRow>& klines);

QStringList titlesOf(const ChartTabs& tabs);
// The last tab with this chart, else the first one of its kind; -1 when there is none.
int nearestTab(const ChartTabs& tabs, const ChartChoice& choice);
