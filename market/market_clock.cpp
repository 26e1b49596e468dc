/*
 * Converts elapsed real time into whole market seconds. takeDue only counts them; the date stays,
 * and step moves the clock.
 */
#include "market/market_clock.h"

#include "market/world/calendar.h"

namespace market {

MarketClock::MarketClock(int date, int second, double speed, Time now)
    : date_(date), second_(second), speed_(speed), since_(now) {}

std::uint32_t MarketClock::serverNow() const { return std::uint32_t(beginOfDay(date_) + second_); }

void MarketClock::setSpeed(double speed, Time now) {
  speed_ = speed;
  since_ = now;
}

int MarketClock::takeDue(Time now) {
  const int seconds = int(std::chrono::duration<double>(now - since_).count() * speed_);
  // Uses up only the time of the seconds returned: at speed 2, 0.7 s gives one and leaves 0.2 s.
  since_ += std::chrono::duration_cast<Time::duration>(std::chrono::duration<double>(seconds / speed_));
  return seconds;
}

MarketClock::Time MarketClock::next() const {
  if (isDriven()) return Time::max();
  return since_ + std::chrono::ceil<std::chrono::milliseconds>(std::chrono::duration<double>(1 / speed_));
}

}  // namespace market
