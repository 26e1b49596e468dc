// The interface of a job: one request to a server with its parameters, and its one answer.
//
// A job is made by the engine for a client, filled, executed once, and completed once: with an answer, an
// error, a time-out or a cancellation. Whoever waits for it always hears of it. Parameters are set before
// `Execute`; results are read after the completion and then never change, so that any thread may read them.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "access/job_kinds.h"
#include "access/values.h"

namespace vyr::ulmex {

class IClient;

// How a job ended. Type 0 is success; `info` is GBK.
struct JobError {
  std::int32_t type = 0;
  std::int32_t code = 0;
  std::string info;

  bool failed() const { return type != 0; }
  bool operator==(const JobError&) const = default;
};

// Error type and codes that the engine itself gives; the transport and the servers have their own.
inline constexpr std::int32_t kEngineError = 7;
enum EngineErrorCode : std::int32_t {
  kCancelled = 10000,
  kTimedOut = 10001,
  kNoTransaction = 10002,
  kAlreadyConnected = 10004,
  kNotConnected = 10005,
  kNotAllowed = 10006,
  kUnreadableAnswer = 10013,
};

class IJob {
 public:
  virtual ~IJob() = default;

  // Named parameters and results; each class has keys of its own beside the common ones. `Set` gives false,
  // with a log line, for a key that the class doesn't know. `Get` gives nothing for a value that the job
  // doesn't carry.
  virtual bool Set(std::string_view key, const Values& arguments = {}) = 0;
  virtual Values Get(std::string_view key) const = 0;

  virtual void Execute() = 0;
  virtual void Cancel() = 0;  // changes nothing once the job has completed

  virtual JobKind kind() const = 0;
  virtual std::uint64_t number() const = 0;  // never used twice while the program runs: waiting lists key by it
  virtual std::shared_ptr<IClient> client() const = 0;

  // Given by the caller at creation and handed back unchanged.
  virtual std::uint64_t jobData() const = 0;

  // 2 login and connection, 5 requests of the application, 7 empty jobs.
  virtual std::int32_t jobType() const = 0;
  virtual void setJobType(std::int32_t type) = 0;

  virtual const JobError& error() const = 0;
  virtual void setError(JobError error) = 0;  // for whoever answers a job in place of a server

  // The name of a named call, "" for other kinds.
  virtual std::string_view name() const = 0;

  // Request before the answer, answer after it. Valid as long as the job.
  virtual std::string_view option() const = 0;
  virtual std::string_view body() const = 0;
  virtual void setBody(std::string body) = 0;
};

}  // namespace vyr::ulmex
