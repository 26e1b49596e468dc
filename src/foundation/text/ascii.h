// Letters, digits and whole numbers of ASCII, the same in every locale. In GBK the second byte of a character may look
// like a letter: step over such characters first (gbk_steps.h).
#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace ascii {

constexpr bool isDigit(char byte) { return byte >= '0' && byte <= '9'; }
constexpr bool isUpper(char byte) { return byte >= 'A' && byte <= 'Z'; }
constexpr bool isLower(char byte) { return byte >= 'a' && byte <= 'z'; }
constexpr bool isLetter(char byte) { return isUpper(byte) || isLower(byte); }
constexpr bool isAlphanumeric(char byte) { return isDigit(byte) || isLetter(byte); }

constexpr char toUpper(char byte) { return isLower(byte) ? char(byte - 'a' + 'A') : byte; }
constexpr char toLower(char byte) { return isUpper(byte) ? char(byte - 'A' + 'a') : byte; }

// All of `text` as a number; nothing when it is empty, has other characters or doesn't fit. `form` is the base or the
// format of `std::from_chars`.
template <class Number>
std::optional<Number> number(std::string_view text, auto... form) {
  Number value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, form...);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

}  // namespace ascii
