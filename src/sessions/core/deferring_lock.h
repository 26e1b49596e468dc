// The lock of a service that has to call others in the middle of its work: what it defers runs, in its order, once the
// lock is free.
//
//   const std::lock_guard held(lock_);
//   lock_.defer([this, job] { SubmitJob(job); });
#pragma once

#include <functional>
#include <mutex>
#include <utility>
#include <vector>

namespace vyr::mobile {

class DeferringLock {
 public:
  // A thread may take it again; the outermost `unlock` makes the calls.
  void lock() {
    mutex_.lock();
    ++depth_;
  }
  void unlock() {
    const auto calls = --depth_ == 0 ? std::exchange(deferred_, {}) : decltype(deferred_)();
    mutex_.unlock();
    for (const auto& call : calls) call();
  }

  // Only while it is held.
  void defer(std::function<void()> call) { deferred_.push_back(std::move(call)); }
  bool isOutermost() const { return depth_ == 1; }

 private:
  std::recursive_mutex mutex_;
  int depth_ = 0;
  std::vector<std::function<void()>> deferred_;
};

}  // namespace vyr::mobile
