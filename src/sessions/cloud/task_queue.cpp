// The queue of the cloud service, and what fills it: batches, pushes and the timer.
#include <algorithm>
#include <cstdio>

#include "crypto/digest/md5.h"
#include "foundation/system/files.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "sessions/cloud/sync_task.h"

using namespace cloud;
using namespace messages;
using vyr::mobile::HookResult;
using vyr::mobile::MessageKind;
using vyr::ulmex::IJob;
using watchlists::kDefaultTitle;
using watchlists::kIndexFile;

namespace {

// Only a push whose PushType is 105 and whose body has type 4 is taken as a change of synchronised
// data. Any other goes on to the base class.
constexpr int kChangePush = 105, kDataChangeType = 4;
constexpr std::int64_t kOwnPushSeconds = 2, kSettlingSeconds = 2;
// The retry limit is tested with "greater than", so an item is left out of the timer's uploads
// from its third counted failure on.
constexpr int kMostRetries = 2, kMostRefusedDownloads = 3, kMostUploadsATick = 11;

// The entry's title and data type. A group whose title looks like a status name has no other one.
std::pair<std::string, int> itemOfEntry(const std::string& statusName, const std::string& file) {
  // This test has to come first. Without it, a group whose own title ends like a status name would
  // lose its last two characters and get a wrong type. For all others the last character is the
  // type digit and the one before it is dropped, so types need to stay single digits.
  if (file == statusName + ".blk") return {statusName, kGroup};
  if (statusName.size() < 2) return {statusName, kUnknownType};
  return {statusName.substr(0, statusName.size() - 2), int(clibAtol(statusName.substr(statusName.size() - 1)))};
}

}  // namespace

// --- the queue ---

bool CCloudSvc::AddSyncTask(const JsonObject& record, int taskType) {
  // This only queues. The book is switched to the current user before Prepare runs, and a task
  // that Prepare turns down is never queued, so false means that no answer will come for it.
  if (!client()) return false;
  book_.workFor(userId());
  auto task = std::make_unique<CCloudSyncTask>(*this, record, taskType);
  if (!task->Prepare()) return false;
  tasks_.push_back(std::move(task));
  return true;
}

// The index always gets its canonical file name, whatever the case of the title; every other title
// gets ".blk". Incremental sync is asked for only for the default list, even when the service
// works incrementally.
JsonObject CCloudSvc::uploadRecord(int dataType, const std::string& title) const {
  return {{"DataType", dataType},
          {"FileName", equalsIgnoringCase(title, kIndexFile) ? std::string(kIndexFile) : title + ".blk"},
          {"Title", title},
          {"TaskType", kUpload},
          {"FroceUpAll", 0},
          {"UseIncrementalSync", clibJsonNewBool(isIncremental_ && dataType == kDefaultList)}};
}

// One task runs at a time and stays at the front of the queue until it ends. A task that can't
// send its first request is dropped and the loop tries the next, so one failure doesn't stop the
// queue. The error text is set before endTask, which may use it to answer a batch.
void CCloudSvc::RunTaskQueue() {
  while (!isRunning_ && !tasks_.empty()) {
    isRunning_ = tasks_.front()->Run();
    if (isRunning_) return;
    lastError_ = gbkOf("同步失败");
    endTask();
  }
}

// The closure holds its own copy of the call, and the session is looked up when it runs, not when
// it is queued. A job that can't be made or sent ends the running task in the same way as an error
// from the server.
void CCloudSvc::send(const Call& call) {
  lock_.defer([this, call] {
    const Job job = call.makeJob(session());
    if (!job || SubmitJob(job) != vyr::mobile::SubmitResult::sent) failTask(notSentError());
  });
}

void CCloudSvc::OnJobSuccess(const IJob& job, std::uint64_t) {
  const Turn turn(*this);
  needsSave_ = true;
  // An answer is ignored when nothing runs. False from OnAnswer keeps the task at the front for
  // its next answer. The summary and outcome have to be read before endTask, which destroys the
  // task.
  if (!isRunning_ || !tasks_.front()->OnAnswer(job)) return;
  const CCloudSyncTask& task = *tasks_.front();
  answerLocally({.content = task.summary().handle(), .error = task.outcome(), .caller = task.caller()});
  endTask();
}

bool CCloudSvc::OnJobError(const IJob& job, std::uint64_t) { return failTask(job.error()), true; }

// The caller is answered and the failure counted while the task still exists. lastError_ must be
// set before endTask, because this may be the last task of a batch, whose answer carries that
// text.
void CCloudSvc::failTask(const vyr::ulmex::JobError& error) {
  const Turn turn(*this);
  if (!isRunning_) return;
  answerLocally({.error = {0, error.type, error.info}, .caller = tasks_.front()->caller()});
  lastError_ = error.info.empty() ? gbkOf("同步失败") : error.info;
  tasks_.front()->countFailure();
  endTask();
}

