// Jobs that somebody sent and waits for, each with the context that its answer needs.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <utility>

#include "access/job.h"

namespace vyr::mobile {

// Keyed by the job's number, which no later job gets. Any thread may call.
template <typename Context>
class PendingJobs {
 public:
  // Enter a job before it is sent: its answer may come first.
  void add(const ulmex::IJob& job, Context context) {
    const std::lock_guard held(lock_);
    contexts_.insert_or_assign(job.number(), std::move(context));
  }
  // Nothing for a job of somebody else. Each job is taken once.
  std::optional<Context> take(const ulmex::IJob& job) {
    const std::lock_guard held(lock_);
    auto entry = contexts_.extract(job.number());
    return entry ? std::optional<Context>(std::move(entry.mapped())) : std::nullopt;
  }

 private:
  std::mutex lock_;
  std::unordered_map<std::uint64_t, Context> contexts_;
};

}  // namespace vyr::mobile
