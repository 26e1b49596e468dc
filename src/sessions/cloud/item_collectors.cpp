// Completes a task's item record from the local data. "Content" becomes {"Data", "FileName"}:
//
//   formula   the formula's object; packed when the record is long
//   index     base64 of the file, packed            or a change document (change_document.h), packed when it is long
//   list      the file, packed when it is long      the same
#include "crypto/digest/md5.h"
#include "foundation/bytes/packed_payload.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/safe_path.h"
#include "foundation/text/base64.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "sessions/cloud/change_document.h"
#include "sessions/cloud/sync_task.h"

using namespace cloud;
using namespace messages;

namespace {

std::string formulaFileName(const std::string& title) { return "ZBSJXXXXXX" + title + ".blk"; }

}  // namespace

namespace cloud {

// Undoes the title that CollectFormula builds from code and number: "MA_X_1" gives "MA_X" and "1".
// The last underscore counts, as the code may contain some itself; without one the number is "0".
// The search goes by GBK characters, because the second byte of a Chinese character can equal an
// underscore.
std::pair<std::string, std::string> formulaOfTitle(const std::string& title) {
  const std::size_t mark = foundation::findLastGbk(title, '_');
  if (mark == foundation::kNotFound) return {title, "0"};
  return {title.substr(0, mark), title.substr(mark + 1)};
}

// A name such as "KD/J" can't be a file's.
std::string keptFormulaPath(vyr::mobile::IAppCore& core, const std::string& title) {
  // A name that can't be used is replaced by the digest of the title, so the path still follows
  // from the title alone. Whoever reads the kept formula later must come through this function, or
  // will look elsewhere.
  const std::string name = clibMultiByteToUtf8(formulaFileName(title));
  return core.GetTmpPath() + (foundation::isSafeName(name) ? name : formulaFileName(MD5HexOfString(title)));
}

}  // namespace cloud

// Caller and user are copied when the task is created, so a later change in the service doesn't
// affect a waiting task. A forced upload isn't incremental even if the record asks for it: it
// sends the whole file.
CCloudSyncTask::CCloudSyncTask(CCloudSvc& service, JsonObject record, int taskType)
    : service_(service),
      record_(std::move(record)),
      taskType_(taskType),
      caller_(service.caller_),
      dataType_(record_.number("DataType")),
      force_(record_.number("FroceDownAll")),
      isForced_(record_.flag("FroceUpAll")),
      isIncremental_(record_.flag("UseIncrementalSync") && !isForced_),
      user_(service.userId()) {
  setTitle(record_.text("Title"));
}

// Title and status name have to change together; assigning `title_` alone would leave the status
// of another item in use.
void CCloudSyncTask::setTitle(std::string title) {
  title_ = std::move(title);
  statusName_ = MakeStatusName(title_, dataType_);
}

// Marks the item as done without sending anything. The digest of what was collected keeps a file
// pending that has been edited since; a formula has no list file to compare, so it goes without.
void CCloudSyncTask::settle() {
  service_.SetPriInfo(statusName_, 0, 1, fileName(), dataType_ == kFormula ? "" : MD5HexOfString(collected_));
}

bool CCloudSyncTask::Prepare() {
  if (taskType_ == kDelete) return PrepareDelete();
  if (taskType_ == kQueryList) PrepareQueryAll();
  if (taskType_ != kUpload) return true;
  // Changes also ask what others have changed, so they are no echo of a download.
  if (!isIncremental_ && service_.isWithin(kEchoSeconds, service_.downloadTimes_, statusName_)) return false;
  if (dataType_ == kFormula) return CollectFormula();
  return dataType_ > kFormula && dataType_ <= kGroup && collectFile();
}

// --- refusals ---

bool CCloudSyncTask::refuse(const std::string& reasonInUtf8) {
  // Settling keeps the timer from trying the same content again and showing the message each time;
  // a later change makes the item pending anew. The result is false so that callers can return it
  // directly.
  service_.tellUser(kTextForUser, gbkOf(reasonInUtf8));
  settle();
  return false;
}

