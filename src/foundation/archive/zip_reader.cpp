/*
 * Opens a zip archive by the directory at its end and gives out the content of its entries,
 * unpacked and checked. Open and OpenBytes both lead to readDirectory, which fills entries_ and
 * byName_; reads from file or memory go through readAt. From then on current_ selects an entry,
 * OpenCurrentFile makes open_ for it, ReadCurrentFile uses it up and CloseCurrentFile gives the
 * verdict on the CRC, so the calls have to come in that order. ReadFile does the whole round at
 * once.
 */
#include "foundation/archive/zip_reader.h"

#include <zlib.h>

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk.h"

using foundation::ByteReader;

namespace {

constexpr std::uint32_t kEntryMark = 0x04034b50;
constexpr std::uint32_t kDirectoryMark = 0x02014b50;
constexpr std::string_view kEndMark = "PK\5\6";
constexpr std::size_t kEndRecordSize = 22;
constexpr std::size_t kLongestComment = 0xFFFF;
constexpr std::size_t kLocalHeaderSize = 30;
constexpr std::size_t kChunk = 16384;
constexpr std::streamoff kLargestArchive = 0xFFFFFFFF;  // offsets have 32 bits

constexpr std::uint16_t kEncrypted = 1 << 0;
constexpr std::uint16_t kSizesBehindData = 1 << 3;
constexpr std::uint16_t kUtf8Name = 1 << 11;

constexpr std::uint16_t kStored = 0;
constexpr std::uint16_t kDeflated = 8;

}  // namespace

// An entry that is being read.
struct CUnzipFileEx::OpenEntry {
  OpenEntry(const ZipEntry& entry, std::uint64_t dataOffset)
      : offset(dataOffset), packedLeft(entry.packedSize), left(entry.size), expectedCrc(entry.crc) {
    // Negative window bits make zlib expect bare deflate data, as zip holds it, without a zlib
    // header.
    isDeflated = entry.method == kDeflated && inflateInit2(&stream, -MAX_WBITS) == Z_OK;
  }
  ~OpenEntry() {
    if (isDeflated) inflateEnd(&stream);
  }
  OpenEntry(const OpenEntry&) = delete;
  OpenEntry& operator=(const OpenEntry&) = delete;

  std::uint64_t offset;
  std::uint32_t packedLeft;
  std::uint32_t left;
  std::uint32_t expectedCrc;
  std::uint32_t crc = 0;
  bool isDeflated = false;
  z_stream stream{};
  // stream.next_in points into this, so it may change only when avail_in is 0.
  std::string input;
};

CUnzipFileEx::CUnzipFileEx() = default;
CUnzipFileEx::~CUnzipFileEx() = default;

bool CUnzipFileEx::fail(ZipError error) {
  error_ = error;
  return false;
}

bool CUnzipFileEx::Open(const std::string& path, bool inMemory) {
  if (isOpen_) return false;
  file_.open(path, std::ios::binary | std::ios::ate);
  const std::streamoff size = file_ ? std::streamoff(file_.tellg()) : -1;
  if (size < 0 || size > kLargestArchive) {
    Close();
    return fail(ZipError::badArchive);
  }
  archiveSize_ = std::uint64_t(size);
  if (!inMemory) return readDirectory();
  // Held in a local, because Close empties memory_; OpenBytes then takes it over.
  std::string content = readAt(0, archiveSize_);
  Close();
  return OpenBytes(std::move(content));
}

bool CUnzipFileEx::OpenBytes(std::string archive) {
  if (isOpen_) return false;
  memory_ = std::move(archive);
  archiveSize_ = memory_.size();
  return readDirectory();
}

void CUnzipFileEx::Close() {
  CloseCurrentFile();
  file_.close();
  file_.clear();
  memory_.clear();
  entries_.clear();
  byName_.clear();
  isOpen_ = false;
}

std::string CUnzipFileEx::readAt(std::uint64_t offset, std::size_t size) {
  if (offset >= archiveSize_) return {};
  size = std::min<std::uint64_t>(size, archiveSize_ - offset);
  if (!memory_.empty()) return memory_.substr(offset, size);
  std::string bytes(size, '\0');
  // An earlier short read leaves the stream in a failed state, in which seekg would do nothing.
  file_.clear();
  file_.seekg(std::streamoff(offset));
  file_.read(bytes.data(), std::streamsize(size));
  bytes.resize(std::size_t(file_.gcount()));
  return bytes;
}

