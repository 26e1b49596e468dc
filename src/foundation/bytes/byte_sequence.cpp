#include "foundation/bytes/byte_sequence.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr std::uint32_t kLengthSize = 2;
constexpr std::uint32_t kLongestBlock = 0xFFFF;
}  // namespace

// The position never passes the capacity, nor does the length: what is left can be computed without wrapping.
CSequence::CSequence(void* buffer, std::uint32_t capacity, std::uint32_t length)
    : buffer_(static_cast<std::uint8_t*>(buffer)),
      capacity_(buffer ? capacity : 0),
      length_(std::min(length, capacity_)) {}

bool CSequence::Skip(std::uint32_t count) {
  if (count >= capacity_ - position_) return refuseWrite();
  position_ += count;
  length_ = std::max(length_, position_);
  return true;
}

bool CSequence::Write(const void* data, std::uint32_t count) {
  if (count >= capacity_ - position_) return refuseWrite();
  put(data, count);
  return true;
}

std::uint32_t CSequence::ReserveLength() {
  const std::uint32_t place = position_;
  const std::uint16_t none = 0;
  return Write(&none, kLengthSize) ? place : kNoPlace;
}

bool CSequence::WriteString(const char* text) {
  if (!text) text = "";
  const std::size_t count = std::strlen(text) + 1;
  if (count > capacity_ - position_) return refuseWrite();
  put(text, static_cast<std::uint32_t>(count));
  return true;
}

bool CSequence::WriteBlock(const void* data, std::uint32_t count) {
  if (count > kLongestBlock || count + kLengthSize > capacity_ - position_) return refuseWrite();
  const auto length = static_cast<std::uint16_t>(count);
  put(&length, kLengthSize);
  put(data, count);
  return true;
}

bool CSequence::FillLength(std::uint32_t place) {
  const std::uint32_t written = std::min(position_, length_);
  if (written < kLengthSize || place > written - kLengthSize) return refuseWrite();
  const std::uint32_t count = position_ - place - kLengthSize;
  if (count > kLongestBlock) return refuseWrite();
  const auto length = static_cast<std::uint16_t>(count);
  std::memcpy(buffer_ + place, &length, kLengthSize);
  return true;
}

bool CSequence::Read(void* out, std::uint32_t count) {
  if (position_ > length_ || count > length_ - position_) return false;
  if (count > 0) std::memcpy(out, buffer_ + position_, count);
  position_ += count;
  return true;
}

bool CSequence::ReadString(char* out, std::uint32_t size) {
  const char* text;
  if (size == 0 || !ReadStringPtr(text)) return false;
  const std::size_t count = std::min<std::size_t>(std::strlen(text), size - 1);
  std::memcpy(out, text, count);
  out[count] = '\0';
  return true;
}

bool CSequence::ReadStringPtr(const char*& out) {
  out = "";
  if (position_ >= length_) return false;
  const std::uint8_t* begin = buffer_ + position_;
  const auto* end = static_cast<const std::uint8_t*>(std::memchr(begin, 0, length_ - position_));
  if (!end) return false;
  out = reinterpret_cast<const char*>(begin);
  position_ += static_cast<std::uint32_t>(end - begin) + 1;
  return true;
}

bool CSequence::ReadSubSequence(CSequence& sub) {
  std::uint8_t* data;
  std::uint16_t count;
  if (!takeFramed(data, count)) return false;
  sub = CSequence(data, count, count);
  return true;
}

bool CSequence::ReadBlock(const void*& data, std::uint32_t& count) {
  data = nullptr;
  count = 0;
  std::uint8_t* bytes;
  std::uint16_t length;
  if (!takeFramed(bytes, length)) return false;
  if (length > 0) data = bytes;
  count = length;
  return true;
}

bool CSequence::refuseWrite() {
  overflow_ = true;
  return false;
}

void CSequence::put(const void* data, std::uint32_t count) {
  if (count > 0) std::memcpy(buffer_ + position_, data, count);
  position_ += count;
  length_ = std::max(length_, position_);
}

bool CSequence::takeFramed(std::uint8_t*& data, std::uint16_t& count) {
  const std::uint32_t left = capacity_ - position_;
  if (left < kLengthSize) return false;
  std::memcpy(&count, buffer_ + position_, kLengthSize);
  if (count > left - kLengthSize) return false;
  data = buffer_ + position_ + kLengthSize;
  position_ += kLengthSize + count;
  return true;
}
