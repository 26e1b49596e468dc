// Simplified Chinese characters as traditional ones, for users who read those.
//
// The table is the shipped file misc/FT2JT.dat: a line has a traditional character and the simplified one. The first
// line of a simplified character holds.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace foundation {

class TraditionalTable {
 public:
  TraditionalTable() = default;
  explicit TraditionalTable(std::string_view utf8);

  // Characters that the table lacks stay as they are.
  std::u16string convert(std::u16string_view text) const;

 private:
  std::unordered_map<char16_t, char16_t> traditional_;
};

}  // namespace foundation
