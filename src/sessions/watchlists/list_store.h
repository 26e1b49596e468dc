// The files of the watch lists and of the group index, with a copy of each in memory.
//
// Lists are years of a user's work: a file is replaced whole, the copy changes only when the disk did, and a file that
// can't be read is never taken for an empty one. Of a damaged file the sound part is used, and the whole is kept as
// NAME.bad before anything is written in its place.
//
// Folders are UTF-8 and end with "/", titles are GBK. The owner locks.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "sessions/watchlists/group_index.h"
#include "sessions/watchlists/list_text.h"

namespace watchlists {

enum class FileTrouble { damaged, unreadable, unwritable };

class ListStore {
 public:
  // Hears of every failed write, and once of a file that is damaged or unreadable, with the file's name in UTF-8.
  using TroubleHandler = std::function<void(FileTrouble, const std::string& fileName)>;
  explicit ListStore(TroubleHandler onTrouble) : onTrouble_(std::move(onTrouble)) {}

  // A missing file is an empty list. Nothing for an unreadable file and for a title that isn't safe.
  std::optional<Entries> ReadListFile(const std::string& folder, std::string_view title);
  bool WriteListFile(const std::string& folder, std::string_view title, const Entries& entries);
  // Deletes the file in all spellings of the title but those that one of `others` has.
  void removeList(const std::string& folder, std::string_view title, const GroupRecords& others);

  std::optional<GroupRecords> readIndex(const std::string& folder);
  bool writeIndex(const std::string& folder, GroupRecords groups);

  // The next reads go to the disk.
  void forget();

 private:
  std::optional<std::string> read(const std::string& path);
  bool write(const std::string& path, const std::string& bytes);
  void noteDamage(const std::string& path, const std::string& bytes);
  bool keepDamagedBytes(const std::string& path);
  void tell(FileTrouble trouble, const std::string& path) const;

  TroubleHandler onTrouble_;
  std::map<std::string, Entries> lists_;         // by path; empty lists aren't kept
  std::map<std::string, GroupRecords> indexes_;  // the same
  std::map<std::string, std::string> damaged_;   // what still has to go into NAME.bad
  std::set<std::string> unreadable_;             // told already
};

}  // namespace watchlists
