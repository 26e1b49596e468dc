#include "foundation/system/replace_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>

namespace foundation {
namespace {

ReplaceResult writeFailure() {
  const bool noRoom = errno == ENOSPC || errno == EDQUOT || errno == EFBIG;
  return noRoom ? ReplaceResult::diskFull : ReplaceResult::cannotWrite;
}

ReplaceResult writeAll(int file, std::string_view content) {
  while (!content.empty()) {
    const ssize_t written = write(file, content.data(), content.size());
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) return writeFailure();
    content.remove_prefix(static_cast<std::size_t>(written));
  }
  return fsync(file) == 0 ? ReplaceResult::done : writeFailure();
}

}  // namespace

ReplaceResult replaceFile(const std::string& path, std::string_view content, int mode) {
  std::string beside = path + ".XXXXXX";
  const int file = mkostemp(beside.data(), O_CLOEXEC);
  if (file < 0) return errno == ENOSPC ? ReplaceResult::diskFull : ReplaceResult::cannotCreate;

  ReplaceResult result = fchmod(file, static_cast<mode_t>(mode)) == 0 ? writeAll(file, content) : writeFailure();
  // Some file systems tell only now that the disk is full.
  if (close(file) != 0 && result == ReplaceResult::done) result = writeFailure();
  if (result == ReplaceResult::done && std::rename(beside.c_str(), path.c_str()) != 0)
    result = ReplaceResult::cannotRename;
  if (result != ReplaceResult::done) unlink(beside.c_str());
  return result;
}

ReplaceResult replaceFile(const std::string& path, std::span<const std::byte> content, int mode) {
  return replaceFile(path, {reinterpret_cast<const char*>(content.data()), content.size()}, mode);
}

bool setDamagedFileAside(const std::string& path) {
  return std::rename(path.c_str(), (path + ".bad").c_str()) == 0;
}

}  // namespace foundation
