// When a market trades, from "syscfg/timecfg.ini", and the minutes of its trading day.
//
//   'market',pattern,open,close,0,0,open,close[,open,close[,open,close]]
//   'QS',AU??,2100,2630,0,0,3300,3415,3430,3530,3730,3900
//
// The market is its short code, the pattern the first characters of a code with "?" after them. Times are HHMM and
// go on past midnight: 2630 is 02:30, 3300 is 09:00 of the next day.
//
// Markets that follow New York's clock have the widest span in the file: in summer they close an hour earlier than
// it says, in winter they open an hour later.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "securities/new_york_season.h"

namespace securities {

// Minutes after midnight, on past 1440; the close is no longer a trading minute.
struct TradingSession {
  int open = 0, close = 0;
};

struct TradingHours {
  std::vector<TradingSession> sessions;

  // Trading minutes of a day.
  int minutes() const;

  // Which trading minute a time of day lies in, from 1 on: the opening minute is 1. In a break it stays at the last
  // minute before it, after the close at the last of the day; 0 without sessions.
  int minuteOf(int timeOfDay) const;

  // The time of day at which a period ends when the day is cut into periods of `length` minutes; `period` counts
  // from 0. A period that ends with a session ends where the next one opens.
  int endOfPeriod(int period, int length) const;
};

class TradingHoursTable {
 public:
  // Lines that can't be read are left out. An empty text gives all markets the hours of the mainland.
  TradingHoursTable(std::string_view timecfg, Season newYork);
  TradingHoursTable() : TradingHoursTable({}, Season::unknown) {}

  // The rule of the market whose pattern fits the code best; among equals the first. Markets without a rule trade
  // like the exchanges of the mainland.
  const TradingHours& hoursOf(int market, std::string_view code) const;

 private:
  struct Rule {
    std::string market;  // short code
    std::string prefix;
    TradingHours hours;
  };

  const Rule* bestRule(std::string_view market, std::string_view code) const;

  std::vector<Rule> rules_;
  TradingHours mainland_;
};

}  // namespace securities
