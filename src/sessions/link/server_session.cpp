#include "sessions/link/server_session.h"

#include <ctime>
#include <utility>

#include "foundation/text/numbers.h"
#include "sessions/link/session_manager.h"
#include "sessions/link/session_results.h"

using namespace vyr::mobile;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;
using vyr::ulmex::IClient;
using vyr::ulmex::IJob;
using vyr::ulmex::JobError;

namespace {

constexpr std::int32_t kLoginJob = 2, kRequestJob = 5, kEmptyJob = 7;
constexpr std::int64_t kPauseSeconds = 1;  // between an attempt that failed and the next one
constexpr std::int64_t kShortLifeSeconds = 5;
constexpr std::int32_t kUsualJobTimeOut = 15'000;  // milliseconds

const Values& usualIdentity() {
  static const Values values = {std::string("Client"),
                                std::string("Client.v1"),
                                37,
                                std::string("1.0.0"),
                                1234,
                                1,
                                2,
                                1,
                                2,
                                std::string("VYR"),
                                std::string(),
                                std::string()};
  return values;
}
constexpr std::size_t kLoginId = 10;

}  // namespace

CVYRSession::CVYRSession(CVYRSSManager& manager, IAppCore& core, std::string_view name)
    : manager_(manager), core_(core), name_(name), identity_(usualIdentity()) {
  lastActivity_ = lastChange_ = manager.clock();
}

// --- the owner's operations ---

bool CVYRSession::Open(std::weak_ptr<IMsgNotify> notifier, std::int32_t connectionOptions, std::string_view clusterId) {
  const auto settings = core_.GetSystemCfg();
  const bool keepsFixedHost = settings && settings->GetInt("Public", "SetHostFailStopBalance") == 1;
  const auto choice = core_.GetSelectedHost(clusterId);
  std::shared_ptr<IClient> client = GetClient();
  if (!client) client = GetEngine().CreateClient(read(&CVYRSession::clientKind_), std::int32_t(clibAtol(clusterId)));
  if (!client) return false;
  manager_.AddClient(client, shared_from_this());

  Values identity;
  std::string separator;
  {
    const std::lock_guard held(lock_);
    client_ = client;
    notifier_ = std::move(notifier);
    clusterId_ = wantedClusterId_ = clusterId;
    connectionOptions_ = connectionOptions;
    connectSettings_.isBackground = connectionOptions & kBackground;
    connectSettings_.keepsFixedHost = keepsFixedHost;
    identity_[kLoginId] = name_;
    Init(sessionTransitions(), State::idle);
    closed_ = false;
    identity = identity_;
    separator = separator_;
  }
  if (!separator.empty()) client->Set("Separator", {separator});
  client->Set("IdentityInfo", identity);
  if (choice && choice->balance) Set("UseBalance", {1});
  if (choice && !choice->balance) Set("HostID", {choice->hostId});
  fire(Event::opened);
  return true;
}

void CVYRSession::fire(Event event, const Job& job) {
  decide([&] { Fire(event, job); });
}

void CVYRSession::Connect() { fire(Event::connect); }
void CVYRSession::Reconnect() { fire(Event::reconnect); }
void CVYRSession::Exit() { fire(Event::exit); }
void CVYRSession::ExitDone() { fire(Event::exitDone); }

void CVYRSession::Close(bool final) {
  decide([&] {
    notifier_.reset();
    if (final) {
      closed_ = left_ = true;
      loggedIn_ = false;
    }
    refuseKeptJobs(INT64_MAX);
    Fire(Event::close);
  });
  if (!final) return;
  manager_.RemoveSession(*this);
  std::deque<QueuedMessage> unread;
  const std::lock_guard held(lock_);
  unread.swap(messages_);
}

// Ignore the result of a login whose connection is gone meanwhile.
void CVYRSession::OnLoginOK() {
  decide([&] {
    Fire(Event::loginOk);
    if (loggedIn_) RunPendingAs(State::working);
  });
}

