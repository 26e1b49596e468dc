#include "access/engine/job_queue.h"

#include <utility>

namespace vyr::ulmex {

std::shared_ptr<IJob> CTASkepJobQueue::GetQueuedCompletionJob(std::chrono::milliseconds wait) {
  std::unique_lock lock(lock_);
  changed_.wait_for(lock, wait, [this] { return !jobs_.empty(); });
  if (jobs_.empty()) return nullptr;
  std::shared_ptr<IJob> job = std::move(jobs_.front());
  jobs_.pop_front();
  return job;
}

std::shared_ptr<IJob> CTASkepJobQueue::PeekQueuedCompletionJob() const {
  const std::lock_guard guard(lock_);
  return jobs_.empty() ? nullptr : jobs_.front();
}

void CTASkepJobQueue::PostQueuedCompletionJob(std::shared_ptr<IJob> job) {
  {
    const std::lock_guard guard(lock_);
    jobs_.push_back(std::move(job));
  }
  changed_.notify_one();
}

}  // namespace vyr::ulmex
