// Requests and answers as bytes, for tests that hold answers against their tables.
#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "support/byte_fixtures.h"

namespace market::test {

// A request that names a security: function, i16 market, [22] code.
inline ByteFixture request(std::uint16_t function, std::size_t size, int market = 1, std::string_view code = "600000") {
  ByteFixture bytes(size);
  bytes.u16(0, function).i16(2, std::int16_t(market)).text(4, code);
  return bytes;
}

template <class Number>
Number at(const std::string& bytes, std::size_t offset) {
  Number value{};
  EXPECT_LE(offset + sizeof value, bytes.size());
  if (offset + sizeof value <= bytes.size()) std::memcpy(&value, &bytes[offset], sizeof value);
  return value;
}

inline std::string textAt(const std::string& bytes, std::size_t offset) {
  return offset < bytes.size() ? bytes.c_str() + offset : "";
}

}  // namespace market::test
