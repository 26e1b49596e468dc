/*
 * Adds up random walks that securities share, under factor 1 for the market and 100 plus the
 * industry for each industry. Walks are kept and lengthened only as far as a minute asks, so
 * earlier minutes keep their values. Kinds without a case don't move with the climate.
 */
#include "market/world/climate.h"

#include "market/world/dice.h"

namespace market {

double Climate::at(const Security& security, std::size_t minute) {
  switch (security.kind) {
    case Kind::mainBoard:
    case Kind::chiNext:
    case Kind::star:
    case Kind::beijing:
    case Kind::bShare:
    case Kind::hongKong: return walk(1, minute, 0.0005) + walk(std::uint64_t(100 + security.industry), minute, 0.0004);
    case Kind::fund:
    case Kind::convertible:
    case Kind::indexFuture: return walk(1, minute, 0.0005);
    default: return 0;
  }
}

double Climate::walk(std::uint64_t factor, std::size_t minute, double deviation) {
  std::vector<double>& steps = walks_[factor];
  // Starts with four times the deviation of a step, as a gap at the open. Each step has dice
  // indexed by its place, so its value doesn't depend on who asks first.
  if (steps.empty()) steps.push_back(4 * deviation * Dice(seed_, Purpose::factor, factor).normal());
  while (steps.size() <= minute)
    steps.push_back(steps.back() + deviation * Dice(seed_, Purpose::factor, factor, steps.size()).normal());
  return steps[minute];
}

}  // namespace market
