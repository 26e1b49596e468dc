/*
 * Moves kept minutes, trades and day bars on by one quote, so that they needn't be fetched again.
 * Each `follow` compares the quote with the trailer, refuses before it has changed anything, and
 * otherwise adds the difference and puts the trailer at the new quote, from which the next call
 * measures.
 */
#include "sessions/quotes/live_series.h"

#include <algorithm>
#include <cmath>

#include "securities/server_clock.h"

namespace vyr::mobile {
namespace {

using marketdata::Quote;
using marketdata::QuoteTrailer;
using securities::secondOfDay;

constexpr int kLongestStep = 5;  // seconds; the exchanges publish every three
constexpr int kNeitherSide = 2;

// An index counts its trades in ten thousands of its money.
std::int64_t tradedSince(const QuoteTrailer& before, const Quote& quote) {
  if (!before.index) return quote.volume - before.volume;
  // For an index the growth of the amount stands in: 5,000,000 to 5,120,000 gives 12. An amount
  // out of range or not a number becomes -1, which isNextStep refuses.
  const double amount = (double(quote.amount) - before.amount) / 10000;
  return std::abs(amount) < 1e15 ? std::llround(amount) : -1;
}

bool isNextStep(const QuoteTrailer& before, const Quote& quote) {
  const std::int64_t traded = tradedSince(before, quote);
  if (quote.date != before.date || traded < 0) return false;
  // Without a trade the elapsed time doesn't matter, but the price has to be unchanged.
  if (traded == 0) return quote.last == before.last;
  return quote.last > 0 && secondOfDay(quote.time) - secondOfDay(before.time) <= kLongestStep;
}

void moveTrailer(QuoteTrailer& trailer, const Quote& quote) {
  QuoteTrailer moved = trailerOf(quote);
  moved.name = std::move(trailer.name);
  moved.decimals = trailer.decimals;
  moved.index = trailer.index;
  moved.industry = trailer.industry;
  trailer = std::move(moved);
}

bool isTradingMinute(const securities::TradingHours& hours, int minute) {
  // The closing minute is outside: a session from 570 to 690 takes 570 to 689.
  return std::ranges::any_of(hours.sessions,
                             [&](const auto& each) { return each.open <= minute && minute < each.close; });
}

}  // namespace

bool extendMinutes(marketdata::TrendDayAnswer& answer, int count, const securities::TradingHours& hours) {
  std::vector<marketdata::TrendMinute>& minutes = answer.minutes;
  const auto startOf = [&](int index) {
    return index == 0 ? hours.sessions.front().open : hours.endOfPeriod(index - 1, 1);
  };
  const int before = int(minutes.size());
  for (int index = before; index < count; ++index) {
    marketdata::TrendMinute next = minutes.back();
    // The step between two starts is added, not the start itself, so the minutes keep the
    // numbering that the answer began with.
    next.minute += startOf(index) - startOf(index - 1);
    next.volume = 0;
    minutes.push_back(next);
  }
  return count > before;
}

// Where the trades of an auction or after the hours belong, only the server knows.
bool follow(marketdata::TrendDayAnswer& answer, const Quote& quote, const securities::TradingHours& hours) {
  if (!isNextStep(*answer.trailer, quote)) return false;
  if (const std::int64_t traded = tradedSince(*answer.trailer, quote); traded > 0) {
    const int minute = secondOfDay(quote.time) / 60;
    if (!isTradingMinute(hours, minute) || hours.minuteOf(minute) < std::ssize(answer.minutes)) return false;
    // With 30 minutes kept and minuteOf giving 32, two are added: the first stays without volume,
    // the second takes the trade.
    extendMinutes(answer, hours.minuteOf(minute), hours);
    answer.minutes.back().price = quote.last;
    answer.minutes.back().volume += traded;
  }
  if (quote.average > 0) answer.minutes.back().average = quote.average;
  moveTrailer(*answer.trailer, quote);
  return true;
}

bool follow(marketdata::TradesAnswer& answer, const Quote& quote) {
  if (!isNextStep(*answer.trailer, quote)) return false;
  if (const std::int64_t traded = tradedSince(*answer.trailer, quote); traded > 0) {
    answer.trades.push_back({.second = secondOfDay(quote.time),
                             .nowPrice = quote.last,
                             .nowVol = std::uint32_t(traded),
                             .inOutFlag = answer.trailer->index ? kNeitherSide : quote.side});
    // A total of 0 beside trades already kept stays 0; the first trade starts the count, and
    // dropping the oldest doesn't lower it.
    if (answer.all > 0 || answer.trades.size() == 1) ++answer.all;
    if (answer.trades.size() > kMostKeptTrades) answer.trades.erase(answer.trades.begin());
  }
  moveTrailer(*answer.trailer, quote);
  return true;
}

// Bars count shares and quotes lots: the bar itself tells the size of a lot.
bool follow(marketdata::BarsAnswer& answer, const Quote& quote) {
  marketdata::Bar& bar = answer.bars.back();
  const std::int64_t lots = answer.trailer->volume;
  if (bar.date != quote.date || lots <= 0 || quote.volume < lots || bar.close != answer.trailer->last) return false;
  // Rounding takes odd shares and the inexact float out of the lot size: 1,234,560 shares over
  // 12,345 lots give 100. At 12,350 lots and 60 odd shares the bar becomes 1,235,060.
  bar.volume = float(std::round(bar.volume / double(lots)) * double(quote.volume) + quote.oddShares);
  bar.amount = quote.amount;
  bar.close = quote.last;
  bar.high = std::max({bar.high, quote.high, quote.last});
  bar.low = std::min({bar.low, quote.low > 0 ? quote.low : bar.low, quote.last});
  moveTrailer(*answer.trailer, quote);
  return true;
}

}  // namespace vyr::mobile
