// Takes the answers of the quote server into the state of a trend chart. Every answer replaces what its kind brought
// before. An answer of a kind that the chart's mode doesn't show changes nothing and gives false.
#pragma once

#include "marketdata/trend_day.h"
#include "ui/charts/intraday/chart_state.h"

// Today's minutes, or with a `pastDate` those of that day.
bool takeTrendDay(TrendState& state, const marketdata::TrendDayAnswer& answer, int pastDate = 0);
bool takeTrendDays(TrendState& state, const marketdata::TrendDaysAnswer& answer);
bool takeTrendOverlay(TrendState& state, const marketdata::TrendDayAnswer& answer, const QString& name);
bool takeTrendAuction(TrendState& state, const marketdata::CallAuctionAnswer& answer);

// Renews today's last minute from a quote, or begins the next one. `minutesLate` is how far the quotes may lag. False
// when minutes are missing in between, so that the whole day has to be asked for.
bool takeQuoteAsMinute(TrendState& state, const EVyrSinHqInfo& quote, int timeOfDay, int minutesLate);
