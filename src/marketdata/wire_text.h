// Texts of the records: GBK on the wire, UTF-8 in the program.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace marketdata {

// A name in a field ends before a character that isn't whole: the servers cut long ones by bytes.
std::string fromGbk(std::string_view text);
// A document keeps everything but half a character at its end; other broken bytes read as the converter says.
std::string documentFromGbk(std::string_view text);
// Nothing when the text holds a character that GBK lacks.
std::optional<std::string> toGbk(std::string_view utf8);
// The text, or nothing of it when it isn't UTF-8.
std::string validUtf8(std::string_view text);

// How many of the first `room` bytes are whole characters.
std::size_t wholeGbk(std::string_view text, std::size_t room);
std::size_t wholeUtf8(std::string_view text, std::size_t room);

}  // namespace marketdata