bool CCloudSyncTask::refuseTooLarge() {
  // Without automatic synchronisation the item stays pending. With it, "ExceedMax" is set and the
  // item settled; takeItem also passes over the server's copies of such an item while automatic
  // synchronisation is on.
  if (!service_.isAutomatic_) return false;
  status().set("ExceedMax", 1);
  settle();
  return false;
}

bool CCloudSyncTask::CheckLimits() {
  if (service_.publicSetting("ShowSyncTip") == 0) return true;
  const auto exceeds = [&](std::size_t count, std::string_view key, int usual) {
    // A setting of 0 means the usual limit: with 800, a list of 800 entries passes and one of 801
    // is refused. The comparison handles the mix of signed and unsigned, so a negative setting
    // refuses any count.
    const int limit = service_.publicSetting(key);
    return std::cmp_greater(count, limit ? limit : usual);
  };
  if (dataType_ != kGroupIndex) {
    if (!exceeds(watchlists::parseList(collected_).entries.size(), "MaxBlockItemNum", 800)) return true;
    const std::string name = service_.BlockDisplayName(title_);
    return refuse("分组 [" + clibMultiByteToUtf8(name.empty() ? title_ : name) +
                  "] 同步失败, 超过最大限制, 请清理数据重试");
  }
  const watchlists::GroupRecords groups = watchlists::parseIndex(collected_).groups;
  for (const watchlists::GroupRecord& group : groups)
    if (!watchlists::IsPrintableAscii(group.title))
      return refuse("自定义板块同步失败, 分组简称包含汉字[" + clibMultiByteToUtf8(group.title) + "],请修改重试");
  return !exceeds(groups.size(), "MaxGroupNum", 150) || refuse("自定义板块同步失败, 超过最大限制, 请清理分组数量重试");
}

// --- formulas ---

bool CCloudSyncTask::CollectFormula() {
  // Both are read before the record is filled in below: that adds "FileName", which marks a record
  // that has been here before, and makes the record longer.
  const bool isLong = record_.json().size() >= kTooLongPayload, isRetry = record_.has("FileName");
  const std::string text = record_.text("Content");
  const auto formula = JsonObject::parse(text);
  if (!formula || (title_.empty() && formula->text("acCode").empty())) return false;
  // A record without a title gets one from the formula: code "KDJ" and number 1 give "KDJ_1",
  // which formulaOfTitle can split again.
  setTitle(title_.empty() ? formula->text("acCode") + "_" + std::to_string(formula->number("nSet")) : title_);
  if (record_.text("Explain").empty()) record_.set({{"Explain", formula->text("lpszHelp")}});
  record_.set({{"Title", title_},
               {"DetailType", formula->text("nType")},
               {"UseRange", formula->text("nDrawMode")},
               {"FileName", formulaFileName(title_)},
               {"DataID", status().text("DataID")}});
  // A retry of a formula that is still pending isn't noted as a new change.
  if (!isRetry || !status().isPending()) service_.SetPriInfo(statusName_, 1, 0, fileName());

  JsonObject content{{"Data", record_.get("Content")}};
  if (isLong) content.set({{"Data", TextToZipBase64(text)}, {"StorageType", kPackedStorage}});
  // Length is checked again after packing, so a long formula is refused only if packing didn't
  // help.
  if (isLong && content.text("Data").size() >= kTooLongPayload) {
    service_.tellUser(kTextForUser, gbkOf("指标[") + title_ + gbkOf("]传输失败, 数据太大,请修改重试"));
    return refuseTooLarge();
  }
  content.set({{"FileName", fileName()}});
  record_.set({{"Content", content.handle()}, {"StorageType", isLong ? kPackedStorage : kPlainStorage}});
  const JsonHandle files = record_.get("Files");
  for (const JsonHandle& path : clibJsonChildren(files)) localFiles_.emplace_back(clibJsonGetString(path).view());

  collected_ = text;
  // The copy is for a later attempt, so failing to keep it is logged and the present upload goes
  // on.
  const bool isKept =
      clibCreateDirectories(service_.core().GetTmpPath(), 0700) &&
      foundation::replaceFile(keptFormulaPath(service_.core(), title_), text) == foundation::ReplaceResult::done;
  if (!isKept) XLog::shared().write(1, "A formula can't be kept for a later upload");
  return true;
}

