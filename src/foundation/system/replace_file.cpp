/*
 * Replaces a file by filling a temporary one next to it and renaming that over the old path. The
 * constructor creates the temporary file, `write` fills it, and `commit` flushes, renames and
 * closes it. The first failure stays in `result_` and turns the later steps into nothing. `file_`
 * stays open until a commit succeeds, so the destructor can tell from it whether there is still
 * something to delete.
 */
#include "foundation/system/replace_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <utility>

namespace foundation {
namespace {

constexpr std::string_view kUnfinished = ".writing-XXXXXX";  // the six letters are chosen by the system

// The marker must stand just before the last six characters: of "a.txt.writing-Qw3rT9" the part
// "a.txt.writing-" is tested. The marker with no file name before it doesn't count.
bool isUnfinished(std::string_view name) {
  return name.size() > kUnfinished.size() &&
         name.substr(0, name.size() - 6).ends_with(kUnfinished.substr(0, kUnfinished.size() - 6));
}

// Reads `errno`, so it has to come directly after the call that failed.
ReplaceResult writeFailure() {
  const bool noRoom = errno == ENOSPC || errno == EDQUOT || errno == EFBIG;
  return noRoom ? ReplaceResult::diskFull : ReplaceResult::cannotWrite;
}

}  // namespace

FileReplacement::FileReplacement(std::string path, int mode)
    : path_(std::move(path)), beside_(path_ + std::string(kUnfinished)) {
  // This puts the chosen letters into `beside_` itself, where `commit` and the destructor later
  // find the real name.
  file_ = mkostemp(beside_.data(), O_CLOEXEC);
  if (file_ < 0) {
    result_ = errno == ENOSPC ? ReplaceResult::diskFull : ReplaceResult::cannotCreate;
  } else if (fchmod(file_, static_cast<mode_t>(mode)) != 0) {
    result_ = writeFailure();
  }
}

FileReplacement::~FileReplacement() {
  if (file_ < 0) return;
  close(file_);
  unlink(beside_.c_str());
}

bool FileReplacement::write(std::string_view piece) {
  while (result_ == ReplaceResult::done && !piece.empty()) {
    // The system may take only a part of the piece; the loop goes on with the rest, and repeats a
    // call that a signal interrupted.
    const ssize_t written = ::write(file_, piece.data(), piece.size());
    if (written >= 0) {
      piece.remove_prefix(static_cast<std::size_t>(written));
    } else if (errno != EINTR) {
      result_ = writeFailure();
    }
  }
  return result_ == ReplaceResult::done;
}

ReplaceResult FileReplacement::commit() {
  if (result_ != ReplaceResult::done) return result_;
  // The flush has to come before the rename, or a crash could leave the new name on contents that
  // never reached the disk.
  if (fsync(file_) != 0) return result_ = writeFailure();
  if (std::rename(beside_.c_str(), path_.c_str()) != 0) return result_ = ReplaceResult::cannotRename;
  // With -1 the destructor leaves the temporary name alone, which no longer exists after the
  // rename.
  close(std::exchange(file_, -1));
  return result_;
}

ReplaceResult replaceFile(const std::string& path, std::string_view content, int mode) {
  FileReplacement replacement(path, mode);
  // The result can be passed over here, because `commit` returns the same failure.
  replacement.write(content);
  return replacement.commit();
}

ReplaceResult replaceFile(const std::string& path, std::span<const std::byte> content, int mode) {
  return replaceFile(path, {reinterpret_cast<const char*>(content.data()), content.size()}, mode);
}

bool setDamagedFileAside(const std::string& path) { return std::rename(path.c_str(), (path + ".bad").c_str()) == 0; }

void removeUnfinishedFiles(const std::string& folder) {
  namespace fs = std::filesystem;
  // `error` ends the walk; `ignored` keeps one file that can't be examined or deleted from ending
  // it.
  std::error_code error, ignored;
  for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
    if (at->is_regular_file(ignored) && isUnfinished(at->path().filename().native())) fs::remove(at->path(), ignored);
}

bool flushFilesBelow(const std::string& folder) {
  namespace fs = std::filesystem;
  // The walk opens subfolders as well as files, so their entries are flushed too. `folder` itself
  // isn't visited: a caller that needs its entries on the disk flushes it separately.
  const auto forEach = [&](auto flush) {
    std::error_code error;
    for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
      const int file = open(at->path().c_str(), O_RDONLY | O_CLOEXEC);
      const bool flushed = file >= 0 && flush(file);
      if (file >= 0) close(file);
      if (!flushed) return false;
    }
    return !error;
  };
  // Start writing all files before waiting for the first, so that the disk handles them together.
  forEach([](int file) { return sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE), true; });
  // Only this second pass decides the result; what went wrong in the first shows up here again if
  // it matters.
  return forEach([](int file) { return fsync(file) == 0; });
}

}  // namespace foundation
