#include "foundation/threads/thread_register.h"

#include <sys/sysinfo.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <system_error>
#include <utility>

#include "foundation/diagnostics/diagnostic_log.h"
#include "foundation/system/clock.h"
#include "foundation/text/fields.h"

namespace {

constexpr int kDaemonPeriod = 1000;
constexpr int kPauseStep = 50;

// The first nine are levels, in the order of `BuiltIn`; the others are flows.
constexpr const char* kBuiltInIndicators[] = {
    "CORE:Sockets",   "CORE:Handles",      "CORE:Threads",     "CORE:SThreads",     "CORE:RThreads",   "CORE:NThreads",
    "CORE:CThreads",  "CORE:PThreads",     "CORE:AppCall",     "CORE:AppCallRCV",   "CORE:AppCallXMT", "CORE:AppCallPI",
    "CORE:AppCallPO", "NIO:E0:RecvdBytes", "NIO:E0:SentBytes", "NIO:E1:RecvdBytes", "NIO:E1:SentBytes"};
enum BuiltIn { allThreads = 2, downloadThreads, ioThreads, groupNThreads, groupCThreads, groupPThreads, firstFlow = 9 };

}  // namespace

CSysRSManager::CSysRSManager(std::string path) : path_(std::move(path)), daemon_(ThreadKind::service, "中控线程") {
  for (int i = 0; i < int(std::size(kBuiltInIndicators)); ++i) {
    if (i < firstFlow)
      builtIn_.push_back(std::make_unique<INDIC_LV>(kBuiltInIndicators[i]));
    else
      builtIn_.push_back(std::make_unique<INDIC_FLOW>(kBuiltInIndicators[i]));
    indicators_.push_back(builtIn_.back().get());
  }
}

CSysRSManager::~CSysRSManager() {
  daemon_.Stop(*this);
  for (const auto& info : GetThreads()) {
    info->stopAsked = true;
    info->wake.SetEvent(true);
    JoinThread(info);
  }
  for (const auto& info : late_) info->thread_.join();
}

bool CSysRSManager::CreateThread(const std::shared_ptr<THDINFO>& info, ThreadRoutine routine) {
  info->lastTime = clibGetTimeMs();
  const std::lock_guard guard(lock_);
  try {
    info->thread_ = std::thread([this, info, routine = std::move(routine)] { runThread(*info, routine); });
  } catch (const std::system_error&) {
    return false;
  }
  threads_.push_back(info);
  return true;
}

void CSysRSManager::runThread(THDINFO& info, const ThreadRoutine& routine) {
  CThdCtx context{*this, info};
  for (const ThreadHook& hook : hooks())
    if (hook.onStart) hook.onStart();
  routine(context);
  info.busy = false;
  for (const ThreadHook& hook : hooks())
    if (hook.onExit) hook.onExit();
  info.ended = true;
  info.exit.SetEvent();
}

void CSysRSManager::JoinThread(const std::shared_ptr<THDINFO>& info) {
  std::thread thread;
  {
    const std::lock_guard guard(lock_);
    thread = std::move(info->thread_);
  }
  if (thread.joinable()) thread.join();
  const std::lock_guard guard(lock_);
  std::erase(threads_, info);
}

void CSysRSManager::TerminateThread(const std::shared_ptr<THDINFO>& info) {
  const std::lock_guard guard(lock_);
  if (std::erase(threads_, info) > 0) late_.push_back(info);
}

std::vector<std::shared_ptr<THDINFO>> CSysRSManager::GetThreads() const {
  const std::lock_guard guard(lock_);
  return threads_;
}

void CSysRSManager::BeginActivity(CThdCtx& context, uint16_t code, std::string_view text) {
  THDINFO& info = context.info;
  while (info.pausable && info.paused && !info.stopAsked)
    std::this_thread::sleep_for(std::chrono::milliseconds(kPauseStep));

  info.lastTime = clibGetTimeMs();
  info.setActivity({info.lastTime, code, std::string(text)});
  if (info.parent) {
    const uint32_t busy = ++info.parent->busyChildren;
    uint32_t most = info.parent->mostBusyChildren;
    while (busy > most && !info.parent->mostBusyChildren.compare_exchange_weak(most, busy)) {
    }
  }
  static_cast<INDIC_LV&>(*builtIn_[allThreads]).enter();
  if (INDIC_LV* const level = kindIndicator(info.kind)) level->enter();
  info.busy = true;
}

void CSysRSManager::EndActivity(CThdCtx& context) {
  if (context.info.parent) --context.info.parent->busyChildren;
  static_cast<INDIC_LV&>(*builtIn_[allThreads]).leave();
  if (INDIC_LV* const level = kindIndicator(context.info.kind)) level->leave();
}

void CSysRSManager::TouchThread(CThdCtx& context) { context.info.lastTime = clibGetTimeMs(); }

INDIC_LV* CSysRSManager::kindIndicator(ThreadKind kind) {
  const auto level = [this](BuiltIn index) { return static_cast<INDIC_LV*>(builtIn_[index].get()); };
  switch (kind) {
    case ThreadKind::groupN: return level(groupNThreads);
    case ThreadKind::groupP: return level(groupPThreads);
    case ThreadKind::download: return level(downloadThreads);
    case ThreadKind::io: return level(ioThreads);
    case ThreadKind::groupC: return level(groupCThreads);
    default: return nullptr;
  }
}

