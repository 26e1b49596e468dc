#include "net/skep/job.h"

#include <utility>

#include "foundation/text/gbk_steps.h"
#include "net/skep/client.h"
#include "net/skep/client_model.h"
#include "net/skep/peer.h"

namespace {

constexpr size_t kLongestMessage = 1023;

// `owned` and `waitable` exclude each other.
uint32_t settled(uint32_t flags) { return flags & skep_job::waitable ? flags & ~skep_job::owned : flags; }

TClibStr shortened(const TClibStr& message) {
  const std::string_view text = message;
  if (text.size() <= kLongestMessage) return message;
  size_t end = 0;
  for (size_t next; (next = end + foundation::gbkCharacterSize(text, end)) <= kLongestMessage; end = next) {
  }
  return TClibStr(text.substr(0, end));
}

}  // namespace

CSkepJob::CSkepJob(std::shared_ptr<CSkepCliModel> model, uint32_t type, uint32_t flags, uint64_t value)
    : model_(std::move(model)), type_(type), flags_(settled(flags)), value_(value) {}

void CSkepJob::Reinit(std::shared_ptr<CSkepCliModel> model, uint32_t type, uint32_t flags, uint64_t value) {
  const std::lock_guard guard(lock_);
  model_ = std::move(model);
  type_ = type;
  flags_ = settled((flags & ~skep_job::waitable) | (flags_ & skep_job::waitable));
  value_ = value;
}

void CSkepJob::ModifyJobOpt(uint32_t clear, uint32_t set) {
  const std::lock_guard guard(lock_);
  flags_ = (flags_ & ~(clear & ~skep_job::waitable)) | (set & ~skep_job::waitable);
}

void CSkepJob::AttachCallers(std::shared_ptr<CSkepClient> client, std::shared_ptr<CSkepPeer> peer) {
  // The former callers are released after the lock is left.
  const std::lock_guard guard(lock_);
  if (client)
    key_ = client->GetClientNumber();
  else if (peer)
    key_ = peer->GetPeerNumber();
  client_.swap(client);
  peer_.swap(peer);
}

std::shared_ptr<CSkepCliModel> CSkepJob::GetCliModel() const {
  const std::lock_guard guard(lock_);
  return model_;
}

std::shared_ptr<CSkepClient> CSkepJob::GetClient() const {
  const std::lock_guard guard(lock_);
  return client_;
}

std::shared_ptr<CSkepPeer> CSkepJob::GetPeer() const {
  const std::lock_guard guard(lock_);
  return peer_;
}

uint32_t CSkepJob::GetJobType() const {
  const std::lock_guard guard(lock_);
  return type_;
}

uint32_t CSkepJob::GetJobOpt() const {
  const std::lock_guard guard(lock_);
  return flags_;
}

uint64_t CSkepJob::GetJobData() const {
  const std::lock_guard guard(lock_);
  return value_;
}

uint32_t CSkepJob::GetJobKey() const {
  const std::lock_guard guard(lock_);
  return key_;
}

void CSkepJob::PostCommand(int32_t command) {
  if (const auto model = GetCliModel())
    model->PostJobCommand(std::static_pointer_cast<CSkepJob>(shared_from_this()), command);
  else
    FailWithError(skep_error::stopped, CSkepCliModel::SkepErrorText(skep_error::stopped));
}

void CSkepJob::PostTrackedCommand(int32_t command) {
  if (const auto model = GetCliModel()) model->TrackJob(std::static_pointer_cast<CSkepJob>(shared_from_this()));
  PostCommand(command);
}

void CSkepJob::SetResult(uint32_t kind, uint32_t code, const TClibStr& message) {
  const std::lock_guard guard(lock_);
  if (!completed_) result_ = {kind, code, shortened(message)};
}

bool CSkepJob::CompleteWithResult(uint32_t kind, uint32_t code, const TClibStr& message) {
  const SkepJobResult result{kind, code, shortened(message)};
  return complete(&result);
}

bool CSkepJob::Complete() { return complete(nullptr); }

bool CSkepJob::complete(const SkepJobResult* result) {
  const auto self = std::static_pointer_cast<CSkepJob>(shared_from_this());
  {
    const std::lock_guard guard(lock_);
    if (std::exchange(completed_, true)) return false;
    if (result) result_ = *result;
  }
  if (const auto model = GetCliModel())
    model->PostJobDone(self);
  else
    DeliverResult();
  return true;
}

bool CSkepJob::IsCompleted() const {
  const std::lock_guard guard(lock_);
  return completed_;
}

SkepJobResult CSkepJob::GetResult() const {
  const std::lock_guard guard(lock_);
  return result_;
}

bool CSkepJob::WaitForResult(int ms) {
  std::unique_lock lock(lock_);
  const auto delivered = [this] { return delivered_; };
  if (ms >= 0) return delivery_.wait_for(lock, std::chrono::milliseconds(ms), delivered);
  delivery_.wait(lock, delivered);
  return true;
}

void CSkepJob::OnJobTimeout() {
  FailWithError(skep_error::timedOut, CSkepCliModel::SkepErrorText(skep_error::timedOut));
}

void CSkepJob::DeliverResult() {
  const auto self = std::static_pointer_cast<CSkepJob>(shared_from_this());
  if (const auto model = GetCliModel()) {
    if (GetJobOpt() & skep_job::owned)
      model->OnOwnedJobDone(self);
    else
      model->OnJobDone(self);
  }
  const std::lock_guard guard(lock_);
  delivered_ = true;
  delivery_.notify_all();
}

void CSkepJobQueue::PostQueuedCompletionJob(std::shared_ptr<CSkepJob> job) {
  {
    const std::lock_guard guard(lock_);
    if (closed_ || !job) return;
    jobs_.push_back(std::move(job));
  }
  changed_.notify_one();
}

void CSkepJobQueue::Close() {
  {
    const std::lock_guard guard(lock_);
    closed_ = true;
  }
  changed_.notify_all();
}

void CSkepJobQueue::Clear() {
  std::deque<std::shared_ptr<CSkepJob>> jobs;  // released after the lock is left
  const std::lock_guard guard(lock_);
  jobs.swap(jobs_);
}

std::shared_ptr<CSkepJob> CSkepJobQueue::Wait(int ms, uint32_t* error) {
  std::unique_lock lock(lock_);
  const auto ready = [this] { return closed_ || !jobs_.empty(); };
  if (ms < 0)
    changed_.wait(lock, ready);
  else
    changed_.wait_for(lock, std::chrono::milliseconds(ms), ready);
  if (error) *error = closed_ ? kClosed : jobs_.empty() ? kTimedOut : 0;
  if (closed_ || jobs_.empty()) return nullptr;
  std::shared_ptr<CSkepJob> job = std::move(jobs_.front());
  jobs_.pop_front();
  return job;
}
