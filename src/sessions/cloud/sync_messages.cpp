#include "sessions/cloud/sync_messages.h"

#include "foundation/config/json/json_parser.h"
#include "foundation/text/gbk.h"
#include "sessions/session.h"

namespace cloud {
namespace {

// The record reader accepts a truncated record; here that would silently shorten a list.
bool hasAllItsRows(const CIXCommon& answer) {
  const std::string_view rows = answer.GetContent();
  const bool hasMorePages = !answer.GetNextPageID().value_or("").empty();
  return (hasMorePages || std::cmp_less_equal(answer.GetTotalReturn(), answer.GetDataLineCount())) &&
         (rows.empty() || rows.back() == '\n' || rows.back() == '\r');
}

}  // namespace

Call Call::named(std::string_view name, std::string body) {
  return {"CTAJob_InetTQL", {{"Name", {std::string(name)}}, {"Body", {std::move(body)}}}};
}

std::optional<Call> Call::record(std::string_view name, std::size_t room, const Fields& fields) {
  CIXCommon record;
  if (!record.CreateStructToNodeWrite(name, room)) return std::nullopt;
  record.ModifyPkgOpt(ix::option::keys, 0);
  for (const auto& [key, value] : fields)
    if (!record.SetItemValue(key, value)) return std::nullopt;
  if (!record.AddEOL() || !record.SetEOR()) return std::nullopt;
  return named(name, record.GetBuffer() + '\0');
}

Call Call::upload(std::string remoteName, std::string localPathInUtf8) {
  return {"CTAJob_TFSUpLoadEx",
          {{"TFSParam", {std::move(remoteName), "", 0}}, {"LocalPathInUtf8", {std::move(localPathInUtf8)}}}};
}

std::shared_ptr<vyr::ulmex::IJob> Call::makeJob(const std::shared_ptr<vyr::mobile::ISession>& session) const {
  constexpr std::int32_t kOrdinaryJob = 5;
  const auto job = session ? session->CreateJob(jobClass, 0, kOrdinaryJob) : nullptr;
  if (job)
    for (const auto& [key, values] : parameters) job->Set(key, values);
  return job;
}

vyr::ulmex::JobError notSentError() { return {-1, -1, gbkOf("自选股服务异常,请退出重试")}; }

Table::Table(const vyr::ulmex::IJob& job) {
  const std::string_view body = job.body().substr(0, job.body().find('\0'));
  isReadable_ = body.starts_with("[[")
                    ? record_.LoadFromJSONMIX(false, job.name(), body)
                    : body.starts_with("IX,") && record_.CreateStructToNodeRead(job.name(), std::string(body));
  isReadable_ = isReadable_ && (record_.GetReturnNo() != 0 || hasAllItsRows(record_));
  if (isReadable_) code_ = record_.GetReturnNo();
  errorText_ = isReadable_ ? std::string(record_.GetErrmsg().value_or(TClibStr()).view()) : gbkOf("数据解包错误。");
}

std::string Table::value(std::size_t row, std::string_view key) {
  if (row >= rowCount() || !record_.MoveToLine(row + 1)) return {};
  return std::string(record_.GetItemValueByKey(key).value_or(TClibStr()).view());
}

JsonObject::JsonObject(std::initializer_list<Member> members) : root_(clibJsonNewChild(nullptr, {}, JT_OBJECT)) {
  set(members);
}

std::optional<JsonObject> JsonObject::parse(std::string_view text) {
  JsonObject object;
  object.root_ = clibJsonParseText(text.substr(0, text.find('\0')));
  return clibJsonGetType(object.root_) == JT_OBJECT ? std::optional(object) : std::nullopt;
}

std::string JsonObject::text(std::string_view key) const { return std::string(clibJsonGetString(get(key)).view()); }
std::string JsonObject::json() const { return std::string(clibJsonToText(root_).view()); }

void JsonObject::set(std::initializer_list<Member> members) {
  for (const Member& member : members) clibJsonSetChild(root_, member.key, member.value);
}

}  // namespace cloud
