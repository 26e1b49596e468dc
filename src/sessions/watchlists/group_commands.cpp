/*
 * Carries out the commands on the user's watch lists: a command reads the index or a list through
 * `store_`, checks the request, writes the result and reports an `Outcome`. A `Command` object at
 * the top of a method takes `lock_` and settles `folder_`, so that commands may call each other
 * and still act as one. Messages to the user and the cloud service wait in `afterwards_` until the
 * outermost `Command` has freed the lock. Runs of the synchronisation are handed to `run_`;
 * `readSyncFile` and `changeSyncFile` give access to the same files under the same lock.
 */
#include "sessions/watchlists/group_commands.h"

#include <algorithm>
#include <utility>

#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "sessions/core.h"
#include "sessions/watchlists/name_initials.h"
#include "sessions/watchlists/sync_run.h"

using namespace watchlists;

namespace {

constexpr std::string_view kCloudService = "CloudSvc";
constexpr std::int32_t kTextForUser = 101;

// The text is UTF-8, as `tellUser` expects. A value without a case of its own ends in the last
// text, as `unwritable` does by its `break`.
std::string troubleText(FileTrouble trouble, const std::string& file) {
  switch (trouble) {
    case FileTrouble::damaged:
      return "自选股文件 " + file + " 已损坏, 能读出的内容已恢复, 原文件另存为 " + file + ".bad";
    case FileTrouble::unreadable: return "自选股文件 " + file + " 无法读取, 暂时不能显示和修改";
    case FileTrouble::unwritable: break;
  }
  return "自选股文件 " + file + " 保存失败, 请检查磁盘空间";
}

bool isReservedTitle(std::string_view title) { return equalsIgnoringCase(title, kDefaultTitle) || isLocalTitle(title); }

// The initials are made fit for a file name first and then cut by `groupRecord` to what a record
// holds, so the title compares equal to the one read back from the index.
std::string titleOfName(std::string_view name, bool strict = true) {
  return groupRecord({}, safeTitle(GetPinyinInitials(name, strict))).title;
}

// Refuse a name that would be read back as a damaged index record.
bool isStorable(const GroupRecord& group) {
  // Writes the record and parses it again, so the rules for a record stay in group_index.cpp
  // alone. A name with a line break, for one, comes back as damaged and is refused here.
  return isSafeTitle(group.title) && !parseIndex(indexBytes({&group, 1})).isDamaged;
}

// Histories forget their oldest entry when they grow past 500 bytes.
void trimHistory(Entries& entries) {
  // Lists are newest first, so the oldest entry is at the back. One call drops at most one entry.
  if (listText(entries).size() > 500) entries.pop_back();
}

}  // namespace

// Holds the lock for one command, and makes its calls to others afterwards.
class CSelfStockDS::Command {
 public:
  explicit Command(CSelfStockDS& service) : service_(service) {
    // The outermost command asks for the folder before it takes the lock. A nested one ignores the
    // answer and goes on in the folder of the outer command, so one command never works in two
    // folders.
    const std::string folder = service.core().GetAppInfo().GetUserPath();
    service.lock_.lock();
    if (service.depth_++ > 0) return;
    service.folder_ = folder;
    // Other processes may have written the files since the last command, so what the store
    // remembers is dropped. Nested commands skip this and see what the outer one saw.
    if (service.sharesFiles_) service.store_.forget();
  }
  ~Command() {
    // Only the outermost command takes the queue, and it does so while it still holds the lock.
    // The calls then run from a local copy without the lock, so they may start new commands, which
    // fill a fresh queue.
    const auto calls = --service_.depth_ == 0 ? std::exchange(service_.afterwards_, {}) : decltype(afterwards_)();
    service_.lock_.unlock();
    for (const auto& call : calls) call();
  }
  Command(const Command&) = delete;
  Command& operator=(const Command&) = delete;

 private:
  CSelfStockDS& service_;
};

