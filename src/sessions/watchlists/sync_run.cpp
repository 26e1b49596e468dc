/*
 * Runs one synchronisation as a chain of jobs, one at a time. Start collects the items and either
 * asks for versions or begins the first item; each answer comes in through OnAnswer or OnError,
 * and awaited_ tells what it belongs to. A Step without a value means that a job is under way, one
 * with a value that the item has ended, and NextSyncItem then goes on to the next. finish empties
 * items_, which also marks that no run is active, and reports the outcome. Calls to other services
 * and the final notification are handed to lock_.defer instead of being made on the spot.
 */
#include "sessions/watchlists/sync_run.h"

#include <algorithm>
#include <ctime>

#include "crypto/digest/md5.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/fields.h"
#include "sessions/core.h"

namespace watchlists {

SyncRun::SyncRun(CSelfStockDS& service, vyr::mobile::IAppCore& core) : service_(service), core_(core), book_(core) {}

bool SyncRun::isOverdue() const {
  constexpr std::int64_t kLongestWait = 60;
  // A change made 61 seconds ago that isn't marked as synchronised is overdue; at exactly 60 it
  // isn't yet.
  return std::time(nullptr) - book_.whole().time("LastChangeTime") > kLongestWait && book_.whole().number("Sync") != 1;
}

bool SyncRun::Start(const SyncOptions& options, std::uint64_t caller) {
  const auto client = service_.client();
  const std::lock_guard held(lock_);
  // Items remain until finish, so a second start during a run is refused without touching its
  // options or caller.
  if (!items_.empty()) return false;
  options_ = options;
  if (options_.userId.empty() && client) options_.userId = client->GetUserKey();
  book_.workFor(options_.userId);
  caller_ = caller;
  // What an earlier run learned must not count: Begin would take a copy missing from old answers
  // as missing on the server.
  knowsLists_ = knowsPersonal_ = false;
  onServer_.clear();

  // Comes first, so that there is an item to begin with whatever the options add.
  AddSyncItem(Item::Kind::list, std::string(kDefaultTitle));
  if (options_.ifSyncPri) {
    if (clibFileExists(core_.GetAppInfo().GetUserPath() + std::string(kIndexFile)))
      AddSyncItem(Item::Kind::index, std::string(kIndexFile));
    // An index that can't be read adds no groups here; the default list and the rest still run.
    for (const GroupRecord& group : parseIndex(service_.readSyncFile(kIndexFile).value_or("")).groups) {
      AddSyncItem(Item::Kind::list, group.title);
      hadGroups_ = true;
    }
    for (const std::string_view name : {kFormulaFile, kValuesFile})
      AddSyncItem(Item::Kind::formulas, std::string(name));
  }
  if (options_.queryVer)
    QueryVersion(false);
  else
    NextSyncItem(Begin(items_.front()));
  return true;
}

// Titles may come from the server. The automatic synchronisation keeps the groups and their index itself
// (cloud_sync.h): only it tells whether a group that one side lacks was deleted there or never came.
void SyncRun::AddSyncItem(Item::Kind kind, const std::string& name) {
  const bool isOfGroups = kind == Item::Kind::index || (kind == Item::Kind::list && name != kDefaultTitle);
  if (isOfGroups && options_.autoSyncPriData) return;
  // Ignores case, because titles that differ in case alone may mean the same file. Version answers
  // can thus name items that are already listed.
  const auto isSame = [&](const Item& item) { return equalsIgnoringCase(item.name, name); };
  if (!isSafeTitle(name) || std::ranges::any_of(items_, isSame)) return;
  Item item{.kind = kind, .name = name, .fileName = kind == Item::Kind::list ? name + ".blk" : name};
  // Without one of these two options a recorded change isn't looked at. For formulas, Begin
  // replaces the value by a comparison of the content.
  item.isChanged = (options_.autoSyncPriData || options_.localChange) && statusOf(item).number("Change") != 0;
  items_.push_back(std::move(item));
  fileCount_ = int(items_.size());
}

// --- answers ---

void SyncRun::OnAnswer(const vyr::ulmex::IJob& job) {
  const std::lock_guard held(lock_);
  // Cleared before the answer is handled, since handling may send the next job, which awaits
  // something new. An answer that nobody awaits is dropped.
  const Awaited awaited = std::exchange(awaited_, Awaited::nothing);
  if (awaited == Awaited::nothing) return;
  if (awaited == Awaited::file) return NextSyncItem(SendUp(items_[current_]));
  messages::Table answer(job);
  if (awaited == Awaited::download) {
    const Step step = OnDownAnswer(items_[current_], answer);
    // The upload counts as failed too, so that the timer doesn't retry for ever.
    if (options_.mergesFirst && step && step->code != 0) statusOf(items_[current_]).countFailure();
    return NextSyncItem(step);
  }
  if (awaited == Awaited::upload) return NextSyncItem(OnUpAnswer(items_[current_], answer));
  OnVersionAnswer(answer, awaited == Awaited::personalVersions);
}

void SyncRun::OnError(const vyr::ulmex::JobError& error) {
  const std::lock_guard held(lock_);
  const Awaited awaited = std::exchange(awaited_, Awaited::nothing);
  if (awaited == Awaited::nothing) return;
  const bool isQuery = awaited == Awaited::listVersions || awaited == Awaited::personalVersions;
  // A failed version query doesn't end the run: knowsLists_ or knowsPersonal_ stays false, and the
  // items go on without that knowledge. If the query wasn't even sent, or a transfer failed, the
  // whole run ends and every item counts a failure.
  if (isQuery && error != cloud::notSentError()) return afterVersions(awaited == Awaited::personalVersions);
  for (const Item& item : items_) statusOf(item).countFailure();
  finish({error.type, error.type, error.info});
}

void SyncRun::OnVersionAnswer(messages::Table& versions, bool isPersonal) {
  (isPersonal ? knowsPersonal_ : knowsLists_) = versions.code() == 0;
  for (std::size_t row = 0; row < versions.rowCount(); ++row) {
    std::string name = versions.value(row, "GroupName");
    // A row without a name speaks of the item that is current.
    if (name.empty()) name = items_[current_].name;
    if (!isSafeTitle(name)) continue;
    const auto remark = messages::JsonObject::parse(versions.value(row, "Remark")).value_or(messages::JsonObject());
    // insert returns the place of the name whether it is new or not, so repeated rows update the
    // same status.
    const cloud::StatusNode status = book_.item(*onServer_.insert(cloud::MakeStatusName(name)).first);
    status.set("Zip", options_.zip);
    status.set("CurServerVer", versions.value(row, "Version"));
    // The time of change in the remark goes before the time at which the server stored the file.
    status.set("CurSvcUpdateTime",
               remark.has("LastChangeTime") ? remark.text("LastChangeTime") : versions.value(row, "UpdateTime"));
    // Lists that exist on the server alone join the run here. The index does so from the second
    // query, and just when the server has one.
    if (!isPersonal) AddSyncItem(Item::Kind::list, name);
    if (isPersonal && name == kIndexFile) AddSyncItem(Item::Kind::index, name);
  }
  afterVersions(isPersonal);
}

void SyncRun::afterVersions(bool isPersonal) {
  // The second query is made for more than one item. Its own answer comes with isPersonal set and
  // so can't ask again.
  if (!isPersonal && (hadGroups_ || options_.ifSyncPri) && items_.size() > 1) return QueryVersion(true);
  NextSyncItem(Begin(items_[current_]));
}

// --- file by file ---

void SyncRun::NextSyncItem(Step step) {
  // A loop, so that items which end at once follow each other without nested calls. It stops when
  // a job is under way.
  for (; step; step = Begin(items_[current_])) {
    // The first failure is kept for the outcome, but the remaining items still get their turn.
    if (step->code != 0 && !failure_) failure_ = step;
    if (++current_ < items_.size()) continue;
    // A single item reports its own text, several share a general one, unless something failed.
    const Result result = failure_.value_or(items_.size() == 1 ? *step : *ended(0, "数据同步完成"));
    return finish({0, result.code, result.text});
  }
}

SyncRun::Step SyncRun::Begin(Item& item) {
  const auto content = readFile(item);
  // Lists and the index can be joined with the server's copy however damaged they are.
  const bool isDamaged =
      content && item.kind == Item::Kind::formulas && !content->empty() && !soundCopy(item.fileName, *content);
  // An unreadable file ends the item as a failure. Treated as empty, it could be taken for a list
  // without entries.
  if (!content || isDamaged) return ended(-1, "本地文件无法读取");
  item.content = *content;
  // Without a cloud account nothing is transferred: the content is settled as it is, and the item
  // ends without failure.
  if (!cloud::IsCloudUser(options_.userId)) return settle(item, item.content), ended(0, "账户异常");

  const cloud::StatusNode status = statusOf(item);
  // Decided from the content, since no one marks these files. A mere change of order doesn't
  // count.
  if (item.kind == Item::Kind::formulas) item.isChanged = status.hasUnsent(item.content) && !isReordered(item);
  // Only an answer tells that the server has no copy: after a failed query, uploading would overwrite the one it has.
  const bool isKnown = item.kind == Item::Kind::list ? knowsLists_ : knowsPersonal_;
  if (isKnown && !onServer_.contains(cloud::MakeStatusName(item.name))) return PrepareUp(item);

  const std::string held = status.text("serverver");
  // Two empty versions would be equal too, though neither side is known then; hence the check of
  // `held`.
  const bool isSameVersion = !held.empty() && held == status.text("CurServerVer");
  // A forced upload with mergesFirst downloads first, unless an answer has confirmed that the
  // server still has the version we hold.
  if (options_.forceUp) return options_.mergesFirst && !(isKnown && isSameVersion) ? SendDown(item) : PrepareUp(item);
  if (options_.autoSyncPriData && options_.mergeDown == 0) return decideAutomatically(item, isSameVersion);
  // Uploading needs all three: the same version, no wish to merge, and a local change. Everything
  // else downloads.
  return isSameVersion && options_.mergeDown == 0 && item.isChanged ? PrepareUp(item) : SendDown(item);
}

// Each device saves the formulas in an order of its own. If that counted, they would send them to each other for ever.
bool SyncRun::isReordered(const Item& item) const {
  if (item.name != kFormulaFile) return false;
  const std::string sent = book_.lastSynced(cloud::MakeStatusName(item.name), item.fileName);
  // joinFormulas returns its second text unchanged when the first adds nothing, so both tests
  // together mean equal sets. With X, Y sent and X left, the second test fails because Y would be
  // added, and the deletion counts as a change.
  return !sent.empty() && joinFormulas(item.content, sent) == sent && joinFormulas(sent, item.content) == item.content;
}

// When both sides have changed, the download is merged and goes up again, whichever change was the later one.
SyncRun::Step SyncRun::decideAutomatically(Item& item, bool isSameVersion) {
  const cloud::StatusNode status = statusOf(item);
  if (!isSameVersion) return SendDown(item);
  // Nobody marks the formulas when they change.
  const bool isUnsent = item.kind == Item::Kind::formulas ? item.isChanged : status.isPending();
  // An empty file isn't sent up here; if it is marked as changed, the next line downloads the
  // server's copy instead.
  if (isUnsent && !item.content.empty()) return PrepareUp(item);
  if (status.number("Change") != 0 || status.number("Sync") != 1 || hasSuffered(item)) return SendDown(item);
  // Reached with equal versions, no recorded change, Sync at 1 and hasSuffered false: just the
  // digest is renewed.
  settle(item, item.content);
  return ended(0, "自选股版本相同,不需要更新");
}

void SyncRun::finish(const vyr::ulmex::JobError& outcome) {
  // References to an Item are invalid from here on, so callers must return without using theirs.
  items_.clear();
  fileCount_ = 0;
  current_ = 0;
  failure_.reset();
  // The caller is copied because, with items_ empty, another Start may overwrite caller_ before
  // this runs.
  lock_.defer([this, outcome, caller = caller_] {
    book_.save();
    service_.PostLocalNotify({.error = outcome, .caller = caller});
  });
}

// --- files and their marks ---

std::string SyncRun::formulaPath(const Item& item) const {
  const std::string own = clibMakeDirPath(clibMultiByteToUtf8(options_.priPath));
  return (own.empty() ? core_.GetUserPath() : own) + item.fileName;
}

std::optional<std::string> SyncRun::readFile(const Item& item) const {
  if (item.kind != Item::Kind::formulas) return service_.readSyncFile(item.fileName);
  // A missing file gives an empty text, an unreadable one nothing; Begin treats the two
  // differently.
  return clibFileExists(formulaPath(item)) ? foundation::readFile(formulaPath(item)) : std::string();
}

void SyncRun::tellCloud(std::string_view command, vyr::Values arguments) {
  // The closure owns the arguments, and the service is looked up when it runs; without a service
  // the command is dropped.
  lock_.defer([this, command, arguments = std::move(arguments)] {
    if (const auto cloud = core_.GetService(nullptr, "CloudSvc")) cloud->Set(command, arguments);
  });
}

// Takes the bytes from the caller instead of reading the file again, so that the digest belongs to
// the content that was handled. markChanged sends the same message with the two flags reversed.
void SyncRun::settle(const Item& item, std::string_view bytes) {
  tellCloud("SetPriInfo", {cloud::MakeStatusName(item.name), 0, 1, item.fileName, MD5HexOfString(bytes)});
}

void SyncRun::markChanged(const Item& item, std::string_view bytes) {
  tellCloud("SetPriInfo", {cloud::MakeStatusName(item.name), 1, 0, item.fileName, MD5HexOfString(bytes)});
}

}  // namespace watchlists
