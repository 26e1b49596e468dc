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
  // The second that a running clock has reached by now; a driven one stays.
  int due(Time now) const;
  // When it reaches the next second.
  Time next() const;
  void step() { ++second_; }

 private:
  int date_;
  int second_;
  double speed_;
  // When a running clock showed which second.
  Time since_;
  int from_;
};

}  // namespace market