// --- directory ---

std::optional<std::uint64_t> CUnzipFileEx::findEndRecord() {
  // The record has 22 bytes and a comment of up to 65535 behind it, so its mark lies within the
  // last 65557 bytes. Of several marks the last is taken.
  const std::uint64_t start = archiveSize_ - std::min<std::uint64_t>(archiveSize_, kEndRecordSize + kLongestComment);
  const std::size_t at = readAt(start, archiveSize_ - start).rfind(kEndMark);
  if (at == std::string::npos || start + at == 0) return std::nullopt;
  return start + at;
}

bool CUnzipFileEx::readDirectory() {
  const auto end = findEndRecord();
  const std::string record = end ? readAt(*end, kEndRecordSize) : std::string();
  ByteReader in(record);
  in.skip(kEndMark.size());
  // If the first number isn't 0, the second stays unread and the fields after it shift; that
  // changes nothing, as oneDisk is then false and the record is refused.
  const bool oneDisk = in.u16() == 0 && in.u16() == 0;
  const unsigned countHere = in.u16();
  const unsigned count = in.u16();
  const std::uint64_t size = in.u32();
  const std::uint64_t offset = in.u32();
  in.skip(2);
  if (in.ok() && oneDisk && countHere == count && offset + size <= *end) {
    // With the record at 1000, size 200 and offset 700, 100 bytes stand in front and the directory
    // is read at 800. The test above keeps the difference from going below zero.
    bytesBefore_ = *end - offset - size;
    isOpen_ = addEntries(readAt(offset + bytesBefore_, size), count);
  }
  if (!isOpen_) {
    Close();
    return fail(ZipError::badArchive);
  }
  error_ = ZipError::none;
  current_ = 0;
  return true;
}

bool CUnzipFileEx::addEntries(std::string_view directory, unsigned count) {
  for (ByteReader in(directory); count > 0; --count) {
    if (in.u32() != kDirectoryMark) return false;
    ZipEntry entry;
    in.skip(4);
    entry.flags = in.u16();
    entry.method = in.u16();
    entry.date = in.u32();
    entry.crc = in.u32();
    entry.packedSize = in.u32();
    entry.size = in.u32();
    entry.rawNameLength = in.u16();
    const std::size_t extraAndComment = std::size_t(in.u16()) + in.u16();
    in.skip(8);
    entry.offset = in.u32();
    const std::string_view name = in.bytes(entry.rawNameLength);
    in.skip(extraAndComment);
    if (!in.ok()) return false;
    entry.name = entry.flags & kUtf8Name ? std::string(name) : clibMultiByteToUtf8(name);
    // Done after the conversion, since a GBK character may have the byte of a backslash as its
    // second, and before the name is entered below, so that "a\b" and "a/b" count as one name.
    std::ranges::replace(entry.name, '\\', '/');
    if (!byName_.emplace(entry.name, entries_.size()).second) return false;
    entries_.push_back(std::move(entry));
  }
  return true;
}

// Past the end current_ stays, so after GoToNextFile has returned false the last entry is still
// the current one.
bool CUnzipFileEx::goTo(std::size_t index) {
  if (index >= entries_.size()) return false;
  current_ = index;
  return true;
}

bool CUnzipFileEx::LocateFile(std::string_view name) {
  const auto found = byName_.find(std::string(name));
  return found != byName_.end() ? goTo(found->second) : fail(ZipError::noEntry);
}

// --- content ---

