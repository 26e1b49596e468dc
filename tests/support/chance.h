// The choices of a driver; a seed repeats them.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <random>

struct Chance {
  explicit Chance(std::uint64_t seed = 0) : dice(seed) {}

  // From 0 to limit - 1; a limit of 0 or less gives 0.
  int below(std::ptrdiff_t limit) { return int(dice() % std::uint64_t(std::max<std::ptrdiff_t>(limit, 1))); }
  bool percent(int share) { return below(100) < share; }
  template <class List>
  auto oneOf(const List& list) {
    // The list must not be empty: index 0 is then already its end.
    return *std::next(std::begin(list), below(std::ssize(list)));
  }

  std::mt19937_64 dice;
};
