// A file on this machine that a transfer reads or writes block by block. Paths are UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace vyr::ulmex {

class LocalFile {
 public:
  enum class Access { read, write };  // `write` makes a missing file and keeps what an existing one holds

  LocalFile() = default;
  ~LocalFile() { close(); }
  LocalFile(const LocalFile&) = delete;
  LocalFile& operator=(const LocalFile&) = delete;

  // Only ordinary files open.
  bool open(const std::string& path, Access access);
  void close();

  std::uint64_t size() const;
  // Nothing unless all of the bytes are there.
  std::optional<std::string> read(std::uint64_t offset, std::size_t count) const;
  bool write(std::uint64_t offset, std::string_view bytes);
  bool cutTo(std::uint64_t size);
  // MD5 of the whole file in upper-case hexadecimal; nothing when it can't be read.
  std::optional<std::string> digest() const;

 private:
  int descriptor_ = -1;
};

}  // namespace vyr::ulmex
