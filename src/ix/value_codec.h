// How a value stands between two `|` of a record.
//
// The bytes `\`, `|` and 00 to 0F are written as a backslash and a letter. The second byte of a GBK character may be
// one of them: undo the escapes first, then read characters.
//
// A secure value is sealed before: u16 length, the value, zero bytes up to whole blocks of 8, enciphered with
// Blowfish under the key that the peers share, as base64.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "ix/record_format.h"

namespace ix {

// In records every byte is escaped for itself. Texts that are converted as a whole keep their characters together.
enum class EscapeBy { byte, gbkCharacter };

std::string escape(std::string_view bytes, EscapeBy unit = EscapeBy::byte);
// Nothing when a backslash isn't followed by one of the letters.
std::optional<std::string> unescape(std::string_view text, EscapeBy unit = EscapeBy::byte);

struct Coding {
  bool encrypted = false;
  bool base64 = false;
  bool hexEscapes = false;  // the caller's side has control bytes and backslashes as \0D and \5C
};
inline constexpr Coding kPlain{};
inline constexpr Coding kSecure{.encrypted = true, .base64 = true};

// Appends the stored form of the value to `text`, or leaves it and says what failed.
FatalError encodeValue(std::string_view value, const Coding& coding, std::string& text);
std::optional<std::string> decodeValue(std::string_view stored, const Coding& coding);

}  // namespace ix
