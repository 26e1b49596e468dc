// What the server holds comes into the local files. A row has DataType, Title, Explain, DataID, Version, StorageType,
// CloudDate and Content: {"Data", "FileName", "LastChangeTime", "Lineage"}.
//
// A copy replaces a file only when that holds nothing unsent, or when the user asked for it; else the two are merged,
// and the result goes up again. A copy that is empty or damaged changes nothing.
#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "crypto/digest/md5.h"
#include "foundation/bytes/packed_payload.h"
#include "foundation/system/clock.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/base64.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "sessions/cloud/sync_task.h"

using namespace cloud;
using namespace messages;
using watchlists::Arrival;

namespace {

// Some servers leave the escapes of a record, and quotes around inner objects.
std::optional<JsonObject> contentOfRow(std::string text, int dataType) {
  // The text is parsed unchanged first, because the replacements below would also alter a sound
  // record whose strings contain such character pairs. After them {"Data":"{"a":1}"} reads
  // {"Data":{"a":1}}. If that fails too, the row stays without data and takeItem passes it over.
  if (auto content = JsonObject::parse(text)) return content;
  if (dataType == kFormula) text = clibReplaceAll(text, "\\s", "|");
  return JsonObject::parse(clibReplaceAll(clibReplaceAll(text, "\"{", "{"), "}\"", "}"));
}

// Separates an empty text from a failed unpacking: empty data gives an empty string, while data
// that unpacks to nothing gives no value. Callers may act on the first, but must leave the local
// file alone on the second.
std::optional<std::string> unpacked(const std::string& data, bool isPacked) {
  std::string text = isPacked ? ZipBase64ToText(data) : data;
  return text.empty() && !data.empty() ? std::nullopt : std::optional(std::move(text));
}

// A title with at least one capital stays as it is: "abc1" becomes "ABC1", "aBc1" is unchanged.
// Both loops step by whole GBK characters, since the second byte of a Chinese character can have
// the value of a Latin letter and changing it would yield another character.
std::string withCapitals(std::string title) {
  for (std::size_t i = 0; i < title.size(); i += foundation::gbkCharacterSize(title, i))
    if (title[i] >= 'A' && title[i] <= 'Z') return title;
  for (std::size_t i = 0; i < title.size(); i += foundation::gbkCharacterSize(title, i))
    if (title[i] >= 'a' && title[i] <= 'z') title[i] = char(title[i] - 'a' + 'A');
  return title;
}

// Under its packing an index is base64 as well, because collectWhole encodes it so; a list is its
// plain bytes. No value means that there is nothing to take.
std::optional<std::string> copyOfFile(int dataType, std::string_view fileName, const std::string& data) {
  return watchlists::soundCopy(fileName, dataType == kGroupIndex ? clibBase64Decode(data) : data);
}

// The file name of a list comes from the server's record, so it has to be a group's list before
// takeFile writes to it. The default list and local titles are excluded.
bool isGroupFile(std::string_view fileName) {
  const auto title = watchlists::titleOfListFile(fileName);
  return title && !equalsIgnoringCase(*title, watchlists::kDefaultTitle) && !watchlists::isLocalTitle(*title);
}

}  // namespace

// The array is indexed by the data type, so its order must follow those numbers: type 3 with the
// title "ABC" gives "板块[ABC]同步成功". A number outside the array yields an empty name. The title is
// GBK already, hence only the literals are converted.
std::string CCloudSyncTask::SuccessText(int dataType) const {
  constexpr std::string_view kNames[] = {"指标", "自选股", "股票板块分组", "板块", "PC配置", "手机配置", "笔记"};
  const bool isKnown = dataType >= 0 && dataType < std::ssize(kNames);
  return gbkOf(isKnown ? kNames[dataType] : "") + "[" + record_.text("Title") + gbkOf("]同步成功");
}

// --- queries ---