// --- lists and the index ---

// A file that can't be read is never sent as an empty one.
bool CCloudSyncTask::collectFile() {
  const bool isIndex = dataType_ == kGroupIndex;
  // The title must be set first, because the file name and the status entry used below depend on
  // it.
  if (isIndex) setTitle(std::string(watchlists::kIndexFile));
  if (isIndex) record_.set({{"Title", title_}, {"FileName", title_}});
  const auto bytes = service_.ReadSelfStockFile(fileName());
  if (!bytes) return false;
  collected_ = *bytes;
  const std::string name = isIndex ? gbkOf("板块分组信息") : service_.BlockDisplayName(title_);
  // The DataID ties the upload to the item that the server already has. "板块信息" stands for a
  // missing display name; nameGroup on the receiving device recognises exactly this text.
  record_.set(
      {{"Explain", name.empty() ? gbkOf("板块信息") : name}, {"PrivateFlag", 1}, {"DataID", status().text("DataID")}});
  return CheckLimits() && (isIncremental_ ? collectChanges() : collectWhole());
}

// An empty file says nothing to other devices. When the user has deleted the last group, the index goes up with the
// record of the holdings, which they leave out.
std::string CCloudSyncTask::bytesToSend() const {
  if (dataType_ != kGroupIndex || !collected_.empty()) return collected_;
  const auto holdings = watchlists::groupRecord(watchlists::kHoldingsTitle, watchlists::kHoldingsTitle);
  return service_.hasDeletedAllGroups() ? watchlists::indexBytes({&holdings, 1}) : std::string();
}

bool CCloudSyncTask::collectWhole() {
  if (equalsIgnoringCase(title_, watchlists::kHoldingsTitle)) return false;
  const std::string bytes = bytesToSend();
  // An empty file is settled instead of sent, unless "AllowUpEmpty" was set, so a lost file
  // doesn't empty the lists of other devices.
  if (bytes.empty() && !service_.allowsEmpty_) return settle(), false;
  // The index is encoded and packed at any size, because itemAt unpacks it without looking at
  // StorageType.
  const bool isIndex = dataType_ == kGroupIndex, isPacked = isIndex || bytes.size() >= kPackedFrom;
  const std::string data = isPacked ? TextToZipBase64(isIndex ? clibBase64Encode(bytes) : bytes) : bytes;
  if (data.size() >= kTooLongPayload) return refuseTooLarge();
  // Asked for after the size check, so a refused upload takes no lineage. The second argument is
  // true for a forced upload whose sender hasn't merged the server's copies first.
  lineage_ = service_.book_.nextUpload(statusName_, isForced_ && !record_.flag("IsMerged"));
  JsonObject content{{"Data", data}, {"FileName", fileName()}, {"Lineage", lineage_.text()}};
  if (isIndex) content.set({{"Removed", service_.book_.removedGroups()}});
  record_.set({{"Content", content.handle()}, {"StorageType", isPacked ? kPackedStorage : kPlainStorage}});
  return true;
}