vyr::mobile::ServiceClass CSelfStockDS::serviceClass() {
  return vyr::mobile::serviceClass<CSelfStockDS>("CSelfStockDS", std::string(kName));
}

// `run_` is declared before `lock_`, `store_` and `options_` and is therefore built before them
// and destroyed after them. `SyncRun` may keep the reference in its constructor, but must not call
// a command there, nor in its destructor.
CSelfStockDS::CSelfStockDS(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
    : CDataServiceBase(client, core, kName, 0),
      sharesFiles_(core.GetDeviceName() == "vyrcloud" || core.GetDeviceName() == "VYRW"),
      run_(std::make_unique<SyncRun>(*this, core)),
      store_([this](FileTrouble trouble, const std::string& file) { tellUser(troubleText(trouble, file)); }) {
  options_.allowUpEmpty = publicSetting("AllowUpEmpty") == 1 || core.GetQSID() == 1;
}

// Defined here because `run_` needs the complete `SyncRun` to delete it, and the header only
// declares that class.
CSelfStockDS::~CSelfStockDS() = default;

// --- groups ---

std::optional<GroupRecords> CSelfStockDS::GetAllGroup() {
  const Command command(*this);
  auto groups = readIndex();
  if (!groups) return std::nullopt;
  for (GroupRecord& group : *groups)
    if (!IsPrintableAscii(group.title) || !isSafeTitle(group.title)) retitle(*groups, group);
  return groups;
}

// The list is written under the new title before the index names it; a failure leaves the group as it was.
void CSelfStockDS::retitle(GroupRecords& groups, GroupRecord& group) {
  // A record holds 49 bytes of title, so 45 bytes of initials leave room for a number of four
  // digits. If "YH" is taken, "YH1" is tried, then "YH2". The group's own old title counts as
  // taken, too.
  const std::string initials = titleOfName(group.name, false).substr(0, 45);
  std::string title = initials;
  for (int number = 1; isReservedTitle(title) || findGroup(groups, title); ++number)
    title = initials + std::to_string(number);

  // An unsafe title can't name a file, so such a group is treated as having an empty list, and
  // only its record changes.
  const auto entries = isSafeTitle(group.title) ? readList(group.title) : Entries();
  if (!entries || (!entries->empty() && !store_.WriteListFile(folder_, title, *entries))) return;
  const std::string oldTitle = std::exchange(group.title, title);
  if (store_.writeIndex(folder_, groups))
    store_.removeList(folder_, oldTitle, groups);
  else
    group.title = oldTitle;
}

Outcome CSelfStockDS::CreateGroup(std::string_view name, std::string_view title) {
  const Command command(*this);
  const GroupRecord group = groupRecord(name, title.empty() ? titleOfName(name) : std::string(title));
  if (!isStorable(group)) return Outcome::invalid;
  if (isReservedTitle(group.title)) return Outcome::taken;
  auto groups = readIndex();
  if (!groups) return Outcome::failed;
  // The first group is let in without a look at the limit. With the default of 150, a user who has
  // 149 groups gets one more, and one who has 150 is refused.
  if (!groups->empty() && exceedsGroupLimit(groups->size() + 1)) return Outcome::overLimit;
  if (findGroup(*groups, group.title)) return Outcome::taken;
  groups->push_back(group);
  return writeIndex(*groups);
}

Outcome CSelfStockDS::DelGroup(std::string_view title) {
  const Command command(*this);
  if (equalsIgnoringCase(title, kDefaultTitle) || !isSafeTitle(title)) return Outcome::invalid;
  auto groups = readIndex();
  if (!groups) return Outcome::failed;
  // The index may hold titles that differ only in case, as `DedupGroupRecords` compares them
  // exactly. The exact title is preferred, so that "yh" doesn't delete "YH" when both exist.
  const auto exact = std::ranges::find(*groups, title, &GroupRecord::title);
  const GroupRecord* found = exact != groups->end() ? &*exact : findGroup(*groups, title);
  // A copy, because erasing moves the records that `found` points into; afterwards `found` only
  // tells whether there was one. An unknown title still goes through the steps below, so a list
  // file without a record is removed as well, and the answer is `unchanged`.
  const GroupRecord removed = found ? *found : GroupRecord{.title = std::string(title)};
  std::erase(*groups, removed);
  if (writeIndex(*groups) != Outcome::done) return Outcome::failed;
  OnGroupRemoved(removed.title, *groups);
  return found ? Outcome::done : Outcome::unchanged;
}

Outcome CSelfStockDS::ReNameGroup(std::string_view oldName, std::string_view newName) {
  const Command command(*this);
  const GroupRecord renamed = groupRecord(newName, titleOfName(newName));
  if (!isStorable(renamed)) return Outcome::invalid;
  auto groups = readIndex();
  if (!groups) return Outcome::failed;
  // The title follows the name. The group's own present title counts as taken, so a new name with
  // the same initials as the old one is refused.
  if (isReservedTitle(renamed.title) || findGroup(*groups, renamed.title)) return Outcome::taken;
  const auto group = std::ranges::find(*groups, oldName, &GroupRecord::name);
  if (group == groups->end()) return Outcome::notFound;

  // The list is stored under its new title before the index points there, and the old file goes
  // only after the index is written. In another order, a failure between the steps could leave the
  // index naming a list that isn't there.
  const auto entries = readList(group->title);
  if (!entries || !store_.WriteListFile(folder_, renamed.title, *entries)) return Outcome::failed;
  const std::string oldTitle = std::exchange(group->title, renamed.title);
  // Only name and title are replaced; `cloudBytes` stay with the record, so the cloud service
  // finds its id again.
  group->name = renamed.name;
  if (writeIndex(*groups) != Outcome::done) return Outcome::failed;
  NotifyCloudPriInfo(renamed.title, renamed.title + ".blk");
  OnGroupRemoved(oldTitle, *groups, renamed.title);
  return Outcome::done;
}

Outcome CSelfStockDS::SetAllGroup(const GroupRecords& groups) {
  const Command command(*this);
  if (groups.empty()) return Outcome::unchanged;
  if (exceedsGroupLimit(groups.size())) return Outcome::overLimit;
  auto before = readIndex();
  if (!before) return Outcome::failed;

  GroupRecords after;
  for (const GroupRecord& given : groups) {
    GroupRecord group = groupRecord(given.name, given.title);
    if (!isStorable(group) || equalsIgnoringCase(group.title, kDefaultTitle)) return Outcome::invalid;
    // Callers such as `groupsOfJson` give only name and title. The bytes of the cloud service are
    // taken over from the present record with that title, or they would be lost with every
    // reordering.
    if (const GroupRecord* known = findGroup(*before, group.title)) group.cloudBytes = known->cloudBytes;
    after.push_back(std::move(group));
  }
  const GroupRecord* holdings = findGroup(*before, kHoldingsTitle);
  if (holdings && !findGroup(after, kHoldingsTitle)) after.push_back(*holdings);
  if (writeIndex(after) != Outcome::done) return Outcome::failed;
  // Compared without regard to case: a title given as "yh" for "YH" isn't reported as removed.
  for (const GroupRecord& group : *before)
    if (!findGroup(after, group.title)) tellCloud("GroupRemoved", {std::string(group.title), ""});
  return Outcome::done;
}

Outcome CSelfStockDS::CopyGroup(std::string_view target, std::string_view source) {
  const Command command(*this);
  const auto incoming = readList(source), present = readList(target);
  if (!incoming || !present) return Outcome::failed;
  if (incoming->empty()) return Outcome::unchanged;
  // The merge works on the text of the lists, so both are turned into lines and the result is
  // parsed back.
  std::string text = listText(*present);
  MergeListLines(listText(*incoming), text, options_.mergedAfterUp);
  return writeList(target, parseList(text).entries, false);
}

std::string CSelfStockDS::GetGroupDisplayName(std::string_view title) {
  // The default group has no record in the index, so its name is fixed here and converted to GBK
  // like the others.
  if (equalsIgnoringCase(title, kDefaultTitle)) return std::string(clibUtf8ToMultiByte("自选股").view());
  const Command command(*this);
  GroupRecords groups = readIndex().value_or(GroupRecords());
  const GroupRecord* group = findGroup(groups, title);
  return group ? group->name : std::string(title);
}

void CSelfStockDS::OnGroupRemoved(std::string_view title, const GroupRecords& others, std::string_view newTitle) {
  store_.removeList(folder_, title, others);
  tellCloud("GroupRemoved", {std::string(title), std::string(newTitle)});
}

// --- entries ---

std::optional<Entries> CSelfStockDS::GetAllZXG(std::string_view title) {
  const Command command(*this);
  tellCloud("SetRunFirstSync", {std::string(title)});
  const auto entries = readList(title);
  if (!entries) return std::nullopt;
  Entries unique = withoutRepeats(*entries);
  // The list is repaired on reading. The result of the write isn't looked at, for the caller gets
  // the list without repeats either way.
  if (unique.size() != entries->size()) writeList(title, unique);
  return unique;
}

bool CSelfStockDS::ExistZXG(std::string_view title, const Entry& entry) {
  const Command command(*this);
  // A list that can't be read counts as empty, so the answer is then false.
  return FindListLine(listText(readList(title).value_or(Entries())), listText({&entry, 1}));
}

int CSelfStockDS::GetAllZXGNum(std::string_view title, std::string_view category) {
  const Command command(*this);
  tellCloud("SetRunFirstSync", {std::string(title)});
  // Repeats count once here, while `GetGroupItemNum` counts the list as it is stored.
  return int(std::ranges::count_if(withoutRepeats(readList(title).value_or(Entries())),
                                   [&](const Entry& entry) { return isInCategory(entry, category); }));
}

int CSelfStockDS::GetGroupItemNum(std::string_view title, std::span<const int> markets) {
  const Command command(*this);
  return int(std::ranges::count_if(readList(title).value_or(Entries()), [&](const Entry& entry) {
    return markets.empty() || std::ranges::count(markets, entry.market) > 0;
  }));
}

Outcome CSelfStockDS::AddZxgArr(std::string_view title, const Entries& entries) {
  const Command command(*this);
  if (!isSafeTitle(title) || !std::ranges::all_of(entries, isWritable)) return Outcome::invalid;
  const auto present = readList(title);
  if (!present) return Outcome::failed;
  // Counted before repeats are taken out. With a limit of 800, two entries for a list of 799 are
  // refused even if one of them is in it already.
  if (exceedsEntryLimit(title, present->size() + entries.size())) return Outcome::overLimit;

  Entries list = withoutRepeats(entries);
  std::erase_if(list, [&](const Entry& entry) { return std::ranges::count(*present, entry) > 0; });
  if (list.empty()) return Outcome::unchanged;
  // The new entries go in front, in the order given, since lists are kept newest first.
  // `trimHistory` relies on this.
  list.insert(list.end(), present->begin(), present->end());
  if (isHistoryTitle(title)) trimHistory(list);
  return writeList(title, list);
}

Outcome CSelfStockDS::DelZXG(std::string_view title, const Entry& entry) {
  const Command command(*this);
  auto entries = readList(title);
  if (!entries) return Outcome::failed;
  // All copies of the entry go at once. Without a match nothing is written and nobody is told.
  return std::erase(*entries, entry) > 0 ? writeList(title, *entries) : Outcome::unchanged;
}

Outcome CSelfStockDS::DelAllZXG(std::string_view title, bool notify) {
  const Command command(*this);
  const auto entries = readList(title);
  if (!entries) return Outcome::failed;
  return entries->empty() ? Outcome::unchanged : writeList(title, {}, notify);
}

Outcome CSelfStockDS::SetAllZXG(std::string_view title, const Entries& entries) {
  const Command command(*this);
  if (entries.empty() || !std::ranges::all_of(entries, isWritable)) return Outcome::invalid;
  // The old list is read only to see that it can be: one that can't be read is not overwritten.
  return readList(title) ? writeList(title, entries) : Outcome::failed;
}

void CSelfStockDS::ResetZxgData() {
  // The plain lock is enough, as nothing here needs the folder or calls out. It waits until a
  // command on another thread has ended.
  const std::lock_guard held(lock_);
  store_.forget();
}

// Gives a copy and frees the lock again. `run_` takes its own lock before `lock_`, so a caller
// must not hold `lock_` when it starts a run; the `Start` methods pass this copy instead.
SyncOptions CSelfStockDS::syncOptions() const {
  const std::lock_guard held(lock_);
  return options_;
}

// --- synchronisation ---

std::int32_t CSelfStockDS::Start(std::uint64_t caller) { return run_->Start(syncOptions(), caller) ? 0 : -1; }

std::int32_t CSelfStockDS::Start(const RunRequest& request) {
  // This one is stored for later runs too, even if the run is then refused. It comes before the
  // copy is taken because `setOption` may also clear `allowUpEmpty`. The assignments below change
  // the copy alone and hold for this run only.
  if (request.autoSyncPriData) Set("AutoSyncPriData", {*request.autoSyncPriData});
  SyncOptions options = syncOptions();
  options.localChange = request.localChange;
  options.forceUp = request.forceUp;
  options.mergesFirst = request.mergesFirst;
  options.mergeDown = request.mergeDown;
  options.userId = request.userId;
  return run_->Start(options, request.caller) ? 0 : -1;
}

int CSelfStockDS::IfSyncPending() const { return run_->fileCount(); }

void CSelfStockDS::OnTimer(std::uint32_t timerId) {
  if (timerId != 0 || !run_->isOverdue()) return;
  // Stays set after this run, and also clears `forceUp` (see `setOption`), so the overdue change
  // is merged and not forced up.
  Set("MergeDown", {1});
  Start(0);
}

void CSelfStockDS::OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) { run_->OnAnswer(job); }
bool CSelfStockDS::OnJobError(const vyr::ulmex::IJob& job, std::uint64_t) { return run_->OnError(job.error()), true; }

