#include "sessions/core/timers.h"

#include <utility>
#include <vector>

namespace vyr::mobile {

std::uint32_t Timers::set(std::int32_t seconds, std::weak_ptr<IMBTimer> callback) {
  const std::lock_guard held(lock_);
  timers_[++lastId_] = {now_, seconds, std::move(callback)};
  return lastId_;
}

void Timers::kill(std::uint32_t id) {
  const std::lock_guard held(lock_);
  timers_.erase(id);
}

void Timers::killAll() {
  const std::lock_guard held(lock_);
  timers_.clear();
}

void Timers::tick(std::int64_t now) {
  std::vector<std::uint32_t> due;
  {
    const std::lock_guard held(lock_);
    now_ = now;
    std::erase_if(timers_, [](const auto& entry) { return entry.second.callback.expired(); });
    for (auto& [id, timer] : timers_) {
      if (timer.lastRun == 0) timer.lastRun = now;  // set before the first tick
      if (now - timer.lastRun > timer.seconds) due.push_back(id);
    }
  }
  for (const std::uint32_t id : due) {
    std::shared_ptr<IMBTimer> callback;
    {
      const std::lock_guard held(lock_);
      const auto timer = timers_.find(id);  // a callback before this one may have killed it
      if (timer == timers_.end()) continue;
      timer->second.lastRun = now;
      callback = timer->second.callback.lock();
    }
    if (callback) callback->OnTimer(id);
  }
}

}  // namespace vyr::mobile
