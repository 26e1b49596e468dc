/*
 * Builds the table of stages for a kind of security and cuts its trading stages into minutes. The
 * constructor picks the spans and derives minutes_ from them once. Later lookups by time are
 * binary searches in these two tables, so both must stay in ascending order. Breaks have no
 * minutes: on the mainland the minute of 11:29 is followed at once by that of 13:00.
 */
#include "market/world/trading_day.h"

#include <algorithm>

#include "market/world/calendar.h"

namespace market {
namespace {

std::vector<StageSpan> mainland(Kind kind) {
  const bool afterHours = kind == Kind::star || kind == Kind::chiNext;
  const StageSpan afterClose =
      afterHours ? StageSpan{atTime(15, 5), Stage::afterHours, 7} : StageSpan{atTime(15, 5), Stage::closed, 5};
  return {{atTime(0, 0), Stage::closed, 1},
          {atTime(9, 15), Stage::openingAuction, 2},
          {atTime(9, 25), Stage::waiting, 2},
          {atTime(9, 30), Stage::trading, 3},
          {atTime(11, 30), Stage::waiting, 13},
          {atTime(13, 0), Stage::trading, 3},
          {atTime(14, 57), Stage::closingAuction, 4},
          {atTime(15, 0), Stage::closed, 6},
          afterClose,
          {atTime(15, 30), Stage::closed, 5}};
}

// Bonds and repurchases trade on until 15:30, without a closing auction.
std::vector<StageSpan> bonds() {
  return {{atTime(0, 0), Stage::closed, 1},     {atTime(9, 15), Stage::openingAuction, 2},
          {atTime(9, 25), Stage::waiting, 2},   {atTime(9, 30), Stage::trading, 3},
          {atTime(11, 30), Stage::waiting, 13}, {atTime(13, 0), Stage::trading, 3},
          {atTime(15, 30), Stage::closed, 5}};
}

// Each session adds a trading span and a pause at its end; the last pause then becomes the close.
// There must be at least one session. The leading closed span starts at midnight, or a minute
// before a session that opens the evening before: -9000 gives -9060.
std::vector<StageSpan> foreign(std::initializer_list<std::pair<int, int>> sessions) {
  constexpr int notOpen = 1, closed = 2, pause = 5;
  std::vector<StageSpan> spans{{std::min(0, sessions.begin()->first - 60), Stage::closed, notOpen}};
  for (const auto& [begin, end] : sessions) {
    spans.push_back({begin, Stage::trading, 0});
    spans.push_back({end, Stage::waiting, pause});
  }
  spans.back().stage = Stage::closed;
  spans.back().phase = closed;
  return spans;
}

std::vector<StageSpan> spansOf(Kind kind, int date) {
  const int evening = -atTime(24, 0);
  // Without summer time New York opens and closes an hour later here: 22:30 to 5:00.
  const int winter = isNewYorkSummer(date) ? 0 : atTime(1, 0);
  switch (kind) {
    case Kind::bond:
    case Kind::repurchase: return bonds();
    case Kind::hongKong:
    case Kind::warrant: return foreign({{atTime(9, 30), atTime(12, 0)}, {atTime(13, 0), atTime(16, 0)}});
    case Kind::unitedStates: return foreign({{evening + atTime(21, 30) + winter, atTime(4, 0) + winter}});
    case Kind::future:
      return foreign({{evening + atTime(21, 0), evening + atTime(23, 0)},
                      {atTime(9, 0), atTime(10, 15)},
                      {atTime(10, 30), atTime(11, 30)},
                      {atTime(13, 30), atTime(15, 0)}});
    case Kind::option:
    case Kind::indexFuture: return foreign({{atTime(9, 30), atTime(11, 30)}, {atTime(13, 0), atTime(15, 0)}});
    // The pause at 12:00 has no length: `at` finds the later span of the same second, which is
    // trading.
    case Kind::currency: return foreign({{atTime(6, 0), atTime(12, 0)}, {atTime(12, 0), atTime(24, 0)}});
    default: return mainland(kind);
  }
}

}  // namespace

TradingDay::TradingDay(Kind kind, int date) : spans_(spansOf(kind, date)) {
  for (std::size_t i = 0; i + 1 < spans_.size(); ++i) {
    if (spans_[i].stage != Stage::trading && spans_[i].stage != Stage::closingAuction) continue;
    // The closing auction has minutes too, so a mainland share gets 120 + 117 + 3 = 240. The last
    // span is never a trading one, so each has a successor to end it.
    for (int second = spans_[i].begin; second < spans_[i + 1].begin; second += 60) minutes_.push_back(second);
  }
}

const StageSpan& TradingDay::at(int second) const {
  const auto next = std::upper_bound(spans_.begin(), spans_.end(), second,
                                     [](int value, const StageSpan& span) { return value < span.begin; });
  return next == spans_.begin() ? spans_.front() : *(next - 1);
}

// In a break this gives the minute before it: a trade at 9:25 falls in minute 0, one at 15:00 in
// minute 239.
std::size_t TradingDay::minuteOf(int second) const { return std::max<std::size_t>(begun(second), 1) - 1; }

// The extra 1440 keeps evening minutes positive: -150 becomes 1291, which is 21:31. The minute
// from 23:59 ends at 0.
int TradingDay::wireMinute(std::size_t minute) const { return (minutes_[minute] / 60 + 1441) % 1440; }

std::size_t TradingDay::begun(int second) const {
  return std::size_t(std::upper_bound(minutes_.begin(), minutes_.end(), second) - minutes_.begin());
}

}  // namespace market