std::optional<std::string> CSelfStockDS::readSyncFile(std::string_view fileName) {
  const Command command(*this);
  if (fileName == kIndexFile) {
    const auto groups = readIndex();
    return groups ? std::optional(indexBytes(*groups)) : std::nullopt;
  }
  const auto title = titleOfListFile(fileName);
  const auto entries = title ? readList(*title) : std::nullopt;
  return entries ? std::optional(listText(*entries)) : std::nullopt;
}

std::optional<std::string> CSelfStockDS::changeSyncFile(std::string_view fileName,
                                                        const std::function<std::string(const std::string&)>& change) {
  // The lock is held from reading to writing, and `change` runs under it. It must therefore be
  // short and must not wait for another thread that needs a command.
  const Command command(*this);
  const auto before = readSyncFile(fileName);
  if (!before) return std::nullopt;
  const std::string after = change(*before);
  if (after == *before) return before;
  // `titleOfListFile` surely has a value here, as `readSyncFile` gives nothing for a name that is
  // neither the index nor a list. The store is called directly, because `writeList` and
  // `writeIndex` would tell the cloud service.
  const bool isWritten = fileName == kIndexFile
                             ? store_.writeIndex(folder_, parseIndex(after).groups)
                             : store_.WriteListFile(folder_, *titleOfListFile(fileName), parseList(after).entries);
  // Read again, for the file may differ from `after`: what the parser can't use is not written.
  return isWritten ? readSyncFile(fileName) : std::nullopt;
}

