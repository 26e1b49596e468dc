// Which of the hosts that answered is the best one: load, delay and weight in one number, smaller is better.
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

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace vyr::ulmex {

struct HostMeasure {
  std::uint32_t weightFactor = 0;
  std::uint32_t load = 0, capacity = 0;  // a capacity of 0: not to be used
  std::uint32_t delay = 0;               // milliseconds, with what the host wants to have added
};

// For a few hosts, and for many.
enum class HostFormula { byLoad, byDelay };
std::uint32_t hostScore(const HostMeasure& host, HostFormula formula);

// How a choice stands. Hosts count as answered when they said how busy they are and may be chosen.
struct ChoiceState {
  std::size_t started = 0, finished = 0, answered = 0;
  std::chrono::milliseconds sinceStart{0};
  std::chrono::milliseconds sinceAnswer{0};  // since the first one
  bool timeIsOver = false;
};

struct ChoiceRules {
  bool firstWins = false;
  std::uint32_t reachLimit = 0;  // answers that are enough; 0: half of many, all of a few
  bool manyHosts = false;
  bool hasTimeLimit = true;  // without one, one answer fewer is enough
};

// Whether the best of those that answered is taken now, or the choice given up when there is none. A host that answers
// half a second after the first one wouldn't be chosen anyway: a dead host keeps nobody waiting.
bool isTimeToChoose(const ChoiceState& state, const ChoiceRules& rules);

// How many answers end a search among many hosts, after a moment for those that are nearly as fast.
std::size_t wantedAnswers(std::size_t hosts);

}  // namespace vyr::ulmex
