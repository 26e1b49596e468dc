#include "foundation/text/numbers.h"
#include "sessions/link/server_session.h"
#include "sessions/link/session_manager.h"
#include "sessions/link/session_results.h"

using namespace vyr::mobile;
using vyr::ulmex::IJob;

int CVYRSession::RunStep(Step step, Event event, State, const Job& job) {
  switch (step) {
    case Step::none:
    case Step::clear: return 0;
    case Step::reset: return reset(event, job);
    case Step::closeConnection: return closeConnection(event, job);
    case Step::closeLateConnection:
      // The owner closed the session while its connection was being made.
      opening_ = false;
      connected_ = !job->error().failed();
      return closeConnection(event, job);
    case Step::connect: return connect(event, job);
    case Step::openAnswer: return openAnswer(job);
    case Step::postConnected:
      later([this, job, again = hasLoggedIn_] {
        PostMessage({again ? MessageKind::connectedAgain : MessageKind::connected, shared_from_this(), job});
      });
      return 0;
    case Step::send:
      if (event == Event::sendQueued) std::erase_if(keptJobs_, [&](const KeptJob& kept) { return kept.job == job; });
      lastActivity_ = manager_.clock();
      later([job] { job->Execute(); });
      return 0;
    case Step::post:
      later([this, event, job] { PostMessage({MessageKind(event), shared_from_this(), job}); });
      return 0;
    case Step::loggedIn: callHooks(&IEventHook::OnSessionNotify); return 0;
    case Step::exitStart: later([this] { postNotice(MessageKind::exitStart, {0, 0, "exit start"}); }); return 0;
    case Step::exitComplete: return exitComplete();
  }
  return 0;
}

int CVYRSession::reset(Event event, const Job& job) {
  if (event == Event::loginOk) {
    loggedIn_ = hasLoggedIn_ = true;
    return 0;
  }
  loggedIn_ = false;
  if (event != Event::connectionClosed) return 0;
  connected_ = closing_ = false;
  if (!closed_) connectFailed(job);
  return 0;
}

int CVYRSession::closeConnection(Event event, const Job& job) {
  if (event == Event::kickedOut) later([this, job] { PostMessage({MessageKind::kickedOut, shared_from_this(), job}); });
  if (!connected_ || closing_) return 1;
  closing_ = true;
  progress_.attempts = 0;
  later([this] { closeClient(); });
  return 0;
}

int CVYRSession::connect(Event event, const Job& job) {
  loggedIn_ = false;
  // The end of the old connection comes back here.
  if (closing_ && event != Event::connectionClosed) return 0;
  connected_ = closing_ = false;
  if (opening_) return 0;

  const ConnectAttempt attempt = nextAttempt(connectSettings_, progress_, situation());
  if (attempt.startBackground)
    later([this] {
      if (const auto session = background()) session->Connect();
    });
  if (attempt.tellOwner) connectFailed(job);
  if (attempt.giveUp) {
    RunPendingAs(State::working);  // no event is coming that would complete the waiting jobs
    return 1;
  }

  opening_ = true;
  openingHost_ = attempt.hostId;
  lastActivity_ = manager_.clock();
  if (event == Event::nextAttempt || needsPause())
    waitingAttempt_ = {attempt, manager_.clock()};
  else
    later([this, attempt] { openConnection(attempt); });
  return 0;
}

int CVYRSession::openAnswer(const Job& job) {
  opening_ = false;
  const bool wantsOtherCluster =
      !connectSettings_.isBackground && !wantedClusterId_.empty() && wantedClusterId_ != clusterId_;
  const bool wantsOtherHost = !wantsOtherCluster && connectSettings_.fixedHost && progress_.hostId != openingHost_;

  if (job->error().failed()) {
    lastChange_ = manager_.clock();
    if (wantsOtherHost) {  // it hasn't been tried yet
      progress_.attempts = 0;
      return 1;
    }
    if (wantsOtherCluster) {
      progress_.attempts = 0;
      progress_.roundStart = manager_.clock();
    }
    const bool isOver = noteFailure(connectSettings_, progress_, situation());
    // The host of a short link is not the user's choice.
    if (connectSettings_.fixedHost && !connectSettings_.keepsFixedHost && !connectSettings_.isShortLink) {
      connectSettings_.fixedHost = false;
      later([this, cluster = clusterId_] { core_.SelectHost(cluster, "", true); });
    }
    if (wantsOtherCluster) later([this] { switchCluster(); });
    if (isOver) connectFailed(job);
    return 1;
  }

  connected_ = wasConnected_ = true;
  if (wantsOtherHost && progress_.hostId != connection_.hostId) {
    later([this] { fire(Event::newSettings); });
    return 2;
  }
  const bool wasChosen = progress_.balance;
  noteSuccess(progress_, connection_.hostId);
  hostText_ = std::to_string(connection_.hostId);
  lastActivity_ = manager_.clock();
  if (connectSettings_.isBackground || (connectSettings_.backgroundBalance && wasChosen))
    later([this, cluster = std::int32_t(clibAtol(clusterId_)), host = connection_.hostId] {
      manager_.SetBestHost(cluster, host);
    });
  if (connectSettings_.isBackground) {
    progress_ = {};
    later([this] { fire(Event::disconnect); });
    return 0;
  }
  if (!wantsOtherCluster) return 0;
  later([this] { switchCluster(); });
  return 2;
}

int CVYRSession::exitComplete() {
  if (closing_) return 1;
  waitingAttempt_.reset();
  if (closed_) return 0;
  closed_ = true;
  wasConnected_ = false;
  if (!hasLoggedIn_) return 0;
  callHooks(&IEventHook::OnSessionExit);
  later([this] { postNotice(MessageKind::exitComplete, {0, 0, "exit complete"}); });
  return 0;
}

// Jobs that waited for the connection are sent without one: the engine answers each with an error.
void CVYRSession::connectFailed(const Job& job) {
  if (connectSettings_.isBackground) return;
  RunPendingAs(State::working);
  later([this, job, state = state()] {
    const vyr::ulmex::JobError failure{vyr::ulmex::kEngineError, vyr::ulmex::kNotConnected, sessionResult(1).text};
    const Job told = job ? job : makeNotice(failure);
    if (!told) return;
    told->setJobType(std::int32_t(state));
    PostMessage({MessageKind::connectionLost, shared_from_this(), told});
  });
}

void CVYRSession::callHooks(void (IEventHook::*notification)(ISession&)) {
  later([this, notification] {
    for (const auto& entry : hooks_.entries())
      if (const auto hook = entry.hook.lock()) ((*hook).*notification)(*this);
  });
}

ConnectSituation CVYRSession::situation() const {
  return {.now = manager_.clock(),
          .hasNetwork = manager_.network().kind != 0,
          .loggedIn = loggedIn_,
          .hasLoggedIn = hasLoggedIn_,
          .bestHost = [this](bool wantAlternative) {
            return manager_.GetBestHost(std::int32_t(clibAtol(clusterId_)), wantAlternative);
          }};
}
