#include "sessions/packages/upgrade.h"

#include "crypto/hex.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "sessions/messages/json_object.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;
using messages::JsonObject;
using packages::kMandatory;
using packages::kOverHttp;

namespace {

constexpr std::string_view kUpgradeQuery = "VersionAdm2:QueryUpgradeInfo";
constexpr int kChunkCommand = 9911;
constexpr std::uint16_t kChunkSize = 61440;
constexpr std::size_t kChunkHead = 20, kChunkName = 32;
constexpr std::int64_t kLargestPackage = 1 << 30;

vyr::ulmex::JobError downloadFailed() { return localError("文件下载失败"); }

packages::Package packageOfRow(messages::Table& table, std::size_t row) {
  const auto number = [&](std::string_view key) { return clibAtol(table.value(row, key)); };
  const std::string md5 = table.value(row, "PKGMD5");
  return {.module = table.value(row, "PKGName"),
          .path = table.value(row, "PKGFileName"),
          .unzipPath = table.value(row, "UnZipPath"),
          .md5 = packages::isMd5Text(md5) ? md5 : "",
          .hash = md5,
          .size = std::uint32_t(number("PKGSize")),
          .updateType = int(number("UpType")),
          .urlType = int(number("URLType")),
          .installation = table.value(row, "UNZip").empty() ? packages::Installation::unzip
                                                            : packages::Installation(number("UNZip"))};
}

}  // namespace

CUpgradeService::CUpgradeService(const std::shared_ptr<IMBClient>& client, IAppCore& core)
    : CDataServiceBase(client, core, "UpgradeService", 0),
      store_(core),
      downloader_([this](const CHttpDownFile::Result& result) { takeHttpChunk(result); }, core.GetQSID()) {}

std::int32_t CUpgradeService::Set(std::string_view key, const vyr::Values& arguments) {
  if (key != "Param" && key != "ExpandParam") return CDataServiceBase::Set(key, arguments);
  const std::lock_guard held(optionsLock_);
  if (key == "Param") {
    options_.isNamed = vyr::numberAt(arguments, 0) != 0;
    options_.name = vyr::textAt(arguments, 1);
    options_.version = vyr::textAt(arguments, 2);
  } else {
    options_.asksServer = vyr::numberAt(arguments, 0) != 0;
    options_.wantsFrame = vyr::numberAt(arguments, 1) != 0;
  }
  return 0;
}

CUpgradeService::Options CUpgradeService::options() const {
  const std::lock_guard held(optionsLock_);
  return options_;
}

std::int32_t CUpgradeService::Execute(std::int32_t caller, std::string_view, std::int32_t) {
  if (isRunning_.exchange(true)) return 1;
  const Options given = options();
  run_ = {.caller = std::uint64_t(caller), .isSingle = given.isNamed};
  if (given.isNamed)
    run_.list = {{packages::namesArchive(given.name) ? given.name : core().GetDeviceName(), given.name}};
  else if (!given.asksServer)
    run_.list = {{"upgrade", "upgrade.json"}};
  run_.list.empty() ? query() : beginPackage();
  return 0;
}

bool CUpgradeService::send(const std::optional<messages::Call>& call) {
  const JobPtr job = call ? call->makeJob(session()) : nullptr;
  return job && SubmitJob(job) == SubmitResult::sent;
}

void CUpgradeService::OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) {
  run_.list.empty() ? takeInformation(job) : takeServerChunk(job.body());
}

bool CUpgradeService::OnJobError(const vyr::ulmex::IJob& job, std::uint64_t) {
  run_.list.empty() ? end({{.error = job.error()}}) : skipPackage(job.error());
  return true;
}

// --- what is due ---