CCloudSyncTask::Item CCloudSyncTask::itemAt(Table& answer, std::size_t row) {
  Item item{.dataType = int(clibAtol(answer.value(row, "DataType"))),
            .title = answer.value(row, "Title"),
            .explain = answer.value(row, "Explain"),
            .dataId = answer.value(row, "DataID"),
            .version = answer.value(row, "Version")};
  // The capitals have to come before the status name, which is built from the title; otherwise the
  // item would be looked up under another entry.
  if (item.dataType == kGroup) item.title = withCapitals(item.title);
  item.statusName = MakeStatusName(item.title, item.dataType);
  const auto content = contentOfRow(answer.value(row, "Content"), item.dataType);
  // An item without readable content is still returned, with no data: takeItem then leaves the
  // local copy alone, but the item counts as present on the server.
  if (!content) return item;
  item.content = *content;
  item.lineage = Lineage(content->text("Lineage"));
  // The index is unpacked whatever its StorageType says, as collectWhole packs it at any length.
  const bool isPacked = item.dataType == kGroupIndex || clibAtol(answer.value(row, "StorageType")) == kPackedStorage;
  item.data = unpacked(content->text("Data"), isPacked);
  item.time = clibParseDateTime(content->has("LastChangeTime") ? content->text("LastChangeTime")
                                                               : answer.value(row, "CloudDate"));
  return item;
}

// False when the query only prepared an upload, which follows now.
bool CCloudSyncTask::OnQueryDetailAnswer(Table& answer) {
  // Has to be read before endDownload sets "FistRun" to 1; arrivalOf and MarkMissingBlocks' caller
  // still need the old state for this answer.
  isFirstRun_ = taskType_ == kQueryList && service_.book_.general().number("FistRun") == 0;
  if (answer.code() != 0) noteRefusal(answer);
  std::vector<Item> items;
  for (std::size_t row = 0; row < answer.rowCount(); ++row) items.push_back(itemAt(answer, row));
  // Runs before the items are taken: in a merging download takeItem can add unknown groups to the
  // index, and they would no longer be recognised as orphans.
  if (force_ != kNotForced) PruneStatus(items);
  // Lists are only taken for groups that the index names.
  std::ranges::stable_partition(items, [](const Item& item) { return item.dataType == kGroupIndex; });

  std::set<std::string> seen;
  bool isInStep = false;
  for (const Item& item : items) {
    seen.insert(item.statusName);
    dataId_ = item.dataId;
    // takeItem gives an optional, and an empty one doesn't equal false. So a row that was passed
    // over isn't in step, and an upload that waits for this query still goes on. With several rows
    // the last one decides.
    isInStep = takeItem(item, int(items.size())) == false;
  }
  if (taskType_ == kQueryList)
    endDownload(answer.code() == 0, seen);
  else if (!items.empty() && items.front().dataType == kGroupIndex)
    askForMissingLists();
  service_.answerLocally({.error = {0, answer.code(), answer.errorText()}, .name = "CloudDownAll", .caller = caller_});

  if (taskType_ == kDelete) {
    if (answer.code() != 0) return countFailure(), true;
    if (items.empty()) return endDeletion(), true;
    // takeItem may have cleared "nDelFlage" through comesBack, because the list holds entries from
    // other devices. Then the task ends here and nothing is deleted.
    return status().number("nDelFlage") == 0 || !SendDelete();
  }
  if (taskType_ != kUpload || isInStep) return true;
  if (answer.code() != 0) return service_.lastError_ = failure_, countFailure(), true;
  if (items.empty()) status().set("DataID", "");  // the server no longer has it
  // The file is collected again, since the record was made before the query: takeItem may have
  // merged the server's copy into the file and changed the DataID and the lineage. A formula has
  // no such file, so its record still stands.
  if (dataType_ != kFormula && !collectFile()) return service_.lastError_ = failure_ = gbkOf("同步失败"), true;
  return !SendCloudData();
}

