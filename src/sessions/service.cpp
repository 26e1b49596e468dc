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

// Stays hooked to the sessions that a service has left, for the answers that it still waits for.
class CDataServiceBase::LateAnswers : public CEventHookBase {
 public:
  explicit LateAnswers(const std::shared_ptr<CDataServiceBase>& service)
      : CEventHookBase(service->GetName(), service->GetKind()), service_(service) {}

  HookResult OnJobAnswer(ISession&, const SessionMessage& message) override {
    const auto service = service_.lock();
    return service ? service->takeOwnAnswer(message) : HookResult::pass;
  }

 private:
  const std::weak_ptr<CDataServiceBase> service_;
};

CDataServiceBase::CDataServiceBase(const std::shared_ptr<IMBClient>& client, IAppCore& core, std::string_view name,
                                   std::int32_t kind)
    : CEventHookBase(name, kind), core_(core), client_(client) {}

std::int32_t CDataServiceBase::Set(std::string_view key, const vyr::Values&) { return key == "SetAnsFormat" ? 0 : 1; }

int CDataServiceBase::publicSetting(std::string_view key) const {
  const auto settings = core_.GetSystemCfg();
  return settings ? settings->GetInt("Public", key) : 0;
}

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
    if (!lateAnswers_) lateAnswers_ = std::make_shared<LateAnswers>(shared_from_this());
  }
  if (before) {
    before->GetSession()->AddEventHook(lateAnswers_);
    before->GetSession()->RemoveEventHook(this);
  }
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
  return through ? SubmitJob(*through, job, context) : SubmitResult::refused;
}

SubmitResult CDataServiceBase::SubmitJob(ISession& through, const Job& job, std::uint64_t context) {
  pendingJobs_.add(*job, context);
  const SubmitResult result = through.SubmitJob(job);
  if (result != SubmitResult::sent) pendingJobs_.take(*job);
  return result;
}

HookResult CDataServiceBase::OnJobAnswer(ISession& session, const SessionMessage& message) {
  if (!client()) {
    const auto context = core_.FindClientBySession(session);
    const std::lock_guard held(lock_);
    if (client_.expired() && hearsAll_) client_ = context;
  }
  return takeOwnAnswer(message);
}

HookResult CDataServiceBase::takeOwnAnswer(const SessionMessage& message) {
  const auto context = message.job ? pendingJobs_.take(*message.job) : std::nullopt;
  if (!context) return HookResult::pass;
  endJob(*message.job, *context);
  return HookResult::taken;
}

void CDataServiceBase::endJob(const IJob& job, std::uint64_t context) {
  if (!job.error().failed())
    OnJobSuccess(job, context);
  else if (!OnJobError(job, context))
    PostLocalNotify({.error = {job.error().type, job.error().type, job.error().info}});
}

void CDataServiceBase::PostLocalNotify(const LocalAnswer& answer) { PostLocalNotify(session(), answer); }

void CDataServiceBase::PostLocalNotify(const std::shared_ptr<ISession>& through, const LocalAnswer& answer) {
  const Job job =
      through ? through->CreateJob("CTAJob_InetTQL", answer.caller.value_or(jobData), kRequestJob) : nullptr;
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
