#include <gtest/gtest.h>

#include "access/connect/host_score.h"

using namespace vyr::ulmex;
using namespace std::chrono_literals;

TEST(HostScore, WeighsLoadAndDelay) {
  constexpr auto byLoad = HostFormula::byLoad, byDelay = HostFormula::byDelay;
  const struct {
    HostMeasure host;
    HostFormula formula;
    std::uint32_t score;
  } cases[] = {
      {{.load = 95, .capacity = 100, .delay = 100}, byDelay, 355},
      {{.load = 50, .capacity = 100, .delay = 100}, byDelay, 180},
      {{.load = 50, .capacity = 100, .delay = 40}, byDelay, 86},
      {{.load = 50, .capacity = 100, .delay = 100}, byLoad, 140},            // 50 + 9 * 10
      {{.load = 81, .capacity = 100, .delay = 100}, byLoad, 242},            // 2 * 81 + 8 * 10
      {{.load = 91, .capacity = 100, .delay = 100}, byLoad, 343},            // 3 * 91 + 7 * 10
      {{.weightFactor = 12800, .capacity = 100, .delay = 120}, byLoad, 63},  // 50 ms don't count
      {{.weightFactor = 12800, .capacity = 100, .delay = 20}, byLoad, 0},
      {{.weightFactor = 50, .load = 50, .capacity = 100, .delay = 100}, byLoad, 70},
      {{.weightFactor = 50 | 50 << 16, .load = 50, .capacity = 100, .delay = 100}, byLoad, 35},
      {{.weightFactor = 250, .load = 50, .capacity = 100, .delay = 100}, byLoad, 0},
      {{.load = 0xFFFFFFFF, .capacity = 1, .delay = 0xFFFFFFFF}, byLoad, 40'000'000},
  };
  for (const auto& each : cases)
    EXPECT_EQ(hostScore(each.host, each.formula), each.score) << each.host.load << " " << each.host.delay;
}

TEST(HostChoice, EndsWhenNothingBetterIsToBeExpected) {
  const ChoiceRules few, many{.manyHosts = true}, first{.firstWins = true}, four{.reachLimit = 4};
  const struct {
    const char* name;
    ChoiceState state;
    ChoiceRules rules;
    bool choose;
  } cases[] = {
      {"nobody yet", {.started = 3, .sinceStart = 5s}, few, false},
      {"nobody, and the time is over", {.started = 3, .sinceStart = 9s, .timeIsOver = true}, few, true},
      {"all refused", {.started = 3, .finished = 3}, few, true},
      {"two of three", {.started = 3, .finished = 2, .answered = 2, .sinceAnswer = 100ms}, few, false},
      {"one of three is dead", {.started = 3, .finished = 2, .answered = 2, .sinceAnswer = 500ms}, few, true},
      {"a preferred one is slower",
       {.started = 3, .finished = 2, .answered = 2, .sinceAnswer = 500ms, .awaitsPreferred = true},
       few,
       false},
      {"a preferred one is dead",
       {.started = 3, .finished = 2, .answered = 2, .sinceAnswer = 3s, .awaitsPreferred = true},
       few,
       true},
      {"five of ten", {.started = 10, .finished = 5, .answered = 5}, few, false},
      {"six of ten", {.started = 10, .finished = 6, .answered = 6}, few, true},
      {"the first wins", {.started = 10, .finished = 1, .answered = 1}, first, true},
      {"four are enough", {.started = 10, .finished = 5, .answered = 5}, four, true},
      {"ten of thirty, at once", {.started = 30, .finished = 10, .answered = 10, .sinceStart = 50ms}, many, false},
      {"ten of thirty", {.started = 30, .finished = 10, .answered = 10, .sinceStart = 300ms}, many, true},
      {"nine of thirty", {.started = 30, .finished = 9, .answered = 9, .sinceStart = 1s}, many, false},
  };
  for (const auto& each : cases) EXPECT_EQ(isTimeToChoose(each.state, each.rules), each.choose) << each.name;

  const std::size_t wanted[][2] = {{2, 2}, {4, 2}, {7, 4}, {12, 6}, {30, 10}, {100, 18}};
  for (const auto& [hosts, answers] : wanted) EXPECT_EQ(wantedAnswers(hosts), answers);
}
