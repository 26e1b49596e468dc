// `CCloudSvc`, "CloudSvc": keeps the user's formulas, groups and their index in step with the server, for all the
// user's devices. The default list goes through the watch-list service, unless synchronisation is incremental: then it
// travels as changes, which the server merges. Groups and their index always travel whole, since changes don't tell
// which uploads their sender knew, and a deletion would take along what others have added.
//
// Every piece of data is an item with a type and a title. Changes are noted in sync_status.h, also while nobody is
// logged in; tasks (sync_task.h) carry them up or fetch what other devices changed, one at a time. With automatic
// synchronisation a timer downloads everything after the login, then uploads what is pending, and pushes of the server
// are followed.
//
// Local answers: "CloudSvc" at the end of each task, "CloudDownAll" after a query, "UpAllData" after a batch.
// cloud_sync.cpp has the commands, task_queue.cpp the queue, the batches, the pushes and the timer. Texts are GBK. Any
// thread may call.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "sessions/cloud/sync_rules.h"
#include "sessions/cloud/sync_status.h"
#include "sessions/core.h"
#include "sessions/core/deferring_lock.h"
#include "sessions/messages/calls.h"
#include "sessions/messages/json_object.h"
#include "sessions/watchlists/group_commands.h"

class CCloudSyncTask;

namespace cloud {

// Unscoped: commands and answers carry the numbers.
enum TaskType : int { kUpload = 0, kQueryItem = 1, kQueryList = 2, kDelete = 3 };

// How a download of everything treats what is here.
enum DownloadForce : int { kNotForced = 0, kMerging = 1, kReplacing = 3 };

}  // namespace cloud

class CCloudSvc : public CDataServiceBase, public vyr::mobile::IMBTimer {
 public:
  static constexpr std::string_view kName = "CloudSvc";
  static vyr::mobile::ServiceClass serviceClass();

  CCloudSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);
  ~CCloudSvc() override;

  // 0, or 1 for a command that is refused or unknown.
  //   "SetDataInfo", "SetDataInfoMB"        upload a formula: an item record; the formula alone
  //   "AddSyncTask"                         item record, task type
  //   "UpAllData", "UpAllDataEx"            with the default list, force[, caller]
  //   "DownAllData", "DownAllDataEx"        with the default list, force, data types as "2,3,"[, caller]
  //   "SetFirstLoginSync", "SetRunFirstSync", "SetRunFirstSyncCmpl"     1; a group's title
  //   "GroupRemoved"                        title, new title: the user has deleted or renamed a group
  //   "SetPriInfo", "SetPriInfoPC"          title or status name, change, sync, file[, digest: see `SetPriInfo`]
  //   "SetDownTime"                         title: it was just downloaded
  //   "SetSyncDataKey", "PutSyncDataKey"    title, data type: it was just uploaded
  //   "SetDataChangePush"                   the JSON of a push
  //   "AnonyClient", "AutoSyncPriData", "UserID", "OID", "AppendParam", "ConnectExit"
  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  // "AutoSyncPriData", "LastSyncTime", "LoginSyncCmp", "LocalChange", "OnTimeBatchCmp"; "AllowUpEmpty" sets that.
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;
  // Begins the download after the login if that is due; with the name "DirectRet" it only notes the caller.
  std::int32_t Execute(std::int32_t caller, std::string_view name, std::int32_t) override;

  void SetCurClient(const std::shared_ptr<vyr::mobile::IMBClient>& client) override;
  void OnRegistered() override;
  void OnTimer(std::uint32_t timerId) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession& session,
                                      const vyr::mobile::SessionMessage& message) override;

 protected:
  // In seconds: the time that changes are dated with, and a steady one.
  virtual std::int64_t ServerNow() const;
  virtual std::int64_t steadyNow() const;

 private:
  friend class CCloudSyncTask;
  using JsonObject = messages::JsonObject;
  using Stamps = std::map<std::string, std::int64_t, std::less<>>;  // by status name

  // Holds the lock. When the outermost one ends, it starts the next task and saves the sync status.
  class Turn {
   public:
    explicit Turn(CCloudSvc& service) : service_(service), held_(service.lock_) {}
    ~Turn();

   private:
    CCloudSvc& service_;
    const std::lock_guard<vyr::mobile::DeferringLock> held_;
  };

  // --- cloud_sync.cpp ---
  std::optional<bool> runCommand(std::string_view key, const vyr::Values& arguments);
  bool setOption(std::string_view key, const vyr::Values& arguments);
  void setAutomatic(bool isOn);
  void setTimer(bool isOn);
  void ConnectExit();
  bool SetRunFirstSync(const std::string& title);
  void noteRemoval(const std::string& title, const std::string& newTitle);
  // With a digest, the call comes from the service itself: the file is marked as synchronised only if its content still
  // has that digest.
  void SetPriInfo(std::string_view name, int change, int sync, std::string_view file, std::string_view digest = {});

  bool isBound() const { return client() && !isAnonymous_; }
  bool isIdle() const { return tasks_.empty(); }
  std::string userId() const;
  std::shared_ptr<CSelfStockDS> watchLists() const;  // null when the core ends
  std::optional<std::string> ReadSelfStockFile(std::string_view fileName) const;
  watchlists::GroupRecords groups() const;
  bool IsKnownBlock(std::string_view title) const;
  std::string BlockDisplayName(std::string_view title) const;
  bool isWithin(std::int64_t seconds, const Stamps& stamps, std::string_view statusName) const;
  void tellLists(std::string_view key, vyr::Values arguments);
  void tellUser(std::int32_t kind, std::string text);
  void answerLocally(LocalAnswer answer);

  // --- task_queue.cpp; true: queued or begun ---
  bool AddSyncTask(const JsonObject& record, int taskType);
  JsonObject uploadRecord(int dataType, const std::string& title) const;
  void RunTaskQueue();
  void send(const messages::Call& call);
  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) override;
  bool OnJobError(const vyr::ulmex::IJob& job, std::uint64_t) override;
  void failTask(const vyr::ulmex::JobError& error);
  void endTask();
  void answerBatch(std::uint64_t caller);
  void startListRun(watchlists::RunRequest request);
  // `isMerged`: the server's copies were taken in before, so what others have sent since isn't to be replaced.
  bool UpAllData(bool withDefaultList, bool isForced, bool isMerged = false);
  bool DownAllData(bool withDefaultList, int force, const std::string& dataTypes = {});
  bool OnDataChangePush(std::string_view text);
  void takeDeletion(JsonObject change, const std::string& title, const std::string& statusName);
  watchlists::GroupRecords syncedGroups() const;  // as the server's index names them
  // Whether the user has deleted every group that the server's index names: an empty index is meant then.
  bool hasDeletedAllGroups() const;
  // Whether a group's list has entries that no version on the server has had.
  bool holdsUnsent(const std::string& title) const;
  // Removes a group's list that other devices have deleted.
  void forgetGroup(const std::string& title);
  bool followChange(const JsonObject& change, const std::string& title, const std::string& statusName);
  void continueLogin();
  void uploadPending();
  bool uploadEntry(const std::string& statusName, const std::string& title, int dataType);

  const cloud::StatusBook book_;
  const bool isIncremental_;  // the default list travels as changes, which the server merges

  mutable vyr::mobile::DeferringLock lock_;  // guards what follows; the watch lists' files are locked under it
  bool isAutomatic_ = false, isAnonymous_ = true, allowsEmpty_ = false;
  std::string userId_, oid_, appendParam_;
  std::uint64_t caller_ = 0;  // of the tasks that are queued from now on
  std::uint32_t timerId_ = 0;
  bool wantsTimer_ = false, needsSave_ = false, hasLocalChange_ = false;

  std::deque<std::unique_ptr<CCloudSyncTask>> tasks_;  // the first one runs
  bool isRunning_ = false;
  const CCloudSyncTask* lastOfBatch_ = nullptr;
  std::string lastError_;  // of the batch

  bool loginSyncStarted_ = false, loginSyncComplete_ = false;
  int refusedDownloads_ = 0;
  std::set<std::string> firstSynced_;  // titles

  Stamps downloadTimes_, uploadTimes_;
  std::set<std::string, std::less<>> changedDuringSync_;  // status names
  std::map<std::string, std::string> postponedPushes_;    // their texts by status name
};
