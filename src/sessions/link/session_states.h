// What can happen to a session, and what it does then: the rows of its state machine.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "sessions/session.h"

namespace vyr::mobile {

// Numbers of events that end in a message for the owner are the message's kind.
enum class SessionEvent {
  opened = 1,
  connect = 2,
  disconnect = 3,  // a background session has found its host
  loginOk = 4,
  loginFailed = 5,
  send = 6,
  close = 7,
  exit = 8,
  exitDone = 9,
  idle = 10,  // nothing was asked for a long time, or too many requests had no answer
  reconnect = 11,
  sendQueued = 12,
  nextAttempt = 13,
  openAnswered = 14,
  answer = 16,
  kickedOut = 17,
  connected = 18,
  connectionClosed = 20,
  push = 23,
  newSettings = 25,  // another host, cluster or network: connect again
  loggedIn = 27,
  none = 28,  // ends a chain
};

enum class SessionStep {
  none,
  clear,
  reset,
  closeConnection,
  closeLateConnection,
  connect,
  openAnswer,
  postConnected,
  send,
  post,
  loggedIn,
  exitStart,
  exitComplete,
};

enum class Runs {
  once,  // until the state is left; a step that gives up may run again
  always,
  deferrable,  // always, and events can be queued for it
};

// After a step with this result the session enters `next`, and `then` happens to it.
struct Outcome {
  int result = -1;
  SessionEvent then = SessionEvent::none;
  SessionState next = SessionState::idle;
};

struct Transition {
  SessionState state;
  SessionEvent event;
  SessionStep step;
  Runs runs;
  std::array<Outcome, 3> outcomes{};
};

std::span<const Transition> sessionTransitions();

// What a finished job, a push or a lost connection means to the session it belongs to.
SessionEvent eventOf(const ulmex::IJob& job);

}  // namespace vyr::mobile
