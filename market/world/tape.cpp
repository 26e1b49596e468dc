/*
 * Folds each trade into the day's running figures and into the minute it falls in, then counts one
 * more change through touch. After-hours trades keep a list and a sum of their own, so totals and
 * minutes leave them out.
 */
#include "market/world/tape.h"

#include <algorithm>

namespace market {

void Tape::add(const Trade& trade, const Totals& traded, Price newLead) {
  if (open == 0) open = high = low = trade.price;
  high = std::max(high, trade.price);
  low = std::min(low, trade.price);
  last = trade.price;
  lead = newLead;
  totals.shares += traded.shares;
  totals.amount += traded.amount;
  if (trade.side == TradeSide::sold) soldAtBid += trade.shares;
  if (trade.side == TradeSide::bought) boughtAtAsk += trade.shares;
  trades_.push_back(trade);
  // The figures so far replace the entry, so the last trade of a minute leaves its closing state.
  if (!minutes_.empty()) minutes_[day_->minuteOf(trade.second)] = {last, lead, totals, boughtAtAsk - soldAtBid};
  touch(trade.second);
}

void Tape::addAfterHours(const Trade& trade) {
  afterHoursShares += trade.shares;
  afterHours_.push_back(trade);
  touch(trade.second);
}

std::vector<TapeMinute> Tape::minutes(std::size_t count) const {
  std::vector<TapeMinute> result(minutes_.begin(), minutes_.begin() + std::ptrdiff_t(std::min(count, minutes_.size())));
  // Minutes before the first trade have nothing to repeat and stay 0.
  for (std::size_t i = 1; i < result.size(); ++i)
    if (result[i].last == 0) result[i] = result[i - 1];
  return result;
}

Price Tape::priceBefore(int second) const {
  // The search needs trades in order of time; one at `second` itself doesn't count.
  const auto next = std::lower_bound(trades_.begin(), trades_.end(), second,
                                     [](const Trade& trade, int value) { return trade.second < value; });
  return next == trades_.begin() ? 0 : (next - 1)->price;
}

}  // namespace market
