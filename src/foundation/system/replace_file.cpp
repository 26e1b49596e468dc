#include "foundation/system/replace_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace foundation {
namespace {

ReplaceResult writeFailure() {
  const bool noRoom = errno == ENOSPC || errno == EDQUOT || errno == EFBIG;
  return noRoom ? ReplaceResult::diskFull : ReplaceResult::cannotWrite;
}

}  // namespace

FileReplacement::FileReplacement(std::string path, int mode) : path_(std::move(path)), beside_(path_ + ".XXXXXX") {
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
  if (fsync(file_) != 0) return result_ = writeFailure();
  if (std::rename(beside_.c_str(), path_.c_str()) != 0) return result_ = ReplaceResult::cannotRename;
  close(std::exchange(file_, -1));
  return result_;
}

ReplaceResult replaceFile(const std::string& path, std::string_view content, int mode) {
  FileReplacement replacement(path, mode);
  replacement.write(content);
  return replacement.commit();
}

ReplaceResult replaceFile(const std::string& path, std::span<const std::byte> content, int mode) {
  return replaceFile(path, {reinterpret_cast<const char*>(content.data()), content.size()}, mode);
}

bool setDamagedFileAside(const std::string& path) { return std::rename(path.c_str(), (path + ".bad").c_str()) == 0; }

}  // namespace foundation
