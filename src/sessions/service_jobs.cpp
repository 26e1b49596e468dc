#include "sessions/service_jobs.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/text/fields.h"
#include "sessions/core.h"

namespace vyr::mobile {
namespace {

constexpr std::int32_t kServiceRequest = 5;  // the type of job

int quoteParameter(const ulmex::IJob& job, std::string_view key) {
  return job.kind() == ulmex::JobKind::redirect ? int(numberAt(job.Get(key), 0)) : 0;
}

}  // namespace

bool isQuoteSession(const ISession& session) { return equalsIgnoringCase(session.GetName(), kQuoteSessionName); }

int positiveSetting(IAppCore& core, std::string_view section, std::string_view key, int usual) {
  const int given = core.GetSystemCfg()->GetInt(section, key);
  return given > 0 ? given : usual;
}

std::string gbkOf(std::string_view utf8) { return std::string(TClibStr::FromUTF8(utf8).view()); }

std::string keyText(const marketdata::SecurityKey& security) {
  return security.code + ',' + std::to_string(security.market);
}

int functionOf(const ulmex::IJob& job) { return quoteParameter(job, "ReqNo"); }
int targetOf(const ulmex::IJob& job) { return quoteParameter(job, "Target"); }

JobPtr makeQuoteJob(ISession& session, std::string request, int target) {
  const JobPtr job = request.empty() ? nullptr : session.CreateJob("CTAJob_Redirect", 0, kServiceRequest);
  if (!job) return nullptr;
  job->Set("ReqNo", {foundation::ByteReader(std::string_view(request)).u16()});
  job->Set("Target", {target});
  job->setBody(std::move(request));
  return job;
}

JobPtr makeNamedJob(ISession& session, std::string_view name, std::string body) {
  const JobPtr job = body.empty() ? nullptr : session.CreateJob("CTAJob_InetTQL", 0, kServiceRequest);
  if (!job) return nullptr;
  job->Set("Name", {std::string(name)});
  job->setBody(std::move(body));
  return job;
}

void markAsFromCache(ulmex::IJob& job) {
  JsonHandle text = clibJsonParseText(textAt(job.Get("JobDataString"), 0));
  if (clibJsonGetType(text) != JT_OBJECT) text = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  clibJsonSetChild(text, "CacheFlag", clibJsonNewInt(1));
  job.Set("JobDataString", {std::string(clibJsonToText(text).view())});
}

ulmex::JobError localError(std::string_view utf8) { return {-1, -1, gbkOf(utf8)}; }

void postLocalBody(const std::shared_ptr<ISession>& session, std::string_view name, std::uint64_t jobData,
                   std::string body) {
  const JobPtr job = session ? session->CreateJob("CTAJob_InetTQL", jobData, kServiceRequest) : nullptr;
  if (!job) return;
  job->Set("Name", {"Local:" + std::string(name)});
  answerJob({MessageKind::answer, session, job}, std::move(body));
}

void answerJob(const SessionMessage& taken, std::string body) {
  taken.job->setBody(std::move(body));
  taken.session->PostMessage({MessageKind::answer, taken.session, taken.job});
}

void failJob(const SessionMessage& taken, ulmex::JobError error) {
  taken.job->setError(std::move(error));
  answerJob(taken, {});
}

}  // namespace vyr::mobile
