#include "sessions/service.h"

#include "foundation/config/json/json_value.h"
#include "ix/record.h"
#include "sessions/core.h"

using namespace vyr::mobile;
using vyr::ulmex::IJob;

namespace {

constexpr std::int32_t kRequestJob = 5;
constexpr std::size_t kLongestLocalName = 31;

// Names come from the program itself and are ASCII.
std::string localName(std::string_view name) { return ("Local:" + std::string(name)).substr(0, kLongestLocalName); }

std::string recordBody(const std::string& name, const std::string& content, const std::string& contentType,
                       const vyr::ulmex::JobError& error) {
  CIXCommon request;
  request.CreateStructToNodeWrite(name, 256);
  request.ModifyPkgOpt(ix::option::keys, 0);
  CIXCommon answer;
  answer.CreateStructToHostWrite(name, 1024, request.GetOptions());
  answer.ModifyAccessOpt(ix::access::growing, 0);
  answer.ModifyPkgOpt(0, ix::option::fieldInfos);
  answer.AddField("Content");
  answer.AddField("ContentType");
  answer.AddItemValue(content);
  answer.AddItemValue(contentType);
  answer.AddEOL();
  answer.SetReturn(error.code, error.info, 1);
  return std::string(answer.GetBuffer().c_str(), answer.GetBufferSize());
}

std::string jsonBody(const JsonHandle& content, const std::string& contentType, const vyr::ulmex::JobError& error) {
  const JsonHandle object = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  clibJsonSetChild(object, "ErrorCode", clibJsonNewInt(error.code));
  clibJsonSetChild(object, "ErrorInfo", clibJsonNewString(TClibStr(std::string_view(error.info))));
  clibJsonSetChild(object, "ContentType", clibJsonNewString(TClibStr(std::string_view(contentType))));
  clibJsonSetChild(object, "Content", content);
  const TClibStr text = clibJsonToText(object);
  return std::string(text.c_str(), std::size_t(text.GetLength()) + 1);
}

}  // namespace

CDataServiceBase::CDataServiceBase(const std::shared_ptr<IMBClient>& client, IAppCore& core, std::string_view name,
                                   std::int32_t kind)
    : CEventHookBase(name, kind), core_(core), client_(client) {}

std::int32_t CDataServiceBase::Set(std::string_view key, const vyr::Values&) { return key == "SetAnsFormat" ? 0 : 1; }

std::shared_ptr<IMBClient> CDataServiceBase::client() const {
  const std::lock_guard held(lock_);
  return client_.lock();
}

std::shared_ptr<ISession> CDataServiceBase::session() const {
  const auto context = client();
  return context ? context->GetSession() : nullptr;
}

std::int32_t CDataServiceBase::NextSequence() { return core_.NextSequence(); }

void CDataServiceBase::SetCurClient(const std::shared_ptr<IMBClient>& client) {
  std::shared_ptr<IMBClient> before;
  {
    const std::lock_guard held(lock_);
    before = client_.lock();
    client_ = client;
    if (before == client || hearsAll_) return;
  }
  if (before) before->GetSession()->RemoveEventHook(this);
  if (client) client->GetSession()->AddEventHook(shared_from_this());
}

void CDataServiceBase::HearAllSessions() {
  {
    const std::lock_guard held(lock_);
    hearsAll_ = true;
  }
  core_.AddEventHook(shared_from_this());
}

void CDataServiceBase::OnRegistered() {
  if (const auto own = session()) own->AddEventHook(shared_from_this());
}

SubmitResult CDataServiceBase::SubmitJob(const Job& job, std::uint64_t context) {
  const auto through = session();
  if (!through) return SubmitResult::refused;
  pendingJobs_.add(*job, context);
  const SubmitResult result = through->SubmitJob(job);
  if (result != SubmitResult::sent) pendingJobs_.take(*job);
  return result;
}

HookResult CDataServiceBase::OnJobAnswer(ISession& session, const SessionMessage& message) {
  if (!message.job) return HookResult::pass;
  const auto context = pendingJobs_.take(*message.job);
  if (!context) return HookResult::pass;
  if (!client()) {
    const auto context = core_.FindClientBySession(session);
    const std::lock_guard held(lock_);
    client_ = context;
  }
  const IJob& job = *message.job;
  if (!job.error().failed())
    OnJobSuccess(job, *context);
  else if (!OnJobError(job, *context))
    PostLocalNotify({.error = {job.error().type, job.error().type, job.error().info}});
  return HookResult::taken;
}

void CDataServiceBase::PostLocalNotify(const LocalAnswer& answer) {
  const auto through = session();
  const Job job = through ? through->CreateJob("CTAJob_InetTQL", jobData, kRequestJob) : nullptr;
  if (!job) return;
  const std::string name = localName(answer.name.empty() ? GetName() : answer.name);
  const JsonHandle nothing = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  const JsonHandle content = answer.content ? answer.content : nothing;
  job->Set("Name", {name});
  if (answer.error.failed()) job->setError(answer.error);
  job->setBody(answersAsRecord
                   ? recordBody(name, std::string(clibJsonGetString(content).view()), answer.contentType, answer.error)
                   : jsonBody(answer.error.code == 0 ? content : nothing, answer.contentType, answer.error));
  through->PostMessage({MessageKind::answer, through, job});
}