void CCloudSvc::endTask() {
  // lastOfBatch_ points into the queue, so it is compared and reset before the task is popped. An
  // error lasts until the queue is empty: if the second of three uploads fails, the third still
  // ends the batch with that text and -1, and only then is it cleared.
  if (tasks_.front().get() == lastOfBatch_) {
    answerBatch(std::exchange(lastOfBatch_, nullptr)->caller());
    if (!isAutomatic_) hasLocalChange_ = false;
  }
  tasks_.pop_front();
  isRunning_ = false;
  if (tasks_.empty()) lastError_.clear();
}

// --- batches ---

void CCloudSvc::answerBatch(std::uint64_t caller) {
  answerLocally({.contentType = lastError_.empty() ? gbkOf("板块同步完成") : lastError_,
                 .error = {0, lastError_.empty() ? 0 : -1, {}},
                 .name = "UpAllData",
                 .caller = caller});
}

// User and caller are fixed now, while the watch lists and the client are looked up when the
// deferred run starts. If there are no watch lists by then, nothing happens.
void CCloudSvc::startListRun(watchlists::RunRequest request) {
  request.autoSyncPriData = isAutomatic_;
  request.userId = userId();
  request.caller = caller_;
  lock_.defer([this, request] {
    const auto lists = watchLists();
    if (!lists) return;
    lists->SetCurClient(client());
    lists->Start(request);
  });
}

// The default list goes up as a queued task only when the service is incremental and the call
// isn't forced; otherwise the watch lists run it outside this queue. The index is queued before
// the groups, and the holdings group is left out.
bool CCloudSvc::UpAllData(bool withDefaultList, bool isForced, bool isMerged) {
  if (!isBound() || (!isIdle() && !isForced)) return false;
  const CCloudSyncTask* last = nullptr;
  const auto upload = [&](int dataType, std::string_view title) {
    JsonObject record = uploadRecord(dataType, std::string(title));
    record.set({{"FroceUpAll", isForced}, {"CallUpAllData", 1}, {"IsMerged", isMerged}});
    // Only tasks that were accepted count, so the batch ends with the last one really queued. If
    // none was, the caller is answered at once. The address stays valid while the queue grows,
    // because the queue holds pointers.
    if (AddSyncTask(record, kUpload)) last = tasks_.back().get();
  };
  if (withDefaultList && (!isIncremental_ || isForced))
    startListRun({.localChange = true, .forceUp = true});
  else if (withDefaultList)
    upload(kDefaultList, kDefaultTitle);
  lastError_.clear();
  upload(kGroupIndex, kIndexFile);
  for (const watchlists::GroupRecord& group : groups())
    if (!equalsIgnoringCase(group.title, watchlists::kHoldingsTitle)) upload(kGroup, group.title);
  if (last)
    lastOfBatch_ = last;
  else
    answerBatch(caller_);
  return true;
}

bool CCloudSvc::DownAllData(bool withDefaultList, int force, const std::string& dataTypes) {
  // Without force this works once per login: loginSyncStarted_ blocks a second run until the
  // connection is lost or continueLogin resets it.
  if (!isBound() || !isIdle() || (force == kNotForced && loginSyncStarted_)) return false;
  // Changes are answered with the server's list.
  const bool exchanges = isIncremental_ && withDefaultList && force == kNotForced;
  // Queued ahead of the query, whose DownZXG is then false, so the default list isn't fetched a
  // second time.
  if (exchanges) AddSyncTask(uploadRecord(kDefaultList, std::string(kDefaultTitle)), kUpload);

  loginSyncStarted_ = true;
  loginSyncComplete_ = false;
  AddSyncTask({{"TaskType", kQueryList},
               {"FroceDownAll", force},
               {"DataTypes", dataTypes},
               {"Title", "XXXXDownAllDataXXXXX"},
               {"DataType", kEverything},
               {"DownZXG", withDefaultList && !exchanges}},
              kQueryList);
  return true;
}

// --- pushes: {"type": 4, "content": {"DataType", "Title", "GroupName", "DataID", "DeleteFlag"}} ---

HookResult CCloudSvc::OnJobAnswer(vyr::mobile::ISession& session, const vyr::mobile::SessionMessage& message) {
  if (message.kind == MessageKind::push && message.job &&
      vyr::numberAt(message.job->Get("PushType"), 0) == kChangePush) {
    const std::string text = vyr::textAt(message.job->Get("PushBody"), 0);
    // The turn ends with this block, before the base class sees a message that wasn't taken.
    const Turn turn(*this);
    if (OnDataChangePush(text)) return HookResult::taken;
  }
  if (message.kind == MessageKind::connectionLost) {
    const Turn turn(*this);
    loginSyncStarted_ = false;
    firstSynced_.clear();  // what others change from now on isn't told
  }
  return CDataServiceBase::OnJobAnswer(session, message);
}

