// The start of the program as a list of steps, and its end as the reverse.
//
//   StartSteps steps({{"core", [&] { return startCore(); }, [&] { stopCore(); }}, ...});
//   if (!steps.begin()) return;   // what had begun has ended again
#pragma once

#include <chrono>
#include <functional>
#include <vector>

struct StartStep {
  const char* name;
  std::function<bool()> begin;     // false: the program can't run
  std::function<void()> end = {};  // takes back what `begin` did
};

class StartSteps {
 public:
  explicit StartSteps(std::vector<StartStep> steps) : m_steps(std::move(steps)) {}
  ~StartSteps() { end(); }
  StartSteps(const StartSteps&) = delete;
  StartSteps& operator=(const StartSteps&) = delete;

  // Runs the steps in their order until one fails; then those before it end, and the result is false.
  bool begin();
  // Ends what has begun, last step first. Afterwards nothing of it is left.
  void end();

  // How long each step took that has begun.
  struct Taken {
    const char* name;
    std::chrono::microseconds time;
  };
  const std::vector<Taken>& taken() const { return m_taken; }

 private:
  std::vector<StartStep> m_steps;
  std::vector<Taken> m_taken;
};