void CVYRSession::OnLoginFail() {
  decide([&] {
    loggedIn_ = false;
    Fire(Event::loginFailed);
  });
}

// --- jobs ---

CVYRSession::Job CVYRSession::CreateJob(std::string_view className, std::uint64_t jobData, std::int32_t jobType) {
  const auto client = GetClient();
  Job job = client ? GetEngine().CreateJob(client, className, jobType, jobData) : nullptr;
  if (!job) return nullptr;
  if (eventOf(*job) == Event::openAnswered) return job;
  if (const std::int32_t timeOut = read(&CVYRSession::jobTimeOut_); timeOut != -1) job->Set("JobTimeOut", {timeOut});
  return job;
}

SubmitResult CVYRSession::SubmitJob(const Job& job) {
  const SessionMessage message{MessageKind::submit, shared_from_this(), job};
  for (const auto& entry : hooks_.entries()) {
    const auto hook = entry.hook.lock();
    if (!hook || hook->OnBeforeSubmit(*this, message) == HookResult::pass) continue;
    fire(Event::reconnect);  // only a waiting session does
    return SubmitResult::sent;
  }

  SubmitResult result = SubmitResult::sent;
  decide([&] {
    if (left_) {
      result = SubmitResult::refused;
    } else if (!loggedIn_ && !hasLoggedIn_ && job->jobType() != kLoginJob) {
      result = SubmitResult::notLoggedIn;
    } else if (state() == State::idle) {
      result = SubmitResult::connecting;
      Fire(Event::connect);
    } else if (!isReconnecting(*job)) {
      Fire(Event::send, job);
    } else {
      if (keepsJobs_)
        keep(job);
      else
        later([this, job] { refuse(job); });
      if (state() == State::waiting) Fire(Event::connect);
    }
  });
  if (result != SubmitResult::sent)
    for (const auto& entry : hooks_.entries())
      if (const auto hook = entry.hook.lock()) hook->OnNotSent(*this, message);
  return result;
}

bool CVYRSession::isReconnecting(const IJob& job) const {
  return state() == State::waiting || (state() == State::connecting && hasLoggedIn_ && !connected_) ||
         (state() == State::connected && job.jobType() != kLoginJob);
}

// The engine's time-out starts only when a job is sent; until then the session enforces it.
void CVYRSession::keep(const Job& job) {
  const std::int32_t timeOut = jobTimeOut_ > 0 ? jobTimeOut_ : kUsualJobTimeOut;
  keptJobs_.push_back({job, manager_.clock() + (timeOut + 999) / 1000});
  PostEvent(Event::sendQueued, State::working, job);
}

void CVYRSession::refuseKeptJobs(std::int64_t now) {
  std::erase_if(keptJobs_, [&](const KeptJob& kept) {
    if (kept.until >= now) return false;
    DropPending(kept.job);
    later([this, job = kept.job] { refuse(job); });
    return true;
  });
}

void CVYRSession::refuse(const Job& job) {
  job->setError({100, 20000, std::string(TClibStr::FromUTF8("系统重连中,请稍后!").view())});
  PostMessage({MessageKind::answer, shared_from_this(), job});
}

// --- connecting ---