// False for a push about something else.
bool CCloudSvc::OnDataChangePush(std::string_view text) {
  // "content" is itself JSON text and is parsed separately. Once the type matches, the push counts
  // as taken, even if its content is unreadable or automatic sync is off; it is then dropped.
  const auto push = JsonObject::parse(text);
  if (!push || push->number("type") != kDataChangeType) return false;
  const auto change = JsonObject::parse(push->text("content"));
  if (!change || !isAutomatic_) return true;

  const int dataType = change->number("DataType");
  std::string title = change->text(dataType == kDefaultList ? "GroupName" : "Title");
  if (dataType == kDefaultList && title.empty()) title = kDefaultTitle;
  // A push that has to wait is kept under this name, so a later one for the same item replaces it
  // and the timer replays only the latest.
  const std::string statusName = MakeStatusName(title, dataType);
  if (change->number("DeleteFlag") == 1)
    takeDeletion(*change, title, statusName);
  else if (!followChange(*change, title, statusName))
    postponedPushes_[statusName] = text;
  return true;
}

void CCloudSvc::takeDeletion(JsonObject change, const std::string& title, const std::string& statusName) {
  const int dataType = change.number("DataType");
  // Whether the group goes is told by the index. If it stays, its list has to be sent up again.
  if (dataType == kGroup && !IsKnownBlock(title)) {
    forgetGroup(title);
  } else if (const auto bytes = dataType == kGroup ? ReadSelfStockFile(title + ".blk") : std::nullopt) {
    book_.item(statusName).set("DataID", "");
    SetPriInfo(statusName, 1, 0, title + ".blk", MD5HexOfString(*bytes));
  }
  if (dataType == kFormula) {
    // The notice names formula and set separately: "ABC_2" is told as Title "ABC" and nSet "2".
    const auto [name, set] = formulaOfTitle(title);
    change.set({{"Title", name}, {"nSet", set}});
  }
  tellUser(kDataChanged, change.json());
}

watchlists::GroupRecords CCloudSvc::syncedGroups() const {
  return watchlists::parseIndex(book_.lastSynced(MakeStatusName(kIndexFile), kIndexFile)).groups;
}

bool CCloudSvc::hasDeletedAllGroups() const {
  const watchlists::GroupRecords groups = syncedGroups();
  // The check for an empty list is needed because all_of is true for no groups at all, which would
  // read as everything deleted.
  return !groups.empty() && std::ranges::all_of(groups, [&](const watchlists::GroupRecord& group) {
    return book_.item(MakeStatusName(group.title, kGroup)).number("nDelFlage") != 0;
  });
}

bool CCloudSvc::holdsUnsent(const std::string& title) const {
  const std::string statusName = MakeStatusName(title, kGroup), file = title + ".blk";
  // A missing file counts as an empty list. Both conditions must hold: a list that merely lost
  // entries since the last sync has nothing added and gives false.
  const std::string list = ReadSelfStockFile(file).value_or("");
  return book_.item(statusName).hasUnsent(list) &&
         !watchlists::addedSince(file, book_.lastSynced(statusName, file), list).empty();
}

void CCloudSvc::forgetGroup(const std::string& title) {
  // A group leaves traces in three places, and all have to go together, or a later group of the
  // same title would inherit the old state.
  if (const auto lists = watchLists()) lists->removeSyncFile(title);
  book_.RemoveStatusEntry(MakeStatusName(title, kGroup));
  firstSynced_.erase(title);
  needsSave_ = true;
}

// False when the push has to wait. A push right after an upload usually just reports that upload, but may be another
// device's upload of the same moment: lists are looked at once more a little later.
bool CCloudSvc::followChange(const JsonObject& change, const std::string& title, const std::string& statusName) {
  const int dataType = change.number("DataType");
  // This range relies on the order of the data type constants: everything from the default list to
  // the group counts as a list.
  const bool isFile = dataType >= kDefaultList && dataType <= kGroup;
  // One second after an upload, a push for a group gives false and is kept for the timer, which
  // tries it again until the two seconds are over. A push for a formula gives true in the same
  // case and is dropped.
  if (isWithin(kOwnPushSeconds, uploadTimes_, statusName)) return !isFile;
  // Incrementally, the default list is fetched by an upload, since its answer brings the server's
  // list. Otherwise the watch lists do it, and the push waits while they still have a sync
  // pending. Other items are queried with the push's own content as the record.
  if (isIncremental_ && dataType == kDefaultList) {
    if (isWithin(kEchoSeconds, downloadTimes_, statusName)) return false;
    AddSyncTask(uploadRecord(dataType, title), kUpload);
  } else if (dataType == kDefaultList) {
    const auto lists = watchLists();
    if (!lists || lists->IfSyncPending() > 0) return false;
    if (client()) startListRun({});
  } else {
    AddSyncTask(change, kQueryItem);
  }
  return true;
}

