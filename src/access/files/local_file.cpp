/*
 * Wraps one file descriptor for transfers that work block by block. Reads and writes name their
 * own offset, so there is no shared file position and blocks may come in any order. The descriptor
 * is the only state, with -1 for no open file.
 */
#include "access/files/local_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

#include "crypto/digest/md5.h"
#include "crypto/hex.h"

namespace vyr::ulmex {

bool LocalFile::open(const std::string& path, Access access) {
  close();
  // Opening a pipe must not hold up the connection's thread.
  const int flags = O_CLOEXEC | O_NONBLOCK | (access == Access::read ? O_RDONLY : O_RDWR | O_CREAT);
  descriptor_ = ::open(path.c_str(), flags, 0600);
  struct stat status {};
  // The check looks at the opened descriptor, not at the path, so it judges the very file that
  // later calls use.
  if (descriptor_ >= 0 && (fstat(descriptor_, &status) != 0 || !S_ISREG(status.st_mode))) close();
  return descriptor_ >= 0;
}

void LocalFile::close() {
  // The member is already -1 when the system call runs, so a second close, or the destructor after
  // one, does nothing.
  if (descriptor_ >= 0) ::close(std::exchange(descriptor_, -1));
}

std::uint64_t LocalFile::size() const {
  struct stat status {};
  return fstat(descriptor_, &status) == 0 ? std::uint64_t(status.st_size) : 0;
}

std::optional<std::string> LocalFile::read(std::uint64_t offset, std::size_t count) const {
  std::string bytes(count, '\0');
  if (pread(descriptor_, bytes.data(), count, off_t(offset)) != ssize_t(count)) return std::nullopt;
  return bytes;
}

bool LocalFile::write(std::uint64_t offset, std::string_view bytes) {
  return pwrite(descriptor_, bytes.data(), bytes.size(), off_t(offset)) == ssize_t(bytes.size());
}

bool LocalFile::cutTo(std::uint64_t size) { return ftruncate(descriptor_, off_t(size)) == 0; }

std::optional<std::string> LocalFile::digest() const {
  constexpr std::uint64_t kPiece = 64 * 1024;
  MD5Context context;
  // The size is taken once. 150000 bytes are read as 65536, 65536 and 18928; if the file shrinks
  // meanwhile, a read falls short and there is no digest.
  for (std::uint64_t offset = 0, end = size(); offset < end; offset += kPiece) {
    const auto piece = read(offset, std::min(kPiece, end - offset));
    if (!piece) return std::nullopt;
    MD5Update(context, *piece);
  }
  return crypto::upperHex(MD5Final(context));
}

}  // namespace vyr::ulmex
