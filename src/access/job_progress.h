// Jobs whose answer comes in several packets, such as file transfers, tell how far they are.
//
//   if (auto* transfer = dynamic_cast<IJobProgress*>(job.get()))
//     transfer->SetJobNotify([](const IJob& job) { report(job.Get("TFSCurrSize"), job.Get("TFSFullSize")); });
#pragma once

#include <functional>

#include "access/job.h"

namespace vyr::ulmex {

class IJobProgress {
 public:
  // Called after each packet on the connection's thread, which waits for it; only there may the job be read before
  // its end.
  using Progress = std::function<void(const IJob&)>;
  // Before `Execute`.
  virtual void SetJobNotify(Progress progress) = 0;

 protected:
  ~IJobProgress() = default;
};

}  // namespace vyr::ulmex