void CCloudSyncTask::endDownload(bool isAnswered, const std::set<std::string>& seen) {
  // Counts refusals in a row; one answered download starts the count anew.
  service_.refusedDownloads_ = isAnswered ? 0 : service_.refusedDownloads_ + 1;
  if (isAnswered) {
    service_.loginSyncComplete_ = true;
    service_.book_.general().set("FistRun", 1);
    // The server is reachable: items that failed too often before are tried again.
    for (const std::string& name : service_.book_.statusNames()) service_.book_.item(name).set("SyncFailTimes", 0);
    service_.hasLocalChange_ |= service_.isAutomatic_;
  }
  // What the server lacks is marked before the upload below is queued, so that it counts as
  // pending by then. With automatic synchronisation there is no upload here, as the timer takes
  // care of it.
  if (isFirstRun_ || force_ == kMerging) MarkMissingBlocks(seen);
  if (isAnswered && force_ == kMerging && !service_.isAutomatic_) service_.UpAllData(false, true, true);
}

// Gives three results: no value if the item wasn't taken, false if the local data is now in step
// with the server, true if it is ahead and has to go up. The call of comesBack must stay last in
// the condition, because it changes the status and perhaps a file, and is meant just for items
// that were deleted here.
std::optional<bool> CCloudSyncTask::takeItem(const Item& item, int rowCount) {
  const StatusNode entry = service_.book_.item(item.statusName);
  if (watchlists::isLocalTitle(item.title) || !item.data || (service_.isAutomatic_ && entry.number("ExceedMax") != 0) ||
      (entry.number("nDelFlage") != 0 && !comesBack(item)))
    return std::nullopt;

  JsonObject notice{{"DataType", item.dataType}};
  std::optional<bool> isAhead = false;
  if (item.dataType == kGroupIndex || item.dataType == kGroup)
    isAhead = takeFile(item);
  else if (item.dataType == kFormula)
    isAhead = takeFormula(item, notice);
  else
    service_.SetPriInfo(item.statusName, 0, 1, {});
  if (!isAhead) return std::nullopt;

  entry.set("DataID", item.dataId);
  entry.set("serverver", item.version);
  // Not noted for data that is ahead: Prepare would take the upload of the merged result for an
  // echo of this download and hold it back.
  if (!*isAhead) service_.downloadTimes_[item.statusName] = service_.steadyNow();
  notice.set({{"TotalItem", rowCount},
              {"Title", item.dataType == kFormula ? formulaOfTitle(item.title).first : item.title},
              {"TipInfo", SuccessText(item.dataType)}});
  // A formula that is ahead was left as it is, so the screens have nothing to store. For files the
  // notice goes out even when they are ahead, because a merge may have changed them.
  if (item.dataType != kFormula || !*isAhead) service_.tellUser(kDataChanged, notice.json());
  return isAhead;
}

// Formulas are stored by the screens, so the notice passes this one to them.
bool CCloudSyncTask::takeFormula(const Item& item, JsonObject& notice) {
  const StatusNode entry = service_.book_.item(item.statusName);
  // A pending local formula that is newer than the server's stays and goes up. With a local change
  // at 200, a copy of 150 is refused and one of 250 is taken. A copy whose time is 0 can't be
  // compared, and is taken.
  if (entry.isPending() && item.time > 0 && item.time < entry.time("LastChangeTime")) return true;
  notice.set({{"nSet", formulaOfTitle(item.title).second}, {"Data", *item.data}});
  service_.SetPriInfo(item.statusName, 0, 1, item.content.text("FileName"));
  return false;
}

