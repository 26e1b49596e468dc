#include "net/skep/client_model.h"

#include <algorithm>
#include <utility>

#include "foundation/language/message_texts.h"
#include "net/skep/connection.h"
#include "net/skep/peer.h"
#include "net/socket_engine.h"

namespace {

// Values of the packets that wake a thread.
constexpr uint32_t kQuit = 0;
constexpr uint32_t kWork = 1;

constexpr std::chrono::milliseconds kTick{100};
constexpr std::chrono::seconds kCheckSpan{1};  // between two looks at the time limits

// Message texts.
constexpr int kNoEngine = 20300;
constexpr int kNoTimer = 20302;
constexpr int kErrorTexts = 20261;
constexpr uint32_t kErrors = 29;

}  // namespace

CSkepCliModel::CSkepCliModel(CSysRSManager& manager, uint32_t ioThreads)
    : manager_(manager),
      ioThreads_(std::max(ioThreads, 1u)),
      timer_(ThreadKind::timer, "通讯心跳线程(SKEP)", timerWake_) {
  RegisterErrorRange(1000, 2000, [](uint32_t code) { return TClibStr(STRPLH(), "SSLError=%u", code); });
  RegisterErrorRange(2000, 3000, [](uint32_t) { return TClibStr(kSslNotSupported); });
}

CSkepCliModel::~CSkepCliModel() { Cleanup(); }

SkepPeerOptions CSkepCliModel::GetPeerOptions() const {
  const std::lock_guard guard(lock_);
  return peerOptions_;
}

void CSkepCliModel::SetPeerOptions(SkepPeerOptions options) {
  const std::lock_guard guard(lock_);
  peerOptions_ = std::move(options);
}

void CSkepCliModel::SetJobSink(std::shared_ptr<CSkepJobQueue> sink) {
  const std::lock_guard guard(lock_);
  jobSink_.swap(sink);
}

// --- threads ---

bool CSkepCliModel::Startup(TClibStr* reason) {
  const auto failed = [&](const TClibStr& text) {
    if (reason) *reason = text;
    Cleanup();
    return false;
  };
  {
    const std::lock_guard guard(lock_);
    if (running_) return true;
  }
  std::vector<Lane> lanes(ioThreads_);
  for (Lane& lane : lanes) {
    uint32_t error = 0;
    lane.engine = IocpCreate(&error);
    if (!lane.engine) return failed(CMLangMngr::LoadString(kNoEngine, int(error)));
  }
  {
    const std::lock_guard guard(lock_);
    lanes_ = std::move(lanes);
    running_ = true;
  }
  for (size_t lane = 0; lane < ioThreads_; ++lane)
    if (!startThread(lane)) return failed(CMLangMngr::LoadString(kNoEngine, int(sock_error::noEngine)));
  if (!timer_.Start(manager_, [this](CThdCtx& thread) { TimerThreadProc(thread); }))
    return failed(CMLangMngr::LoadString(kNoTimer));
  return true;
}

bool CSkepCliModel::startThread(size_t lane) {
  const auto thread = std::make_shared<THDINFO>();
  thread->kind = ThreadKind::io;
  thread->name = "通讯线程(SKEP)" + std::to_string(lane);
  const std::lock_guard guard(lock_);
  CIocpInst& engine = *lanes_[lane].engine;
  const auto routine = [this, lane, &engine](CThdCtx& context) { IoThreadProc(context, lane, engine); };
  if (!manager_.CreateThread(thread, routine)) return false;
  lanes_[lane].thread = thread;
  return true;
}

bool CSkepCliModel::StopIoThreads(unsigned seconds) {
  std::vector<std::shared_ptr<THDINFO>> threads;
  {
    const std::lock_guard guard(lock_);
    for (Lane& lane : lanes_) {
      if (!lane.thread) continue;
      lane.engine->PostCompletionKey(kQuit, nullptr);
      threads.push_back(std::exchange(lane.thread, nullptr));
    }
  }
  const Time deadline = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
  bool inTime = true;
  for (const auto& thread : threads) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - std::chrono::steady_clock::now());
    if (seconds > 0 && inTime && !thread->exit.Wait(std::max(int(left.count()), 0))) {
      inTime = false;
      OnStopOverdue();
    }
    manager_.JoinThread(thread);
  }
  timer_.Stop(manager_);
  return inTime;
}

