// What one bar covers, and how its prices are adjusted for dividends and new shares.
#pragma once

#include <QString>
#include <optional>

#include "marketdata/kline_bars.h"

using marketdata::BarPeriod;

struct KlinePeriod {
  BarPeriod unit = BarPeriod::day;
  int multiple = 1;  // of several seconds, minutes or days; else 1

  bool operator==(const KlinePeriod&) const = default;
};

enum class PriceAdjustment { none, forward, backward };

// By the code that period lists and servers use; a multiple counts only where the unit has one. Nothing for an unknown
// code.
std::optional<KlinePeriod> periodOfCode(int code, int multiple);
// By the identifier of a command, such as "LAB_FXT_5". `multiple` is that of the user's own periods.
std::optional<KlinePeriod> periodNamed(const QString& identifier, int multiple = 1);

bool IsMinutePeriod(BarPeriod unit);    // shorter than a day; the user can't choose an adjustment
bool isCalendarPeriod(BarPeriod unit);  // week, month, quarter or year: its last bar gets a new date every day
bool takesOverlay(BarPeriod unit);      // an index may be laid over it

QString adjustmentName(PriceAdjustment adjustment);