std::optional<bool> CCloudSyncTask::takeFile(const Item& item) {
  const bool isIndex = item.dataType == kGroupIndex;
  const std::string file = isIndex ? std::string(watchlists::kIndexFile) : item.content.text("FileName");
  const auto lists = service_.watchLists();
  const auto copy =
      lists && (isIndex || isGroupFile(file)) ? copyOfFile(item.dataType, file, *item.data) : std::nullopt;
  // A list whose group isn't in the index is left, except while merging: then nameGroup adds the
  // group once the list is written.
  if (!copy || (!isIndex && force_ != kMerging && !service_.IsKnownBlock(item.title))) return std::nullopt;
  // The removals that the server knows enter the book before withUnsentGroups, below, asks it
  // about removed groups.
  if (isIndex) service_.book_.joinRemovedGroups(item.content.text("Removed"));
  Arrival arrival = Arrival::keep;
  std::string incoming = *copy, before;
  // The decision is made inside the callback, on the very bytes that are about to be changed.
  // Deciding on an earlier read could overwrite an edit made in between. `before` keeps those
  // bytes for followIndex.
  const auto written = lists->changeSyncFile(file, [&](const std::string& local) {
    arrival = arrivalOf(item, before = local);
    if (isIndex && service_.isAutomatic_ && force_ == kNotForced) incoming = withUnsentGroups(local, *copy);
    const bool combines = arrival == Arrival::combine;
    return arrive(arrival, file, local, incoming,
                  combines ? service_.book_.commonVersion(item.statusName, file, local, item.lineage) : "");
  });
  if (!written) return std::nullopt;
  if (isIndex && arrival != Arrival::keep && service_.isAutomatic_ && force_ == kNotForced)
    followIndex(before, *written, *copy);

  // After a replacement, only groups that withUnsentGroups added make the file ahead: a copy
  // naming A that became A and B is ahead, an unaltered one isn't. In the other cases the written
  // bytes are compared with the server's.
  const bool isAhead = arrival == Arrival::replace ? incoming != *copy : *written != *copy;
  const StatusNode entry = service_.book_.item(item.statusName);
  // When the file is ahead, the server's copy is noted as the last common version, not the file.
  // Otherwise the local additions would look as if they had been sent, and a later change document
  // would leave them out.
  service_.book_.noteSynced(item.statusName, file, isAhead ? *copy : *written);
  entry.descendFrom(item.lineage, isAhead);
  if (!isAhead || (service_.isAutomatic_ && force_ <= kMerging))
    service_.SetPriInfo(item.statusName, isAhead, !isAhead, file, MD5HexOfString(*written));
  if (!isIndex && force_ == kMerging) nameGroup(item);
  return isAhead;
}

// Adds the group of an item to the index, if it isn't there.
void CCloudSyncTask::nameGroup(const Item& item) {
  // "板块信息" is what collectFile sends for a group without a display name, so it is no name here and
  // the title stands in. The two texts must stay the same. The index is then marked as changed, so
  // that the new group goes up.
  const auto lists = service_.watchLists();
  if (!lists || service_.IsKnownBlock(item.title)) return;
  const bool isNamed = !item.explain.empty() && item.explain != gbkOf("板块信息");
  const auto index = lists->changeSyncFile(watchlists::kIndexFile, [&](const std::string& bytes) {
    const auto group = watchlists::groupRecord(isNamed ? item.explain : item.title, item.title);
    return bytes + watchlists::indexBytes({&group, 1});
  });
  if (index) service_.SetPriInfo(watchlists::kIndexFile, 1, 0, watchlists::kIndexFile, MD5HexOfString(*index));
}

// Whether the list of a group that was deleted here has to be taken, because other devices have put in what this one
// never saw. If the group was renamed, that goes into the renamed one, and the deletion stands. What the list lacks may
// have moved along with another renaming, and so isn't removed there.
bool CCloudSyncTask::comesBack(const Item& item) {
  const StatusNode entry = service_.book_.item(item.statusName);
  // Noted even if the deletion stands, because PrepareDelete falls back on this DataID when its
  // record has none.
  entry.set("DataID", item.dataId);
  const std::string file = item.title + ".blk";
  const auto copy = item.dataType == kGroup && isGroupFile(file) ? copyOfFile(kGroup, file, *item.data) : std::nullopt;
  // If this device already knew that version, the user deleted the group with all its entries in
  // view, and the deletion stands.
  if (!copy || entry.comesFrom(item.version, item.lineage)) return false;
  const std::string before = service_.book_.commonVersion(item.statusName, file, item.lineage);
  // Say the common version has A and B, and the copy has A, B and C: C was added elsewhere.
  // Without such an entry nothing would be lost by deleting.
  const std::string added = watchlists::addedSince(file, before, *copy);
  if (added.empty()) return false;

  const std::string heir = entry.text("MovedTo");
  const auto lists = service_.watchLists();
  const auto moved =
      lists && !heir.empty() && service_.IsKnownBlock(heir)
          ? lists->changeSyncFile(heir + ".blk",
                                  [&](const std::string& local) { return arrive(Arrival::merge, file, local, added); })
          : std::nullopt;
  // Without a renamed group, or when writing to it failed, the deletion is withdrawn: the group is
  // named in the index again and takeItem goes on to take its list.
  if (!moved) {
    entry.set("nDelFlage", 0);
    nameGroup(item);
    return true;
  }
  service_.SetPriInfo(MakeStatusName(heir, kGroup), 1, 0, heir + ".blk", MD5HexOfString(*moved));
  // The deleted entry moves on to the version whose additions were just merged. The next answer
  // with that version then ends at the `comesFrom` test above, and doesn't put the same entries
  // into the renamed group again.
  entry.set("serverver", item.version);
  entry.descendFrom(item.lineage, false);
  service_.book_.noteRemoved(item.title, entry.lineage());
  service_.book_.noteSynced(item.statusName, file, *copy);
  return false;
}

