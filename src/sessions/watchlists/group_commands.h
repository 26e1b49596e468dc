// `CSelfStockDS`: the service that keeps the user's watch lists, "SelfStockDS".
//
// A group has a name, which the user sees, and a title, which names its file and stands for it in every command. The
// default group is "zxg". Each command is whole on the disk when it returns, or has changed nothing. Limits and trouble
// with files are also told to the user (`IAppInfo::ShowMessage`), changes to the cloud service.
//
// Texts are GBK. Any thread may call.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "sessions/service.h"
#include "sessions/watchlists/list_store.h"

namespace watchlists {

enum class Outcome {
  done,
  unchanged,  // it was so already
  overLimit,
  invalid,  // a name without initials, a title that can't name a file, an entry that no line can hold
  taken,    // the title is reserved or belongs to another group
  notFound,
  failed,  // a file can't be read or written
};
constexpr bool holdsNow(Outcome outcome) { return outcome == Outcome::done || outcome == Outcome::unchanged; }

// What steers a synchronisation with the server. The keys are those of `Set`.
struct SyncOptions {
  bool localChange = false;   // "GroupName": a file's change mark counts even without automatic synchronisation
  bool mergedAfterUp = true;  // any difference from the server's list counts as a change
  bool ifSyncPri = false;     // also the groups and the formula files
  bool forceUp = false;       // "FroceUp": the next run uploads
  bool mergesFirst = false;   // ... but first takes in what other devices have uploaded meanwhile
  int mergeDown = 1;          // downloads are merged into the local lists
  bool allowUpEmpty = false;
  bool autoSyncPriData = false;
  bool queryVer = true;  // a run begins by asking for the versions
  bool zip = true;       // long uploads are compressed
  std::string userId{}, oid{}, appendParam{};
  std::string priPath{};  // the folder of the formula files; empty: the one that they are loaded from
};

// One run as the cloud service asks for it: the options that go with it, and who hears of its end.
struct RunRequest {
  std::optional<bool> autoSyncPriData{};  // nothing: as it is
  bool localChange = false, forceUp = false, mergesFirst = false;
  int mergeDown = 0;
  std::string userId{};
  std::uint64_t caller = 0;
};

class SyncRun;

}  // namespace watchlists

class CSelfStockDS : public CDataServiceBase {
 public:
  using Entry = watchlists::Entry;
  using Entries = watchlists::Entries;
  using GroupRecords = watchlists::GroupRecords;
  using Outcome = watchlists::Outcome;

  static constexpr std::string_view kName = "SelfStockDS";
  static vyr::mobile::ServiceClass serviceClass();

  CSelfStockDS(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);
  ~CSelfStockDS() override;

  // --- groups ---

  // Nothing when the index can't be read. A group whose title isn't plain ASCII gets a new one, and its list with it.
  std::optional<GroupRecords> GetAllGroup();
  // Without a title it is the name's initials.
  Outcome CreateGroup(std::string_view name, std::string_view title = {});
  Outcome DelGroup(std::string_view title);
  Outcome ReNameGroup(std::string_view oldName, std::string_view newName);
  // Replaces the index. The record of the holdings stays, for screens never see it.
  Outcome SetAllGroup(const GroupRecords& groups);
  // Appends to `target` what only `source` has.
  Outcome CopyGroup(std::string_view target, std::string_view source);
  std::string GetGroupDisplayName(std::string_view title);

  // --- the entries of a group, newest first ---

  std::optional<Entries> GetAllZXG(std::string_view title);  // nothing when the list can't be read
  bool ExistZXG(std::string_view title, const Entry& entry);
  int GetAllZXGNum(std::string_view title, std::string_view category = {});
  int GetGroupItemNum(std::string_view title, std::span<const int> markets = {});  // none: of all markets
  Outcome AddZXG(std::string_view title, const Entry& entry) { return AddZxgArr(title, {entry}); }
  Outcome AddZxgArr(std::string_view title, const Entries& entries);
  Outcome DelZXG(std::string_view title, const Entry& entry);
  Outcome DelAllZXG(std::string_view title, bool notify);
  Outcome SetAllZXG(std::string_view title, const Entries& entries);  // never empties a list

  // The files were changed from outside.
  void ResetZxgData();
  watchlists::SyncOptions syncOptions() const;

  // --- synchronisation (sync_run.h) ---

  // Starts a run with the present options; its end is the local answer "SelfStockDS". -1 while another one runs.
  std::int32_t Start(std::uint64_t caller);
  std::int32_t Start(const watchlists::RunRequest& request);
  std::int32_t Execute(std::int32_t caller, std::string_view, std::int32_t) override { return Start(caller); }
  int IfSyncPending() const;  // files of the present run
  // For an owner that has a timer (id 0): merges when a change has waited for a minute.
  void OnTimer(std::uint32_t timerId);

  // A list ("A.blk") or the index as the bytes of its file. Nothing when it can't be read, and for any other name.
  std::optional<std::string> readSyncFile(std::string_view fileName);
  // Replaces it by what `change` makes of these bytes, with no command in between and without telling the cloud
  // service. Gives the bytes that it holds then; nothing when it can't be read or written.
  std::optional<std::string> changeSyncFile(std::string_view fileName,
                                            const std::function<std::string(const std::string&)>& change);
  void removeSyncFile(std::string_view title);

  // --- by name (keyed_commands.cpp) ---

  // The commands above that change something, with their arguments in the same order, an entry as code and market,
  // lists as JSON; and the options. 0: done; 1: refused or failed; of groups also -1: taken or not found, -2: invalid.
  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  // "GetAllGroup", "GetAllZXG" (JSON), "GetGroupNum", "GetAllZXGNum", "GetGroupItemNum", "SelfStockList" (the list's
  // text; it also starts a run), "IfSyncPending".
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;

 private:
  class Command;
  friend class watchlists::SyncRun;

  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t context) override;
  bool OnJobError(const vyr::ulmex::IJob& job, std::uint64_t context) override;
  bool exceedsUploadLimit();

  std::optional<Entries> readList(std::string_view title);
  std::optional<GroupRecords> readIndex();
  Outcome writeList(std::string_view title, const Entries& entries, bool notify = true);
  Outcome writeIndex(const GroupRecords& groups);
  void retitle(GroupRecords& groups, watchlists::GroupRecord& group);
  void OnGroupRemoved(std::string_view title, const GroupRecords& others, std::string_view newTitle = {});

  bool exceedsGroupLimit(std::size_t count);
  bool exceedsEntryLimit(std::string_view title, std::size_t count);
  bool setOption(std::string_view key, const vyr::Values& arguments);

  void tellUser(const std::string& utf8);
  void tellCloud(std::string_view key, vyr::Values arguments);
  void NotifyCloudPriInfo(std::string_view name, std::string_view fileName);

  const bool sharesFiles_;                          // other processes write them too: nothing is kept in memory
  const std::unique_ptr<watchlists::SyncRun> run_;  // takes its own lock before this one
  mutable std::recursive_mutex lock_;               // guards all below
  int depth_ = 0;                                   // of commands that call each other
  std::string folder_;                              // of the user for whom the running command works
  std::vector<std::function<void()>> afterwards_;   // calls out, once the lock is free
  watchlists::ListStore store_;
  watchlists::SyncOptions options_;
};