bool CCloudSyncTask::collectChanges() {
  const bool isIndex = dataType_ == kGroupIndex;
  const std::string before = service_.book_.lastSynced(statusName_, fileName());
  const std::string bytes = bytesToSend();
  // With neither a common version nor local content there is no difference to describe, so the
  // document is made for the whole file, which is empty here.
  if (before.empty() && bytes.empty()) record_.set({{"CallUpAllData", 1}});
  const ChangeDocument changes =
      record_.flag("CallUpAllData") ? wholeAsChanges(isIndex, bytes) : changesOf(isIndex, before, bytes);

  // A document without changes is sent all the same, since its answer brings what other devices
  // have changed.
  onlyAsks_ = changes.isEmpty;
  const bool isPacked = changes.text.size() > kPackedFrom;
  const std::string data = isPacked ? TextToZipBase64(changes.text) : changes.text;
  if (data.size() >= kTooLongPayload) return refuseTooLarge();
  record_.set({{"Content", JsonObject{{"FileName", fileName()}, {"Data", data}}.handle()},
               {"StorageType", isPacked ? kPackedStorage : kPlainStorage},
               {"frontAdd", clibJsonNewBool(changes.growsInFront)}});
  return true;
}

// --- queries and deletions ---

// The server leaves out the items whose present version is named: "id:version,".
void CCloudSyncTask::PrepareQueryAll() {
  // Tells whether a file no longer fits its status. Such an item is left out of the known
  // versions, so the server sends it again and arrivalOf can repair it. The index counts just when
  // it is empty, and an unreadable file doesn't count.
  const auto hasSuffered = [&](const std::string& name, const StatusNode& entry) {
    const bool isIndex = name == MakeStatusName(watchlists::kIndexFile);
    if (!isIndex && !name.ends_with("_3")) return false;
    const auto bytes = service_.ReadSelfStockFile(entry.text("file"));
    return bytes && (bytes->empty() || !isIndex) && entry.hasSuffered(*bytes);
  };
  if (record_.text("DataTypes").empty()) record_.set({{"DataTypes", "0,2,3,5"}});
  std::string known;
  // A forced download names no versions, so the server returns every item of the types asked for.
  for (const std::string& name : force_ == kNotForced ? service_.book_.statusNames() : std::vector<std::string>()) {
    const StatusNode entry = service_.book_.item(name);
    // The last two characters are the type: "ABC_3" belongs to the group "ABC". A list whose group
    // has left the index isn't named as known, so it would come again if the server still has it.
    const bool isGone = name.ends_with("_3") && !service_.IsKnownBlock(name.substr(0, name.size() - 2));
    if (entry.number("Change") == 1 || isGone || entry.text("DataID").empty() || hasSuffered(name, entry)) continue;
    known += entry.text("DataID") + ":" + entry.text("serverver") + ",";
    // Stopping early does no harm: items that aren't named are merely sent once more.
    if (known.size() >= kTooLongPayload) break;
  }
  record_.set({{"DataVers", known}});
  if (!record_.flag("DownZXG")) return;
  // Until a first download has been answered, the default list is merged whatever was asked for,
  // so entries made before the first login aren't replaced.
  const int mergeDown = service_.book_.general().number("FistRun") != 0 ? force_ : kMerging;
  service_.startListRun({.mergeDown = service_.core().GetQSID() == kBrokerWithGroupIds ? 0 : mergeDown});
}

// False when it has to wait for the timer, and when the server has nothing to delete.
bool CCloudSyncTask::PrepareDelete() {
  service_.needsSave_ = true;
  // A group deleted by the user is queried first, so that comesBack can look for entries from
  // other devices. The deletions that PruneStatus queues bring their DataID and skip this.
  looksFirst_ = dataType_ == kGroup && record_.text("DataID").empty();
  dataId_ = record_.text("DataID").empty() ? status().text("DataID") : record_.text("DataID");
  const bool isJustSent = service_.isWithin(kEchoSeconds, service_.uploadTimes_, statusName_);
  // No DataID and no recent upload: the server doesn't have the item, so forgetting its status
  // completes the deletion.
  if (dataId_.empty() && !isJustSent) return service_.book_.RemoveStatusEntry(statusName_), false;
  status().set("nDelFlage", 1);
  // Right after an upload the deletion waits, with "nDelFlage" already set, and `hasLocalChange_`
  // leaves it to the timer.
  if (isJustSent) return service_.hasLocalChange_ = true, false;
  record_.set({{"DataID", dataId_}});
  service_.changedDuringSync_.erase(statusName_);
  return true;
}
