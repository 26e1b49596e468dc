// Finished jobs that wait to be fetched by whoever asked for them.
#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>

#include "access/engine.h"

namespace vyr::ulmex {

class CTASkepJobQueue final : public IJobQueue {
 public:
  std::shared_ptr<IJob> GetQueuedCompletionJob(std::chrono::milliseconds wait) override;
  std::shared_ptr<IJob> PeekQueuedCompletionJob() const override;

  void PostQueuedCompletionJob(std::shared_ptr<IJob> job);

 private:
  mutable std::mutex lock_;  // guards what follows
  std::condition_variable changed_;
  std::deque<std::shared_ptr<IJob>> jobs_;
};

}  // namespace vyr::ulmex