void CSkepCliModel::Cleanup() {
  StopIoThreads();
  std::vector<Lane> lanes;
  std::unordered_map<std::shared_ptr<CSkepJob>, Time> tracked;
  {
    const std::lock_guard guard(lock_);
    running_ = false;
    lanes.swap(lanes_);
    tracked.swap(tracked_);
  }
  // From here on, reports and results are delivered on the thread that causes them.
  for (const auto& peer : CollectPeers(false)) peer->Abort(skepError(skep_error::stopped));
  for (const Lane& lane : lanes)
    for (const Work& work : lane.work) run(work, true);
  for (const auto& [job, start] : tracked) {
    job->OnAbandon();
    job->FailWithError(skep_error::stopped, SkepErrorText(skep_error::stopped));
  }
  // Every socket is closed: what was posted on them comes back at once.
  while (inFlight_ > 0)
    for (const Lane& lane : lanes)
      if (IocpOverlapped* const record = lane.engine->GetQueuedCompletionStatus(1).record)
        finish(static_cast<SkepOperation&>(*record));

  std::shared_ptr<CSkepJobQueue> sink;
  {
    const std::lock_guard guard(lock_);
    sink = jobSink_;
  }
  if (sink) sink->Clear();
}

void CSkepCliModel::IoThreadProc(CThdCtx& thread, size_t lane, CIocpInst& engine) {
  for (;;) {
    const IocpCompletion done = engine.GetQueuedCompletionStatus(-1);
    if (done.isPacket() && done.bytes == kQuit) return;
    manager_.BeginActivity(thread, 0, "<SkepSvc.IO>");
    if (done.record) {
      finish(static_cast<SkepOperation&>(*done.record));
    } else {
      Work work;
      {
        const std::lock_guard guard(lock_);
        work = std::move(lanes_[lane].work.front());
        lanes_[lane].work.pop_front();
      }
      run(work, false);
    }
    manager_.EndActivity(thread);
    manager_.SetThreadIdle(thread);
  }
}

void CSkepCliModel::finish(SkepOperation& operation) {
  const std::shared_ptr<CSkepPeer> peer = std::move(operation.peer);
  OperationReturned();
  peer->OnOperation(operation);
}

void CSkepCliModel::post(uint32_t number, Work work) {
  {
    const std::lock_guard guard(lock_);
    if (running_) {
      Lane& lane = lanes_[number % lanes_.size()];
      lane.work.push_back(std::move(work));
      lane.engine->PostCompletionKey(kWork, nullptr);
      return;
    }
  }
  run(work, true);
}

void CSkepCliModel::run(const Work& work, bool shuttingDown) {
  if (work.peer) return work.peer->DeliverReports();
  if (!work.command) return work.job->DeliverResult();
  work.job->OnCommand(*work.command, shuttingDown);
  if (shuttingDown) work.job->FailWithError(skep_error::stopped, SkepErrorText(skep_error::stopped));
}

// --- timer ---

void CSkepCliModel::TimerThreadProc(CThdCtx& thread) {
  Time heartbeat = {}, check = {};  // when they are due
  std::chrono::milliseconds wait = kTick;
  while (timerWake_->WaitAny(int(wait.count())), !thread.stopAsked()) {
    manager_.BeginActivity(thread, 0, "<SkepSvc.Timer>");
    const Time now = std::chrono::steady_clock::now();
    if (now >= heartbeat) {
      heartbeat = now + std::max<std::chrono::milliseconds>(settings.heartbeatSpan, kTick);
      OnHeartBeatTimer(now);
    }
    if (now >= check) {
      check = now + kCheckSpan;
      CheckTimeouts(now);
      CheckJobTimeouts(now);
    }
    OnTimerTick(now);
    wait = NeedsTicks() ? kTick : std::chrono::ceil<std::chrono::milliseconds>(std::min(heartbeat, check) - now);
    manager_.EndActivity(thread);
    manager_.SetThreadIdle(thread);
  }
}

void CSkepCliModel::OnHeartBeatTimer(Time now) {
  for (const auto& peer : CollectPeers(true)) peer->OnHeartBeatTimer(now);
}

void CSkepCliModel::CheckTimeouts(Time now) {
  for (const auto& peer : CollectPeers(false)) peer->CheckTimeouts(now);
}

void CSkepCliModel::CheckJobTimeouts(Time now) {
  std::unordered_map<std::shared_ptr<CSkepJob>, Time> tracked;
  {
    const std::lock_guard guard(lock_);
    tracked = tracked_;
  }
  for (const auto& [job, start] : tracked) {
    const std::chrono::milliseconds own = job->GetJobTimeout();
    const auto timeout = own.count() > 0 ? std::min(own, settings.jobTimeout) : settings.jobTimeout;
    if (now - start <= timeout) continue;
    {
      const std::lock_guard guard(lock_);
      if (tracked_.erase(job) == 0) continue;  // it has just ended
    }
    job->OnJobTimeout();
  }
}

// --- peers and jobs ---

