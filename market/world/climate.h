// The "climate", which moves many securities together: a random walk for the whole market and one for each industry, so
// that a list turns red or green as one.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "market/world/securities.h"

namespace market {

class Climate {
 public:
  explicit Climate(std::uint64_t seed) : seed_(seed) {}

  // How far the climate has moved the logarithm of this security's price at the beginning of a trading minute.
  double at(const Security& security, std::size_t minute);

 private:
  double walk(std::uint64_t factor, std::size_t minute, double deviation);

  std::uint64_t seed_;
  std::map<std::uint64_t, std::vector<double>> walks_;
};

}  // namespace market
