/*
 * Writes a zip archive under a temporary name and puts it in place with a rename, so that path_
 * doesn't show a half-written one. Calls of add come before finish; ok_ keeps a failure, after
 * which nothing more is added and finish fails. Without finish the destructor removes the
 * temporary file.
 */
#include "foundation/archive/zip_writer.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>
#include <zlib.h>

#include <cstdio>
#include <cstdlib>

namespace foundation {
namespace {

constexpr uLong kFixedDate = (1 << 21) | (1 << 16);  // 1980-01-01 00:00
// Zip keeps the Unix mode in the upper 16 bits, which count because kMadeByUnix names Unix as the
// maker.
constexpr uLong kPlainFile = uLong{S_IFREG | 0644} << 16;
constexpr uLong kMadeByUnix = (3 << 8) | 20;
constexpr uLong kUtf8Name = 1 << 11;

bool flushFile(const std::string& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  const bool done = file >= 0 && fsync(file) == 0;
  if (file >= 0) close(file);
  return done;
}

}  // namespace

ZipWriter::ZipWriter(std::string path, int mode) : path_(std::move(path)), beside_(path_ + ".XXXXXX") {
  const int file = mkstemp(beside_.data());
  if (file < 0) return;
  ok_ = fchmod(file, mode_t(mode)) == 0;
  close(file);
  archive_ = zipOpen64(beside_.c_str(), APPEND_STATUS_CREATE);
  ok_ = ok_ && archive_;
}

ZipWriter::~ZipWriter() {
  if (archive_) zipClose(archive_, nullptr);
  unlink(beside_.c_str());
}

bool ZipWriter::add(std::string_view name, std::string_view content) {
  zip_fileinfo info{};
  info.dosDate = kFixedDate;
  info.external_fa = kPlainFile;
  ok_ = ok_ && zipOpenNewFileInZip4(archive_, std::string(name).c_str(), &info, nullptr, 0, nullptr, 0, nullptr,
                                    Z_DEFLATED, Z_BEST_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY,
                                    nullptr, 0, kMadeByUnix, kUtf8Name) == ZIP_OK;
  ok_ = ok_ && zipWriteInFileInZip(archive_, content.data(), unsigned(content.size())) == ZIP_OK;
  ok_ = ok_ && zipCloseFileInZip(archive_) == ZIP_OK;
  return ok_;
}

bool ZipWriter::finish() {
  if (!archive_) return false;
  // zipClose stands before ok_ so that it runs after a failure too and frees the archive.
  ok_ = zipClose(archive_, nullptr) == ZIP_OK && ok_;
  archive_ = nullptr;
  // Flushed before the rename, so that the content is on disk before the name points to it.
  return ok_ && flushFile(beside_) && std::rename(beside_.c_str(), path_.c_str()) == 0;
}

}  // namespace foundation
