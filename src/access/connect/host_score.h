// When a client that has asked several hosts for their load stops waiting, and takes the best (net/site_score.h).
#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "net/site_score.h"

namespace vyr::ulmex {

using net::HostFormula;
using net::HostMeasure;
using net::hostScore;
using net::wantedAnswers;

// How a choice stands. Hosts count as answered when they said how busy they are and may be chosen.
struct ChoiceState {
  std::size_t started = 0, finished = 0, answered = 0;
  std::chrono::milliseconds sinceStart{0};
  std::chrono::milliseconds sinceAnswer{0};  // since the first one
  bool timeIsOver = false;
  bool awaitsPreferred = false;  // a host that the server list prefers to all that answered
};

struct ChoiceRules {
  bool firstWins = false;
  std::uint32_t reachLimit = 0;  // answers that are enough; 0: half of many, all of a few
  bool manyHosts = false;
  bool hasTimeLimit = true;  // without one, one answer fewer is enough
};

// Whether the best of those that answered is taken now, or the choice given up when there is none. A host that answers
// half a second after the first one wouldn't be chosen anyway, and a preferred one gets three: a dead host keeps nobody
// waiting for long.
bool isTimeToChoose(const ChoiceState& state, const ChoiceRules& rules);

}  // namespace vyr::ulmex
