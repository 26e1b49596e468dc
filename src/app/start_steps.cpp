/*
 * Begins steps in order and ends them in reverse; the length of `m_taken` is both the count of
 * begun steps and the index of the next.
 */
#include "app/start_steps.h"

#include "foundation/diagnostics/diagnostic_log.h"

using std::chrono::steady_clock;

bool StartSteps::begin() {
  while (m_taken.size() < m_steps.size()) {
    const StartStep& step = m_steps[m_taken.size()];
    const auto start = steady_clock::now();
    if (!step.begin()) {
      clibSafeVCRTLog("The start ended at the step \"%s\"\n", step.name);
      end();
      return false;
    }
    m_taken.push_back({step.name, std::chrono::duration_cast<std::chrono::microseconds>(steady_clock::now() - start)});
  }
  return true;
}

void StartSteps::end() {
  while (!m_taken.empty()) {
    const StartStep& step = m_steps[m_taken.size() - 1];
    // Taken off before its `end` runs, so that a nested call goes on with the step before instead
    // of ending this one twice.
    m_taken.pop_back();
    if (step.end) step.end();
  }
}
