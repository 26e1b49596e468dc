/*
 * Holds the table that drives a session's state machine and translates finished jobs into its
 * events. A row names a state, an event, the step to run and how it may run; its results map the
 * number the step returns to a following event and the next state. The usual path is `idle`,
 * `connecting`, `connected` and, after the login, `working`. `eventOf` supplies the events that
 * come from the engine, while others come from callers, options or the rows themselves.
 */
#include "sessions/link/session_states.h"

namespace vyr::mobile {
namespace {

using S = SessionState;
using E = SessionEvent;
using Do = SessionStep;
using enum Runs;

// The result numbers must match what the steps return. In `connecting`, an `openAnswer` that
// returns 1 raises `nextAttempt`; its `connect` then stays in `connecting` with 0 or goes to
// `waiting` with 1. A lost connection leads from `working` straight to a new attempt, but from
// `connected`, before the login, to `idle`. An idle disconnect ends in `waiting`, which `connect`,
// `reconnect` and `newSettings` all leave. Being kicked out ends in `idle`, where only `connect`
// starts a connection.
constexpr Transition kTransitions[] = {
    {S::idle, E::none, Do::none, always},
    {S::idle, E::opened, Do::clear, once},
    {S::idle, E::connect, Do::clear, once, {{{0, E::connect, S::connecting}}}},
    {S::idle, E::close, Do::reset, always, {{{0, E::close, S::closed}}}},
    {S::idle, E::connectionClosed, Do::reset, always},
    {S::idle, E::answer, Do::post, always},

    {S::connected, E::none, Do::none, always},
    {S::connected, E::disconnect, Do::closeConnection, once, {{{0, E::none, S::idle}}}},
    {S::connected, E::loginOk, Do::reset, once, {{{0, E::loggedIn, S::working}}}},
    {S::connected, E::loginFailed, Do::closeConnection, once, {{{0, E::none, S::idle}}}},
    {S::connected, E::close, Do::closeConnection, once, {{{0, E::none, S::closed}, {1, E::close, S::closed}}}},
    {S::connected, E::connectionClosed, Do::reset, always, {{{0, E::none, S::idle}}}},
    {S::connected, E::connected, Do::postConnected, always},
    {S::connected, E::send, Do::send, always},
    {S::connected, E::answer, Do::post, always},
    {S::connected, E::newSettings, Do::closeConnection, once, {{{0, E::none, S::connecting}}}},

    {S::connecting, E::none, Do::none, always},
    {S::connecting, E::nextAttempt, Do::connect, always, {{{0, E::none, S::connecting}, {1, E::none, S::waiting}}}},
    {S::connecting,
     E::openAnswered,
     Do::openAnswer,
     always,
     {{{0, E::connected, S::connected}, {1, E::nextAttempt, S::connecting}, {2, E::none, S::connecting}}}},
    {S::connecting, E::send, Do::send, deferrable},
    {S::connecting, E::close, Do::closeConnection, once, {{{0, E::none, S::closed}, {1, E::close, S::closed}}}},
    {S::connecting, E::answer, Do::post, deferrable},
    {S::connecting, E::disconnect, Do::closeConnection, once, {{{0, E::none, S::idle}}}},
    {S::connecting,
     E::connectionClosed,
     Do::connect,
     always,
     {{{0, E::none, S::connecting}, {1, E::none, S::waiting}}}},
    {S::connecting, E::newSettings, Do::closeConnection, always, {{{0, E::none, S::connecting}}}},
    {S::connecting, E::connect, Do::connect, once, {{{0, E::none, S::connecting}, {1, E::none, S::waiting}}}},

    {S::working, E::none, Do::none, always},
    {S::working, E::close, Do::closeConnection, once, {{{0, E::none, S::closed}, {1, E::close, S::closed}}}},
    {S::working, E::exit, Do::clear, always, {{{0, E::exit, S::closed}}}},
    {S::working, E::connectionClosed, Do::connect, once, {{{0, E::none, S::connecting}, {1, E::none, S::waiting}}}},
    {S::working, E::send, Do::send, deferrable},
    {S::working, E::sendQueued, Do::send, deferrable},
    {S::working, E::answer, Do::post, deferrable},
    {S::working, E::push, Do::post, deferrable},
    {S::working, E::kickedOut, Do::closeConnection, once, {{{0, E::none, S::idle}, {1, E::none, S::idle}}}},
    {S::working, E::idle, Do::closeConnection, once, {{{0, E::none, S::waiting}}}},
    {S::working, E::newSettings, Do::closeConnection, deferrable, {{{0, E::none, S::working}}}},
    {S::working, E::loggedIn, Do::loggedIn, once, {{{0, E::none, S::working}}}},

    {S::waiting, E::none, Do::none, always},
    {S::waiting, E::close, Do::reset, once, {{{0, E::close, S::closed}}}},
    {S::waiting, E::exit, Do::reset, once, {{{0, E::close, S::closed}}}},
    {S::waiting, E::reconnect, Do::connect, once, {{{0, E::none, S::connecting}}}},
    {S::waiting, E::connect, Do::connect, once, {{{0, E::none, S::connecting}}}},
    {S::waiting, E::newSettings, Do::connect, once, {{{0, E::none, S::connecting}}}},
    {S::waiting, E::answer, Do::post, deferrable},
    {S::waiting,
     E::openAnswered,
     Do::openAnswer,
     always,
     {{{0, E::connected, S::connected}, {1, E::nextAttempt, S::connecting}, {2, E::none, S::connecting}}}},
    {S::waiting, E::connectionClosed, Do::reset, always},

    {S::closed, E::none, Do::none, always},
    {S::closed, E::exitDone, Do::closeConnection, once},
    {S::closed, E::exit, Do::exitStart, once},
    {S::closed, E::send, Do::send, always},
    {S::closed, E::answer, Do::post, deferrable},
    {S::closed, E::openAnswered, Do::closeLateConnection, always},
    {S::closed, E::connectionClosed, Do::reset, once, {{{0, E::close, S::closed}}}},
    {S::closed, E::close, Do::exitComplete, once},
};

constexpr std::int64_t kKickOut = 102;  // push type

}  // namespace

std::span<const Transition> sessionTransitions() { return kTransitions; }

// Looks only at the job's kind and, for pushes, at "PushType"; whether the job succeeded is left
// to the step, as with `openAnswer`, whose result picks the next state.
SessionEvent eventOf(const ulmex::IJob& job) {
  using enum ulmex::JobKind;
  // The end of a connection is reported by `closed`. The answers to `close` and `closeEx` give
  // `none`, for which every state has a row that does nothing. The rows for `push` and `kickedOut`
  // exist only in `working`. Kinds not named here count as ordinary answers, so a new kind that
  // needs its own event must get a case.
  switch (job.kind()) {
    case open:
    case openEx: return E::openAnswered;
    case closed: return E::connectionClosed;
    case close:
    case closeEx: return E::none;
    case pushingByRoute:
    case pushingByRoam:
    case pushingByChain: return numberAt(job.Get("PushType"), 0) == kKickOut ? E::kickedOut : E::push;
    default: return E::answer;
  }
}

}  // namespace vyr::mobile
