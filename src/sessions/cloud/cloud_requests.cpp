// What a task sends, and the answers that bring no data. All but the last are records of one row.
//
//   SHARE:clouddata          the item: DataType, Title, ..., Version, Change, Content   ->  DataID, Verson (so spelt)
//   SHARE:queryclouddetail   QueryType 0: DataID; 1: DataType as a list, Condition      ->  a row for each item
//   SHARE:deleteclouddata    DataID
//   PData.SynchCloud         [the item as an object, its content a change document]     ->  the merged item
#include <cstdio>

#include "crypto/digest/md5.h"
#include "foundation/system/clock.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "sessions/cloud/sync_task.h"

using namespace cloud;
using namespace messages;

namespace {

constexpr std::size_t kItemRoom = 16384, kDeletionRoom = 8192;
constexpr std::string_view kStoreCall = "SHARE:clouddata", kQueryCall = "SHARE:queryclouddetail",
                           kDeleteCall = "SHARE:deleteclouddata", kExchangeCall = "PData.SynchCloud";

}  // namespace

bool CCloudSyncTask::Run() {
  if (!service_.session() || !IsCloudUser(user_) || user_ != service_.userId()) return false;
  switch (taskType_) {
    case kUpload: return isIncremental_ ? SendSynchCloud() : UploadNext();
    case kQueryItem:
    case kQueryList: return SendQueryDetail(taskType_ == kQueryItem);
    case kDelete: return looksFirst_ ? SendQueryDetail(true) : SendDelete();
    default: return false;
  }
}

bool CCloudSyncTask::OnAnswer(const vyr::ulmex::IJob& job) {
  if (job.kind() == vyr::ulmex::JobKind::tfsUploadEx) return !UploadNext();
  Table answer(job);
  if (job.name() == kQueryCall) return OnQueryDetailAnswer(answer);
  if (job.name() == kDeleteCall) return OnDeleteAnswer(answer), true;
  noteUpload();
  if (answer.code() != 0)
    reportRefusedUpload(answer);
  else
    job.name() == kExchangeCall ? OnSynchCloudAnswer(answer) : OnCloudDataAnswer(answer);
  return true;
}

void CCloudSyncTask::countFailure() {
  if ((taskType_ != kUpload && taskType_ != kDelete) || !service_.isAutomatic_) return;
  status().countFailure();
  service_.needsSave_ = service_.hasLocalChange_ = true;
}

JsonObject CCloudSyncTask::summary() const {
  return {{"DataID", dataId_}, {"DataType", dataType_}, {"Title", title_}, {"TaskType", taskType_}};
}

vyr::ulmex::JobError CCloudSyncTask::outcome() const {
  return {0, failure_.empty() ? 0 : -1, failure_.empty() ? SuccessText(dataType_) : failure_};
}

// --- requests ---

void CCloudSyncTask::noteUpload() {
  if (!onlyAsks_) service_.uploadTimes_[statusName_] = service_.steadyNow();
}

bool CCloudSyncTask::send(const std::optional<Call>& call) {
  if (call) service_.send(*call);
  return call.has_value();
}

bool CCloudSyncTask::UploadNext() {
  const std::size_t next = remoteFiles_.size();
  if (next == localFiles_.size()) return asksFirst() ? SendQueryDetail(true) : SendCloudData();
  if (localFiles_[next].empty()) return SendCloudData();
  const std::string path = clibMultiByteToUtf8(localFiles_[next]);
  remoteFiles_.push_back("CloudSource|" + user_ + "|" + gbkOf(clibGetFileTitle(path) + "." + clibGetFileExt(path)));
  return send(Call::upload(remoteFiles_.back(), path));
}

// Whether to query the server's copy before the upload replaces it. Groups and the index do; a formula does only when
// its change is an old one.
bool CCloudSyncTask::asksFirst() const {
  constexpr std::int64_t kOldChange = 16;
  if (isForced_ || record_.text("DataID").empty()) return false;
  if (dataType_ != kFormula) return dataType_ != kDefaultList;
  return service_.isAutomatic_ && status().isPending() &&
         service_.ServerNow() - status().time("LastChangeTime") >= kOldChange;
}

