// Small tests of a security's code that several rules share.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <string_view>

#include "foundation/text/numbers.h"

namespace securities {

constexpr bool startsWithAny(std::string_view code, std::initializer_list<std::string_view> prefixes) {
  return std::ranges::any_of(prefixes, [&](std::string_view prefix) { return code.starts_with(prefix); });
}

// The character at a place, or a zero byte after the end.
constexpr char characterAt(std::string_view code, std::size_t place) {
  return place < code.size() ? code[place] : '\0';
}

// Shanghai's indexes have the first thousand and the last ten thousand numbers.
inline bool isShanghaiIndexNumber(std::string_view code) {
  const std::int64_t number = clibAtol(code);
  return number < 1000 || number >= 990000;
}

// Futures that stand for a whole variety.
constexpr bool isFuturesIndex(std::string_view code) { return code.find("L9") != std::string_view::npos; }

constexpr bool isThirdBoardIndex(std::string_view code) { return startsWithAny(code, {"899", "NQ"}); }

constexpr bool isBeijingIndex(std::string_view code) { return code.starts_with("899"); }

constexpr bool isBeijingShare(std::string_view code) { return startsWithAny(code, {"43", "83", "87", "889", "92"}); }

}  // namespace securities
