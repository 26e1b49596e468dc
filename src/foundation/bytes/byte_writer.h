// Builds bytes for the outside: the twin of ByteReader. Numbers are little-endian, the text grows as needed.
#pragma once

#include <bit>
#include <cassert>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

namespace foundation {

class ByteWriter {
 public:
  std::size_t size() const { return bytes_.size(); }
  const std::string& bytes() const { return bytes_; }
  // Gives the bytes away; the writer is empty afterwards.
  std::string take() { return std::exchange(bytes_, {}); }

  void u8(std::uint8_t value) { number(value); }
  void u16(std::uint16_t value) { number(value); }
  void u32(std::uint32_t value) { number(value); }
  void u64(std::uint64_t value) { number(value); }
  void i8(std::int8_t value) { number(value); }
  void i16(std::int16_t value) { number(value); }
  void i32(std::int32_t value) { number(value); }
  void i64(std::int64_t value) { number(value); }
  void f32(float value) { number(value); }
  void f64(double value) { number(value); }

  void append(std::string_view bytes) { bytes_.append(bytes); }
  void zeros(std::size_t count) { bytes_.append(count, '\0'); }
  // A field of `width` bytes with a text in it, filled up with zero bytes. False when the text is longer than
  // the field: the field is then all zero, never a text cut inside a character.
  [[nodiscard]] bool text(std::string_view text, std::size_t width);
  // A text and the zero byte that ends it. False when the text holds a zero byte: nothing is written.
  [[nodiscard]] bool zeroText(std::string_view text);

  // Sets a number that was written before as a place holder, such as a length, at its place.
  void setU16(std::size_t place, std::uint16_t value) { set(place, value); }

 private:
  template <typename Number>
  void number(Number value) {
    static_assert(std::endian::native == std::endian::little);
    char raw[sizeof value];
    std::memcpy(raw, &value, sizeof value);
    bytes_.append(raw, sizeof value);
  }
  template <typename Number>
  void set(std::size_t place, Number value) {
    assert(place <= bytes_.size() && bytes_.size() - place >= sizeof value);
    std::memcpy(bytes_.data() + place, &value, sizeof value);
  }

  std::string bytes_;
};

inline bool ByteWriter::text(std::string_view text, std::size_t width) {
  const bool fits = text.size() <= width;
  if (fits) append(text);
  zeros(fits ? width - text.size() : width);
  return fits;
}

inline bool ByteWriter::zeroText(std::string_view text) {
  if (text.find('\0') != std::string_view::npos) return false;
  append(text);
  zeros(1);
  return true;
}

}  // namespace foundation