// What both uploads begin with. The content gets the item's files and the time of its change.
Fields CCloudSyncTask::itemFields() {
  JsonObject content = JsonObject::parse(record_.text("Content")).value_or(JsonObject());
  const JsonHandle files = clibJsonNewChild(nullptr, {}, JT_ARRAY);
  for (const std::string_view name : remoteFiles_) clibJsonAddChild(files, clibJsonNewString(TClibStr(name)));
  content.set({{"Files", files}, {"LastChangeTime", clibFormatDateTime(status().time("LastChangeTime"))}});
  record_.set({{"Content", content.handle()}});

  std::string range = record_.text("UseRange");
  if (range.empty()) range = "0";
  if (!isIncremental_ && service_.lastOfBatch_ == this && service_.core().GetQSID() == kBrokerWithGroupIds)
    range = "End";
  return {{"DataType", std::to_string(dataType_)},     {"Title", title_},      {"Explain", record_.text("Explain")},
          {"DetailType", record_.text("DetailType")},  {"Application", range}, {"VYRID", user_},
          {"PrivateFlag", record_.text("PrivateFlag")}};
}

void CCloudSyncTask::addSender(Fields& fields) const {
  if (service_.oid_.empty() || service_.core().GetQSID() != kBrokerWithMachines) return;
  fields.insert(fields.end(),
                {{"OID", service_.oid_}, {"MachineInfo", service_.core().GetAppInfo().GetMachineInfoText()}});
}

bool CCloudSyncTask::SendCloudData() {
  Fields fields = itemFields();
  fields.insert(fields.end(), {{"StorageType", record_.text("StorageType")}, {"DataID", record_.text("DataID")}});
  addSender(fields);
  if (!service_.appendParam_.empty()) fields.emplace_back("AppendParam", service_.appendParam_);
  const bool isChanged = status().number("Change") != 0;
  if (isChanged && service_.core().GetQSID() == kBrokerWithoutVersions)
    fields.emplace_back("Version", "");
  else
    fields.insert(fields.end(), {{"Version", status().text("serverver")}, {"Change", std::to_string(isChanged)}});
  fields.insert(fields.end(), {{"FroceUpAll", record_.text("FroceUpAll")}, {"Content", record_.text("Content")}});

  noteUpload();
  if (send(Call::record(kStoreCall, kItemRoom, fields))) return true;
  failure_ = gbkOf("参数太大。");
  return refuseTooLarge();
}

bool CCloudSyncTask::SendSynchCloud() {
  JsonObject item;
  const auto add = [&](const Fields& fields) {
    for (const auto& [key, value] : fields) item.set({{key, value}});
  };
  add(itemFields());
  item.set({{"DataType", title_ == watchlists::kDefaultTitle ? kDefaultList : dataType_}});
  add({{"Password", ""}, {"Nick", ""}, {"DataID", record_.text("DataID")}, {"OpFlag", "1"}});
  item.set({{"QSID", service_.core().GetQSID()}});
  Fields fields = {{"PhoneNum", ""}, {"StorageType", record_.text("StorageType")}};
  addSender(fields);
  fields.insert(fields.end(), {{"CustID", service_.userId_},
                               {"CustName", ""},
                               {"GroupName", title_},
                               {"DeviceName", service_.core().GetDeviceName()}});
  if (!service_.appendParam_.empty()) fields.emplace_back("AppendParam", service_.appendParam_);
  fields.emplace_back("Version", record_.flag("CallUpAllData") ? "" : status().text("serverver"));
  add(fields);
  item.set({{"Change", clibJsonNewBool(status().number("Change") != 0)}});
  add({{"Content", record_.text("Content")}, {"AddType", record_.text("frontAdd")}});

  noteUpload();
  return send(Call::named(kExchangeCall, "[" + item.json() + "]"));
}

