/*
 * Writes and reads back the escapes of URLs, JSON strings, XML and separator-delimited fields,
 * keeping no state between calls. The URL code treats bare bytes. So does the XML code, whose
 * marks lie below 40, where no second byte of a GBK character does. JSON and the strict field form
 * walk by whole characters, because `\`, `@` and `|` can be second bytes. Decoders copy the plain
 * stretches and hand each escape to a helper that yields its bytes.
 */
#include "foundation/text/escapes.h"

#include <array>
#include <charconv>

#include "foundation/text/ascii.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

using namespace foundation;

namespace {

constexpr std::string_view kHexDigits = "0123456789ABCDEF";

// High half first. The unsigned cast keeps the index within 0-15: where char is signed, D5 would
// otherwise shift to a negative index.
void appendHex(std::string& out, char byte) {
  out += kHexDigits[static_cast<unsigned char>(byte) >> 4];
  out += kHexDigits[static_cast<unsigned char>(byte) & 0xF];
}

// The number that exactly `count` hexadecimal digits spell at `position`, or -1.
int hexAt(std::string_view text, size_t position, size_t count) {
  if (position + count > text.size()) return -1;
  int value = 0;
  const char* const begin = text.data() + position;
  const auto [end, error] = std::from_chars(begin, begin + count, value, 16);
  // `from_chars` stops quietly at a bad digit and takes a minus sign, so "4G" and "-1" have to be
  // refused here.
  return error == std::errc() && end == begin + count && *begin != '-' ? value : -1;
}

std::string urlDecoded(std::string_view text, char plus) {
  std::string bytes;
  bytes.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    // "%2F" gives 2F and skips both digits; in "%zz" the value is -1, so the "%" is copied and the
    // "zz" follows as plain text.
    const int value = text[i] == '%' ? hexAt(text, i + 1, 2) : -1;
    bytes += value >= 0 ? char(value) : text[i] == '+' ? plus : text[i];
    if (value >= 0) i += 2;
  }
  return bytes;
}

}  // namespace

std::string clibUrlEncode(std::string_view bytes) {
  std::string text;
  for (const char byte : bytes) {
    if (ascii::isAlphanumeric(byte) || byte == '-' || byte == '_') {
      text += byte;
    } else {
      text += '%';
      appendHex(text, byte);
    }
  }
  return text;
}

std::string clibUrlDecode(std::string_view text) { return urlDecoded(text, ' '); }
void clibUrlDecodeInPlace(TClibStr& text) { text = TClibStr(urlDecoded(text, '+')); }

// --- JSON ---

namespace {

// The letter after the backslash; 1 for other control bytes, 0 for bytes that stand for themselves.
constexpr std::array<char, 256> kJsonEscapes = [] {
  std::array<char, 256> letters{};
  // The control bytes come first, so that the letters set below replace the 1 for those with a
  // short form.
  for (size_t i = 0; i < 0x20; ++i) letters[i] = 1;
  letters['\b'] = 'b', letters['\t'] = 't', letters['\n'] = 'n', letters['\f'] = 'f', letters['\r'] = 'r';
  letters['"'] = '"', letters['/'] = '/', letters['\\'] = '\\';
  return letters;
}();

constexpr char jsonEscapeOf(char byte) { return kJsonEscapes[static_cast<unsigned char>(byte)]; }

void appendJsonEscape(std::string& out, char byte) {
  out += '\\';
  if (jsonEscapeOf(byte) != 1) {
    out += jsonEscapeOf(byte);
  } else {
    out += "u00";
    appendHex(out, byte);
  }
}

// Reads the escape whose backslash stands at `at` and moves after it.
void unescapeJson(std::string_view text, size_t& at, std::string& out) {
  constexpr std::string_view letters = "\"/\\bfnrt", meanings = "\"/\\\b\f\n\r\t";
  ++at;
  const char letter = at < text.size() ? text[at] : '\0';
  // Steps over a whole pair, so an escaped GBK character gives one "?" and its second byte isn't
  // read as text. A backslash at the very end leaves `letter` zero, which also ends as "?".
  if (at < text.size()) at += gbkCharacterSize(text, at);
  if (letter != 'u') {
    const size_t known = letters.find(letter);
    out += known == kNotFound ? '?' : meanings[known];
    return;
  }
  const int unit = hexAt(text, at, 4);
  // `at` already stands behind the "u" here, so whatever follows a broken number is read as
  // ordinary text.
  if (unit < 0) {
    out += '?';
    return;
  }
  at += 4;
  const char16_t character = char16_t(unit);
  if (unit != 0) out += clibWideToGbk({&character, 1});  // texts of the core end at a zero byte
}

}  // namespace

void appendJsonEscaped(std::string& out, std::string_view gbk) {
  size_t plain = 0;  // where the bytes begin that are copied as they stand
  bool isAfterHalf = false;
  for (size_t i = 0; i < gbk.size();) {
    const size_t size = gbkCharacterSize(gbk, i);
    if (size == 1 && jsonEscapeOf(gbk[i]) != 0) {
      out.append(gbk, plain, i - plain);
      if (isAfterHalf) out.back() = '?';  // a lone lead byte would take the backslash as its second byte
      appendJsonEscape(out, gbk[i]);
      plain = i + 1;
    }
    // An unescaped lone lead byte is still the last of the pending plain bytes, which is why
    // `out.back()` above is that byte after the append.
    isAfterHalf = size == 1 && isGbkLead(gbk[i]);
    i += size;
  }
  out.append(gbk, plain);
}

