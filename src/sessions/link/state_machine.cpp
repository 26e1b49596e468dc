#include "sessions/link/state_machine.h"

#include <algorithm>
#include <utility>

using vyr::mobile::Outcome;
using vyr::mobile::Runs;
using vyr::mobile::Transition;

void CSStateMachine::Init(std::span<const Transition> table, State initial) {
  if (!rows_.empty()) return;
  for (const Transition& transition : table) rows_.push_back({transition});
  state_ = initial;
}

CSStateMachine::Row* CSStateMachine::find(Event event, State state) {
  const auto row = std::ranges::find_if(
      rows_, [&](const Row& r) { return r.transition.event == event && r.transition.state == state; });
  return row == rows_.end() ? nullptr : &*row;
}

void CSStateMachine::enter(State state) {
  if (state == state_) return;
  state_ = state;
  for (Row& row : rows_)
    if (row.transition.state == state) row.used = false;
}

CSStateMachine::Code CSStateMachine::Fire(Event event, const Job& job) {
  Row* row = find(event, state_);
  if (!row) return Code::noTransition;
  if (row->transition.step == Step::none) return Code::noStep;
  if (row->transition.runs == Runs::once && row->used) return Code::usedUp;

  const int result = RunStep(row->transition.step, event, state_, job);
  row->used = result == 0;
  const auto outcome = std::ranges::find(row->transition.outcomes, result, &Outcome::result);
  if (outcome == row->transition.outcomes.end()) return Code::done;

  enter(outcome->next);
  const Code code = Fire(outcome->then, job);
  return code == Code::done ? RunPending() : code;
}

CSStateMachine::Code CSStateMachine::PostEvent(Event event, State state, const Job& job) {
  Row* row = find(event, state);
  if (!row) return Code::noTransition;
  if (row->transition.runs != Runs::deferrable) return Code::notDeferrable;
  row->pending.push_back(job);
  return Code::done;
}

CSStateMachine::Code CSStateMachine::RunPending() {
  const State state = state_;
  Code first = Code::done;
  for (Row& row : rows_) {
    if (row.transition.state != state) continue;
    for (const Job& job : std::exchange(row.pending, {})) {
      const Code code = Fire(row.transition.event, job);
      if (first == Code::done) first = code;
    }
  }
  return first;
}

void CSStateMachine::RunPendingAs(State state) {
  for (Row& row : rows_) {
    if (row.transition.state != state) continue;
    for (const Job& job : std::exchange(row.pending, {}))
      RunStep(row.transition.step, row.transition.event, state, job);
  }
}

void CSStateMachine::DropPending(const Job& job) {
  for (Row& row : rows_) std::erase(row.pending, job);
}
