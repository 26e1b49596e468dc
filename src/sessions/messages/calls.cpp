#include "sessions/messages/calls.h"

#include "foundation/text/gbk.h"
#include "sessions/service_jobs.h"

namespace messages {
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

Table::Table(const vyr::ulmex::IJob& job) {
  const std::string_view body = job.body().substr(0, job.body().find('\0'));
  isReadable_ = body.starts_with("[[")
                    ? record_.LoadFromJSONMIX(false, job.name(), body)
                    : body.starts_with("IX,") && record_.CreateStructToNodeRead(job.name(), std::string(body));
  isReadable_ = isReadable_ && (record_.GetReturnNo() != 0 || hasAllItsRows(record_));
  if (isReadable_) code_ = record_.GetReturnNo();
  errorText_ =
      isReadable_ ? std::string(record_.GetErrmsg().value_or(TClibStr()).view()) : vyr::mobile::gbkOf("数据解包错误。");
}

std::string Table::value(std::size_t row, std::string_view key) {
  if (row >= rowCount() || !record_.MoveToLine(row + 1)) return {};
  return std::string(record_.GetItemValueByKey(key).value_or(TClibStr()).view());
}

}  // namespace messages
