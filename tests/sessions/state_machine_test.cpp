/*
 * Checks the rules of the session state machine without a session. A machine whose steps only
 * record their arguments gets a table and a start state, events are fired at it, and the returned
 * code, the state and the recorded steps are compared. A step's result picks the next state and
 * the event that follows there, so one Fire() can run a chain of steps. The first two tests cover
 * the mechanism, with a small table and with events kept for later. The other two go through the
 * real table of sessionTransitions(), with a fresh machine for each case.
 */
#include "sessions/link/state_machine.h"

#include "support/fakes/fake_session.h"

namespace vyr::mobile {
namespace {

using E = SessionEvent;
using S = SessionState;
using Code = CSStateMachine::Code;

// Takes no step: it gives the results that the test sets and notes what it was asked for.
class Machine final : public CSStateMachine {
 public:
  // The step is noted before its result is looked up, so steps.back() is the last one that ran. A
  // step without an entry in results gives 0.
  int RunStep(Step step, Event event, State state, const Job&) override {
    steps.emplace_back(step, event, state);
    return results.contains(step) ? results.at(step) : 0;
  }
  std::vector<std::tuple<Step, Event, State>> steps;
  std::map<Step, int> results;
};

TEST(StateMachine, StepsRunOnceOrAlwaysAndChainsEnd) {
  // The innermost braces hold a step's result, the event that follows and the state it leads to. A
  // result that the row doesn't list, such as 0 for connect in idle, leaves the state as it is.
  const Transition table[] = {
      {S::idle, E::connect, SessionStep::clear, Runs::once, {{{1, E::none, S::waiting}}}},
      {S::idle, E::exit, SessionStep::reset, Runs::always, {{{0, E::opened, S::working}}}},
      {S::waiting, E::reconnect, SessionStep::clear, Runs::always, {{{1, E::none, S::idle}}}},
      {S::waiting, E::none, SessionStep::none, Runs::always},
      {S::working, E::opened, SessionStep::post, Runs::always},
  };
  Machine machine;
  machine.Init(table, S::idle);
  machine.Init({}, S::closed);  // the first table stays
  EXPECT_EQ(machine.Fire(E::push), Code::noTransition);
  EXPECT_EQ(machine.Fire(E::connect), Code::done);
  EXPECT_EQ(machine.Fire(E::connect), Code::usedUp);
  EXPECT_EQ(machine.PostEvent(E::connect, S::idle, {}), Code::notDeferrable);
  EXPECT_EQ(machine.PostEvent(E::push, S::idle, {}), Code::noTransition);
  // reset gives 0, which leads to working and fires opened there; the post step of that row ends
  // the chain with done.
  EXPECT_EQ(machine.Fire(E::exit), Code::done);
  EXPECT_EQ(machine.state(), S::working);

  Machine other;
  other.Init(table, S::idle);
  other.results[SessionStep::clear] = 1;  // not 0: the row may run again
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(other.Fire(E::connect), Code::noStep);  // the end of the chain
    EXPECT_EQ(other.state(), S::waiting);
    // The way back to idle is followed by E::none, for which idle has no row. The code tells how
    // the chain ended, so it is noTransition although the state has changed.
    EXPECT_EQ(other.Fire(E::reconnect), Code::noTransition);
    EXPECT_EQ(other.state(), S::idle);
  }
}

TEST(StateMachine, KeptEventsRunInTheirOrderAndNeverMoveTheMachine) {
  Machine machine;
  machine.Init(sessionTransitions(), S::connecting);
  const auto job = std::make_shared<test::FakeJob>("CTAJob_Redirect", 0, 5);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(machine.PostEvent(E::sendQueued, S::working, job), Code::done);
  machine.RunPending();
  EXPECT_TRUE(machine.steps.empty());  // they wait for another state
  machine.RunPendingAs(S::working);
  // Three equal events give three steps: they aren't merged. The step sees working, the state it
  // was kept for, while the machine itself stays in connecting.
  EXPECT_EQ(machine.steps, std::vector(3, std::tuple(SessionStep::send, E::sendQueued, S::working)));
  // The first call has emptied the queue, so this one adds no step.
  machine.RunPendingAs(S::working);
  EXPECT_EQ(machine.steps.size(), 3u);
  EXPECT_EQ(machine.state(), S::connecting);
}

// Each state, event and result of the event's step, and where it leads. What isn't listed changes nothing.
TEST(SessionStates, LeadWhereTheyShould) {
  struct Case {
    S state;
    E event;
    int result;
    S next;
    SessionStep last;
  };
  using enum SessionStep;
  // An event is listed with several results where the step's result picks the branch. Closing from
  // connected ends in closed both times, but after the result 1 the chain goes on from
  // closeConnection to exitComplete.
  const Case cases[] = {
      {S::idle, E::connect, 0, S::connecting, connect},
      {S::idle, E::close, 0, S::closed, exitComplete},
      {S::idle, E::connectionClosed, 0, S::idle, reset},
      {S::connected, E::disconnect, 0, S::idle, closeConnection},
      {S::connected, E::loginOk, 0, S::working, loggedIn},
      {S::connected, E::loginFailed, 0, S::idle, closeConnection},
      {S::connected, E::close, 0, S::closed, closeConnection},
      {S::connected, E::close, 1, S::closed, exitComplete},
      {S::connected, E::connectionClosed, 0, S::idle, reset},
      {S::connected, E::newSettings, 0, S::connecting, closeConnection},
      {S::connecting, E::nextAttempt, 0, S::connecting, connect},
      {S::connecting, E::nextAttempt, 1, S::waiting, connect},
      {S::connecting, E::openAnswered, 0, S::connected, postConnected},
      {S::connecting, E::openAnswered, 1, S::waiting, connect},
      {S::connecting, E::openAnswered, 2, S::connecting, openAnswer},
      {S::connecting, E::close, 0, S::closed, closeConnection},
      {S::connecting, E::close, 1, S::closed, exitComplete},
      {S::connecting, E::connectionClosed, 1, S::waiting, connect},
      {S::connecting, E::connect, 1, S::waiting, connect},
      {S::connecting, E::newSettings, 0, S::connecting, closeConnection},
      {S::working, E::close, 0, S::closed, closeConnection},
      {S::working, E::exit, 0, S::closed, exitStart},
      {S::working, E::connectionClosed, 0, S::connecting, connect},
      {S::working, E::connectionClosed, 1, S::waiting, connect},
      {S::working, E::kickedOut, 0, S::idle, closeConnection},
      {S::working, E::kickedOut, 1, S::idle, closeConnection},
      {S::working, E::idle, 0, S::waiting, closeConnection},
      {S::working, E::idle, 1, S::working, closeConnection},
      {S::working, E::newSettings, 0, S::working, closeConnection},
      {S::waiting, E::close, 0, S::closed, exitComplete},
      {S::waiting, E::exit, 0, S::closed, exitComplete},
      {S::waiting, E::reconnect, 0, S::connecting, connect},
      {S::waiting, E::connect, 0, S::connecting, connect},
      {S::waiting, E::connect, 1, S::waiting, connect},
      {S::waiting, E::newSettings, 0, S::connecting, connect},
      {S::waiting, E::openAnswered, 0, S::connected, postConnected},
      {S::waiting, E::connectionClosed, 0, S::waiting, reset},
      {S::closed, E::exitDone, 0, S::closed, closeConnection},
      {S::closed, E::connectionClosed, 0, S::closed, exitComplete},
      {S::closed, E::openAnswered, 0, S::closed, closeLateConnection},
  };
  for (const Case& c : cases) {
    // A machine remembers which of its run-once rows are used up, so no case may inherit one from
    // another.
    Machine machine;
    machine.Init(sessionTransitions(), c.state);
    // One result serves all three steps, so a chain through two of them gets it twice: with 1,
    // openAnswered in connecting fails in openAnswer, then in connect, and ends in waiting.
    for (const SessionStep step : {closeConnection, connect, openAnswer}) machine.results[step] = c.result;
    machine.Fire(c.event);
    EXPECT_EQ(machine.state(), c.next) << int(c.state) << " " << int(c.event) << " " << c.result;
    // back() of an empty vector is undefined, so the test must stop here if no step ran.
    ASSERT_FALSE(machine.steps.empty());
    EXPECT_EQ(std::get<0>(machine.steps.back()), c.last) << int(c.state) << " " << int(c.event) << " " << c.result;
  }
}

TEST(SessionStates, AnAnswerIsPostedInEveryState) {
  for (const S state : {S::idle, S::connected, S::connecting, S::working, S::waiting, S::closed}) {
    Machine machine;
    machine.Init(sessionTransitions(), state);
    // The second round would give usedUp if a row for the answer ran only once.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(machine.Fire(E::answer), Code::done);
    EXPECT_EQ(machine.steps, std::vector(2, std::tuple(SessionStep::post, E::answer, state)));
  }
}

}  // namespace
}  // namespace vyr::mobile
