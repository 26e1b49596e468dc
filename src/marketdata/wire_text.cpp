/*
 * Converts texts between GBK and UTF-8 and finds where a text can be cut without splitting a
 * character. Names are measured by wholeGbk before conversion, so broken bytes never reach the
 * converter.
 */
#include "marketdata/wire_text.h"

#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/gbk_table.h"

namespace marketdata {

std::string fromGbk(std::string_view text) { return clibMultiByteToUtf8(text.substr(0, wholeGbk(text, text.size()))); }

std::string documentFromGbk(std::string_view text) { return clibMultiByteToUtf8(foundation::withoutHalfGbk(text)); }

std::optional<std::string> toGbk(std::string_view utf8) {
  const auto gbk = foundation::utf8ToGbkExactly(utf8);
  if (!gbk) return std::nullopt;
  return std::string(std::string_view(*gbk));
}

std::string validUtf8(std::string_view text) { return foundation::isUtf8(text) ? std::string(text) : std::string(); }

std::size_t wholeGbk(std::string_view text, std::size_t room) {
  text = text.substr(0, room);
  std::size_t end = 0;
  while (end < text.size()) {
    const std::size_t size =
        foundation::fourByteCharacter(text.substr(end)) ? 4 : foundation::gbkCharacterSize(text, end);
    // A single byte from 0x80 up is a lead without its partner, and 0x7F is never a second byte.
    // Either ends the count, even in mid-text: "a" and a lone 0xD6 give 1.
    const bool broken = size == 1 ? static_cast<unsigned char>(text[end]) >= 0x80 : text[end + 1] == 0x7F;
    if (broken) break;
    end += size;
  }
  return end;
}

std::size_t wholeUtf8(std::string_view text, std::size_t room) {
  // Also keeps text[room] below within the text.
  if (text.size() <= room) return text.size();
  while (room > 0 && (static_cast<unsigned char>(text[room]) & 0xC0) == 0x80) --room;
  // Now at the start of the character that didn't fit: a two-byte one with room 1 gives 0.
  return room;
}

}  // namespace marketdata