void CUpgradeService::query() {
  constexpr int kPhoneField = 6;  // of the terminal information
  const Options given = options();
  const auto stored = [file = core().GetDataCacheCfg()](std::string_view section, std::string_view key) {
    return std::string(file->GetString(section, key).view());
  };
  const std::string device = core().GetDeviceName(), terminal = core().GetAppInfo().GetMachineInfoText();
  std::string phone = stored("UserData", "PhoneNum");
  if (phone.empty() && device != "VYRW") phone = clibGetField(terminal, kPhoneField, ';').view();
  const messages::Fields fields = {{"DeviceName", device},
                                   {"ClientVer", given.version.empty() ? store_.frameworkVersion() : given.version},
                                   {"ModuleInfo", store_.moduleList()},
                                   {"GetFrame", given.wantsFrame ? "1" : "0"},
                                   {"ClientType", "0"},
                                   {"NetType", std::to_string(vyr::numberAt(core().GetV("GetNetworkStatus"), 0))},
                                   {"MachineInfo", terminal},
                                   {"Account", stored("UserData", "Account")},
                                   {"PhoneNum", phone},
                                   {"BranchID", stored("UserData", "BranchID")},
                                   {"Area", stored("Region", "region")},
                                   {"City", stored("Region", "city")},
                                   {"Country", stored("Region", "country")},
                                   {"ISP", stored("Region", "isp")}};
  if (!send(messages::Call::record(kUpgradeQuery, 65535, fields))) end({{.error = localError("Job申请失败")}});
}

void CUpgradeService::takeInformation(const vyr::ulmex::IJob& job) {
  messages::Table table(job);
  if (table.code() != 0) return end({{.error = {table.code(), table.code(), table.errorText()}}});
  const Options given = options();
  for (std::size_t row = 0; row < table.rowCount(); ++row) {
    const bool isProgram =
        given.wantsFrame && table.value(row, "VersionST") == "2" && clibAtol(table.value(row, "PKGType")) == 0;
    if (isProgram) {
      run_.isSingle = true;
      run_.list = {packageOfRow(table, row)};
      return beginPackage();
    }
    run_.list.push_back(packageOfRow(table, row));
  }
  const JsonObject begun{{"UpdateState", 0}};
  if (!run_.list.empty()) tell({.content = begun.handle(), .name = "UPDS_Start"});
  if (!given.asksServer) {
    auto due = store_.dueOfList();
    if (!due) return end({{.content = begun.handle(), .error = localError("设备配置不一致")}});
    run_.list = std::move(*due);
  }
  if (run_.list.empty()) return end({doneNotice(0)});
  if (current().updateType != kMandatory) tell(doneNotice(0));
  beginPackage();
}

// --- one package ---

void CUpgradeService::beginPackage() {
  const Package& package = current();
  const bool isOverHttp = package.urlType == kOverHttp;
  if (store_.fileOf(package.path).empty()) return skipPackage(downloadFailed());
  if (isOverHttp && package.md5.empty() && setting("AllowUnverifiedPackages") != 1)
    return skipPackage(localError("升级包没有校验值"));
  run_.head.clear();
  // Others learn their version from their first chunk.
  const bool isKnown = !isOverHttp && !package.md5.empty() && package.size > 0;
  run_.offset = isKnown ? store_.heldBytes(package) : 0;
  if (run_.offset == 0) return askForChunk();
  foundation::ByteWriter head;
  head.u32(package.size);
  head.append(*crypto::bytesFromHex(package.md5));
  run_.head = head.take();
  goOn();
}

void CUpgradeService::askForChunk() {
  std::string_view path = current().path;
  if (current().urlType == kOverHttp) {
    if (path.starts_with("http://")) path.remove_prefix(7);
    const std::size_t slash = path.find('/');
    if (slash == path.npos || path.starts_with("https://")) return skipPackage(localError("连接无效!!"));
    downloader_.Download(std::string(path.substr(0, slash)), std::string(path.substr(slash)), run_.offset, kChunkSize);
    return;
  }
  foundation::ByteWriter out;
  bool fits = out.text("Update", 16) && out.text(foundation::leftGbk(path, kChunkName - 1), kChunkName);
  out.u32(run_.offset);
  out.u16(kChunkSize);
  fits &= out.text(run_.head, kChunkHead);
  if (!fits || !send(messages::Call{"CTAJob_RAW", {{"CmdNo", {kChunkCommand}}, {"Body", {out.take()}}}}))
    skipPackage(localError("Job申请失败"));
}

