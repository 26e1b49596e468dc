#include "market/market_clock.h"

#include <algorithm>

#include "market/world/calendar.h"

namespace market {

MarketClock::MarketClock(int date, int second, double speed, Time now)
    : date_(date), second_(second), speed_(speed), since_(now), from_(second) {}

std::uint32_t MarketClock::serverNow() const { return std::uint32_t(beginOfDay(date_) + second_); }

void MarketClock::setSpeed(double speed, Time now) {
  speed_ = speed;
  since_ = now;
  from_ = second_;
}

int MarketClock::due(Time now) const {
  if (isDriven()) return second_;
  const std::chrono::duration<double> passed = now - since_;
  return std::max(second_, from_ + int(passed.count() * speed_));
}

MarketClock::Time MarketClock::next() const {
  if (isDriven()) return Time::max();
  const std::chrono::duration<double> until((second_ + 1 - from_) / speed_);
  return since_ + std::chrono::ceil<std::chrono::milliseconds>(until);
}

}  // namespace market
