// A unit of work: it is posted to a thread of the client model, sends and hears there, and is completed once.
// Its result then goes to the model and from there into a queue, where the user collects finished jobs.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <string_view>

#include "net/skep/transaction.h"

class CSkepClient;
class CSkepCliModel;

namespace skep_job {
// Flags; higher bits are free for the classes above.
constexpr uint32_t owned = 1;     // nobody collects it: the result goes to `OnOwnedJobDone`
constexpr uint32_t waitable = 2;  // somebody waits for the job itself; excludes `owned`
// Kinds of results.
constexpr uint32_t success = 0;
constexpr uint32_t failure = 7;
}  // namespace skep_job

struct SkepJobResult {
  uint32_t kind = skep_job::success;
  uint32_t code = 0;
  TClibStr message = {};  // at most 1023 bytes

  bool operator==(const SkepJobResult&) const = default;
};

// Made with make_shared. A job that was posted or waits for an answer is kept alive by that.
class CSkepJob : public CSkepCaller {
 public:
  explicit CSkepJob(std::shared_ptr<CSkepCliModel> model = {}, uint32_t type = 0, uint32_t flags = 0,
                    uint64_t value = 0);

  // For a job that was made before its model was known.
  void Reinit(std::shared_ptr<CSkepCliModel> model, uint32_t type, uint32_t flags, uint64_t value);
  // `waitable` is decided at the construction and stays.
  void ModifyJobOpt(uint32_t clear, uint32_t set);
  // The job goes to the client's thread, or without a client to the peer's.
  void AttachCallers(std::shared_ptr<CSkepClient> client, std::shared_ptr<CSkepPeer> peer);

  std::shared_ptr<CSkepCliModel> GetCliModel() const;
  std::shared_ptr<CSkepClient> GetClient() const;
  std::shared_ptr<CSkepPeer> GetPeer() const;
  uint32_t GetJobType() const;
  uint32_t GetJobOpt() const;
  uint64_t GetJobData() const;
  uint32_t GetJobKey() const;

  // `OnCommand` is called with it on the job's thread. The tracked form also starts the job's time. Without a running
  // model the job fails at once.
  void PostCommand(int32_t command);
  void PostTrackedCommand(int32_t command);

  // Writes the result without completing. All others complete the job: the first one counts, later ones change
  // nothing. The message is a finished text, whoever wrote it.
  void SetResult(uint32_t kind, uint32_t code, const TClibStr& message);
  bool CompleteWithResult(uint32_t kind, uint32_t code, const TClibStr& message);
  bool FailWithError(uint32_t code, const TClibStr& message) {
    return CompleteWithResult(skep_job::failure, code, message);
  }
  bool CompleteWithCode(uint32_t code, const TClibStr& message) {
    return CompleteWithResult(skep_job::success, code, message);
  }
  bool CompleteOK(const TClibStr& message = {}) { return CompleteWithCode(0, message); }
  bool Complete();  // with the result that was set

  bool IsCompleted() const;
  SkepJobResult GetResult() const;
  // False when it wasn't delivered in time. Milliseconds; -1 waits without limit. Never on the job's own thread.
  bool WaitForResult(int ms);

  // `shuttingDown`: the model ends. Whatever this does, the job is completed afterwards.
  virtual void OnCommand(int32_t /*command*/, bool /*shuttingDown*/) {}
  // Tracked for longer than it may take; on the timer's thread.
  virtual void OnJobTimeout();
  // How long that is; never longer than the model's job time-out. 0: as long as that.
  virtual std::chrono::milliseconds GetJobTimeout() const { return {}; }
  // The model ends, and the job hasn't.
  virtual void OnAbandon() {}
  // Once, on the job's thread, after the completion.
  virtual void DeliverResult();

 private:
  bool complete(const SkepJobResult* result);

  mutable std::mutex lock_;  // guards what follows; nothing is called under it
  std::shared_ptr<CSkepCliModel> model_;
  std::shared_ptr<CSkepClient> client_;
  std::shared_ptr<CSkepPeer> peer_;
  uint32_t type_;
  uint32_t flags_;
  uint64_t value_;
  uint32_t key_ = 0;
  SkepJobResult result_;
  bool completed_ = false;
  bool delivered_ = false;
  std::condition_variable delivery_;
};

// Finished jobs, oldest first. Once closed it takes and gives nothing any more.
class CSkepJobQueue {
 public:
  static constexpr uint32_t kClosed = 17000;
  static constexpr uint32_t kTimedOut = 17010;

  CSkepJobQueue() = default;
  virtual ~CSkepJobQueue() = default;
  CSkepJobQueue(const CSkepJobQueue&) = delete;
  CSkepJobQueue& operator=(const CSkepJobQueue&) = delete;

  virtual void PostQueuedCompletionJob(std::shared_ptr<CSkepJob> job);
  void Close();
  void Clear();
  // Waits for a job for `ms` milliseconds (-1: without limit); null with one of the errors above.
  std::shared_ptr<CSkepJob> Wait(int ms, uint32_t* error = nullptr);

 private:
  std::mutex lock_;  // guards what follows
  std::condition_variable changed_;
  std::deque<std::shared_ptr<CSkepJob>> jobs_;
  bool closed_ = false;
};
