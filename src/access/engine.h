// The interface of the access engine: the one object through which every session talks to its servers.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "access/client.h"
#include "access/job.h"
#include "access/values.h"

class CSysRSManager;

namespace vyr::ulmex {

// Finished jobs that a caller takes out itself.
class IJobQueue {
 public:
  virtual ~IJobQueue() = default;
  // Waits up to `wait` for a finished job; null when none came or the queue was closed.
  virtual std::shared_ptr<IJob> GetQueuedCompletionJob(std::chrono::milliseconds wait) = 0;
  virtual std::shared_ptr<IJob> PeekQueuedCompletionJob() const = 0;
};

// Called on the connection's own thread with each finished job and push that has no queue of its own: one
// connection's jobs come in their order. No lock of the engine is held.
using JobNotify = std::function<void(const std::shared_ptr<IJob>&)>;

class IEngine {
 public:
  virtual ~IEngine() = default;

  // False with the reason, in GBK, when the engine can't run.
  virtual bool StartupEx(std::string& reason) = 0;
  // Ends every job with an error and joins the engine's threads. Never call it from a job's completion.
  virtual void ShutDown(std::chrono::seconds wait) = 0;
  virtual void ClearupEx() = 0;

  // The first caller's function stays.
  virtual void setJobNotify(JobNotify notify) = 0;

  // Kinds: "CT_INET" quotes and services, "CT_5X" trading centres, "CT_5XH" trading over HTTP, "CT_RPC".
  // Null for any other kind. An unknown cluster gives a client of the first one.
  virtual std::shared_ptr<IClient> CreateClient(std::string_view kind, std::int32_t clusterId) = 0;
  virtual std::shared_ptr<IClient> QueryClient(std::string_view uniqueName) = 0;

  // Null without a client or for a class that the engine doesn't know. A job with a queue goes there when it ends.
  virtual std::shared_ptr<IJob> CreateJob(const std::shared_ptr<IClient>& client, std::string_view className,
                                          std::int32_t jobType, std::uint64_t jobData,
                                          const std::shared_ptr<IJobQueue>& queue = {}) = 0;
  // An existing queue of that name is given as it is.
  virtual std::shared_ptr<IJobQueue> CreateJobQueue(std::string_view name) = 0;
  virtual std::shared_ptr<IJobQueue> QueryJobQueue(std::string_view name) = 0;

  // "ConfigXml" (server list), "ProXY", "LogLv" ...; "Version", "Status", "BytesSend" ...
  virtual bool Set(std::string_view key, const Values& arguments = {}) = 0;
  virtual Values Get(std::string_view key) const = 0;

  // Threads of the core are started through it.
  virtual CSysRSManager& resourceManager() = 0;
};

}  // namespace vyr::ulmex
