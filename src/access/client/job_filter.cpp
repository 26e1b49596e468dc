#include "access/client/job_filter.h"

#include <utility>

namespace vyr::ulmex {

void JobFilter::SetJobFilterProc(Proc proc) {
  const std::lock_guard guard(filterLock_);
  if (!proc_) proc_ = std::move(proc);
}

void JobFilter::AddJobFilter(JobKind kind) {
  const std::lock_guard guard(filterLock_);
  beginners_.insert(kind);
}

bool JobFilter::RemoveJobFilter(JobKind kind) {
  const std::lock_guard guard(filterLock_);
  return beginners_.erase(kind) > 0;
}

std::shared_ptr<IJob> JobFilter::FilterCompletionJob(const std::shared_ptr<IJob>& job) {
  {
    const std::lock_guard guard(filterLock_);
    if (!proc_ || (!begun_ && !beginners_.contains(job->kind()))) return job;
  }
  if (!begun_) begun_ = job;
  const Step step = proc_(job);  // never changes once it is set
  if (step.isForeign) return job;
  if (step.next) return step.next->Execute(), nullptr;
  begun_->setError(job->error());
  return std::exchange(begun_, nullptr);
}

}  // namespace vyr::ulmex