// The cases go from the strongest to the weakest: a merge on the first run or on request, a forced
// download, a version that is known already, a download the user asked for, and last what
// automatic synchronisation brings. Each relies on the earlier ones having returned, so their
// order matters.
Arrival CCloudSyncTask::arrivalOf(const Item& item, const std::string& local) const {
  const StatusNode entry = service_.book_.item(item.statusName);
  const bool isAutomatic = service_.isAutomatic_,
             hasJustChanged = service_.changedDuringSync_.contains(item.statusName);
  if (isFirstRun_ || force_ == kMerging) return Arrival::merge;
  if (force_ != kNotForced)
    return hasJustChanged || (isAutomatic && entry.number("Change") == 1) ? Arrival::merge : Arrival::replace;

  const bool isCleared = item.dataType == kGroupIndex && local.empty() && service_.hasDeletedAllGroups();
  // The server has nothing new here, so the file stays, with two exceptions. An empty file that
  // isn't meant to be empty is filled from the copy, and a damaged list is combined with it.
  if (entry.comesFrom(item.version, item.lineage)) {
    if (local.empty() && !service_.allowsEmpty_ && !isCleared) return Arrival::replace;
    return item.dataType == kGroup && entry.hasSuffered(local) ? Arrival::combine : Arrival::keep;
  }
  const bool wasAskedFor = taskType_ == kQueryList && !isAutomatic;
  // A pending local change is combined with the copy unless the copy is newer. With a local change
  // at 120, a copy of 100 or 120 is combined and one of 130 replaces the file. An empty file has
  // nothing to keep, so it is replaced in any case.
  if (wasAskedFor && !hasJustChanged)
    return item.time > entry.time("LastChangeTime") || !entry.isPending() || local.empty() ? Arrival::replace
                                                                                           : Arrival::combine;
  const bool isAhead = hasJustChanged || isCleared || entry.hasUnsent(local) || entry.isOvertakenBy(item.lineage);
  return isAhead ? Arrival::combine : Arrival::replace;
}

// A group that another device has deleted or renamed stays while it holds entries which that device never saw.
std::string CCloudSyncTask::withUnsentGroups(const std::string& local, std::string copy) const {
  // Adds the records of such groups to the end of the copy. If the local index has A, B and C, the
  // copy has just A, and B alone holds unsent entries, the result is A and B; followIndex then
  // removes the list of C.
  watchlists::GroupRecords named = watchlists::parseIndex(copy).groups;
  for (const watchlists::GroupRecord& group : watchlists::parseIndex(local).groups) {
    if (watchlists::isLocalTitle(group.title) || watchlists::findGroup(named, group.title)) continue;
    if (service_.holdsUnsent(group.title) || service_.book_.wasRemovedUnseen(group.title))
      copy += watchlists::indexBytes({&group, 1});
  }
  return copy;
}