void CUpgradeService::takeServerChunk(std::string_view answer) {
  foundation::ByteReader in(answer);
  const std::uint32_t length = in.u32();
  const std::string md5 = crypto::lowerHex(in.bytes(16));
  const std::string_view bytes = in.bytes(in.u16());
  if (!in.ok()) return skipPackage(downloadFailed());
  run_.head = answer.substr(0, kChunkHead);
  if (current().md5.empty()) current().md5 = md5;
  takeChunk(length, current().md5, bytes);
}

void CUpgradeService::takeHttpChunk(const CHttpDownFile::Result& result) {
  constexpr int kWholeFile = 200, kRange = 206;
  if (result.status < 0) return skipPackage({result.status, result.status, result.body});
  if (result.status != kWholeFile && result.status != kRange) return skipPackage(downloadFailed());
  const std::string hash = setting("HttpDownNoUserETag") == 1 ? current().hash : result.tag;
  if (result.status == kWholeFile) {
    store_.discard(current());
    run_.offset = 0;
  }
  takeChunk(result.length, hash, result.body);
}

void CUpgradeService::takeChunk(std::int64_t length, const std::string& hash, std::string_view bytes) {
  Package& package = current();
  if (bytes.empty() || length > kLargestPackage || run_.offset + std::int64_t(bytes.size()) > length)
    return skipPackage(downloadFailed());
  if (run_.offset == 0) {
    package.size = std::uint32_t(length);
    package.hash = hash;
    run_.offset = store_.heldBytes(package);
    if (run_.offset > 0) return goOn();
  }
  if (package.size != length || !equalsIgnoringCase(package.hash, hash)) return skipPackage(downloadFailed());
  if (!store_.write(package, run_.offset, bytes)) return end({{.error = localError("文件写入失败")}});
  run_.offset += std::uint32_t(bytes.size());
  goOn();
}

void CUpgradeService::goOn() {
  const Package& package = current();
  const bool isWhole = run_.offset == package.size;
  if (isWhole && !package.md5.empty() && !store_.hasItsDigest(package)) {
    store_.discard(package);
    return end({{.error = downloadFailed()}});
  }
  const JsonObject progress{{"FName", package.path}, {"FSize", int(package.size)}, {"AlreadDownLen", int(run_.offset)}};
  tell({.content = progress.handle(), .name = "UPDS_progress"});
  isWhole ? packageDone() : askForChunk();
}

void CUpgradeService::packageDone() {
  if (run_.isSingle) {
    store_.noteSinglePackage(current());
    return end({doneNotice(0)});
  }
  if (!store_.install(current()))
    XLog::shared().write(1, "A package can't be installed: " + clibMultiByteToUtf8(current().module));
  const bool wasMandatory = current().updateType == kMandatory;
  if (++run_.index == run_.list.size()) return end({doneNotice(wasMandatory ? 0 : 1, true)});
  if (wasMandatory && current().updateType != kMandatory) tell(doneNotice(0));
  beginPackage();
}

void CUpgradeService::skipPackage(const JobError& error) {
  XLog::shared().write(1, clibMultiByteToUtf8("A package can't be fetched: " + current().module + ", " + error.info));
  if (++run_.index < run_.list.size()) return beginPackage();
  run_.isSingle ? end({{.error = error}}) : end({doneNotice(0), {.error = error}});
}

// --- notices ---

CDataServiceBase::LocalAnswer CUpgradeService::doneNotice(int state, bool isAll) const {
  std::string paths;
  for (const Package& package : run_.list) paths += package.path + ',';
  JsonObject content{{"PkgList", paths}, {"UpdateState", state}};
  if (isAll) content.set({{"AllDone", 1}});
  return {.content = content.handle(), .name = "UPDS_Done"};
}

void CUpgradeService::tell(LocalAnswer notice) {
  notice.caller = run_.caller;
  PostLocalNotify(notice);
}

// The run ends first, so that a listener may start the next one.
void CUpgradeService::end(std::vector<LocalAnswer> notices) {
  for (LocalAnswer& notice : notices) notice.caller = run_.caller;
  downloader_.Stop();
  isRunning_ = false;
  for (const LocalAnswer& notice : notices) PostLocalNotify(notice);
}
