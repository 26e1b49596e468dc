// The minutes, trades and day bars of a security, carried on from one quote to the next.
//
// Each answer ends with the quote at which it stands (its trailer), and that moves along. `follow` gives false when a
// quote doesn't tell enough: it is of another day, its volume has fallen, or so much time has passed that several
// trades may lie between the two. The answer is then of no use any more and has to come from the server again.
#pragma once

#include "marketdata/kline_bars.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"
#include "securities/trading_hours.h"

namespace vyr::mobile {

inline constexpr int kMostKeptTrades = 99;

// All of them need a trailer, and minutes and bars at least one entry.
bool follow(marketdata::TrendDayAnswer& minutes, const marketdata::Quote& quote, const securities::TradingHours& hours);
bool follow(marketdata::TradesAnswer& trades, const marketdata::Quote& quote);
bool follow(marketdata::BarsAnswer& days, const marketdata::Quote& quote);  // with volumes as floats

// Appends minutes without trades until there are `count`; false when there are that many already.
bool extendMinutes(marketdata::TrendDayAnswer& minutes, int count, const securities::TradingHours& hours);

}  // namespace vyr::mobile
