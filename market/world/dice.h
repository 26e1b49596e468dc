// The market's only source of random numbers. Each purpose has its own generator ("dice"), seeded by that purpose, so
// that asking for one thing never changes another.
#pragma once

#include <cmath>
#include <cstdint>
#include <string_view>

namespace market {

// What a security, or a part of the market, draws numbers for.
enum class Purpose : std::uint64_t {
  listing = 1,
  company,
  day,
  dividends,
  pastMinutes,
  value,
  crowd,
  factor,
  noise,
  token
};

class Dice {
 public:
  Dice(std::uint64_t seed, Purpose purpose, std::uint64_t subject = 0, std::uint64_t index = 0)
      : state_(mixed(mixed(mixed(seed + 1) ^ std::uint64_t(purpose)) ^ subject) ^ mixed(index + 77)) {}

  std::uint64_t next() { return mixed(state_ += 0x9E3779B97F4A7C15); }
  // 0 to bound - 1.
  std::uint64_t below(std::uint64_t bound) { return std::uint64_t((unsigned __int128)(next()) * bound >> 64); }
  bool chance(double probability) { return uniform() < probability; }
  // From 0 to 1, without 1.
  double uniform() { return double(next() >> 11) * 0x1p-53; }
  double between(double low, double high) { return low + (high - low) * uniform(); }
  // Mean 0, deviation 1, never beyond 3.5: the sum of four uniform numbers.
  double normal() {
    const std::uint64_t bits = next();
    const double sum = double((bits & 0xFFFF) + (bits >> 16 & 0xFFFF) + (bits >> 32 & 0xFFFF) + (bits >> 48));
    return (sum / 65536 - 2) * 1.7320508;
  }
  double lognormal(double middle, double deviation) { return middle * std::exp(deviation * normal()); }

 private:
  static constexpr std::uint64_t mixed(std::uint64_t value) {
    value = (value ^ value >> 30) * 0xBF58476D1CE4E5B9;
    value = (value ^ value >> 27) * 0x94D049BB133111EB;
    return value ^ value >> 31;
  }

  std::uint64_t state_;
};

// A number for a market and a code.
constexpr std::uint64_t subjectOf(int market, std::string_view code) {
  std::uint64_t hash = 1469598103934665603u + std::uint64_t(market);
  for (const char c : code) hash = (hash ^ std::uint8_t(c)) * 1099511628211u;
  return hash;
}

}  // namespace market
