#include "foundation/system/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "foundation/system/path_texts.h"
#include "foundation/system/replace_file.h"

namespace fs = std::filesystem;

namespace {

constexpr std::size_t kPieceSize = 256 * 1024;

class OpenFile {
 public:
  explicit OpenFile(const std::string& path) : number_(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {}
  ~OpenFile() {
    if (number_ >= 0) close(number_);
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool isRegular() const { return S_ISREG(mode()); }
  mode_t mode() const {
    struct stat state {};
    return number_ >= 0 && fstat(number_, &state) == 0 ? state.st_mode : 0;
  }
  // The next piece, empty at the end; nothing when it can't be read.
  std::optional<std::string_view> next() {
    ssize_t count;
    do count = read(number_, piece_.data(), piece_.size());
    while (count < 0 && errno == EINTR);
    if (count < 0) return std::nullopt;
    return std::string_view(piece_.data(), static_cast<std::size_t>(count));
  }

 private:
  int number_;
  std::string piece_ = std::string(kPieceSize, '\0');
};

bool isHidden(const foundation::FoundFile& file) { return file.name.starts_with('.'); }

// `folder` with a "/" at its end, and otherwise as it is: it names something on the disk.
std::string asPrefix(const std::string& folder) {
  return folder.empty() || folder.ends_with('/') ? folder : folder + "/";
}

// True as well when somebody else has just made it.
bool makeFolder(const std::string& path, int mode) {
  std::error_code error;
  return mkdir(path.c_str(), static_cast<mode_t>(mode)) == 0 || (errno == EEXIST && fs::is_directory(path, error));
}

struct Copy {
  std::string source;
  std::string target;
};

// Everything is found before anything is copied: the target may lie in the source.
void findCopies(const std::string& folder, const std::string& pattern, const std::string& target,
                std::vector<Copy>& copies) {
  for (const foundation::FoundFile& file : foundation::findFiles(folder + pattern)) {
    if (isHidden(file)) continue;
    if (file.isFolder) {
      findCopies(folder + file.name + "/", pattern, target + file.name + "/", copies);
    } else {
      copies.push_back({folder + file.name, target + file.name});
    }
  }
}

}  // namespace

std::optional<std::string> foundation::readFile(const std::string& path, std::uint64_t limit) {
  OpenFile file(path);
  if (!file.isRegular()) return std::nullopt;
  std::string content;
  while (true) {
    const auto piece = file.next();
    if (!piece || content.size() + piece->size() > limit) return std::nullopt;
    if (piece->empty()) return content;
    content.append(*piece);
  }
}

std::vector<foundation::FoundFile> foundation::findFiles(const std::string& pattern) {
  const std::string folder = clibGetParentDir(pattern);
  const std::string name = clibGetFileName(pattern);
  std::vector<FoundFile> found;
  std::error_code error;
  for (auto entry = fs::directory_iterator(folder, error); !error && entry != fs::directory_iterator();
       entry.increment(error)) {
    const std::string path = entry->path();
    struct stat state {};
    if (!clibMatchFileName(entry->path().filename().string(), name.c_str()) || lstat(path.c_str(), &state) != 0)
      continue;
    found.push_back({entry->path().filename(), S_ISDIR(state.st_mode), state.st_size, state.st_mtim.tv_sec});
  }
  std::sort(found.begin(), found.end(), [](const FoundFile& a, const FoundFile& b) { return a.name < b.name; });
  return found;
}

std::string GetModuleFileName() {
  std::error_code error;
  return fs::read_symlink("/proc/self/exe", error).string();
}

std::string clibGetModuleDir() { return clibGetParentDir(GetModuleFileName()); }

std::string clibGetFullPath(const std::string& name) { return clibResolvePath(clibGetModuleDir(), name); }

bool clibFileExists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

bool clibCreateDirectories(const std::string& path, int mode) {
  if (makeFolder(path, mode)) return true;
  if (errno != ENOENT) return false;
  const std::size_t parentEnd = path.rfind('/', path.find_last_not_of('/'));
  if (parentEnd == 0 || parentEnd == std::string::npos) return false;
  return clibCreateDirectories(path.substr(0, parentEnd), mode) && makeFolder(path, mode);
}

bool CopyFile(const std::string& source, const std::string& target, bool failIfExists) {
  if (failIfExists && clibFileExists(target)) return false;
  std::error_code error;
  if (fs::equivalent(source, target, error)) return true;
  OpenFile from(source);
  if (!from.isRegular()) return false;
  foundation::FileReplacement to(target, from.mode() & 0777);
  while (true) {
    const auto piece = from.next();
    if (!piece || !to.write(*piece)) return false;
    if (piece->empty()) return to.commit() == foundation::ReplaceResult::done;
  }
}

bool clibCopyFiles(const std::string& source, const std::string& target, bool failIfExists) {
  std::vector<Copy> copies;
  if (source.find_first_of("*?") == std::string::npos) {
    copies.push_back({source, target});
  } else {
    findCopies(clibGetParentDir(source), clibGetFileName(source), clibGetParentDir(target), copies);
  }
  bool complete = true;
  for (const Copy& copy : copies) {
    const std::string folder = clibGetParentDir(copy.target);
    complete &= (folder.empty() || clibCreateDirectories(folder)) && CopyFile(copy.source, copy.target, failIfExists);
  }
  return complete;
}

void clibDeleteFiles(const std::string& folder, const std::string& pattern) {
  const std::string place = asPrefix(folder);
  for (const foundation::FoundFile& file : foundation::findFiles(place + pattern))
    if (!file.isFolder) unlink((place + file.name).c_str());
}

void clibEmptyDirectory(const std::string& folder) {
  const std::string place = asPrefix(folder);
  if (place.find_first_not_of('/') == std::string::npos) return;
  for (const foundation::FoundFile& file : foundation::findFiles(place + "*")) {
    if (isHidden(file)) continue;
    if (file.isFolder) clibEmptyDirectory(place + file.name);
    file.isFolder ? rmdir((place + file.name).c_str()) : unlink((place + file.name).c_str());
  }
}
