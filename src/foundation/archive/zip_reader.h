// Reads zip archives whose entries are stored or deflated, from a file or from memory.
//
//   [anything]  entries  directory  end record  [comment]
//
//   entry           "PK\3\4", version 2, flags 2, method 2, date 4, CRC-32 4, packed size 4, size 4,
//                   name length 2, extra length 2, name, extra, data
//   directory       for each entry "PK\1\2", made by 2, version 2, flags 2, method 2, date 4, CRC-32 4,
//                   packed size 4, size 4, name, extra and comment lengths 2 each, disk 2, attributes 2 + 4,
//                   offset of the entry 4, name, extra, comment
//   end record      "PK\5\6", disk 2, directory's disk 2, entries here 2, entries 2, directory size 4 and offset 4,
//                   comment length 2, comment
//
// Offsets count from the first entry, so that bytes may stand before it. The directory is read once, when the archive
// is opened; an archive with two entries of one name is refused, since readers would disagree on what it holds.
#pragma once

#include <cstdint>
#include <fstream>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

enum class ZipError {
  none = 0,
  noEntry = -102,     // no entry is current or open, or there is none of that name
  badArchive = -103,  // or one that needs what this reader can't do
  badCrc = -105,
};

struct ZipEntry {
  std::string name;  // UTF-8, with "/" between folders; a folder's own entry ends in "/"
  std::uint16_t flags = 0;
  std::uint16_t method = 0;
  std::uint32_t date = 0;  // as DOS writes it
  std::uint32_t crc = 0;
  std::uint32_t packedSize = 0;
  std::uint32_t size = 0;
  std::uint32_t offset = 0;
  std::uint16_t rawNameLength = 0;

  bool isFolder() const { return name.ends_with('/'); }
};

class CUnzipFileEx {
 public:
  CUnzipFileEx();
  ~CUnzipFileEx();
  CUnzipFileEx(const CUnzipFileEx&) = delete;
  CUnzipFileEx& operator=(const CUnzipFileEx&) = delete;

  // Opens an archive and makes its first entry current. False when one is open already.
  bool Open(const std::string& path, bool inMemory = false);
  bool OpenBytes(std::string archive);
  void Close();
  bool IsClosed() const { return !isOpen_; }
  ZipError LastError() const { return error_; }

  const std::vector<ZipEntry>& Entries() const { return entries_; }
  bool GoToFirstFile() { return goTo(0); }
  bool GoToNextFile() { return goTo(current_ + 1); }
  // By its exact name; without such an entry the current one stays.
  bool LocateFile(std::string_view name);
  // Null when the archive has no entry.
  const ZipEntry* GetCurrentFileInfo() const { return current_ < entries_.size() ? &entries_[current_] : nullptr; }
  std::uint32_t GetCurrentFileSize() const { return GetCurrentFileInfo() ? GetCurrentFileInfo()->size : 0; }

  // The content of the current entry, piece by piece.
  bool OpenCurrentFile();
  // The number of bytes given, less than `size` only at the end; -1 when the entry is damaged.
  int ReadCurrentFile(void* buffer, unsigned size);
  // False when all was read and it isn't what was packed.
  bool CloseCurrentFile();

  // The whole content of an entry, checked; nothing when it is missing, damaged or longer than `limit`.
  std::optional<std::string> ReadFile(std::string_view name, std::size_t limit = std::size_t{64} << 20);

 private:
  struct OpenEntry;

  bool fail(ZipError error);
  bool readDirectory();
  std::optional<std::uint64_t> findEndRecord();
  bool addEntries(std::string_view directory, unsigned count);
  bool goTo(std::size_t index);
  bool checkLocalHeader(const ZipEntry& entry, std::uint64_t& dataOffset);
  std::size_t inflateInto(char* out, std::size_t size);
  std::string readAt(std::uint64_t offset, std::size_t size);

  std::ifstream file_;
  std::string memory_;  // the whole archive, when it is read from memory
  std::uint64_t archiveSize_ = 0;
  std::uint64_t bytesBefore_ = 0;
  bool isOpen_ = false;
  std::vector<ZipEntry> entries_;
  std::unordered_map<std::string, std::size_t> byName_;
  std::size_t current_ = 0;
  std::unique_ptr<OpenEntry> open_;
  ZipError error_ = ZipError::none;
};

using CUnzipFile = CUnzipFileEx;