// Removes the lists of the groups that the index no longer names. One that was deleted here, and that it names again,
// is a new group. The server may have lost the lists of groups that its copy of the index doesn't name.
void CCloudSyncTask::followIndex(const std::string& before, const std::string& now, const std::string& copy) {
  // Compares three versions of the index: a group in `before` but not in `now` loses its list, and
  // one in `now` but not in `copy` has its list marked for upload.
  watchlists::GroupRecords present = watchlists::parseIndex(now).groups, sent = watchlists::parseIndex(copy).groups;
  for (const watchlists::GroupRecord& group : watchlists::parseIndex(before).groups)
    if (!watchlists::isLocalTitle(group.title) && !watchlists::findGroup(present, group.title))
      service_.forgetGroup(group.title);
  for (const watchlists::GroupRecord& group : present) {
    const std::string name = MakeStatusName(group.title, kGroup), file = group.title + ".blk";
    // Must come before the mark below: removing the entry afterwards would also drop the change
    // just noted in it.
    if (service_.book_.item(name).number("nDelFlage") != 0) service_.book_.RemoveStatusEntry(name);
    if (!watchlists::isLocalTitle(group.title) && !watchlists::findGroup(sent, group.title))
      service_.SetPriInfo(name, 1, 0, file, MD5HexOfString(service_.ReadSelfStockFile(file).value_or("")));
  }
}

// The index may name groups whose lists came before it, and were left then.
void CCloudSyncTask::askForMissingLists() {
  // Missing means that the group has neither a DataID nor a pending change, so its list was
  // neither received nor about to be sent. Just one query for type 3 is queued for all such
  // groups, and as a list query ends in endDownload instead, it can't queue itself again.
  const auto isMissing = [&](const watchlists::GroupRecord& group) {
    const StatusNode entry = service_.book_.item(MakeStatusName(group.title, kGroup));
    return !watchlists::isLocalTitle(group.title) && entry.text("DataID").empty() && !entry.isPending();
  };
  if (service_.loginSyncComplete_ && std::ranges::any_of(service_.groups(), isMissing))
    service_.AddSyncTask(
        {{"TaskType", kQueryList}, {"DataTypes", "3,"}, {"Title", "XXXXDownAllDataXXXXX"}, {"DataType", kEverything}},
        kQueryList);
}

// Before a forced download: deletes the server's groups that its own index doesn't list, and forgets the sync status of
// items that the server lacks, unless a change is pending.
void CCloudSyncTask::PruneStatus(const std::vector<Item>& items) {
  std::optional<watchlists::GroupRecords> index;
  if (const auto row = std::ranges::find(items, kGroupIndex, &Item::dataType); row != items.end()) {
    const auto copy = row->data ? copyOfFile(kGroupIndex, watchlists::kIndexFile, *row->data) : std::nullopt;
    // With a damaged index nobody can tell which groups are orphans, so nothing is deleted or
    // forgotten. If the answer has no index at all, `index` stays empty and no group counts as an
    // orphan.
    if (!copy) return;
    index = watchlists::parseIndex(*copy).groups;
  }
  // The default list counts as returned from the start, so its status survives although these rows
  // don't bring it.
  std::set<std::string> returned = {std::string(kDefaultListStatus)};
  for (const Item& item : items) {
    returned.insert(item.statusName);
    const bool isOrphan = item.dataType == kGroup && index && !watchlists::findGroup(*index, item.title) &&
                          !service_.IsKnownBlock(item.title);
    // The record names the DataID, so PrepareDelete needn't query the server first.
    if (item.title.empty() || isOrphan)
      service_.AddSyncTask({{"Title", item.title}, {"DataType", kGroup}, {"DataID", item.dataId}}, kDelete);
  }
  // An empty answer may be a refusal, and forgetting the status of everything because of it would
  // lose what is known about each item.
  if (items.empty()) return;
  for (const std::string& name : service_.book_.statusNames())
    if (!returned.contains(name) && wasAskedAbout(name.back()) && !service_.book_.item(name).isPending())
      service_.book_.RemoveStatusEntry(name);
}

// A search for one character is enough because types have a single digit: '3' is found in
// "0,2,3,5". Status names end with the same digit, so PruneStatus can pass their last character.
bool CCloudSyncTask::wasAskedAbout(char typeDigit) const {
  return record_.text("DataTypes").find(typeDigit) != std::string::npos;
}

