// Replaces a file whole: readers see the old content or the new one, never a half.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace foundation {

enum class ReplaceResult { done, cannotCreate, diskFull, cannotWrite, cannotRename };

// Writes `content` beside `path`, flushes it and renames it over `path`; the folder must exist.
// On any failure the old file is untouched and no temporary file stays behind.
[[nodiscard]] ReplaceResult replaceFile(const std::string& path, std::string_view content, int mode = 0600);
[[nodiscard]] ReplaceResult replaceFile(const std::string& path, std::span<const std::byte> content, int mode = 0600);

// The same for content that comes in pieces. Without `commit` the old file stays as it is.
class FileReplacement {
 public:
  explicit FileReplacement(std::string path, int mode = 0600);
  ~FileReplacement();
  FileReplacement(const FileReplacement&) = delete;
  FileReplacement& operator=(const FileReplacement&) = delete;

  // After a failure nothing more is written, and `commit` tells what was wrong.
  bool write(std::string_view piece);
  [[nodiscard]] ReplaceResult commit();

 private:
  std::string path_;
  std::string beside_;
  int file_ = -1;
  ReplaceResult result_ = ReplaceResult::done;
};

// Keeps a file that can't be understood as `path`.bad, in place of an older one, so that a new file can be
// written without losing what it held. False when it couldn't be renamed: then nothing may overwrite it.
[[nodiscard]] bool setDamagedFileAside(const std::string& path);

// Deletes what writers that were killed have left below a folder. Only while nobody writes there.
void removeUnfinishedFiles(const std::string& folder);

// Returns when everything below a folder is on the disk; false when that fails.
[[nodiscard]] bool flushFilesBelow(const std::string& folder);

}  // namespace foundation
