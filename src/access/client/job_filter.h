// Lets a client's user chain jobs. When a job of a chosen class has finished, it is held back; from then on a function
// sees it and every other finished job of the client, and says what comes next. When the chain ends, the job that began
// it is delivered with the error of the last one.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <set>

#include "access/job.h"

namespace vyr::ulmex {

class JobFilter {
 public:
  struct Step {
    bool isForeign = false;        // the job isn't one of the chain, and goes its usual way
    std::shared_ptr<IJob> next{};  // is executed; without one the chain ends
  };
  using Proc = std::function<Step(const std::shared_ptr<IJob>&)>;

  void SetJobFilterProc(Proc proc);  // the first one stays
  void AddJobFilter(JobKind kind);
  bool RemoveJobFilter(JobKind kind);  // false when it wasn't there

  // What is to be delivered in place of this job; null: nothing. On the client's thread.
  std::shared_ptr<IJob> FilterCompletionJob(const std::shared_ptr<IJob>& job);

 private:
  std::mutex filterLock_;  // guards what follows; nothing is called under it
  Proc proc_;
  std::set<JobKind> beginners_;
  std::shared_ptr<IJob> begun_;
};

}  // namespace vyr::ulmex
