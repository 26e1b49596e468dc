// Records that pass the border between GBK and UTF-8 as one text.
//
// A record escapes byte by byte, so a GBK character may have a backslash inside: 誠 is stored as D5 5C 5C. Converting
// such a text as a whole would give other characters. These convert value by value; any other text, such as JSON, as it
// stands. A record that declares itself UTF-8 passes unchanged.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ix {

std::string recordToUtf8(std::string_view gbk);

// Nothing when GBK lacks a character: a request is refused then, never sent without it.
std::optional<std::string> recordFromUtf8(std::string_view utf8);

}  // namespace ix