bool CCloudSyncTask::SendQueryDetail(bool byId) {
  Fields fields = {{"VYRID", user_}};
  if (!service_.appendParam_.empty()) fields.emplace_back("AppendParam", service_.appendParam_);
  if (byId)
    fields.insert(fields.end(),
                  {{"DataID", record_.text("DataID")}, {"QueryType", "0"}, {"DataType", record_.text("DataType")}});
  else
    fields.insert(
        fields.end(),
        {{"DataType", record_.text("DataTypes")}, {"QueryType", "1"}, {"Condition", record_.text("DataVers")}});
  return send(Call::record(kQueryCall, kItemRoom, fields));
}

bool CCloudSyncTask::SendDelete() {
  Fields fields = {{"DataID", dataId_}, {"VYRID", user_}};
  if (!service_.appendParam_.empty()) fields.emplace_back("AppendParam", service_.appendParam_);
  return send(Call::record(kDeleteCall, kDeletionRoom, fields));
}

// --- answers ---

void CCloudSyncTask::noteRefusal(const Table& answer) {
  constexpr std::size_t kLongestReason = 63;
  failure_ =
      std::string(foundation::leftGbk(answer.errorText(), kLongestReason)) + "(" + std::to_string(answer.code()) + ")";
}

// What the server has refused isn't sent again; an answer that can't be read is no refusal.
void CCloudSyncTask::reportRefusedUpload(const Table& answer) {
  noteRefusal(answer);
  service_.lastError_ = answer.errorText().empty() ? failure_ : answer.errorText();
  service_.answerLocally(
      {.contentType = "", .error = {answer.code(), answer.code(), answer.errorText()}, .caller = caller_});
  answer.isReadable() ? settle() : countFailure();
}

void CCloudSyncTask::OnCloudDataAnswer(Table& answer) {
  if (answer.rowCount() == 0) {
    service_.lastError_ = failure_ = gbkOf("数据解包错误。");
    return countFailure();
  }
  dataId_ = answer.value(0, "DataID");
  const std::string version = answer.value(0, "Verson");
  status().set("DataID", dataId_);
  status().set("serverver", version.empty() ? answer.value(0, "Version") : version);
  if (dataType_ == kFormula)
    status().set("LastSyncMD5", MD5HexOfString(collected_));
  else
    service_.book_.noteSynced(statusName_, fileName(), collected_);
  status().descendFrom(lineage_, false);
  settle();
  if (service_.core().GetQSID() == kBrokerWithGroupIds) storeIdInIndex();
}

void CCloudSyncTask::storeIdInIndex() {
  constexpr std::size_t kLongestId = 7;
  const auto lists = service_.watchLists();
  if (!lists) return;
  const auto index = lists->changeSyncFile(watchlists::kIndexFile, [&](const std::string& bytes) {
    watchlists::GroupRecords groups = watchlists::parseIndex(bytes).groups;
    if (watchlists::GroupRecord* group = watchlists::findGroup(groups, title_)) {
      std::string id = dataId_.substr(0, kLongestId);
      id.resize(kLongestId + 1);
      group->cloudBytes.replace(0, id.size(), id);
    }
    return watchlists::indexBytes(groups);
  });
  if (index) service_.book_.noteSynced(MakeStatusName(watchlists::kIndexFile), watchlists::kIndexFile, *index);
  service_.downloadTimes_[statusName_] = service_.steadyNow();
}

void CCloudSyncTask::OnDeleteAnswer(const Table& answer) {
  if (answer.code() == 0) return endDeletion();
  noteRefusal(answer);
  countFailure();
}

void CCloudSyncTask::endDeletion() {
  const std::string file = status().text("file");
  service_.book_.RemoveStatusEntry(statusName_);
  // The item was created again meanwhile.
  if (service_.changedDuringSync_.erase(statusName_) > 0) service_.SetPriInfo(statusName_, 1, 0, file);
}
