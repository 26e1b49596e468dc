// The requests of a run: records of one row. Lists use the first name of each pair, the other files the second.
//
//   ZXG:QueryVer, ZXG:QueryPersonalizedVer
//     VYRID, GroupName, Version  ->  rows of GroupName, Version, UpdateTime, Remark
//   ZXG:DownSelfStock, ZXG:DownPersonalized
//     VYRID, GroupName, Version  ->  Version, payload, DeviceName, Remark, IFZip
//   ZXG:UpSelfStock, ZXG:UpPersonalized
//     VYRID, GroupName, DeviceName, IFZip, Remark, Version, Change, payload  ->  Version, GroupName
//
// The payload, "SelfStock" or "Personalized", is the file as it is or packed. A long one goes to the file store first,
// and "FID" names it in its place. The remark is {"FileName", "LastChangeTime", "Lineage"}.
#include "foundation/bytes/packed_payload.h"
#include "foundation/system/clock.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "sessions/core.h"
#include "sessions/watchlists/sync_run.h"

namespace watchlists {
namespace {

constexpr std::size_t kQueryRoom = 1024, kUploadRoom = 8192;

constexpr std::string_view kSynchronised = "数据同步完成";
constexpr std::string_view kTooManyEntries = "您的自选股数量超过限制，请删除部分后重试";
constexpr std::string_view kNotUnpacked = "解压失败", kNotReadable = "数据解包错误。", kNotSaved = "本地文件保存失败";

bool isList(const CSelfStockSyncItem& item) { return item.kind == CSelfStockSyncItem::Kind::list; }
std::string_view payloadField(const CSelfStockSyncItem& item) { return isList(item) ? "SelfStock" : "Personalized"; }

cloud::Lineage lineageOfCopy(messages::Table& answer) {
  return cloud::Lineage(
      messages::JsonObject::parse(answer.value(0, "Remark")).value_or(messages::JsonObject()).text("Lineage"));
}

// Some devices compress a list without flagging it. Such a payload has no line end where the first line should end; but
// neither has a plain list that begins with a long code.
std::string listOfPayload(const std::string& payload, bool saysPacked) {
  constexpr std::size_t kUsualLine = 15;
  const bool looksPacked = payload.size() > kUsualLine && payload.substr(0, kUsualLine).find("\r\n") == payload.npos;
  if (!saysPacked && !looksPacked) return payload;
  const std::string unpacked = ZipBase64ToText(payload);
  return unpacked.empty() && !saysPacked && payload.ends_with("\r\n") ? payload : unpacked;
}

}  // namespace

void SyncRun::send(Awaited awaited, const std::optional<messages::Call>& call) {
  awaited_ = awaited;
  lock_.defer([this, call] {
    const auto job = call ? call->makeJob(service_.session()) : nullptr;
    if (!job || service_.SubmitJob(job) != vyr::mobile::SubmitResult::sent) OnError(cloud::notSentError());
  });
}

void SyncRun::appendParam(messages::Fields& fields) const {
  if (!options_.appendParam.empty()) fields.emplace_back("AppendParam", options_.appendParam);
}

void SyncRun::QueryVersion(bool isPersonal) {
  messages::Fields fields = {{"VYRID", options_.userId}};
  if (!isPersonal) fields.emplace_back("GroupName", kDefaultTitle);
  appendParam(fields);
  fields.emplace_back("Version", book_.item(cloud::kDefaultListStatus).text("serverver"));
  send(isPersonal ? Awaited::personalVersions : Awaited::listVersions,
       messages::Call::record(isPersonal ? "ZXG:QueryPersonalizedVer" : "ZXG:QueryVer", kQueryRoom, fields));
}

// --- down ---

SyncRun::Step SyncRun::SendDown(Item& item) {
  const cloud::StatusNode status = statusOf(item);
  const bool holdsVersion = status.number("Change") == 0 && !hasSuffered(item);
  const bool tellsVersion = holdsVersion || core_.GetQSID() == cloud::kBrokerWithVersions;
  messages::Fields fields = {
      {"VYRID", options_.userId}, {"GroupName", item.name}, {"Version", tellsVersion ? status.text("serverver") : ""}};
  appendParam(fields);
  send(Awaited::download,
       messages::Call::record(isList(item) ? "ZXG:DownSelfStock" : "ZXG:DownPersonalized", kQueryRoom, fields));
  return std::nullopt;
}

SyncRun::Step SyncRun::OnDownAnswer(Item& item, messages::Table& answer) {
  if (options_.autoSyncPriData && book_.item(cloud::kDefaultListStatus).number("ExceedMax") != 0)
    return ended(-1, "有历史数据上传未完成,放弃同步");
  if (answer.code() != 0) return Result{answer.code(), answer.errorText()};

  const std::string payload = answer.value(0, payloadField(item));
  if (payload.empty()) {
    if (answer.rowCount() > 0 && !isEmptyAgain(item, answer)) return ended(-1, kNotReadable);
    const bool fillsServer =
        options_.mergesFirst || (answer.rowCount() == 0 && options_.autoSyncPriData && options_.mergeDown != 0);
    item.content = readFile(item).value_or("");
    return fillsServer && !item.content.empty() ? PrepareUp(item) : ended(0, kSynchronised);
  }
  statusOf(item).set("EmptyVer", "");
  if (!isList(item)) return takePersonal(item, ZipBase64ToText(payload), answer);
  return takeList(item, listOfPayload(payload, answer.value(0, "IFZip") == "1"), answer);
}

// Whoever took a lost payload for an empty file would next upload his own over what the server has. But some programs
// do leave an empty list there: it is one when the same version comes without a payload twice.
bool SyncRun::isEmptyAgain(const Item& item, messages::Table& answer) {
  const cloud::StatusNode status = statusOf(item);
  const std::string version = answer.value(0, "Version");
  const bool isKnown = isList(item) && !version.empty() && status.text("EmptyVer") == version;
  status.set("EmptyVer", version);
  if (isKnown) noteDownload(item, {}, answer);
  return isKnown;
}

Arrival SyncRun::arrivalOf(const Item& item, const std::string& local, messages::Table& answer) const {
  if (options_.mergeDown == 1) return Arrival::merge;
  if (local != item.content) return Arrival::combine;
  if (!options_.autoSyncPriData && !options_.mergesFirst) return Arrival::replace;
  const cloud::StatusNode status = statusOf(item);
  const cloud::Lineage copy = lineageOfCopy(answer);
  if (status.comesFrom(answer.value(0, "Version"), copy) && status.hasUnsent(local) && !status.hasSuffered(local))
    return Arrival::keep;
  return status.hasUnsent(local) || status.isOvertakenBy(copy) ? Arrival::combine : Arrival::replace;
}

SyncRun::Step SyncRun::takeList(Item& item, const std::string& bytes, messages::Table& answer) {
  const auto copy = soundCopy(item.fileName, bytes);
  if (!copy) return ended(-1, bytes.empty() ? kNotUnpacked : kNotReadable);
  bool isAhead = false;
  const auto written = service_.changeSyncFile(item.fileName, [&](const std::string& local) {
    const Arrival arrival = arrivalOf(item, local, answer);
    std::string result = local;
    if (arrival == Arrival::merge) return isAhead = MergeListLines(*copy, result, options_.mergedAfterUp), result;
    std::string before;
    if (arrival == Arrival::combine)
      before = book_.commonVersion(cloud::MakeStatusName(item.name), item.fileName, local, lineageOfCopy(answer));
    result = arrive(arrival, item.fileName, local, *copy, before);
    isAhead = result != *copy;
    return result;
  });
  if (!written) return ended(-1, kNotSaved);

  item.content = *written;
  noteDownload(item, *copy, answer);
  statusOf(item).descendFrom(lineageOfCopy(answer), *written != *copy);
  isAhead ? markChanged(item, *written) : settle(item, *written);
  tellCloud("SetDownTime", {item.name});
  const bool returnsMerged = options_.mergeDown == 1 && options_.mergedAfterUp && !options_.autoSyncPriData;
  return returnsMerged || (options_.mergesFirst && isAhead) ? PrepareUp(item) : ended(0, kSynchronised);
}

// The item's own file is written, whatever name the answer gives.
SyncRun::Step SyncRun::takePersonal(Item& item, const std::string& bytes, messages::Table& answer) {
  const bool isIndex = item.kind == Item::Kind::index;
  const auto copy = soundCopy(item.fileName, bytes);
  if (!copy || copy->empty()) return ended(-1, bytes.empty() ? kNotUnpacked : kNotReadable);
  std::optional<std::string> written;
  bool isAhead = false;
  if (isIndex) {
    written = service_.changeSyncFile(
        item.fileName, [&](const std::string& local) { return arrive(Arrival::merge, item.fileName, local, *copy); });
  } else {
    const bool mayLackOurs = item.isChanged || statusOf(item).isOvertakenBy(lineageOfCopy(answer));
    const std::string result = item.name == kFormulaFile && mayLackOurs ? joinFormulas(item.content, *copy) : *copy;
    if (readFile(item) != item.content) return ended(-1, "本地文件已修改,放弃同步");
    if (foundation::replaceFile(formulaPath(item), result) == foundation::ReplaceResult::done) written = result;
    isAhead = result != *copy;
  }
  if (!written) return ended(-1, kNotSaved);
  noteDownload(item, *copy, answer);
  item.lineage = statusOf(item).lineage();
  statusOf(item).descendFrom(lineageOfCopy(answer), false);
  if (isAhead) return item.content = *written, PrepareUp(item);
  settle(item, *written);
  return ended(0, kSynchronised);
}

void SyncRun::noteDownload(const Item& item, const std::string& copy, messages::Table& answer) {
  const cloud::StatusNode status = statusOf(item);
  status.set("DeviceName", answer.value(0, "DeviceName"));
  status.set("serverver", answer.value(0, "Version"));
  noteSynced(item, copy);
  const messages::JsonObject notice{{"DataType", 1}, {"FileName", item.fileName}};
  lock_.defer([this, text = notice.json()] { core_.GetAppInfo().ShowMessage(cloud::kDataChanged, text); });
}

void SyncRun::noteSynced(const Item& item, const std::string& bytes) const {
  book_.noteSynced(cloud::MakeStatusName(item.name), item.fileName, bytes);
}

// --- up ---

SyncRun::Step SyncRun::PrepareUp(Item& item) {
  item.isPacked = !isList(item) || (options_.zip && item.content.size() >= cloud::kPackedFrom);
  item.payload = item.isPacked ? TextToZipBase64(item.content) : item.content;
  if (service_.exceedsUploadLimit()) {
    statusOf(item).countFailure();  // else the timer would repeat the message every few seconds
    return ended(0, kTooManyEntries);
  }
  if (item.payload.empty() && !options_.allowUpEmpty)
    return settle(item, item.content), ended(0, "分组为空,不需要上传");
  if (item.payload.size() < cloud::kTooLongPayload) return SendUp(item);
  if (isList(item)) return options_.autoSyncPriData ? refuseTooLong(item, "ExceedMax") : ended(0, kTooManyEntries);

  const std::string path = core_.GetTmpPath() + item.fileName;
  if (!clibCreateDirectories(core_.GetTmpPath(), 0700) ||
      foundation::replaceFile(path, item.payload) != foundation::ReplaceResult::done)
    return ended(-1, kNotSaved);
  send(Awaited::file, messages::Call::upload(transferName(item), path));
  return std::nullopt;
}

SyncRun::Step SyncRun::refuseTooLong(const Item& item, std::string_view mark) {
  settle(item, item.content);
  book_.item(cloud::kDefaultListStatus).set(mark, 1);
  return ended(0, kTooManyEntries);
}

std::string SyncRun::transferName(const Item& item) const {
  return "memtrans|" + options_.userId + "_" + item.name + ".dat";
}

SyncRun::Step SyncRun::SendUp(Item& item) {
  const cloud::StatusNode status = statusOf(item);
  const std::string version = status.text("serverver");
  const bool isChanged = status.number("Change") != 0;
  messages::Fields fields = {{"VYRID", options_.userId},
                             {"GroupName", item.name},
                             {"DeviceName", core_.GetDeviceName()},
                             {"IFZip", std::to_string(item.isPacked)}};
  if (!options_.oid.empty() && core_.GetQSID() == cloud::kBrokerWithMachines)
    fields.insert(fields.end(), {{"OID", options_.oid}, {"MachineInfo", core_.GetAppInfo().GetMachineInfoText()}});
  appendParam(fields);
  messages::JsonObject remark{{"FileName", item.fileName},
                              {"LastChangeTime", clibFormatDateTime(status.time("LastChangeTime"))}};
  if (item.kind != Item::Kind::index) {
    item.lineage = book_.nextUpload(cloud::MakeStatusName(item.name), options_.forceUp && !options_.mergesFirst)
                       .joined(item.lineage);
    remark.set({{"Lineage", item.lineage.text()}});
  }
  fields.emplace_back("Remark", remark.json());
  if (isChanged && core_.GetQSID() == cloud::kBrokerWithoutVersions)
    fields.emplace_back("Version", "");
  else
    fields.insert(fields.end(), {{"Version", version}, {"Change", std::to_string(isChanged)}});
  if (item.payload.size() < cloud::kTooLongPayload)
    fields.emplace_back(payloadField(item), item.payload);
  else
    fields.emplace_back("FID", transferName(item));

  const auto call =
      messages::Call::record(isList(item) ? "ZXG:UpSelfStock" : "ZXG:UpPersonalized", kUploadRoom, fields);
  if (!call) return refuseTooLong(item, "OutOffMax");
  tellCloud("SetSyncDataKey", {item.name, cloud::kDefaultList});
  send(Awaited::upload, call);
  return std::nullopt;
}

SyncRun::Step SyncRun::OnUpAnswer(Item& item, messages::Table& answer) {
  const cloud::StatusNode status = statusOf(item);
  const std::string version = answer.value(0, "Version");
  tellCloud("PutSyncDataKey", {answer.value(0, "GroupName"), cloud::kDefaultList, version});
  if (answer.rowCount() == 0) {
    status.countFailure();
    return answer.code() != 0 ? Result{answer.code(), answer.errorText()} : ended(-1, "数据解包错误。");
  }
  status.set("serverver", version);
  status.descendFrom(item.lineage, false);
  noteSynced(item, item.content);
  settle(item, item.content);
  return ended(0, kSynchronised);
}

}  // namespace watchlists