void CSelfStockDS::removeSyncFile(std::string_view title) {
  const Command command(*this);
  if (!isReservedTitle(title)) store_.removeList(folder_, title, {});
}

bool CSelfStockDS::exceedsUploadLimit() {
  const Command command(*this);
  // 0 stands for the default of 800: a list of 800 entries may go up, one of 801 is reported to
  // the user. With "ShowSyncTip" at 0 there is no limit at all.
  const int limit = publicSetting("MaxBlockItemNum");
  if (publicSetting("ShowSyncTip") == 0 || GetGroupItemNum(kDefaultTitle) <= (limit ? limit : 800)) return false;
  tellUser("自选股同步失败, 超过最大限制, 请清理数据重试");
  return true;
}

// --- files, limits, and who is told ---

std::optional<Entries> CSelfStockDS::readList(std::string_view title) { return store_.ReadListFile(folder_, title); }
std::optional<GroupRecords> CSelfStockDS::readIndex() { return store_.readIndex(folder_); }

Outcome CSelfStockDS::writeList(std::string_view title, const Entries& entries, bool notify) {
  if (!store_.WriteListFile(folder_, title, entries)) return Outcome::failed;
  if (notify && !isLocalTitle(title)) NotifyCloudPriInfo(title, std::string(title) + ".blk");
  return Outcome::done;
}

