#include "access/engine/job_life.h"

#include <utility>

#include "access/client/cluster_client.h"
#include "access/client/peer.h"
#include "access/engine.h"
#include "access/engine/access_engine.h"
#include "access/engine/request_log.h"
#include "foundation/text/gbk.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

std::atomic<std::uint64_t> lastJobNumber = 0;

struct FlagKey {
  std::string_view name;
  std::uint16_t flag;
};
constexpr FlagKey kFlagKeys[] = {{"Composite", skep_flag::composite},
                                 {"Oneway", skep_flag::oneWay},
                                 {"Compress", skep_flag::compress},
                                 {"NoEncrypt", skep_flag::noCipher}};

std::string className(JobKind kind) { return std::string(classNameOf(kind)); }

}  // namespace

namespace vyr::ulmex {

JobError engineError(std::int32_t code, std::string_view text) {
  return {kEngineError, code, std::string(TClibStr::FromUTF8(text).view())};
}

JobError transportError(const SkepReport& report) {
  const int kind = int(report.result), code = int(report.error.code);
  TClibStr text = TClibStr::FromUTF8("通讯错误或者客户机错误(");
  text += TClibStr(STRPLH(), "%d:%d", kind, code);
  text += TClibStr::FromUTF8(")。");
  return {kind, code, std::string(text.view())};
}

}  // namespace vyr::ulmex

CTAOriginJob::CTAOriginJob(JobKind kind) : kind_(kind), number_(++lastJobNumber) {}

void CTAOriginJob::DelayConstruct(const std::shared_ptr<CTAEngine>& engine, const std::shared_ptr<CTAClient>& client,
                                  std::int32_t jobType, std::uint32_t flags, std::uint64_t jobData) {
  Reinit(engine, 0, flags, jobData);
  AttachCallers(client, client->GetPeerRef());
  jobType_ = jobType;
  timeout_ = client->jobTimeout();
}

void CTAOriginJob::SetJobQueue(const std::shared_ptr<IJobQueue>& queue) { queue_ = queue; }

std::optional<std::shared_ptr<IJobQueue>> CTAOriginJob::GetJobQueue() const {
  if (!queue_) return std::nullopt;
  return queue_->lock();
}

std::shared_ptr<CTAEngine> CTAOriginJob::ownEngine() const {
  return std::static_pointer_cast<CTAEngine>(GetCliModel());
}
std::shared_ptr<CTAClient> CTAOriginJob::ownClient() const { return std::static_pointer_cast<CTAClient>(GetClient()); }
std::shared_ptr<CTAPeer> CTAOriginJob::ownPeer() const { return std::static_pointer_cast<CTAPeer>(GetPeer()); }
std::shared_ptr<IClient> CTAOriginJob::client() const { return ownClient(); }

// --- parameters ---

bool CTAOriginJob::setFlag(std::string_view key, const Values& arguments) {
  for (const FlagKey& each : kFlagKeys) {
    if (key != each.name) continue;
    const bool on = textAt(arguments, 0).starts_with('Y');
    requestFlags_ = std::uint16_t(on ? requestFlags_ | each.flag : requestFlags_ & ~each.flag);
    return true;
  }
  return false;
}

bool CTAOriginJob::Set(std::string_view key, const Values& arguments) {
  if (setFlag(key, arguments)) return true;
  const std::string text = textAt(arguments, 0);
  const std::int64_t number = numberAt(arguments, 0);
  if (key == "Option" || key == "Body") {
    if (!text.empty()) (key == "Option" ? option_ : body_) = text;
    return true;
  }
  if (key == "JobType") return jobType_ = std::int32_t(number), true;
  if (key == "JobDataString") return dataString_ = text, true;
  if (key == "JobTimeOut") return timeout_ = std::uint32_t(number), true;
  if (key == "ErrType") return setError({std::int32_t(number), error_.code, error_.info}), true;
  if (key == "ErrCode") return setError({error_.type, std::int32_t(number), error_.info}), true;
  if (key == "ErrInfo") return setError({error_.type, error_.code, text}), true;
  UlmexLog(5, "%s::_set NOT FOUND %s", className(kind_).c_str(), std::string(key).c_str());
  return false;
}

Values CTAOriginJob::Get(std::string_view key) const {
  if (key == "Option") return {option_};
  if (key == "Body") return {body_};
  if (key == "FragNo") return {std::int64_t(fragment_)};
  if (key == "JobType") return {std::int64_t(jobType_)};
  if (key == "JobDataString") return {dataString_};
  if (key == "ErrType") return {std::int64_t(error_.type)};
  if (key == "ErrCode") return {std::int64_t(error_.code)};
  if (key == "ErrInfo") return {error_.info};
  if (key == "JobFlag") return {std::int64_t(GetJobOpt())};
  if (key == "JobData") return {std::int64_t(GetJobData())};
  if (key == "ObjClsName") return {className(kind_)};
  UlmexLog(5, "%s::_get NOT FOUND %s", className(kind_).c_str(), std::string(key).c_str());
  return {};
}

void CTAOriginJob::setError(JobError error) {
  error_ = std::move(error);
  SetResult(std::uint32_t(error_.type), std::uint32_t(error_.code), TClibStr(std::string_view(error_.info)));
}

// --- the way of a job ---

void CTAOriginJob::Execute() { PostTrackedCommand(kStartJob); }

