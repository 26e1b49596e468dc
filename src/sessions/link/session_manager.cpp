/*
 * Starts and stops the engine, hands out sessions by name and routes each finished job to its
 * session. `AddClient` ties a client's address to a weak reference to its session, and
 * `OnJobNotify` looks that up when a job ends. Sessions are copied or looked up under `lock_` and
 * called after it is released, because `AddClient`, `RemoveSession` and `PushMessage` take the
 * same non-recursive mutex and would deadlock otherwise. `CreateSession` yields sessions only
 * between `Start` and `Stop`.
 */
#include "sessions/link/session_manager.h"

#include <ctime>
#include <utility>

using namespace vyr::mobile;
using vyr::ulmex::IClient;
using vyr::ulmex::IJob;

namespace {

constexpr std::chrono::seconds kEngineStop{5};
constexpr std::int64_t kLeavingSeconds = 60;  // longer than any job takes

}  // namespace

CVYRSSManager::CVYRSSManager(IAppCore& core, EngineFactory makeEngine)
    : core_(core), makeEngine_(std::move(makeEngine)) {}

CVYRSSManager::~CVYRSSManager() { Stop(); }

// --- start and end ---

CVYRSSManager::StartResult CVYRSSManager::Start(std::string_view serverList) {
  engine_ = makeEngine_ ? makeEngine_(serverList, core_.GetHomePath(), core_.GetLogPath()) : nullptr;
  if (!engine_) return noEngine;
  // Set before `StartupEx`, so that a job ending during start-up already has a receiver.
  engine_->setJobNotify([this](const std::shared_ptr<IJob>& job) { OnJobNotify(job); });
  // Must be true before `StartupEx` is tried: `Stop` returns at once when it is false, and a
  // failed start relies on it to shut the engine down.
  running_ = true;
  if (std::string reason; !engine_->StartupEx(reason)) {
    Stop();
    return engineFailed;
  }
  bestHosts_.load(core_.GetDataCacheCfg());
  return started;
}

void CVYRSSManager::Stop() {
  // The exchange lets one caller through, so the destructor does nothing after an explicit `Stop`.
  // From here on `CreateSession` returns null.
  if (!running_.exchange(false)) return;
  for (const auto& session : sessions())
    if (session->GetState() != SessionState::closed) session->Close(false);
  engine_->ShutDown(kEngineStop);
  engine_->ClearupEx();

  // Swapped out under the lock but destroyed at the end of the function, so no session's
  // destructor runs while `lock_` is held.
  decltype(sessions_) closed;
  decltype(leaving_) left;
  decltype(messages_) unread;
  {
    const std::lock_guard held(lock_);
    closed.swap(sessions_);
    left.swap(leaving_);
    unread.swap(messages_);
    sessionOfClient_.clear();
  }
  // Others may still hold a session, so its hooks are detached here and not left to its
  // destructor.
  for (const auto& [name, session] : closed) session->ClearEventHooks();
}

void CVYRSSManager::OnTimer(std::int64_t now) {
  // Only forward steps count, so a changed system time can't turn the clock back. Ticks at 100,
  // 101, 90 and 91 add 0, 1, 0 and 1, which makes 2.
  if (lastTick_ != 0 && now > lastTick_) clock_ += now - lastTick_;
  lastTick_ = now;
  for (const auto& session : sessions()) session->OnTimer();

  std::vector<std::shared_ptr<CVYRSession>> gone;  // destroyed without the lock
  const std::lock_guard held(lock_);
  std::erase_if(leaving_, [&](Leaving& leaving) {
    // A session that left at 100 is still kept at 160 and goes at 161.
    if (clock_ - leaving.since <= kLeavingSeconds) return false;
    gone.push_back(std::move(leaving.session));
    return true;
  });
}

// --- sessions ---

std::shared_ptr<ISession> CVYRSSManager::CreateSession(std::string_view name, bool attachHooks) {
  if (!running_) return nullptr;
  std::shared_ptr<CVYRSession> session;
  {
    const std::lock_guard held(lock_);
    // A new name gets an empty entry that is filled under the same lock, so two callers with one
    // name share one session.
    auto& known = sessions_[std::string(name)];
    if (!known) known = std::make_shared<CVYRSession>(*this, core_, name);
    session = known;
  }
  if (attachHooks)
    for (const auto& entry : hooks_.entries())
      if (const auto hook = entry.hook.lock()) session->AddEventHook(hook);
  return session;
}

