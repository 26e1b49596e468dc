#include "net/site_score.h"

#include <algorithm>

namespace net {

std::uint32_t hostScore(const HostMeasure& host, HostFormula formula) {
  const std::uint32_t handicap = std::min(host.weightFactor & 0xFF, 100u);
  const std::uint32_t secondHandicap = std::min(host.weightFactor >> 16 & 0xFF, 100u);
  const std::uint32_t allowance = host.weightFactor >> 8 & 0xFF;
  const std::uint32_t delay = host.delay - std::min(host.delay, allowance);
  const std::uint32_t load = std::uint32_t(std::uint64_t(host.load) * 100 / std::max(host.capacity, 1u));

  const bool isBusy = formula == HostFormula::byLoad ? load >= 81 : delay >= 81;
  const std::uint32_t loadWeight = load >= 91 ? 3 : isBusy ? 2 : 1;
  const double score = double(loadWeight) * load + (10.0 - loadWeight) * (delay / 10.0);
  const std::uint64_t whole = std::uint64_t(std::min(score, 4e7));  // no product below leaves 32 bits
  return std::uint32_t((100 - secondHandicap) * ((100 - handicap) * whole / 100) / 100);
}

std::size_t wantedAnswers(std::size_t hosts) {
  if (hosts < 3) return hosts;
  if (hosts < 8) return hosts * 2 / 3;
  if (hosts < 18) return hosts / 2;
  return std::min<std::size_t>(hosts / 3, 18);
}

}  // namespace net
