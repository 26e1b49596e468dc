// Texts made safe for a place that gives some characters a meaning, and read back.
#pragma once

#include <string>
#include <string_view>

#include "foundation/text/byte_text.h"

// --- URLs: every byte but letters, digits, "-" and "_" becomes %XX ---

std::string clibUrlEncode(std::string_view bytes);
std::string clibUrlDecode(std::string_view text);  // "+" is a blank; a "%" without two digits stays
void clibUrlDecodeInPlace(TClibStr& text);         // "+" stays

// --- strings of JSON: what stands between the quotes, in GBK ---

TClibStr clibJsonEscape(std::string_view gbk);
void appendJsonEscaped(std::string& out, std::string_view gbk);
TClibStr clibJsonUnescape(std::string_view gbk);  // an unknown escape is "?"

// --- text and attributes of XML ---

// Marks and control bytes become "&#38;" and the like. Works on GBK and on UTF-8.
std::string clibXmlEscape(std::string_view text);
// Numbers give a character of the text's code page, GBK or UTF-8. Unknown names vanish; an `&` that begins no entity
// stays.
std::string clibXmlUnescape(std::string_view text, int codePage = 936);

// --- fields of terminal information, whose separators are , : ; @ \ | ---

enum class FieldEscape {
  plain,   // a backslash before each of these bytes
  strict,  // "\u13A" for ":", likewise for control bytes, for characters that hold such a byte and for stray bytes
};
// At most `limit` bytes; what doesn't fit is left out, whole characters only.
TClibStr clibEscapeText(FieldEscape kind, std::string_view gbk, size_t limit = std::string_view::npos);
