// One synchronisation of the watch lists with the copies that the server keeps for the user.
//
//   ask for the versions -> for each file in turn: download, upload or leave it -> local answer "SelfStockDS"
//
// The default list is always among the files; with `ifSyncPri` also the two formula files and, unless they are
// synchronised automatically, the groups and their index.
// One request is under way at a time. An error of the connection ends the run, a refusal only the file.
//
// No entry is lost unless the caller asked for it: a download is merged into a list that changed while it was under way
// and, with automatic synchronisation, into one that holds anything unsent; formulas that weren't sent yet always join
// those that come. A copy that is empty or can't be read changes nothing.
//
// sync_run.cpp decides, sync_transfer.cpp has the requests and their answers. Any thread may call.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "sessions/cloud/sync_rules.h"
#include "sessions/cloud/sync_status.h"
#include "sessions/core/deferring_lock.h"
#include "sessions/messages/calls.h"
#include "sessions/messages/json_object.h"
#include "sessions/watchlists/group_commands.h"
#include "sessions/watchlists/server_copy.h"

struct CSelfStockSyncItem {
  enum class Kind { list, index, formulas };

  Kind kind = Kind::list;
  std::string name{};  // "zxg", a group's title, "blocknew.cfg", "PriGS.dat"
  std::string fileName{};
  bool isChanged = false;
  std::string content{};  // of the file, when its request was made
  std::string payload{};
  bool isPacked = false;
  cloud::Lineage lineage{};  // that its upload names
};

namespace watchlists {

class SyncRun {
 public:
  SyncRun(CSelfStockDS& service, vyr::mobile::IAppCore& core);

  // False while a run is in progress.
  bool Start(const SyncOptions& options, std::uint64_t caller);
  void OnAnswer(const vyr::ulmex::IJob& job);
  void OnError(const vyr::ulmex::JobError& error);

  int fileCount() const { return fileCount_; }
  bool isOverdue() const;  // a change has waited for more than a minute

 private:
  using Item = CSelfStockSyncItem;
  enum class Awaited { nothing, listVersions, personalVersions, download, file, upload };
  struct Result {
    int code = 0;
    std::string text{};  // GBK
  };
  // How a file ended; nothing while it waits for an answer.
  using Step = std::optional<Result>;
  static Step ended(int code, std::string_view utf8) { return Result{code, vyr::mobile::gbkOf(utf8)}; }

  // --- sync_run.cpp ---
  void AddSyncItem(Item::Kind kind, const std::string& name);
  void OnVersionAnswer(messages::Table& versions, bool isPersonal);
  void afterVersions(bool isPersonal);
  void NextSyncItem(Step step);
  Step Begin(Item& item);
  bool isReordered(const Item& item) const;
  Step decideAutomatically(Item& item, bool isSameVersion);
  void finish(const vyr::ulmex::JobError& outcome);

  cloud::StatusNode statusOf(const Item& item) const { return book_.item(cloud::MakeStatusName(item.name)); }
  bool hasSuffered(const Item& item) const {
    return item.kind == Item::Kind::list && statusOf(item).hasSuffered(item.content);
  }
  std::string formulaPath(const Item& item) const;
  std::optional<std::string> readFile(const Item& item) const;
  void tellCloud(std::string_view command, vyr::Values arguments);
  // Marks the item as synchronised, unless the file no longer holds `bytes`.
  void settle(const Item& item, std::string_view bytes);
  void markChanged(const Item& item, std::string_view bytes);

  // --- sync_transfer.cpp ---
  void send(Awaited awaited, const std::optional<messages::Call>& call);
  void appendParam(messages::Fields& fields) const;
  void QueryVersion(bool isPersonal);
  Step SendDown(Item& item);
  Step PrepareUp(Item& item);
  Step SendUp(Item& item);
  Step refuseTooLong(const Item& item, std::string_view mark);
  std::string transferName(const Item& item) const;
  Step OnDownAnswer(Item& item, messages::Table& answer);
  bool isEmptyAgain(const Item& item, messages::Table& answer);
  Arrival arrivalOf(const Item& item, const std::string& local, messages::Table& answer) const;
  Step takeList(Item& item, const std::string& bytes, messages::Table& answer);
  Step takePersonal(Item& item, const std::string& bytes, messages::Table& answer);
  void noteDownload(const Item& item, const std::string& copy, messages::Table& answer);
  void noteSynced(const Item& item, const std::string& bytes) const;
  Step OnUpAnswer(Item& item, messages::Table& answer);

  CSelfStockDS& service_;
  vyr::mobile::IAppCore& core_;
  const cloud::StatusBook book_;
  std::atomic<int> fileCount_ = 0;

  vyr::mobile::DeferringLock lock_;  // guards what follows; the lists' own lock is taken under it
  SyncOptions options_;
  std::uint64_t caller_ = 0;
  std::vector<Item> items_;
  std::size_t current_ = 0;
  Awaited awaited_ = Awaited::nothing;
  bool knowsLists_ = false, knowsPersonal_ = false;  // the server has told which of them it has
  std::set<std::string> onServer_;                   // by status name
  bool hadGroups_ = false;                           // in any run so far
  std::optional<Result> failure_;                    // the first of this run
};

}  // namespace watchlists
