// The time of the market: whole seconds of its day. A running clock follows the real one at some speed, a driven clock
// stands until it is moved.
#pragma once

#include <chrono>
#include <cstdint>

namespace market {

class MarketClock {
 public:
  using Time = std::chrono::steady_clock::time_point;

  MarketClock(int date, int second, double speed, Time now);

  int date() const { return date_; }
  int second() const { return second_; }
  // Seconds since 1970.
  std::uint32_t serverNow() const;

  bool isDriven() const { return speed_ <= 0; }
  double speed() const { return speed_; }
  void setSpeed(double speed, Time now);
  // How many seconds a running clock has to step to keep up. Each of them is given once, so whoever steps it further
  // moves it forward for good.
  int takeDue(Time now);
  // When the next one is due.
  Time next() const;
  void step() { ++second_; }

 private:
  int date_;
  int second_;
  double speed_;
  Time since_;  // the seconds from then on are still due
};

}  // namespace market
