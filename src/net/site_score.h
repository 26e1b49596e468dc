// Which of the servers that answered is the best one: load, delay and weight in one number, smaller is better.
//
//   weight factor   bits 0-7    handicap in percent, at most 100
//                   bits 8-15   milliseconds of its delay that don't count
//                   bits 16-23  second handicap in percent
//
// A host that is nearly full is judged by its load more than by its delay:
//
//   load below      81, or        91, or        100
//                   delay < 81    delay >= 81                 (many hosts: by delay)
//   score           L + 9 D       2 L + 8 D     3 L + 7 D     L percent, D tens of milliseconds
#pragma once

#include <cstddef>
#include <cstdint>

#include "net/site_finder.h"

namespace net {

struct HostMeasure {
  std::uint32_t weightFactor = 0;
  std::uint32_t load = 0, capacity = 0;  // a capacity of 0 counts as 1
  std::uint32_t delay = 0;               // milliseconds, with what the host wants to have added
};

// For a few hosts, and for many.
enum class HostFormula { byLoad, byDelay };
std::uint32_t hostScore(const HostMeasure& host, HostFormula formula);

// How many answers end a search among many hosts, after a moment for those that are nearly as fast.
std::size_t wantedAnswers(std::size_t hosts);

// A site finder that judges by these two; the flags of its sites are their weight factors.
template <class Finder>
class ScoringFinder : public Finder {
 protected:
  int GetWantAckNum() const override { return int(wantedAnswers(this->sites().size())); }
  std::uint32_t GetSiteMetric(const Site& site, const SiteResult& result) const override {
    return hostScore({site.flags, std::uint32_t(result.current), std::uint32_t(result.most),
                      std::uint32_t(result.serverDelay) + std::uint32_t(result.delay)},
                     HostFormula::byDelay);
  }
};

}  // namespace net