std::shared_ptr<ISession> CVYRSSManager::FindSession(std::string_view name) const {
  const std::lock_guard held(lock_);
  const auto found = sessions_.find(name);
  return found == sessions_.end() ? nullptr : found->second;
}

std::vector<std::shared_ptr<CVYRSession>> CVYRSSManager::sessions() const {
  const std::lock_guard held(lock_);
  std::vector<std::shared_ptr<CVYRSession>> all;
  for (const auto& [name, session] : sessions_) all.push_back(session);
  return all;
}

void CVYRSSManager::CloseSession(std::string_view name) {
  if (const auto session = FindSession(name)) session->Close(true);
}

void CVYRSSManager::RemoveSession(const CVYRSession& session) {
  std::shared_ptr<CVYRSession> background;
  {
    const std::lock_guard held(lock_);
    // Searched by address, because the option "SessionName" can change a session's own name while
    // its key here stays. A second call for the same session finds nothing and returns.
    const auto found = std::ranges::find_if(sessions_, [&](const auto& s) { return s.second.get() == &session; });
    if (found == sessions_.end()) return;
    // This reference keeps the session alive once the map drops it, also when the session itself
    // is the caller.
    leaving_.push_back({found->second, clock_});
    // Looked up before the erase, which destroys the key: for "A" this finds "A_BG". It is closed
    // below, after the lock, since its `Close(true)` makes it leave the manager as well.
    if (const auto other = sessions_.find(found->first + kBackgroundSuffix); other != sessions_.end())
      background = other->second;
    sessions_.erase(found);
  }
  if (background) background->Close(true);
}

void CVYRSSManager::AddClient(const std::shared_ptr<IClient>& client, const std::shared_ptr<CVYRSession>& session) {
  const std::lock_guard held(lock_);
  // Drops entries whose session is gone. An address that a new client reuses is simply overwritten
  // below.
  std::erase_if(sessionOfClient_, [](const auto& entry) { return entry.second.expired(); });
  sessionOfClient_[client.get()] = session;
}

void CVYRSSManager::OnJobNotify(const std::shared_ptr<IJob>& job) {
  if (exiting_) return;
  std::shared_ptr<CVYRSession> session;
  {
    const std::lock_guard held(lock_);
    const auto found = sessionOfClient_.find(job->client().get());
    if (found != sessionOfClient_.end()) session = found->second.lock();
  }
  if (session) session->OnJobDone(job);
}

// --- hooks ---

void CVYRSSManager::AddEventHook(const std::shared_ptr<IEventHook>& hook) {
  // The hook enters the manager's list before the sessions are walked, so one created meanwhile
  // with `attachHooks` gets it too. Sessions created without `attachHooks` also receive hooks
  // added later.
  if (!hooks_.add(hook)) return;
  for (const auto& session : sessions()) session->AddEventHook(hook);
}

void CVYRSSManager::RemoveEventHook(const IEventHook* hook) {
  hooks_.remove(hook);
  for (const auto& session : sessions()) session->RemoveEventHook(hook);
}

// --- messages ---

void CVYRSSManager::PushMessage(SessionMessage message) {
  const std::lock_guard held(lock_);
  messages_.push_back(std::move(message));
}

std::optional<SessionMessage> CVYRSSManager::PopMessage() {
  const std::lock_guard held(lock_);
  // Messages of sessions that have left the map are discarded here, not when the session leaves.
  // With messages of A and B queued and A removed, the call returns B's.
  while (!messages_.empty()) {
    SessionMessage message = std::move(messages_.front());
    messages_.pop_front();
    const auto isKnown = [&](const auto& entry) { return entry.second == message.session; };
    if (std::ranges::any_of(sessions_, isKnown)) return message;
  }
  return std::nullopt;
}

// --- networks and hosts ---

void CVYRSSManager::SetNetwork(Network network) {
  const std::lock_guard held(networkLock_);
  network_ = std::move(network);
}

Network CVYRSSManager::network() const {
  const std::lock_guard held(networkLock_);
  return network_;
}

BestHost CVYRSSManager::GetBestHost(std::int32_t cluster, bool wantAlternative) const {
  // Calendar time and not `clock_`: the remembered hosts are loaded from stored data, while
  // `clock_` starts at 0 with each manager.
  return bestHosts_.find(cluster, network(), wantAlternative, std::time(nullptr));
}

void CVYRSSManager::SetBestHost(std::int32_t cluster, std::int32_t hostId) {
  bestHosts_.remember(cluster, network(), hostId, std::time(nullptr));
}