void CVYRSession::openConnection(const ConnectAttempt& attempt) {
  const auto settings = core_.GetSystemCfg();
  const bool forcesIpv4 = settings && settings->GetInt("Public", "ForceIPV4") == 1;
  const std::optional<std::string> ipv6Prefix = forcesIpv4 ? "" : manager_.ipv6Prefix();
  if (!ipv6Prefix) {
    // The next tick asks again.
    return decide([&] { waitingAttempt_ = {attempt, manager_.clock() - kPauseSeconds}; });
  }

  const Job job = CreateJob(read(&CVYRSession::openJobName_), 0, kLoginJob);
  if (!job) {
    const Job failed = makeNotice({vyr::ulmex::kEngineError, vyr::ulmex::kNotAllowed, sessionResult(13).text});
    if (failed) fire(Event::openAnswered, failed);
    return;
  }
  job->Set("UseBalance", {attempt.balance});
  if (attempt.hostId != 0) job->Set("HostID", {attempt.hostId});
  if (attempt.balanceSeconds != 0) job->Set("BalanceTimeout", {attempt.balanceSeconds});
  if (attempt.timeOut != 0) job->Set("JobTimeOut", {attempt.timeOut});
  if (!ipv6Prefix->empty()) {
    job->Set("UseIPV6", {1});
    job->Set("IPV4ToIPV6", {*ipv6Prefix});
  }
  const std::int32_t carrier = manager_.network().kind;
  if (attempt.balance && carrier >= 3 && carrier <= 5) job->Set("YYS", {std::to_string(carrier)});
  job->Execute();
}

void CVYRSession::closeClient() {
  if (const Job job = CreateJob("CTAJob_CloseEx", 0, std::int32_t(GetState())))
    job->Execute();
  else
    fire(Event::connectionClosed);
}

CVYRSession::Connection CVYRSession::readConnection(const IJob& openJob) const {
  const auto client = openJob.client();
  if (!client) return {};
  return {.ethernetIp = textAt(client->Get("EthernetIp"), 0),
          .internetIp = textAt(client->Get("InternetIp"), 0),
          .hostId = client->hostId(),
          .serverNow = numberAt(openJob.Get("ServerNow"), 0)};
}

void CVYRSession::switchCluster() {
  const std::string cluster = read(&CVYRSession::wantedClusterId_);
  if (const auto client = GetClient()) client->Set("ClusterID", {clibAtol(cluster)});
  decide([&] {
    clusterId_ = cluster;
    if (!connectSettings_.isBackground) Fire(Event::newSettings);
  });
}

// The session that looks for the best host while this one works.
void CVYRSession::startBackground() {
  const auto session = manager_.CreateSession(GetName() + manager_.kBackgroundSuffix, true);
  if (!session) return;
  const Values identity = read(&CVYRSession::identity_);
  session->Set("OpenJobName", {read(&CVYRSession::openJobName_)});
  session->Set("ClassName", {read(&CVYRSession::clientKind_)});
  session->Set("ClientInfo", {identity[0], identity[1], identity[2], identity[3], identity[8], identity[9],
                              identity[10], identity[11], identity[6]});
  session->Open(read(&CVYRSession::notifier_), kBackground, read(&CVYRSession::clusterId_));
}

std::shared_ptr<ISession> CVYRSession::background() const {
  return manager_.FindSession(GetName() + manager_.kBackgroundSuffix);
}

// --- what the engine and the clock tell ---

void CVYRSession::OnJobDone(const Job& job) {
  const Event event = eventOf(*job);
  if (event == Event::none) return;
  if (event == Event::push || event == Event::kickedOut) job->setJobType(kRequestJob);
  const bool hasConnected = event == Event::openAnswered && !job->error().failed();
  const Connection connection = hasConnected ? readConnection(*job) : Connection{};
  decide([&] {
    if (event == Event::connectionClosed && connected_ && !closing_) noteLostConnection();
    if (hasConnected) {
      connectedAt_ = manager_.clock();
      connection_ = connection;
      serverTimeDifference_ = connection.serverNow ? connection.serverNow - std::time(nullptr) : 0;
    }
    Fire(event, job);
  });
}

void CVYRSession::noteLostConnection() {
  lostAt_ = manager_.clock();
  shortLives_ = lostAt_ - connectedAt_ <= kShortLifeSeconds ? shortLives_ + 1 : 0;
}

// A server that accepts every connection and drops it at the first request must not be hammered.
bool CVYRSession::needsPause() const { return shortLives_ >= 2 && manager_.clock() - lostAt_ <= kPauseSeconds; }