Outcome CSelfStockDS::writeIndex(const GroupRecords& groups) {
  if (!store_.writeIndex(folder_, groups)) return Outcome::failed;
  NotifyCloudPriInfo(kIndexFile, kIndexFile);
  return Outcome::done;
}

bool CSelfStockDS::exceedsGroupLimit(std::size_t count) {
  const int limit = publicSetting("MaxGroupNum");
  // `count` is unsigned and `limit` is not; `std::cmp_less_equal` compares them by value, without
  // a conversion that would turn a negative limit into a huge one.
  if (publicSetting("ShowSyncTip") == 0 || std::cmp_less_equal(count, limit ? limit : 150)) return false;
  tellUser("创建分组失败, 超过最大限制, 请清理分组重试");
  return true;
}

bool CSelfStockDS::exceedsEntryLimit(std::string_view title, std::size_t count) {
  const int limit = publicSetting("MaxBlockItemNum");
  if (publicSetting("ShowSyncTip") == 0 || isLocalTitle(title) || std::cmp_less_equal(count, limit ? limit : 800))
    return false;
  // The display name is GBK and is converted to UTF-8 to match the text around it; `tellUser`
  // turns the whole back into GBK.
  tellUser("分组 [" + clibMultiByteToUtf8(GetGroupDisplayName(title)) + "] 添加失败, 超过最大限制, 请清理数据重试");
  return true;
}

void CSelfStockDS::tellUser(const std::string& utf8) {
  // Call this only under a `Command`: the lock guards the queue, and the end of the outermost
  // command empties it.
  afterwards_.push_back(
      [this, utf8] { core().GetAppInfo().ShowMessage(kTextForUser, clibUtf8ToMultiByte(utf8).view()); });
}

void CSelfStockDS::tellCloud(std::string_view key, vyr::Values arguments) {
  // `key` is kept as a view and used after the command has ended, so it must be a literal or live
  // as long. The arguments are moved in. The service is looked up at the time of the call, and
  // without one the message is dropped.
  afterwards_.push_back([this, key, arguments = std::move(arguments)] {
    if (const auto cloud = core().GetService(nullptr, kCloudService)) cloud->Set(key, arguments);
  });
}

void CSelfStockDS::NotifyCloudPriInfo(std::string_view name, std::string_view fileName) {
  constexpr int kChanged = 1, kNotSynchronised = 0;
  // A changed list "YH" is reported as "YH_3" with the file "YH.blk", the default list as "zxg_1"
  // with "zxg.blk".
  tellCloud("SetPriInfo", {MakeStatusName(name), kChanged, kNotSynchronised, std::string(fileName)});
}