// The timer uploads them.
void CCloudSyncTask::MarkMissingBlocks(const std::set<std::string>& seen) {
  if (!wasAskedAbout('0' + kGroup)) return;
  const auto mark = [&](std::string_view title, const std::string& file) {
    const std::string name = MakeStatusName(title);
    // An item that the server returned is still marked if its status names no file, since then it
    // wasn't taken into one here.
    if (seen.contains(name) && !service_.book_.item(name).text("file").empty()) return;
    if (const auto bytes = service_.ReadSelfStockFile(file))
      service_.SetPriInfo(name, 1, 0, file, MD5HexOfString(*bytes));
  };
  const watchlists::GroupRecords groups = service_.groups();
  for (const watchlists::GroupRecord& group : groups)
    if (!watchlists::isLocalTitle(group.title)) mark(group.title, group.title + ".blk");
  // An index without groups isn't marked, so a device that has none yet doesn't offer an empty
  // index for upload.
  if (!groups.empty()) mark(watchlists::kIndexFile, std::string(watchlists::kIndexFile));
}

// --- the answer to a change document: the whole file as the server has merged it ---

void CCloudSyncTask::OnSynchCloudAnswer(Table& answer) {
  dataId_ = answer.value(0, "DataID");
  // Without a DataID there is no copy to take, so what was collected is marked as synchronised.
  if (dataId_.empty()) return settle();
  const std::string content = answer.value(0, "Content"), file = fileName();
  const auto data =
      unpacked(dataType_ == kDefaultList ? content : JsonObject::parse(content).value_or(JsonObject()).text("Data"),
               clibAtol(answer.value(0, "StorageType")) == kPackedStorage);
  // Empty data means that the server's version equals what was sent, so `collected_` serves as its
  // copy. Data that can't be unpacked gives no copy, and the task fails below.
  const auto copy = !data ? std::nullopt : data->empty() ? collected_ : copyOfFile(dataType_, file, *data);
  const auto lists = service_.watchLists();
  bool hasChanged = false;
  const auto takeCopy = [&](const std::string& local) {
    // The file may have been edited while the request was under way. If A and B were sent, the
    // user has added C since, and the server answers A, B and D, then combining with the sent
    // version as the common one keeps both C and D.
    hasChanged = local != collected_;
    if (data->empty()) return local;
    if (hasChanged) return arrive(Arrival::combine, file, local, *copy, collected_);
    const std::string incoming = dataType_ == kGroupIndex ? withUnsentGroups(local, *copy) : *copy;
    // From here on the flag tells whether the index kept groups that the server's copy lacks; they
    // make the file ahead just as an edit does.
    hasChanged = incoming != *copy;
    return arrive(Arrival::replace, file, local, incoming);
  };
  const auto written = copy && lists ? lists->changeSyncFile(file, takeCopy) : std::nullopt;
  if (!written) {
    service_.lastError_ = failure_ = gbkOf(copy ? "本地文件保存失败" : "解压失败");
    return countFailure();
  }

  const bool isAhead = hasChanged && *written != *copy;
  status().set("DataID", dataId_);
  for (const char* key : {"serverver", "CurServerVer"}) status().set(key, answer.value(0, "Version"));
  service_.book_.noteSynced(statusName_, file, isAhead ? *copy : *written);
  // An edit made during the request leaves the item pending, so the next upload carries it.
  service_.SetPriInfo(statusName_, isAhead, !isAhead, file, MD5HexOfString(*written));
  service_.firstSynced_.insert(title_);
  // Nothing came from the server, so there is neither a download to note nor a change to tell the
  // screens.
  if (data->empty()) return;
  service_.downloadTimes_[statusName_] = service_.steadyNow();
  const JsonObject notice{{"TotalItem", int(answer.rowCount())},
                          {"DataType", dataType_},
                          {"Title", title_},
                          {"TipInfo", SuccessText(dataType_)}};
  service_.tellUser(kDataChanged, notice.json());
}
