// The stages of a trading day, by kind of security, and its minutes. Seconds count from midnight of the day, UTC+8; the
// evening before is negative: New York's night and the night session of futures belong to the day that follows.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "market/world/securities.h"

namespace market {

enum class Stage {
  closed,
  openingAuction,  // orders gather, the match comes at its end
  waiting,         // orders wait for the next stage
  trading,
  closingAuction,
  afterHours,  // orders at the closing price
};

struct StageSpan {
  int begin = 0;  // it lasts until the next one begins
  Stage stage{};
  int phase = 0;  // its number on the wire
};

class TradingDay {
 public:
  // Of a kind of security on a date.
  TradingDay(Kind kind, int date);

  std::span<const StageSpan> spans() const { return spans_; }
  const StageSpan& at(int second) const;
  int begin() const { return spans_.front().begin; }

  // Trading minutes count from 0. A trade before the first or after the last one belongs to that.
  std::size_t minutes() const { return minutes_.size(); }
  std::size_t minuteOf(int second) const;
  // As the wire has it: the minutes after midnight at which it ends.
  int wireMinute(std::size_t minute) const;
  int beginOf(std::size_t minute) const { return minutes_[minute]; }  // in seconds
  // How many minutes have begun.
  std::size_t begun(int second) const;

 private:
  std::vector<StageSpan> spans_;
  std::vector<int> minutes_;  // the second at which each begins
};

}  // namespace market
