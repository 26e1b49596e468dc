// The periods that a user may make: a multiple of a base period, under a name of his own.
#pragma once

#include <optional>
#include <span>

#include "ui/charts/indicators/indicator_series.h"
#include "ui/shell/core/period_list.h"

struct BasePeriod {
  const char* title;
  int period;  // the code of its multiples
  int unit;    // what a row stores for each multiple
};

std::span<const BasePeriod> basePeriodsOf(ChartKind chart);

// What the form holds.
struct PeriodInput {
  int base = 0;  // its place in `basePeriodsOf`
  int multiple = 0;
  QString name{};

  bool operator==(const PeriodInput&) const = default;
};

// Why the input can't be added to the rows or replace the row `modified`; empty when it can.
QString periodRefusal(ChartKind chart, const PeriodInput& input, const QList<PeriodRow>& rows,
                      std::optional<int> modified = {});

// Converts an accepted input to a row, and back.
PeriodRow periodRowOf(ChartKind chart, const PeriodInput& input);
PeriodInput periodInputOf(ChartKind chart, const PeriodRow& row);

QString suggestedPeriodName(ChartKind chart, const PeriodInput& input);  // "1分钟线*3"
