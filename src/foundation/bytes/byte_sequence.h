// A cursor over a buffer of the caller, with which plug-ins build request bodies and read answers; the rooms use
// `ByteWriter` and `ByteReader`.
//
//   text            the bytes and one zero byte
//   block           u16 length n, then n bytes
//   sub-sequence    as a block, read as a sequence of its own
//   reserved length u16, written as 0 and filled in when what follows it stands
//
// Lengths are little-endian. A write that doesn't fit writes nothing, gives false and leaves a mark that stays,
// so that a body can be built to its end and checked once. A read that fails leaves the cursor where it was.
#pragma once

#include <cstdint>

class CSequence {
 public:
  CSequence() = default;
  // `length` is what the buffer already holds, for reading; writes raise it.
  CSequence(void* buffer, std::uint32_t capacity, std::uint32_t length);

  std::uint32_t GetCapacity() const { return capacity_; }
  std::uint32_t GetLength() const { return length_; }
  std::uint32_t GetPosition() const { return position_; }
  bool HasOverflow() const { return overflow_; }

  // These three leave the last byte of the buffer free.
  bool Skip(std::uint32_t count);
  bool Write(const void* data, std::uint32_t count);
  // The place of the length field, or kNoPlace.
  std::uint32_t ReserveLength();

  // These two may fill the buffer to its last byte.
  bool WriteString(const char* text);
  bool WriteBlock(const void* data, std::uint32_t count);

  // Stores how many bytes were written after the length field at `place`.
  bool FillLength(std::uint32_t place);

  // Within the length.
  bool Read(void* out, std::uint32_t count);
  // Cuts what doesn't fit into `out`, and goes on after the whole text all the same.
  bool ReadString(char* out, std::uint32_t size);
  // `out` points into the buffer; "" when there is no text.
  bool ReadStringPtr(const char*& out);

  // Within the capacity: the length may be unknown.
  bool ReadSubSequence(CSequence& sub);
  // `data` points into the buffer; null when the block is empty or missing.
  bool ReadBlock(const void*& data, std::uint32_t& count);

  static constexpr std::uint32_t kNoPlace = 0xFFFFFFFF;

 private:
  bool refuseWrite();
  void put(const void* data, std::uint32_t count);
  bool takeFramed(std::uint8_t*& data, std::uint16_t& count);

  std::uint8_t* buffer_ = nullptr;
  std::uint32_t capacity_ = 0;
  std::uint32_t length_ = 0;
  std::uint32_t position_ = 0;
  bool overflow_ = false;
};