void CVYRSession::OnTimer() {
  decide([&] {
    const std::int64_t now = manager_.clock();
    refuseKeptJobs(now);
    if (waitingAttempt_ && now - waitingAttempt_->since > kPauseSeconds)
      later([this, attempt = std::exchange(waitingAttempt_, {})->attempt] { openConnection(attempt); });

    if (closed_ || !hasLoggedIn_) return;
    const bool disconnectsIdle = connectionOptions_ & kIdleDisconnect;
    if (disconnectsIdle) timedReconnect_ = false;
    if (timedReconnect_ && !connected_ && now - lastChange_ > reconnectPause_)
      Fire(Event::connect);
    else if (disconnectsIdle && connected_ && now - lastActivity_ > idleLimit_)
      Fire(Event::idle);
  });
}

// --- messages ---

void CVYRSession::PostMessage(SessionMessage message) {
  if (read(&CVYRSession::connectSettings_).isBackground) return;
  const auto& [kind, session, job] = message;
  if (kind == MessageKind::answer || kind == MessageKind::connectionLost || kind == MessageKind::push) {
    const auto hooks = hooks_.entries();
    for (auto entry = hooks.rbegin(); entry != hooks.rend(); ++entry)
      if (const auto hook = entry->hook.lock(); hook && hook->OnJobAnswer(*this, message) == HookResult::taken) return;
  }

  const bool timedOut =
      job && job->error().type == vyr::ulmex::kEngineError && job->error().code == vyr::ulmex::kTimedOut;
  bool isForManager = false;
  decide([&] {
    timeOuts_ = timedOut ? timeOuts_ + 1 : 0;
    if (timedOut && timeOuts_ >= mostTimeOuts_) Fire(Event::idle, job);
    if (left_) return;
    if (hasOwnQueue_)
      messages_.push_back({kind, job});
    else
      isForManager = true;
  });
  if (isForManager) manager_.PushMessage(message);
  notifyOwner();
}

void CVYRSession::notifyOwner() {
  if (manager_.IsExiting()) return;
  if (const auto notifier = read(&CVYRSession::notifier_).lock()) notifier->Notify();
}

std::optional<SessionMessage> CVYRSession::PopMessage() {
  const std::lock_guard held(lock_);
  if (messages_.empty()) return std::nullopt;
  // The queued message doesn't own the session, which would be a reference cycle.
  SessionMessage message{messages_.front().kind, shared_from_this(), std::move(messages_.front().job)};
  messages_.pop_front();
  return message;
}

void CVYRSession::postNotice(MessageKind kind, JobError error) {
  if (const Job job = makeNotice(std::move(error))) PostMessage({kind, shared_from_this(), job});
}

CVYRSession::Job CVYRSession::makeNotice(JobError error) {
  const Job job = CreateJob("CTAJob_Null", 0, kEmptyJob);
  if (job) job->setError(std::move(error));
  return job;
}

// --- what it is ---

CVYRSession::State CVYRSession::GetState() const {
  const std::lock_guard held(lock_);
  return state();
}

std::string CVYRSession::GetName() const { return read(&CVYRSession::name_); }
std::string CVYRSession::GetEthernetIp() const { return read(&CVYRSession::connection_).ethernetIp; }
std::string CVYRSession::GetInternetIp() const { return read(&CVYRSession::connection_).internetIp; }
bool CVYRSession::IsLoggedIn() const { return read(&CVYRSession::loggedIn_); }
bool CVYRSession::HasLoggedIn() const { return read(&CVYRSession::hasLoggedIn_); }
bool CVYRSession::IsConnected() const { return read(&CVYRSession::connected_); }
bool CVYRSession::WasConnected() const { return read(&CVYRSession::wasConnected_); }
bool CVYRSession::IsClosed() const { return read(&CVYRSession::closed_); }

ISessionManager& CVYRSession::GetSessionManager() { return manager_; }
vyr::ulmex::IEngine& CVYRSession::GetEngine() { return manager_.GetEngine(); }
std::shared_ptr<IClient> CVYRSession::GetClient() { return read(&CVYRSession::client_); }
