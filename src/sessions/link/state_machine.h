// `CSStateMachine`: drives its owner by a table of transitions (session_states.h).
//
// It has no lock: the owner calls it under its own, so that each event is one step from one state to the next,
// whatever other threads do. A step therefore only decides. It neither fires events nor calls out; what has to be
// done the owner notes and does when the lock is left.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "sessions/link/session_states.h"

class CSStateMachine {
 public:
  using State = vyr::mobile::SessionState;
  using Event = vyr::mobile::SessionEvent;
  using Step = vyr::mobile::SessionStep;
  using Job = std::shared_ptr<vyr::ulmex::IJob>;

  enum class Code {
    done = 0,
    noStep = 8,  // the usual end of a chain
    noTransition = 14,
    notDeferrable = 16,
    usedUp = 17,
  };

  // The first table stays.
  void Init(std::span<const vyr::mobile::Transition> table, State initial);

  // Takes the event's step in the present state and whatever follows from it.
  Code Fire(Event event, const Job& job = {});

  // Keeps an event for a state until `RunPending` or `RunPendingAs`.
  Code PostEvent(Event event, State state, const Job& job);
  // Fires what was kept for the present state; gives the first code that isn't `done`.
  Code RunPending();
  // Takes the steps of what was kept for `state` as if the machine were there; it stays where it is.
  void RunPendingAs(State state);
  // Takes a kept job back; its event is never fired.
  void DropPending(const Job& job);

  State state() const { return state_; }

 protected:
  ~CSStateMachine() = default;
  virtual int RunStep(Step step, Event event, State state, const Job& job) = 0;

 private:
  struct Row {
    vyr::mobile::Transition transition;
    bool used = false;
    std::vector<Job> pending{};
  };

  Row* find(Event event, State state);
  void enter(State state);

  std::vector<Row> rows_;
  State state_ = State::idle;
};