// --- the timer ---

void CCloudSvc::OnTimer(std::uint32_t timerId) {
  const auto through = session();
  if (!through || !through->IsConnected() || !through->IsLoggedIn()) return;
  const Turn turn(*this);
  if (timerId != timerId_ || !isBound() || !IsCloudUser(userId())) return;
  // Local changes aren't uploaded until the login sync is complete or given up, and then only
  // while the queue is idle.
  if (!loginSyncComplete_)
    continueLogin();
  else if (hasLocalChange_ && isIdle())
    uploadPending();

  // The map is emptied before the replay, because a push that must still wait puts itself back
  // into it during the loop.
  for (const auto& [statusName, text] : std::exchange(postponedPushes_, {})) OnDataChangePush(text);
}

void CCloudSvc::continueLogin() {
  if (refusedDownloads_ > kMostRefusedDownloads) return;
  // DownAllData refuses an unforced run while this flag is set, so it is reset before each
  // attempt.
  loginSyncStarted_ = false;
  DownAllData(true, kNotForced);
  // At three refusals one last download is tried and the login sync is then declared complete, so
  // that local uploads can start. This has to follow DownAllData, which clears loginSyncComplete_.
  if (refusedDownloads_ == kMostRefusedDownloads) loginSyncStarted_ = loginSyncComplete_ = true;
}

// Deletions go last, so that a renamed group is at the server under one of its titles at every moment.
void CCloudSvc::uploadPending() {
  bool isAnyPending = false;
  int uploads = 0;
  std::vector<JsonObject> deletions;
  for (const std::string& statusName : book_.statusNames()) {
    const StatusNode status = book_.item(statusName);
    // An item given up here doesn't count as pending either, so it can't hold back the deletions
    // for good.
    if (status.number("SyncFailTimes") > kMostRetries) continue;
    const auto [title, dataType] = itemOfEntry(statusName, status.text("file"));
    if (status.number("nDelFlage") != 0)
      deletions.push_back({{"DataType", dataType}, {"FileName", status.text("file")}, {"Title", title}});
    if (!status.isPending() || status.number("nDelFlage") != 0 || (dataType == kGroup && !IsKnownBlock(title)))
      continue;
    isAnyPending = true;
    // A change made without a server is dated by this machine's clock, which may be ahead.
    const std::int64_t age = ServerNow() - status.time("LastChangeTime");
    // With a change dated 100, server time 101 gives age 1 and waits, 103 gives 3 and uploads, and
    // 95 gives -5 and uploads at once. A waiting item still counts as pending, so the next tick
    // looks again. Stopping at the limit may miss later deletions, but none are sent while
    // anything is pending.
    if ((age < 0 || age > kSettlingSeconds) && uploadEntry(statusName, title, dataType))
      if (++uploads == kMostUploadsATick) break;
  }
  if (!isAnyPending)
    for (const JsonObject& deletion : deletions) AddSyncTask(deletion, kDelete);
  // Stays set after deletions are queued, so later ticks look again until a pass finds neither
  // uploads nor deletions.
  hasLocalChange_ = isAnyPending || !deletions.empty();
}

// True when it counts against the limit of a tick.
bool CCloudSvc::uploadEntry(const std::string& statusName, const std::string& title, int dataType) {
  const std::string file = book_.item(statusName).text("file");
  // A formula's content comes from the file where it was kept, not from a list file. If that can't
  // be read or parsed there is nothing to send, so only the status is updated and the tick's limit
  // isn't touched.
  if (dataType == kFormula) {
    const auto kept = foundation::readFile(keptFormulaPath(core(), title));
    const auto formula = kept ? JsonObject::parse(*kept) : std::nullopt;
    if (!formula) return SetPriInfo(statusName, 0, 0, file), false;
    return AddSyncTask({{"Content", formula->handle()}, {"DataType", kFormula}, {"FileName", file}, {"Title", title}},
                       kUpload);
  }
  if (dataType == kDefaultList && !isIncremental_)
    return startListRun({.localChange = true, .forceUp = true, .mergesFirst = true}), false;
  // The default list is queued like the others but doesn't use up one of the tick's eleven places.
  return AddSyncTask(uploadRecord(dataType, title), kUpload) && dataType != kDefaultList;
}
