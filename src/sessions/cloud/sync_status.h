// What has changed and what is synchronised: the nodes below "PriChange/Status" of datacache.json, one for each item,
// under its status name ("zxg_1": title and data type).
//
//   Change, Sync             1, 0: a change waits for its upload; 0, 1: nothing to do
//   file, LastChangeTime     the item's file; the server's time of its last change here
//   DataID, serverver        the server's id, and the version that the local file comes from
//   LastSyncMD5              digest of that version: a file with another one holds something that the server lacks. The
//                            version of a file is kept in the folder LastSync
//   FileMD5                  digest of the file when Sync became 1
//   Lineage                  the uploads that the file descends from (lineage.h)
//   CurServerVer, CurSvcUpdateTime, Zip, DeviceName     what the server said last
//   EmptyVer                 the version that last came without its content
//   SyncFailTimes, ExceedMax, OutOffMax, nDelFlage      failures in a row; too large; a deletion is still to be sent
//   MovedTo                  of a deleted group: the title that it was renamed to
//   Removed                  of the index: the deleted groups, each with the lineage that its list had for whoever
//                            deleted it, as a JSON object. It travels with the index.
//
// Changes stay in memory until `save`. Any thread may call.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/config/config_file.h"
#include "sessions/cloud/lineage.h"

namespace vyr::mobile {
class IAppCore;
}

namespace cloud {

// Unscoped: requests and status names carry the numbers.
enum DataType : int {
  kUnknownType = -1,
  kFormula = 0,
  kDefaultList = 1,
  kGroupIndex = 2,
  kGroup = 3,
  kEverything = 7,
};

inline constexpr std::string_view kDefaultListStatus = "zxg_1";

// A title that ends in "_" and one more character is a status name already, unless it is a formula's.
std::string MakeStatusName(std::string_view title, int dataType = kUnknownType);
// Guests and other ids that stand for nobody have nothing in the cloud.
bool IsCloudUser(std::string_view userId);

class StatusNode {
 public:
  StatusNode(vyr::mobile::ILocalCfg& file, std::string section) : file_(file), section_(std::move(section)) {}

  int number(std::string_view key) const { return file_.GetInt(section_, key); }
  std::int64_t time(std::string_view key) const;
  std::string text(std::string_view key) const { return std::string(file_.GetString(section_, key).view()); }
  void set(std::string_view key, int value) const { file_.SetInt(section_, key, value); }
  void set(std::string_view key, std::string_view value) const { file_.SetString(section_, key, value); }

  bool isPending() const { return number("Change") == 1 && number("Sync") == 0; }
  void countFailure() const { set("SyncFailTimes", number("SyncFailTimes") + 1); }
  // Whether the item's file, which holds `bytes`, has something that the server hasn't got.
  bool hasUnsent(std::string_view bytes) const;
  // Whether the file has become another one though nobody here has changed it: a file that was emptied, or cut between
  // two lines, looks sound otherwise. One that the user has cleared, or that the server refused, has not.
  bool hasSuffered(std::string_view bytes) const;

  Lineage lineage() const { return Lineage(text("Lineage")); }
  // Whether the server's copy is the very one that the file comes from.
  bool comesFrom(std::string_view version, const Lineage& copy) const;
  // Whether the copy may lack what the file has: it doesn't descend from every upload that the file descends from. A
  // copy without a lineage comes from another program, which means it to replace the file.
  bool isOvertakenBy(const Lineage& copy) const {
    return !copy.isEmpty() && !copy.replaces && !copy.includes(lineage());
  }
  // Records that the server's copy was merged into the file. `holdsMore`: the file still differs from that copy.
  void descendFrom(const Lineage& copy, bool holdsMore) const;

 private:
  vyr::mobile::ILocalCfg& file_;
  std::string section_;
};

class StatusBook {
 public:
  explicit StatusBook(vyr::mobile::IAppCore& core);

  StatusNode item(std::string_view statusName) const;
  StatusNode whole() const { return {*file_, "PriChange"}; }  // Change, Sync, LastSyncTime; User, Device, Uploads
  StatusNode general() const { return {*file_, "Public"}; }   // FistRun: the first download is done

  // Ids and versions mean something for one user only: they are forgotten when another one synchronises.
  void workFor(std::string_view userId) const;
  // The lineage of the item's file once it is uploaded as it is now.
  Lineage nextUpload(std::string_view statusName, bool replaces) const;

  // The version that the file of a list, of the index or of the formulas comes from. Empty when it isn't known.
  std::string lastSynced(std::string_view statusName, std::string_view fileName) const;
  // The version that both the file and the server's copy come from; empty when it isn't known.
  std::string commonVersion(std::string_view statusName, std::string_view fileName, const Lineage& copy) const;
  // The same for a list that holds `local`: there is none when that was cut.
  std::string commonVersion(std::string_view statusName, std::string_view fileName, std::string_view local,
                            const Lineage& copy) const;
  void noteSynced(std::string_view statusName, std::string_view fileName, const std::string& bytes) const;

  void noteRemoved(const std::string& title, const Lineage& known) const;
  std::string removedGroups() const;
  void joinRemovedGroups(std::string_view json) const;
  // Whether the group was deleted without knowing all that its list here descends from.
  bool wasRemovedUnseen(const std::string& title) const;

  std::vector<std::string> statusNames() const;
  void RemoveStatusEntry(std::string_view statusName) const;
  void save() const;

 private:
  StatusNode index() const;
  std::string syncedPath(std::string_view fileName) const;
  void removeSynced(std::string_view statusName) const;

  vyr::mobile::IAppCore& core_;
  std::shared_ptr<vyr::mobile::ILocalCfg> file_;
};

}  // namespace cloud
