// The dates with which a query starts. Pure.
#pragma once

#include <QDate>

#include "ui/trading/bar/bar_plan.h"

enum class DateRule {
  none,          // the bar offers no dates
  orders,        // until today
  settled,       // until yesterday with most brokers
  withCurrency,  // until today
  recent,        // until today, with all brokers
  lastWeek,
  bank,
  ahead,  // from today on
};
DateRule dateRuleOf(int showType);

// The user chooses a start and an end.
bool hasDateRow(const BarKind& kind);

struct BarDates {
  QDate start, end;
  bool endsByToday = true;  // no later date can be chosen

  bool operator==(const BarDates&) const = default;
};
// Without a date row these are what the query sends.
BarDates defaultBarDates(const BarKind& kind, const QDate& today);