void CTAOriginJob::OnCommand(std::int32_t command, bool shuttingDown) {
  if (IsCompleted() || shuttingDown) return;  // at shutdown the transport completes the job
  if (command == kCancelJob) return Fail(kCancelled, "作业已取消");
  if (command == kJobTimedOut) return Fail(kTimedOut, "作业已超时");
  if (command != kStartJob) return OnOtherCommand(command);

  // The client may have another connection than when the job was made.
  const std::shared_ptr<CTAClient> client = ownClient();
  const std::shared_ptr<CTAPeer> peer = client->peer();
  AttachCallers(client, peer);
  const bool connected = peer && peer->GetState() == SkepState::connected;
  if (NeedsConnection() && !connected && !client->IsConnectionless()) return Fail(kNotConnected, "连接未建立");
  BuildRequest();
}

void CTAOriginJob::OnTransaction(CSkepPeer& peer, SkepReport& report) {
  if (IsCompleted()) return;
  const bool justSent = report.transaction->kind == SkepKind::request && !report.failed() && !report.answer;
  if (justSent) return;
  if (!report.answer || report.answer->percent >= kLastMark) std::erase(serials_, report.transaction->serial);
  ParseAnswer(static_cast<CTAPeer&>(peer), report);
}

bool CTAOriginJob::SendRequest(const Request& request) {
  const std::shared_ptr<CTAPeer> peer = ownPeer();
  auto transaction = peer ? peer->AllocTransaction(request) : nullptr;
  if (!transaction) return Fail(kNoTransaction, "事务内存不足。"), false;
  return SendTransaction(*peer, std::move(transaction));
}

bool CTAOriginJob::SendTransaction(CTAPeer& peer, std::shared_ptr<SkepTransaction> transaction,
                                   std::uint16_t extraFlags) {
  transaction->flags |= requestFlags_ | extraFlags;
  serials_.push_back(transaction->serial);
  if (UlmexLogWants(4)) {
    UlmexLog(4, "发送作业 %s, %llu, tid:%u, %s, len=%zu", className(kind_).c_str(), (unsigned long long)number_,
             transaction->serial, GetJobIdText().c_str(), transaction->request.packet.size());
  }
  return peer.SendTransaction(std::move(transaction), std::static_pointer_cast<CTAOriginJob>(shared_from_this()));
}

bool CTAOriginJob::DecodeAnswer(CTAPeer& peer, SkepReport& report, JobError& error) {
  if (report.failed() || !report.answer) {
    error = transportError(report);
    return false;
  }
  if (!peer.KeepsItsCipher(*report.transaction, *report.answer) || !peer.DecodeAnswerPacket(*report.answer)) {
    error = engineError(kUnreadableAnswer, "数据解包错误。");
    return false;
  }
  auto refusal = peer.family().CheckAnswer(report.transaction->command, report.answer->packet);
  if (refusal) error = std::move(*refusal);
  return !refusal;
}

void CTAOriginJob::RenewTime() {
  if (const auto model = GetCliModel()) model->RenewJob(std::static_pointer_cast<CSkepJob>(shared_from_this()));
}

void CTAOriginJob::Fail(const JobError& error) {
  CompleteWithResult(std::uint32_t(error.type), std::uint32_t(error.code), TClibStr(std::string_view(error.info)));
}

void CTAOriginJob::DeliverResult() {
  const SkepJobResult result = GetResult();
  error_ = {std::int32_t(result.kind), std::int32_t(result.code), std::string(result.message.view())};
  // Nobody waits any more for the answers that are still to come.
  if (const auto peer = ownPeer())
    for (const std::uint32_t serial : std::exchange(serials_, {})) peer->CancelTransaction(serial);
  OnEnd();
  if (error_.failed()) {
    UlmexLog(1, "Job %s, %llu, %s, ErrType=%d, ErrCode=%d, ErrInfo=%s", className(kind_).c_str(),
             (unsigned long long)number_, GetJobIdText().c_str(), error_.type, error_.code,
             clibMultiByteToUtf8(error_.info).c_str());
  } else if (UlmexLogWants(4)) {
    UlmexLog(4, "接收作业 %s, %llu, Option len=%zu, Data len=%zu", className(kind_).c_str(),
             (unsigned long long)number_, option_.size(), body_.size());
  }
  // Detach the peer, so that holding the finished job doesn't keep the connection alive.
  AttachCallers(GetClient(), nullptr);
  CSkepJob::DeliverResult();
}

// --- jobs with one request ---

std::optional<AnswerParts> CTABinaryJob::ReadPacket(CTAPeer& peer, SkepReport& report) {
  JobError error;
  if (!DecodeAnswer(peer, report, error)) return Fail(error), std::nullopt;
  lastCommand_ = report.answer->answerCode;
  fragment_ = report.answer->percent;
  return peer.family().GetAnswerParts(report.answer->packet);
}

void CTABinaryJob::TellProgress() const {
  if (progress_) progress_(*this);
}

void CTABinaryJob::ParseAnswer(CTAPeer& peer, SkepReport& report) {
  const std::optional<AnswerParts> parts = ReadPacket(peer, report);
  if (!parts) return;
  TakePart(*parts, !hasAnswer_);
  hasAnswer_ = true;
  TellProgress();
  if (fragment_ < kLastMark) return;
  if (const auto judgement = JudgeAnswer())
    Fail(*judgement);
  else
    CompleteOK();
}

void CTABinaryJob::TakePart(const AnswerParts& parts, bool isFirst) {
  if (!isFirst) return;
  option_ = parts.option;
  body_ = parts.body;
}

Values CTABinaryJob::Get(std::string_view key) const {
  return key == "LastCmdNo" ? Values{std::int64_t(lastCommand_)} : CTAOriginJob::Get(key);
}
