// The life of a job: it is started on its client's thread, sends its request there, hears of the answer there, and is
// completed exactly once: with the answer, an error, a cancellation or because its time is over.
//
// `CTAOriginJob` gives every job its parameters and its end; `CTABinaryJob` is for jobs that send one request and
// collect its answer. A class of jobs derives from it and says what it sends:
//
//   class CTAJob_Version : public CTABinaryJob {
//     void BuildRequest() override { SendRequest({.command = 9909, .body = ...}); }
//   };
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "access/client/packet_headers.h"
#include "access/job.h"
#include "access/job_progress.h"
#include "net/skep/job.h"

class CTAClient;
class CTAEngine;
class CTAPeer;

namespace vyr::ulmex {
class IJobQueue;
}

namespace vyr::ulmex {

// What a job sends.
struct Request {
  std::uint16_t command = 0;
  std::string_view option = {}, body = {};
  std::uint8_t cipherLevel = 0;  // as an identity's `encryptLv`
  std::uint16_t flags = 0;       // skep_flag
};

// Commands that reach a job on its thread.
constexpr std::int32_t kStartJob = 1000, kCancelJob = 1001, kJobTimedOut = 1002;

// An error of the engine; the text is UTF-8.
JobError engineError(std::int32_t code, std::string_view text);
// How a request ended that got no answer.
JobError transportError(const SkepReport& report);

}  // namespace vyr::ulmex

class CTAOriginJob : public CSkepJob, public vyr::ulmex::IJob {
 public:
  explicit CTAOriginJob(vyr::ulmex::JobKind kind);

  // By the engine, before anybody else has the job.
  void DelayConstruct(const std::shared_ptr<CTAEngine>& engine, const std::shared_ptr<CTAClient>& client,
                      std::int32_t jobType, std::uint32_t flags, std::uint64_t jobData);
  // Where the job goes when it ends. If that queue is gone by then, the job is dropped.
  void SetJobQueue(const std::shared_ptr<vyr::ulmex::IJobQueue>& queue);
  std::optional<std::shared_ptr<vyr::ulmex::IJobQueue>> GetJobQueue() const;  // nothing: it never had one

  // --- IJob ---
  // Set: "Option", "Body", "JobType", "JobDataString", "ErrType", "ErrCode", "ErrInfo", "JobTimeOut" in milliseconds;
  //   "Composite", "Oneway", "Compress", "NoEncrypt": on when the text begins with Y.
  // Get: the same, and "FragNo", "JobFlag", "JobData", "ObjClsName".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;
  void Execute() override;
  void Cancel() override { PostCommand(vyr::ulmex::kCancelJob); }
  vyr::ulmex::JobKind kind() const override { return kind_; }
  std::uint64_t number() const override { return number_; }
  std::shared_ptr<vyr::ulmex::IClient> client() const override;
  std::uint64_t jobData() const override { return GetJobData(); }
  std::int32_t jobType() const override { return jobType_; }
  void setJobType(std::int32_t type) override { jobType_ = type; }
  const vyr::ulmex::JobError& error() const override { return error_; }
  void setError(vyr::ulmex::JobError error) override;
  std::string_view name() const override { return {}; }
  std::string_view option() const override { return option_; }
  std::string_view body() const override { return body_; }
  void setBody(std::string body) override { body_ = std::move(body); }

  std::shared_ptr<CTAEngine> ownEngine() const;
  std::shared_ptr<CTAClient> ownClient() const;
  std::shared_ptr<CTAPeer> ownPeer() const;

  // --- CSkepJob ---
  void OnCommand(std::int32_t command, bool shuttingDown) override;
  void OnTransaction(CSkepPeer& peer, SkepReport& report) override;
  void OnJobTimeout() override { PostCommand(vyr::ulmex::kJobTimedOut); }
  std::chrono::milliseconds GetJobTimeout() const override { return std::chrono::milliseconds(timeout_); }
  void DeliverResult() override;

 protected:
  // All of these run on the job's thread, and never after its end.
  virtual bool NeedsConnection() const { return true; }
  virtual void BuildRequest() {}
  // What came back, with success or without. It isn't decoded.
  virtual void ParseAnswer(CTAPeer& /*peer*/, SkepReport& /*report*/) {}
  virtual void OnOtherCommand(std::int32_t /*command*/) {}
  // The job has ended, however it did; before anybody hears of it.
  virtual void OnEnd() {}

  // Ends the job when the request can't be made. False then.
  bool SendRequest(const vyr::ulmex::Request& request);
  bool SendTransaction(CTAPeer& peer, std::shared_ptr<SkepTransaction> transaction, std::uint16_t extraFlags = 0);
  // The decoded and checked answer; nothing when it isn't a good one: `error` tells why.
  static bool DecodeAnswer(CTAPeer& peer, SkepReport& report, vyr::ulmex::JobError& error);

  // For jobs that may take any time as long as they make progress: restarts the time-out.
  void RenewTime();

  void Fail(const vyr::ulmex::JobError& error);
  void Fail(std::int32_t code, std::string_view text) { Fail(vyr::ulmex::engineError(code, text)); }

  // What names the job in the log.
  virtual std::string GetJobIdText() const { return {}; }

  std::string option_, body_;
  std::uint16_t requestFlags_ = 0;  // skep_flag
  std::int32_t fragment_ = 0;       // mark of the last packet taken in

 private:
  bool setFlag(std::string_view key, const vyr::Values& arguments);

  const vyr::ulmex::JobKind kind_;
  const std::uint64_t number_;
  std::atomic<std::int32_t> jobType_ = 0;
  std::atomic<std::uint32_t> timeout_ = 10'000;
  vyr::ulmex::JobError error_;
  std::string dataString_;
  std::optional<std::weak_ptr<vyr::ulmex::IJobQueue>> queue_;
  std::vector<std::uint32_t> serials_;  // of the requests that are under way
};

class CTABinaryJob : public CTAOriginJob, public vyr::ulmex::IJobProgress {
 public:
  using CTAOriginJob::CTAOriginJob;

  void SetJobNotify(Progress progress) override { progress_ = std::move(progress); }

  vyr::Values Get(std::string_view key) const override;  // also "LastCmdNo"

 protected:
  void ParseAnswer(CTAPeer& peer, SkepReport& report) override;
  // One packet of the answer. Usually the first becomes option and body of the job; later ones are counted only.
  virtual void TakePart(const vyr::ulmex::AnswerParts& parts, bool isFirst);
  // The answer is complete: whether it is a good one.
  virtual std::optional<vyr::ulmex::JobError> JudgeAnswer() { return std::nullopt; }
  // The first steps of `ParseAnswer`. Nothing when the job has failed over the packet.
  std::optional<vyr::ulmex::AnswerParts> ReadPacket(CTAPeer& peer, SkepReport& report);
  void TellProgress() const;

 private:
  Progress progress_;
  bool hasAnswer_ = false;
  std::uint16_t lastCommand_ = 0;
};
