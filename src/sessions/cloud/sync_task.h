// One piece of work of the cloud service: an upload, a query or a deletion, from its item record to its last answer.
//
// The item record is a JSON object: "DataType", "Title", "Explain", "FileName", "DataID", "Content", "StorageType";
// "FroceUpAll", "IsMerged", "UseIncrementalSync", "CallUpAllData" for uploads; "DataTypes", "FroceDownAll", "DownZXG"
// for lists.
//
// item_collectors.cpp completes the record from the files, cloud_requests.cpp sends it, download_merge.cpp takes in
// what the server holds. Everything runs under the service's lock.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "sessions/cloud/cloud_sync.h"
#include "sessions/watchlists/server_copy.h"

namespace cloud {

// For this long after a download or an upload of an item, notifications that seem to be caused by it are ignored.
inline constexpr std::int64_t kEchoSeconds = 4;
inline constexpr int kPlainStorage = 1, kPackedStorage = 4;

// A formula's title is its name, "_" and the number of its set.
std::pair<std::string, std::string> formulaOfTitle(const std::string& title);
// Where a formula waits until the server has it.
std::string keptFormulaPath(vyr::mobile::IAppCore& core, const std::string& title);

}  // namespace cloud

class CCloudSyncTask {
 public:
  CCloudSyncTask(CCloudSvc& service, messages::JsonObject record, int taskType);

  // False: the task must not run.
  bool Prepare();
  // Sends its first request; false when it can't.
  bool Run();
  // False while it waits for a further answer.
  bool OnAnswer(const vyr::ulmex::IJob& job);
  // The request didn't get through: the change stays pending, to be tried again.
  void countFailure();

  // What the caller is told when it is done.
  messages::JsonObject summary() const;
  vyr::ulmex::JobError outcome() const;
  std::uint64_t caller() const { return caller_; }

 private:
  using JsonObject = messages::JsonObject;

  // One row of an answer.
  struct Item {
    int dataType = 0;
    std::string title{}, statusName{}, explain{}, dataId{}, version{};
    JsonObject content{};
    std::optional<std::string> data{};  // unpacked; nothing when the content is damaged
    std::int64_t time = 0;
    cloud::Lineage lineage{};
  };

  cloud::StatusNode status() const { return service_.book_.item(statusName_); }
  std::string fileName() const { return record_.text("FileName"); }
  void setTitle(std::string title);
  // Nothing is left to send.
  void settle();
  // The server may announce this upload to its own sender, too.
  void noteUpload();

  // --- item_collectors.cpp ---
  bool CheckLimits();
  bool refuse(const std::string& reasonInUtf8);
  bool refuseTooLarge();
  bool CollectFormula();
  bool collectFile();
  std::string bytesToSend() const;
  bool collectWhole();
  bool collectChanges();
  void PrepareQueryAll();
  bool PrepareDelete();

  // --- cloud_requests.cpp; true: sent ---
  bool send(const std::optional<messages::Call>& call);
  bool UploadNext();
  bool asksFirst() const;
  messages::Fields itemFields();
  void addSender(messages::Fields& fields) const;
  bool SendCloudData();
  bool SendSynchCloud();
  bool SendQueryDetail(bool byId);
  bool SendDelete();
  void noteRefusal(const messages::Table& answer);
  void reportRefusedUpload(const messages::Table& answer);
  void OnCloudDataAnswer(messages::Table& answer);
  void storeIdInIndex();
  void OnDeleteAnswer(const messages::Table& answer);
  void endDeletion();

  // --- download_merge.cpp ---
  static Item itemAt(messages::Table& answer, std::size_t row);
  bool OnQueryDetailAnswer(messages::Table& answer);
  // Whether the local data is newer; nothing when the item couldn't be taken.
  std::optional<bool> takeItem(const Item& item, int rowCount);
  bool takeFormula(const Item& item, JsonObject& notice);
  std::optional<bool> takeFile(const Item& item);
  watchlists::Arrival arrivalOf(const Item& item, const std::string& local) const;
  std::string withUnsentGroups(const std::string& local, std::string copy) const;
  void followIndex(const std::string& before, const std::string& now, const std::string& copy);
  bool comesBack(const Item& item);
  void nameGroup(const Item& item);
  void askForMissingLists();
  void PruneStatus(const std::vector<Item>& items);
  bool wasAskedAbout(char typeDigit) const;
  void endDownload(bool isAnswered, const std::set<std::string>& seen);
  void MarkMissingBlocks(const std::set<std::string>& seen);
  void OnSynchCloudAnswer(messages::Table& answer);
  std::string SuccessText(int dataType) const;

  CCloudSvc& service_;
  JsonObject record_;
  const int taskType_;
  const std::uint64_t caller_;
  const int dataType_, force_;
  const bool isForced_, isIncremental_;
  bool looksFirst_ = false;  // before a deletion, for what this device hasn't seen
  bool onlyAsks_ = false;    // an upload without changes, after which every push tells of another device
  const std::string user_;   // for whom it was queued
  std::string title_, statusName_, dataId_;
  std::string collected_;   // the file's bytes when the record was made
  cloud::Lineage lineage_;  // that the record names
  std::vector<std::string> localFiles_, remoteFiles_;
  bool isFirstRun_ = false;
  std::string failure_;
};
