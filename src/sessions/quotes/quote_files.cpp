#include "sessions/quotes/quote_files.h"

#include <algorithm>
#include <ctime>

#include "crypto/digest/md5.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/safe_path.h"
#include "foundation/text/fields.h"
#include "marketdata/quote_files.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

namespace {

constexpr std::uint32_t kFilePart = 30'000;
constexpr int kLargestQuoteFile = 256 << 20;

std::string sectionOfFile(std::string name) {
  std::ranges::replace(name, '/', '|');
  return gbkOf(name);
}

// What isn't a digest can't be tested.
bool fitsDigest(std::string_view data, std::string_view md5) {
  return md5.size() != 32 || equalsIgnoringCase(MD5HexOfString(data), md5);
}

}  // namespace

CHQFileSvc::CHQFileSvc(const std::shared_ptr<IMBClient>& client, IAppCore& core)
    : CDataServiceBase(client, core, "HQFileSvc", 0),
      information_(core.GetLocalCfg("HQFileInfo.json", CfgKind::json, core.GetTmpPath())) {}

std::int32_t CHQFileSvc::Set(std::string_view key, const vyr::Values& arguments) {
  if (key != "DownFile") return 0;
  const auto caller = std::uint64_t(vyr::numberAt(arguments, 2));
  const std::lock_guard held(namedLock_);
  named_[caller] = {clibMultiByteToUtf8(vyr::textAt(arguments, 0)), std::uint32_t(vyr::numberAt(arguments, 1)), caller};
  return 0;
}

std::int32_t CHQFileSvc::Execute(std::int32_t caller, std::string_view, std::int32_t) {
  if (!session()) return 1;
  std::unique_lock held(namedLock_);
  auto entry = named_.extract(std::uint64_t(caller));
  held.unlock();
  if (!entry) return 1;
  HQFileTask& task = entry.mapped();
  task.path = foundation::pathBelow(core().GetTmpPath(), "HQFileCache/" + task.name).value_or("");
  if (task.path.empty())
    refuse(task, "文件不存在");
  else
    ask(task, write(marketdata::FileInfoRequest{task.name}));
  return 0;
}

void CHQFileSvc::ask(HQFileTask task, const std::optional<std::string>& request) {
  const auto own = session();
  const JobPtr job = own && request ? makeQuoteJob(*own, *request, 0) : nullptr;
  if (!job) return refuse(task, "Job申请失败");
  tasks_.add(*job, std::move(task));
  if (SubmitJob(job) != SubmitResult::sent) refuse(*tasks_.take(*job), "Job申请失败");
}

void CHQFileSvc::OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) {
  auto task = tasks_.take(job);
  if (!task) return;
  if (job.body().size() == 1) return refuse(*task, "文件不存在");
  if (functionOf(job) == marketdata::FileInfoRequest::function) return takeInformation(std::move(*task), job.body());
  takePart(std::move(*task), job.body());
}

bool CHQFileSvc::OnJobError(const vyr::ulmex::IJob& job, std::uint64_t) {
  if (const auto task = tasks_.take(job)) PostLocalNotify({.error = job.error(), .caller = task->caller});
  return true;
}

void CHQFileSvc::takeInformation(HQFileTask task, std::string_view answer) {
  const auto file = marketdata::read<marketdata::FileInfoAnswer>(answer);
  if (!file || file->length < 0 || file->length > kLargestQuoteFile) return refuse(task, "文件下载失败");
  if (file->length == 0) return refuse(task, "文件不存在");
  task.length = std::size_t(file->length);
  task.md5 = file->md5;
  const bool isKnown =
      !task.md5.empty() && equalsIgnoringCase(information_->GetString(sectionOfFile(task.name), "LocalMD5"), task.md5);
  auto copy = isKnown ? foundation::readFile(task.path, task.length) : std::nullopt;
  if (copy && copy->size() == task.length && fitsDigest(*copy, task.md5))
    return postLocalBody(session(), GetName(), task.caller, std::move(*copy));
  askForPart(std::move(task));
}

void CHQFileSvc::askForPart(HQFileTask task) {
  const auto request =
      write(marketdata::FilePartRequest{task.flag, std::uint32_t(task.data.size()), kFilePart, task.name});
  ask(std::move(task), request);
}

void CHQFileSvc::takePart(HQFileTask task, std::string_view answer) {
  const auto part = marketdata::read<marketdata::FilePartAnswer>(answer);
  if (!part || part->cut) return refuse(task, "文件下载失败");
  task.data += part->bytes;
  if (part->bytes.size() == kFilePart && task.data.size() <= task.length) return askForPart(std::move(task));
  if (task.data.size() != task.length || !fitsDigest(task.data, task.md5)) return refuse(task, "文件下载失败");
  keep(task);
  postLocalBody(session(), GetName(), task.caller, std::move(task.data));
}

// A copy that can't be written is fetched again next time.
void CHQFileSvc::keep(const HQFileTask& task) {
  if (!clibCreateDirectories(task.path.substr(0, task.path.rfind('/') + 1)) ||
      foundation::replaceFile(task.path, task.data) != foundation::ReplaceResult::done)
    return;
  const std::string section = sectionOfFile(task.name);
  information_->SetString(section, "LocalMD5", task.md5);
  information_->SetInt(section, "FileLen", int(task.length));
  information_->SetInt(section, "UpdateTime", int(std::time(nullptr)), ILocalCfg::kNoIndex, true);
}

void CHQFileSvc::refuse(const HQFileTask& task, std::string_view reason) {
  PostLocalNotify({.error = localError(reason), .caller = task.caller});
}