// The header in front of the data has to say what the directory says.
bool CUnzipFileEx::checkLocalHeader(const ZipEntry& entry, std::uint64_t& dataOffset) {
  const std::uint64_t start = bytesBefore_ + entry.offset;
  const std::string header = readAt(start, kLocalHeaderSize);
  ByteReader in(header);
  if (in.u32() != kEntryMark) return false;
  in.skip(2);
  const std::uint16_t flags = in.u16();
  if (in.u16() != entry.method || (entry.method != kStored && entry.method != kDeflated)) return false;
  in.skip(4);
  const bool sameSizes = in.u32() == entry.crc && in.u32() == entry.packedSize && in.u32() == entry.size;
  if (!sameSizes && !(flags & kSizesBehindData)) return false;
  // The comparisons above stop at the first difference, which leaves the reader at varying places;
  // 26 is where the name length stands.
  in.seek(26);
  const std::uint16_t nameLength = in.u16();
  // The extra field may differ in length from the one in the directory, so the header's own length
  // counts: start 100, name 5 and extra 0 put the data at 135.
  dataOffset = start + kLocalHeaderSize + nameLength + in.u16();
  return in.ok() && nameLength == entry.rawNameLength && !(flags & kEncrypted);
}

bool CUnzipFileEx::OpenCurrentFile() {
  CloseCurrentFile();
  const ZipEntry* entry = GetCurrentFileInfo();
  if (!entry) return fail(ZipError::noEntry);
  std::uint64_t dataOffset = 0;
  if (!checkLocalHeader(*entry, dataOffset)) return fail(ZipError::badArchive);
  open_ = std::make_unique<OpenEntry>(*entry, dataOffset);
  return true;
}

// Takes packed bytes until `out` is full; fewer come only when the entry is damaged.
std::size_t CUnzipFileEx::inflateInto(char* out, std::size_t size) {
  z_stream& stream = open_->stream;
  stream.next_out = reinterpret_cast<Bytef*>(out);
  stream.avail_out = uInt(size);
  while (stream.avail_out > 0) {
    // Packed bytes are taken in pieces: 40000 come as 16384, 16384 and 7232. Once packedLeft is 0
    // the piece is empty, inflate soon returns something other than Z_OK, and the loop stops.
    if (stream.avail_in == 0) {
      open_->input = readAt(open_->offset, std::min<std::size_t>(open_->packedLeft, kChunk));
      open_->offset += open_->input.size();
      open_->packedLeft -= std::uint32_t(open_->input.size());
      stream.next_in = reinterpret_cast<Bytef*>(open_->input.data());
      stream.avail_in = uInt(open_->input.size());
    }
    if (inflate(&stream, Z_SYNC_FLUSH) != Z_OK) break;
  }
  return size - stream.avail_out;
}

int CUnzipFileEx::ReadCurrentFile(void* buffer, unsigned size) {
  if (!open_) {
    error_ = ZipError::noEntry;
    return -1;
  }
  // No more than the entry's stated size, whatever the packed data would yield, and at most 2^30,
  // so that the count fits the int returned.
  size = std::min({size, open_->left, 1u << 30});
  if (!buffer || size == 0) return 0;
  char* out = static_cast<char*>(buffer);
  std::size_t given = 0;
  if (open_->isDeflated) {
    given = inflateInto(out, size);
  } else {
    given = readAt(open_->offset, std::min(size, open_->packedLeft)).copy(out, size);
    open_->offset += given;
    open_->packedLeft -= std::uint32_t(given);
  }
  if (given < size) {
    error_ = ZipError::badArchive;
    return -1;
  }
  open_->crc = std::uint32_t(crc32(open_->crc, static_cast<const Bytef*>(buffer), size));
  open_->left -= size;
  return int(size);
}

// The CRC covers the whole content, so it is compared only for an entry read to its end; one
// closed earlier gives true. False when none is open.
bool CUnzipFileEx::CloseCurrentFile() {
  if (!open_) return false;
  const std::unique_ptr<OpenEntry> entry = std::move(open_);
  return entry->left > 0 || entry->crc == entry->expectedCrc || fail(ZipError::badCrc);
}

std::optional<std::string> CUnzipFileEx::ReadFile(std::string_view name, std::size_t limit) {
  if (!LocateFile(name) || GetCurrentFileSize() > limit || !OpenCurrentFile()) return std::nullopt;
  std::string content;
  char chunk[kChunk];
  int count = 0;
  while ((count = ReadCurrentFile(chunk, sizeof chunk)) > 0) content.append(chunk, std::size_t(count));
  // Closing stands first so that the entry is closed after a failed read too.
  const bool isWhole = CloseCurrentFile() && count == 0;
  return isWhole ? std::optional(std::move(content)) : std::nullopt;
}