uint32_t CSkepCliModel::next(std::atomic<uint32_t>& counter) {
  const uint32_t number = ++counter;
  return number != 0 ? number : ++counter;
}

bool CSkepCliModel::AddPeer(const std::shared_ptr<CSkepPeer>& peer) {
  const std::lock_guard guard(lock_);
  return running_ && (peers_.insert(peer), true);
}

void CSkepCliModel::RemovePeer(const std::shared_ptr<CSkepPeer>& peer) {
  const std::lock_guard guard(lock_);
  peers_.erase(peer);
}

std::vector<std::shared_ptr<CSkepPeer>> CSkepCliModel::CollectPeers(bool connectedOnly) const {
  std::vector<std::shared_ptr<CSkepPeer>> peers;
  {
    const std::lock_guard guard(lock_);
    peers.assign(peers_.begin(), peers_.end());
  }
  if (connectedOnly) std::erase_if(peers, [](const auto& peer) { return peer->GetState() != SkepState::connected; });
  return peers;
}

uint32_t CSkepCliModel::BindSocket(int socket, uint32_t number) {
  const std::lock_guard guard(lock_);
  return running_ ? IocpBindSocket(socket, *lanes_[number % lanes_.size()].engine, nullptr) : sock_error::socketClosed;
}

void CSkepCliModel::PostPeerEvent(const std::shared_ptr<CSkepPeer>& peer, uint32_t number) {
  post(number, {.peer = peer, .job = nullptr, .command = {}});
}

void CSkepCliModel::PostJobCommand(const std::shared_ptr<CSkepJob>& job, int32_t command) {
  post(job->GetJobKey(), {.peer = nullptr, .job = job, .command = command});
}

bool CSkepCliModel::TrackJob(const std::shared_ptr<CSkepJob>& job) {
  const std::lock_guard guard(lock_);
  return running_ && tracked_.emplace(job, std::chrono::steady_clock::now()).second;
}

void CSkepCliModel::RenewJob(const std::shared_ptr<CSkepJob>& job) {
  const std::lock_guard guard(lock_);
  if (const auto found = tracked_.find(job); found != tracked_.end()) found->second = std::chrono::steady_clock::now();
}

void CSkepCliModel::PostJobDone(const std::shared_ptr<CSkepJob>& job) {
  {
    const std::lock_guard guard(lock_);
    tracked_.erase(job);
  }
  post(job->GetJobKey(), {.peer = nullptr, .job = job, .command = {}});
}

void CSkepCliModel::OnJobDone(const std::shared_ptr<CSkepJob>& job) {
  std::shared_ptr<CSkepJobQueue> sink;
  {
    const std::lock_guard guard(lock_);
    sink = jobSink_;
  }
  if (sink) sink->PostQueuedCompletionJob(job);
}

// --- texts ---

void CSkepCliModel::RegisterErrorRange(uint32_t from, uint32_t to, ErrorFormatter formatter) {
  const std::lock_guard guard(lock_);
  const auto found =
      std::ranges::find_if(errorRanges_, [=](const ErrorRange& range) { return range.from == from && range.to == to; });
  if (found == errorRanges_.end()) {
    if (formatter) errorRanges_.push_back({from, to, std::move(formatter)});
  } else if (formatter) {
    found->formatter = std::move(formatter);
  } else {
    errorRanges_.erase(found);
  }
}

TClibStr CSkepCliModel::FormatErrorText(const SkepError& error) const {
  if (!error.text.IsEmpty())
    return TClibStr(STRPLH(), "%s(%u,%u)", error.text.c_str(), uint32_t(error.errorClass), error.code);
  if (error.errorClass == SkepError::system) return TClibStr(STRPLH(), "<SYS:%u>", error.code);
  if (error.errorClass != SkepError::skep) return {};
  std::vector<ErrorRange> ranges;
  {
    const std::lock_guard guard(lock_);
    ranges = errorRanges_;
  }
  for (const ErrorRange& range : ranges)
    if (range.from <= error.code && error.code < range.to)
      return range.formatter(error.code - range.from).value_or(SkepErrorText(error.code));
  return SkepErrorText(error.code);
}

// The texts stand nearly in the order of the codes; one serves every code that has none.
TClibStr CSkepCliModel::SkepErrorText(uint32_t code) {
  if (code == 23 || code == 24) return CMLangMngr::LoadString(kErrorTexts + 47 - int(code));
  return CMLangMngr::LoadString(kErrorTexts + int(std::min(code, kErrors)) + (code >= 27));
}

SkepError CSkepCliModel::RefuseSSLChannel(const SkepTarget& /*target*/) const {
  return skepError(skep_error::noSecureChannel, TClibStr(kSslNotSupported));
}
