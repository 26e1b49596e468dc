#include "foundation/threads/events.h"

#include <algorithm>
#include <chrono>
#include <numeric>

namespace {

// Waits until `ready` holds; false when the time passed first.
template <class Ready>
bool waitFor(std::condition_variable& condition, std::unique_lock<std::mutex>& lock, int ms, Ready ready) {
  if (ms < 0) {
    condition.wait(lock, ready);
    return true;
  }
  return condition.wait_until(lock, std::chrono::steady_clock::now() + std::chrono::milliseconds(ms), ready);
}

}  // namespace

bool CSingleEvent::SetEvent(bool broadcast, int count) {
  // Notified under the lock, because a woken waiter may destroy this event at once.
  const std::lock_guard guard(lock_);
  count_ += std::max(count, 1);
  if (broadcast || count > 1)
    signalled_.notify_all();
  else
    signalled_.notify_one();
  return true;
}

bool CSingleEvent::Wait(int ms) {
  std::unique_lock lock(lock_);
  if (!waitFor(signalled_, lock, ms, [this] { return count_ > 0; })) return false;
  --count_;
  return true;
}

void CSingleEvent::ResetEvent() {
  const std::lock_guard guard(lock_);
  count_ = 0;
}

CMultiEvent::CMultiEvent(int count) : counts_(std::clamp(count, 0, kMostEvents)), all_(counts_.size()) {
  std::iota(all_.begin(), all_.end(), 0);
}

bool CMultiEvent::SetEvent(int index, int count) {
  if (index < 0 || index >= int(counts_.size())) return false;
  const std::lock_guard guard(lock_);
  counts_[index] += std::max(count, 1);
  signalled_.notify_all();
  return true;
}

int CMultiEvent::WaitAny(int ms) { return WaitForEvents(all_, ms); }

int CMultiEvent::WaitForEvents(std::span<const int> indexes, int ms) {
  if (counts_.empty()) return -1;
  int taken = -1;
  std::unique_lock lock(lock_);
  waitFor(signalled_, lock, ms, [&] { return (taken = takeFirstOf(indexes)) >= 0; });
  return taken;
}

int CMultiEvent::takeFirstOf(std::span<const int> indexes) {
  for (const int index : indexes) {
    if (index < 0 || index >= int(counts_.size()) || counts_[index] == 0) continue;
    --counts_[index];
    return index;
  }
  return -1;
}
