/*
 * Decides from counts and times alone whether a choice among hosts may end now; the tests run from
 * the most decisive to the weakest, so their order matters.
 */
#include "access/connect/host_score.h"

#include <algorithm>

using namespace vyr::ulmex;

namespace vyr::ulmex {

bool isTimeToChoose(const ChoiceState& state, const ChoiceRules& rules) {
  using std::chrono::milliseconds;
  if (state.finished == state.started || state.timeIsOver) return true;
  if (state.answered == 0) return false;
  if (rules.firstWins) return true;
  if (rules.manyHosts) return state.answered >= wantedAnswers(state.started) && state.sinceStart >= milliseconds(300);
  if (state.sinceAnswer >= milliseconds(state.awaitsPreferred ? 3000 : 500)) return true;
  const std::size_t all = state.started;
  const std::size_t usual = all < 6 ? 3 : all / 2;
  const std::size_t enough = rules.reachLimit ? std::max<std::size_t>(rules.reachLimit, 3) : usual;
  // With a time limit one more is asked for: 10 hosts need 5 + 1 = 6 answers, 4 need 3 + 1 = 4.
  // For 2 hosts the sum is 3, which can't be reached, so the tests above decide.
  return state.answered >= std::min(enough, all) + (rules.hasTimeLimit ? 1 : 0);
}

}  // namespace vyr::ulmex
