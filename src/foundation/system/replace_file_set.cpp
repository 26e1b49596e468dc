/*
 * Exchanges a set of files with the help of a work folder that holds everything needed to go back.
 * `prepareSet` fills it and renames it to the undo name, `exchangeSet` moves the new files into
 * place, and `settleSet` renames it back to the idle name, which makes the change final. As long
 * as the undo name exists, `undoSet` restores the former state, whether it is called after a
 * failure or by a later run of the program. The flushes between these steps keep their order on
 * the disk as well.
 */
#include "foundation/system/replace_file_set.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "foundation/system/replace_file.h"

namespace foundation {
namespace {

using SetPath = std::filesystem::path;

constexpr const char *kIdleSet = ".file-set.idle", *kSetToUndo = ".file-set.undo";

bool flushFolderOfSet(const SetPath& folder) {
  const int file = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  const bool isFlushed = file >= 0 && fsync(file) == 0;
  if (file >= 0) close(file);
  return isFlushed;
}

bool moveForSet(const SetPath& from, const SetPath& to) { return rename(from.c_str(), to.c_str()) == 0; }
// A file that is already gone counts as removed, so that an interrupted undo can be repeated.
bool removeForSet(const SetPath& file) { return unlink(file.c_str()) == 0 || errno == ENOENT; }

// All that can fail for lack of room happens here.
bool prepareSet(const SetPath& folder, const FileSet& files) {
  const SetPath work = folder / kIdleSet;
  std::error_code error;
  std::filesystem::remove_all(work, error);
  // `create_directories` also gives false for a folder that already exists, so remains that
  // couldn't be removed stop the work here instead of mixing with the new set.
  for (const char* part : {"new", "old", "added"})
    if (!std::filesystem::create_directories(work / part, error)) return false;
  // For a set that writes a new file "a" and removes an existing "b", "new" and "added" each get
  // an "a", and "old" gets a copy of "b". The originals aren't touched yet.
  for (const auto& [name, content] : files) {
    if (content && replaceFile(work / "new" / name, *content) != ReplaceResult::done) return false;
    // When the look itself fails, the file isn't taken for a missing one: an undo would delete
    // what is noted in "added".
    const bool isNoted = std::filesystem::exists(folder / name, error)
                             ? std::filesystem::copy_file(folder / name, work / "old" / name, error)
                             : !error && replaceFile(work / "added" / name, "") == ReplaceResult::done;
    if (!isNoted) return false;
  }
  // The copies must be on the disk before the undo name appears, and that name before the first
  // file is exchanged.
  return flushFilesBelow(work) && flushFolderOfSet(work) && moveForSet(work, folder / kSetToUndo) &&
         flushFolderOfSet(folder);
}

bool exchangeSet(const SetPath& folder, const FileSet& files) {
  // Stops at the first failure; `undoSet` then takes back the files exchanged so far.
  return std::ranges::all_of(files, [&](const auto& file) {
    const auto& [name, content] = file;
    return content ? moveForSet(folder / kSetToUndo / "new" / name, folder / name) : removeForSet(folder / name);
  });
}

// From here on the files stay as they are.
bool settleSet(const SetPath& folder) {
  // The exchanged files are flushed while an undo is still possible.
  if (!flushFolderOfSet(folder) || !moveForSet(folder / kSetToUndo, folder / kIdleSet)) return false;
  // The result is passed over: without the undo name nothing could be taken back any more.
  flushFolderOfSet(folder);
  return true;
}

// May be interrupted and run again. True when nothing is left to undo.
bool undoSet(const SetPath& folder) {
  const SetPath work = folder / kSetToUndo;
  std::error_code error;
  bool isUndone = true;
  if (std::filesystem::exists(work, error)) {
    for (std::filesystem::directory_iterator at(work / "old", error), end; !error && at != end; at.increment(error))
      isUndone &= moveForSet(at->path(), folder / at->path().filename());
    // Must be noted now, because the next walk uses `error` again.
    isUndone &= !error;
    for (std::filesystem::directory_iterator at(work / "added", error), end; !error && at != end; at.increment(error))
      isUndone &= removeForSet(folder / at->path().filename());
    // Only a complete undo gives up the undo name; otherwise the folder stays for another attempt.
    isUndone = isUndone && !error && settleSet(folder);
  }
  std::filesystem::remove_all(folder / kIdleSet, error);
  return isUndone;
}

}  // namespace

bool replaceFileSet(const std::string& folder, const FileSet& files) {
  // An earlier set has to be undone first, since its work folder holds the only copies of the old
  // files.
  const bool isDone = undoSet(folder) && prepareSet(folder, files) && exchangeSet(folder, files) && settleSet(folder);
  undoSet(folder);  // after a success this only clears the work away
  return isDone;
}

void undoUnfinishedFileSets(const std::string& folder) {
  // Collected first, because undoing moves and deletes entries that the walk would still be
  // passing through. A folder listed twice does no harm: the second undo finds nothing.
  std::vector<SetPath> unfinished;
  std::error_code error;
  for (std::filesystem::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
    if (const SetPath name = at->path().filename(); name == kIdleSet || name == kSetToUndo)
      unfinished.push_back(at->path().parent_path());
  for (const SetPath& each : unfinished) undoSet(each);
}

}  // namespace foundation