void CSysRSManager::PauseThread(std::thread::id thread) { setFlag(thread, &THDINFO::paused, true); }

void CSysRSManager::SetThreadMark(std::thread::id thread) { setFlag(thread, &THDINFO::marked, true); }

void CSysRSManager::ResumeThread(std::thread::id thread) {
  setFlag(thread, &THDINFO::paused, false);
  setFlag(thread, &THDINFO::marked, false);
}

void CSysRSManager::setFlag(std::thread::id thread, std::atomic<bool> THDINFO::*flag, bool value) {
  const std::lock_guard guard(lock_);
  for (const auto& info : threads_)
    if (info->pausable && info->thread_.get_id() == thread) (*info).*flag = value;
}

bool CSysRSManager::RegisterThreadHook(std::string name, std::function<void()> onStart, std::function<void()> onExit) {
  const std::lock_guard guard(lock_);
  if (std::ranges::any_of(hooks_, [&](const ThreadHook& hook) { return equalsIgnoringCase(hook.name, name); }))
    return false;
  hooks_.push_back({std::move(name), std::move(onStart), std::move(onExit)});
  return true;
}

bool CSysRSManager::UnregisterThreadHook(std::string_view name) {
  const std::lock_guard guard(lock_);
  return std::erase_if(hooks_, [&](const ThreadHook& hook) { return equalsIgnoringCase(hook.name, name); }) > 0;
}

std::vector<CSysRSManager::ThreadHook> CSysRSManager::hooks() const {
  const std::lock_guard guard(lock_);
  return hooks_;
}

bool CSysRSManager::StartDaemon() {
  return daemon_.Start(*this, [this](CThdCtx& context) {
    while (context.sleep(kDaemonPeriod)) {
      BeginActivity(context, 0, "<RSM.Daemon>");
      OnDaemonTick(clibGetTimeMs());
      EndActivity(context);
      SetThreadIdle(context);
    }
  });
}

void CSysRSManager::StopDaemon(unsigned seconds) {
  if (!daemon_.Stop(*this, seconds)) clibSafeVCRTLog("%s", "关闭定时器线程时目标线程无响应。");
}

void CSysRSManager::OnDaemonTick(int64_t now) {
  {
    const std::lock_guard guard(indicatorLock_);
    for (INDICATOR* const indicator : indicators_) indicator->advance(now);
  }
  sampleSystem();
  joinEndedThreads();
}

void CSysRSManager::joinEndedThreads() {
  std::vector<std::shared_ptr<THDINFO>> ended;
  {
    const std::lock_guard guard(lock_);
    const auto rest = std::stable_partition(late_.begin(), late_.end(), [](const auto& info) { return !info->ended; });
    ended.assign(rest, late_.end());
    late_.erase(rest, late_.end());
  }
  for (const auto& info : ended) info->thread_.join();
}

void CSysRSManager::sampleSystem() {
  struct sysinfo machine = {};
  if (sysinfo(&machine) != 0) return;
  SystemSample now;
  const unsigned processors = std::max(std::thread::hardware_concurrency(), 1u);
  now.loadPercent = int(machine.loads[0] * 100 / (1 << SI_LOAD_SHIFT) / processors);
  now.physicalKB = uint64_t(machine.totalram) * machine.mem_unit / 1024;
  now.freeKB = uint64_t(machine.freeram + machine.bufferram) * machine.mem_unit / 1024;
  if (now.physicalKB > 0) now.memoryPercent = int((now.physicalKB - now.freeKB) * 100 / now.physicalKB);

  std::error_code error;
  if (const auto disk = std::filesystem::space(path_, error); !path_.empty() && !error) {
    now.diskTotalMB = disk.capacity >> 20;
    now.diskUsedMB = (disk.capacity - disk.available) >> 20;
    if (now.diskTotalMB > 0) now.diskPercent = int(now.diskUsedMB * 100 / now.diskTotalMB);
  }

  const std::lock_guard guard(lock_);
  if (sample_.loadPercent != 0) now.loadChange = now.loadPercent - sample_.loadPercent;
  if (sample_.memoryPercent != 0) now.memoryChange = now.memoryPercent - sample_.memoryPercent;
  sample_ = now;
}

CSysRSManager::SystemSample CSysRSManager::GetSystemSample() const {
  const std::lock_guard guard(lock_);
  return sample_;
}

void CSysRSManager::RegisterIndicator(INDICATOR& indicator) {
  const std::lock_guard guard(indicatorLock_);
  if (std::ranges::find(indicators_, &indicator) == indicators_.end()) indicators_.push_back(&indicator);
}

void CSysRSManager::UnregisterIndicator(INDICATOR& indicator) {
  const std::lock_guard guard(indicatorLock_);
  std::erase(indicators_, &indicator);
}

INDICATOR* CSysRSManager::GetIndicator(std::string_view name) const {
  const std::lock_guard guard(indicatorLock_);
  const auto found =
      std::ranges::find_if(indicators_, [&](const INDICATOR* known) { return equalsIgnoringCase(known->name, name); });
  return found == indicators_.end() ? nullptr : *found;
}

std::vector<INDICATOR*> CSysRSManager::GetIndicators() const {
  const std::lock_guard guard(indicatorLock_);
  return indicators_;
}
