// Code page 936 (GBK with the areas for the user's own characters) in both directions, and the four-byte codes of
// GB 18030 for reading.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace foundation {

constexpr int kFirstGbkLead = 0x81, kLastGbkLead = 0xFE;
constexpr int kFirstGbkTrail = 0x40, kLastGbkTrail = 0xFE;

struct GbkRow {
  char16_t units[kLastGbkTrail - kFirstGbkTrail + 2];  // ends with a zero
};

// The character of two bytes: kGbkRows[lead - kFirstGbkLead].units[trail - kFirstGbkTrail].
extern const std::array<GbkRow, kLastGbkLead - kFirstGbkLead + 1> kGbkRows;

// The same characters in UTF-8.
struct Utf8Character {
  char bytes[3];
  uint8_t size;
};
using Utf8Row = std::array<Utf8Character, kLastGbkTrail - kFirstGbkTrail + 1>;
extern const std::array<Utf8Row, kLastGbkLead - kFirstGbkLead + 1> kGbkRowsInUtf8;

// The two bytes of a character, lead byte high; 0 where GBK has none.
extern const std::array<uint16_t, 0x10000> kGbkCodes;

// The character of the four-byte code with which `text` begins; nothing when it begins with none.
std::optional<char32_t> fourByteCharacter(std::string_view text);

}  // namespace foundation
