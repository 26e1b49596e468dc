/*
 * Unpacks an archive into a new folder that is kept only when nothing failed. unzipToNewFolder
 * checks the archive's directory against the limits, makes the folder and lets unpackAll write
 * entry by entry, while a FreshFolder guard stands ready to delete it. clibUnzipToDirectory builds
 * on that: it unpacks into a temporary folder inside the target and moves the result into place
 * afterwards.
 */
#include "foundation/archive/zip_extract.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "foundation/archive/zip_reader.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/safe_path.h"

namespace fs = std::filesystem;

namespace foundation {
namespace {

constexpr std::size_t kLongestName = 259;

// Deletes a folder with all it holds, unless it is kept.
class FreshFolder {
 public:
  explicit FreshFolder(std::string path) : path_(std::move(path)) {}
  ~FreshFolder() {
    std::error_code ignored;
    if (!isKept_) fs::remove_all(path_, ignored);
  }
  FreshFolder(const FreshFolder&) = delete;
  FreshFolder& operator=(const FreshFolder&) = delete;
  void keep() { isKept_ = true; }

 private:
  std::string path_;
  bool isKept_ = false;
};

// Goes by the sizes in the directory, before anything is written. That bounds the real output too,
// since ReadCurrentFile gives no more than an entry's stated size. The sum of 32-bit sizes has
// ample room in 64 bits.
bool isWithin(const std::vector<ZipEntry>& entries, const UnzipLimits& limits) {
  std::uint64_t bytes = 0;
  for (const ZipEntry& entry : entries) {
    if (entry.rawNameLength > kLongestName) return false;
    bytes += entry.size;
  }
  return entries.size() <= limits.entries && bytes <= limits.bytes;
}

// Where the entry belongs; nothing for a name that leads elsewhere.
std::optional<std::string> targetOf(const ZipEntry& entry, const std::string& folder) {
  std::string_view name = entry.name;
  if (entry.isFolder()) name.remove_suffix(1);
  fs::path path;
  // Drops "." only, so "./a/./b" becomes a/b; ".." stays in for pathBelow to judge.
  for (const fs::path& component : fs::path(name))
    if (component != ".") path /= component;
  return pathBelow(folder, path.string());
}

UnzipResult unpackFile(CUnzipFileEx& archive, const std::string& target) {
  std::ofstream out(target, std::ios::binary | std::ios::trunc);
  if (!out) return UnzipResult::cannotWrite;
  if (!archive.OpenCurrentFile()) return UnzipResult::cannotRead;
  char chunk[65536];
  int count = 0;
  while ((count = archive.ReadCurrentFile(chunk, sizeof chunk)) > 0)
    if (!out.write(chunk, count)) return UnzipResult::cannotWrite;
  // Closing writes out what is still buffered and may fail on a full disk, so the stream is tested
  // again after it. CloseCurrentFile compares the CRC, which it can do only once the loop has read
  // to the end.
  out.close();
  if (count < 0 || !archive.CloseCurrentFile()) return UnzipResult::cannotRead;
  return out ? UnzipResult::done : UnzipResult::cannotWrite;
}

UnzipResult unpackAll(CUnzipFileEx& archive, const std::string& folder) {
  for (bool more = archive.GoToFirstFile(); more; more = archive.GoToNextFile()) {
    const ZipEntry& entry = *archive.GetCurrentFileInfo();
    const auto target = targetOf(entry, folder);
    if (!target) {
      XLog::shared().write(1, folder + ": an entry with an unsafe name was left out");
      continue;
    }
    std::error_code error;
    // An archive needn't have entries for its folders, so a file's parent is made first.
    fs::create_directories(entry.isFolder() ? fs::path(*target) : fs::path(*target).parent_path(), error);
    if (error) return UnzipResult::cannotWrite;
    if (entry.isFolder()) continue;
    if (const UnzipResult result = unpackFile(archive, *target); result != UnzipResult::done) return result;
  }
  return UnzipResult::done;
}

// Moves what `source` holds into the same places below `target`; false at the first that can't be moved.
bool moveInto(const fs::path& source, const std::string& target) {
  std::error_code error;
  // A folder comes before what it holds, so the parent of each place exists by the time a file is
  // renamed into it.
  for (fs::recursive_directory_iterator at(source, error), end; !error && at != end; at.increment(error)) {
    const auto place = pathBelow(target, fs::relative(at->path(), source).string());
    if (!place) return false;
    if (at->is_directory())
      fs::create_directories(*place, error);
    else
      fs::rename(at->path(), *place, error);
    if (error) return false;
  }
  return !error;
}

}  // namespace

UnzipResult unzipToNewFolder(const std::string& path, const std::string& folder, const UnzipLimits& limits) {
  CUnzipFileEx archive;
  if (!archive.Open(path)) return UnzipResult::cannotRead;
  if (!isWithin(archive.Entries(), limits)) return UnzipResult::refused;
  std::error_code error;
  // Also false for a folder that exists already, so the guard below doesn't get to delete one that
  // was there before.
  if (!fs::create_directory(folder, error)) return UnzipResult::cannotWrite;
  FreshFolder fresh(folder);
  const UnzipResult result = unpackAll(archive, folder);
  if (result == UnzipResult::done) fresh.keep();
  return result;
}

}  // namespace foundation

bool clibUnzipToDirectory(const std::string& archive, const std::string& folder) {
  using namespace foundation;
  // Inside the target, so that the renames normally stay on one file system.
  std::string beside = (fs::path(folder) / ".unzip-XXXXXX").string();
  if (!mkdtemp(beside.data())) return false;
  const FreshFolder fresh(beside);
  const std::string unpacked = beside + "/new";
  return unzipToNewFolder(archive, unpacked) == UnzipResult::done && moveInto(unpacked, folder);
}
