// Reads bytes that come from outside: packets, files, other programs. Numbers are little-endian.
//
// A reader never leaves its bytes. The first read that doesn't fit fails the reader: from then on every
// read gives zero or nothing and the position stays. So a record is read field by field, as its table
// says, and checked once:
//
//   Quote quote{.price = in.f32(), .volume = in.u32()};
//   if (!in.ok()) return damaged;
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

namespace foundation {

class ByteReader {
 public:
  ByteReader() = default;
  // The bytes belong to the caller and outlive the reader and every view it gives.
  explicit ByteReader(std::string_view bytes) : bytes_(bytes) {}
  explicit ByteReader(std::span<const std::uint8_t> bytes) : ByteReader(bytes.data(), bytes.size()) {}
  explicit ByteReader(std::span<const std::byte> bytes) : ByteReader(bytes.data(), bytes.size()) {}
  ByteReader(const void* bytes, std::size_t size) : bytes_(static_cast<const char*>(bytes), size) {}

  // False from the first read that didn't fit.
  bool ok() const { return ok_; }
  std::size_t size() const { return bytes_.size(); }
  std::size_t position() const { return position_; }
  std::size_t left() const { return bytes_.size() - position_; }
  // Everything is read and nothing failed.
  bool atEnd() const { return ok_ && left() == 0; }

  std::uint8_t u8() { return number<std::uint8_t>(); }
  std::uint16_t u16() { return number<std::uint16_t>(); }
  std::uint32_t u32() { return number<std::uint32_t>(); }
  std::uint64_t u64() { return number<std::uint64_t>(); }
  std::int8_t i8() { return number<std::int8_t>(); }
  std::int16_t i16() { return number<std::int16_t>(); }
  std::int32_t i32() { return number<std::int32_t>(); }
  std::int64_t i64() { return number<std::int64_t>(); }
  float f32() { return number<float>(); }
  double f64() { return number<double>(); }

  // The next `count` bytes as they are.
  std::string_view bytes(std::size_t count);
  // A field of `width` bytes that holds a text: up to its first zero byte, or all of it.
  std::string_view text(std::size_t width);
  // A text that ends with a zero byte; the reader goes on after it. Fails when there is no zero byte.
  std::string_view zeroText();
  // Everything that is left.
  std::string_view rest() { return bytes(left()); }
  // A reader over the next `count` bytes; failed when they aren't there.
  ByteReader part(std::size_t count);

  void skip(std::size_t count) { bytes(count); }
  // Goes to a place counted from the start; fails beyond the end.
  void seek(std::size_t position);
  // For callers that find a value in the bytes that can't be right.
  void fail() { ok_ = false; }

 private:
  template <typename Number>
  Number number() {
    static_assert(std::endian::native == std::endian::little && std::is_trivially_copyable_v<Number>);
    Number value{};
    if (const std::string_view raw = bytes(sizeof value); ok_) std::memcpy(&value, raw.data(), sizeof value);
    return value;
  }

  std::string_view bytes_;
  std::size_t position_ = 0;
  bool ok_ = true;
};

inline std::string_view ByteReader::bytes(std::size_t count) {
  if (!ok_ || count > left()) {
    ok_ = false;
    return {};
  }
  const std::string_view result = bytes_.substr(position_, count);
  position_ += count;
  return result;
}

inline std::string_view ByteReader::text(std::size_t width) {
  const std::string_view field = bytes(width);
  return field.substr(0, field.find('\0'));
}

inline std::string_view ByteReader::zeroText() {
  const std::size_t end = bytes_.find('\0', position_);
  if (end == std::string_view::npos) {
    ok_ = false;
    return {};
  }
  const std::string_view result = bytes(end - position_);
  skip(1);
  return result;
}

inline ByteReader ByteReader::part(std::size_t count) {
  ByteReader result(bytes(count));
  result.ok_ = ok_;
  return result;
}

inline void ByteReader::seek(std::size_t position) {
  if (position > bytes_.size()) ok_ = false;
  if (ok_) position_ = position;
}

}  // namespace foundation