TClibStr clibJsonEscape(std::string_view gbk) {
  std::string out;
  out.reserve(gbk.size());
  appendJsonEscaped(out, gbk);
  return TClibStr(std::move(out));
}

TClibStr clibJsonUnescape(std::string_view gbk) {
  std::string out;
  out.reserve(gbk.size());
  for (size_t i = 0; i < gbk.size();) {
    const size_t next = findGbk(gbk, '\\', i);
    // Without another backslash `next` is the largest size_t, and `append` cuts the count to the
    // rest of the text.
    out.append(gbk, i, next - i);
    if (next == kNotFound) break;
    i = next;
    unescapeJson(gbk, i, out);
  }
  return TClibStr(std::move(out));
}

// --- XML ---

namespace {

// A code point as text of the code page; empty when it has no such character.
std::string characterOf(uint32_t codePoint, int codePage) {
  if (codePoint == 0 || codePoint > 0x10FFFF) return {};
  std::u16string units;
  // Above FFFF two UTF-16 units are needed. D7C0 is D800 less the 40 that 10000 >> 10 would add:
  // 1F600 gives D7C0 + 7D = D83D and DC00 | 200 = DE00.
  if (codePoint < 0x10000)
    units = {char16_t(codePoint)};
  else
    units = {char16_t(0xD7C0 + (codePoint >> 10)), char16_t(0xDC00 | (codePoint & 0x3FF))};
  return WideCharToMultiByte(codePage, units);
}

// What "&name;" stands for.
std::string entityText(std::string_view name, int codePage) {
  constexpr struct {
    std::string_view name, text;
  } named[] = {{"lt", "<"}, {"gt", ">"}, {"amp", "&"}, {"quot", "\""}, {"apos", "'"}};
  for (const auto& entity : named)
    if (equalsIgnoringCase(name, entity.name)) return std::string(entity.text);
  if (!name.starts_with('#')) return {};
  name.remove_prefix(1);
  const bool isHex = name.starts_with('x') || name.starts_with('X');
  if (isHex) name.remove_prefix(1);
  uint32_t codePoint = 0;
  // "#65" and "#x41" both give 65. A number without digits, with trailing letters or too large for
  // 32 bits gives an empty text.
  const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), codePoint, isHex ? 16 : 10);
  return error == std::errc() && end == name.data() + name.size() ? characterOf(codePoint, codePage) : std::string();
}

}  // namespace

std::string clibXmlEscape(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (const char byte : text) {
    // The zero byte and bytes from 7F up pass unchanged, so multibyte characters stay whole.
    const bool isMarked = (byte > 0 && byte < 0x20) || byte == '&' || byte == '<' || byte == '>' || byte == '"';
    if (isMarked)
      out.append("&#").append(std::to_string(byte)).append(";");
    else
      out += byte;
  }
  return out;
}

std::string clibXmlUnescape(std::string_view text, int codePage) {
  std::string out;
  out.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    const size_t mark = text.find('&', i);
    out.append(text, i, mark - i);
    if (mark == kNotFound) break;
    size_t end = mark + 1;
    while (end < text.size() && (ascii::isAlphanumeric(text[end]) || text[end] == '#')) ++end;
    const bool isEntity = end > mark + 1 && end < text.size() && text[end] == ';';
    out += isEntity ? entityText(text.substr(mark + 1, end - mark - 1), codePage) : "&";
    // Goes on behind the entity without reading its result again: "&amp;lt;" becomes "&lt;", not
    // "<".
    i = isEntity ? end + 1 : mark + 1;
  }
  return out;
}

// --- terminal information ---

namespace {

constexpr std::string_view kFieldMarks = ",:;@\\|";

// 2 for a GBK pair, 4 for the four-byte characters of its successor (81-FE, 30-39, twice), else 1.
size_t fieldCharacterSize(std::string_view text) {
  const auto isQuarter = [&](size_t i) { return isGbkLead(text[i]) && ascii::isDigit(text[i + 1]); };
  if (text.size() >= 4 && isQuarter(0) && isQuarter(2)) return 4;
  // `gbkCharacterSize` would take 7F as a second byte. Here such a lead byte counts alone, so that
  // it and the 7F are each escaped as stray bytes.
  return text.size() >= 2 && text[1] != 0x7F ? gbkCharacterSize(text, 0) : 1;
}

std::string strictlyEscaped(std::string_view character) {
  const auto first = static_cast<unsigned char>(character[0]);
  if (character == "\\") return "\\\\";
  const bool isStray = character.size() == 1 && (first >= 0x7F || (first > 0 && first < 0x20));
  if (!isStray && character.find_first_of(kFieldMarks) == kNotFound) return std::string(character);
  std::string escaped = "\\u" + std::to_string(character.size());
  for (const char byte : character) appendHex(escaped, byte);
  return escaped;
}

std::string plainlyEscaped(std::string_view byte) {
  return (kFieldMarks.find(byte[0]) == kNotFound ? "" : "\\") + std::string(byte);
}

}  // namespace

TClibStr clibEscapeText(FieldEscape kind, std::string_view gbk, size_t limit) {
  TClibStr out;
  for (size_t i = 0; i < gbk.size();) {
    // Readers of the plain form take it apart byte by byte, so it marks the halves of characters too.
    const size_t size = kind == FieldEscape::strict ? fieldCharacterSize(gbk.substr(i)) : 1;
    const std::string_view character = gbk.substr(i, size);
    const std::string escaped = kind == FieldEscape::strict ? strictlyEscaped(character) : plainlyEscaped(character);
    if (size_t(out.GetLength()) + escaped.size() > limit) break;
    out += escaped;
    i += size;
  }
  return out;
}
