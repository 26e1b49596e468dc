// `CSelfStockDS`: the service that keeps the user's watch lists, "SelfStockDS".
//
// A group has a name, which the user sees, and a title, which names its file and stands for it in every command. The
// default group is "zxg". Each command is whole on the disk when it returns, or has changed nothing. Limits and trouble
// with files are also told to the user (`IAppInfo::ShowMessage`), changes to the cloud service.
//
// Texts are GBK. Any thread may call.
#pragma once

#include <functional>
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
  int mergeDown = 1;          // downloads are merged into the local lists
  bool allowUpEmpty = false;
  bool autoSyncPriData = false;
  bool queryVer = true;  // a run begins by asking for the versions
  bool zip = true;       // long uploads are compressed
  std::string userId{}, oid{}, appendParam{};
  std::string priPath{};  // the folder of the formula files; empty: the user's
};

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

  // --- by name (keyed_commands.cpp) ---

  // The commands above that change something, with their arguments in the same order, an entry as code and market,
  // lists as JSON; and the options. 0: done; 1: refused or failed; of groups also -1: taken or not found, -2: invalid.
  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  // "GetAllGroup", "GetAllZXG" (JSON), "GetGroupNum", "GetAllZXGNum", "GetGroupItemNum", "SelfStockList" (the list's
  // text), "IfSyncPending".
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;

 private:
  class Command;

  std::optional<Entries> readList(std::string_view title);
  std::optional<GroupRecords> readIndex();
  Outcome writeList(std::string_view title, const Entries& entries, bool notify = true);
  Outcome writeIndex(const GroupRecords& groups);
  void retitle(GroupRecords& groups, watchlists::GroupRecord& group);
  void OnGroupRemoved(std::string_view title, const GroupRecords& others);

  bool exceedsGroupLimit(std::size_t count);
  bool exceedsEntryLimit(std::string_view title, std::size_t count);
  int publicSetting(std::string_view key) const;
  bool setOption(std::string_view key, const vyr::Values& arguments);

  void tellUser(const std::string& utf8);
  void tellCloud(std::string_view key, vyr::Values arguments);
  void NotifyCloudPriInfo(std::string_view name, std::string_view fileName);

  const bool sharesFiles_;                         // other processes write them too: nothing is kept in memory
  mutable std::recursive_mutex lock_;              // guards all below
  int depth_ = 0;                                  // of commands that call each other
  std::string folder_;                             // of the user for whom the running command works
  std::vector<std::function<void()>> afterwards_;  // calls out, once the lock is free
  watchlists::ListStore store_;
  watchlists::SyncOptions options_;
};
