// Bytes written out by hand, value by value at its offset, as the table of a record gives them. So a record is
// checked against its table and not against its own writer.
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

class ByteFixture {
 public:
  explicit ByteFixture(std::size_t size) : bytes_(size, '\0') {}
  // Goes on with bytes written before.
  explicit ByteFixture(std::string bytes) : bytes_(std::move(bytes)) {}

  ByteFixture& u8(std::size_t offset, std::uint8_t value) { return put(offset, value); }
  ByteFixture& u16(std::size_t offset, std::uint16_t value) { return put(offset, value); }
  ByteFixture& u32(std::size_t offset, std::uint32_t value) { return put(offset, value); }
  ByteFixture& i16(std::size_t offset, std::int16_t value) { return put(offset, value); }
  ByteFixture& i32(std::size_t offset, std::int32_t value) { return put(offset, value); }
  ByteFixture& f32(std::size_t offset, float value) { return put(offset, value); }
  ByteFixture& text(std::size_t offset, std::string_view value) {
    bytes_.replace(offset, value.size(), value);
    return *this;
  }

  operator const std::string&() const { return bytes_; }
  const std::string& bytes() const { return bytes_; }

 private:
  ByteFixture& put(std::size_t offset, auto value) {
    std::memcpy(&bytes_.at(offset + sizeof value - 1) - (sizeof value - 1), &value, sizeof value);
    return *this;
  }

  std::string bytes_;
};
