#include "foundation/text/gbk.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "foundation/text/gbk_steps.h"
#include "foundation/text/gbk_table.h"

namespace foundation {
namespace {

constexpr char32_t kBadGbk = 0x20AC;
constexpr char32_t kBadUnicode = 0xFFFD;

// Marks that set the direction of all text behind them: after a name with one, 7.34 could read 43.7.
constexpr bool turnsText(char32_t character) {
  return (character >= 0x202A && character <= 0x202E) || (character >= 0x2066 && character <= 0x2069);
}

// --- one character at a time: each reader advances `at` past what it read ---

char32_t readGbk(std::string_view text, size_t& at) {
  const unsigned char first = static_cast<unsigned char>(text[at++]);
  if (!isGbkLead(char(first))) return first;
  if (at == text.size() || !isGbkTrail(text[at])) {
    const std::optional<char32_t> character = fourByteCharacter(text.substr(at - 1));
    if (!character) return kBadGbk;  // what follows is a character of its own
    at += 3;
    return turnsText(*character) ? U' ' : *character;
  }
  return kGbkRows[first - kFirstGbkLead].units[static_cast<unsigned char>(text[at++]) - kFirstGbkTrail];
}

char32_t readUtf8(std::string_view text, size_t& at) {
  const unsigned char first = static_cast<unsigned char>(text[at++]);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  if (first < 0xC2 || first > 0xF4) return kBadUnicode;
  char32_t character = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    if (at == text.size() || (text[at] & 0xC0) != 0x80) return kBadUnicode;
    character = character << 6 | (text[at++] & 0x3F);
  }
  constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  const bool isSurrogate = character >= 0xD800 && character <= 0xDFFF;
  return character < smallest[more] || character > 0x10FFFF || isSurrogate ? kBadUnicode : character;
}

char32_t readUtf16(std::u16string_view units, size_t& at) {
  const char32_t first = units[at++];
  if (first < 0xD800 || first > 0xDFFF) return first;
  const bool isPair = first < 0xDC00 && at < units.size() && units[at] >= 0xDC00 && units[at] <= 0xDFFF;
  return isPair ? 0x10000 + ((first - 0xD800) << 10) + (units[at++] - 0xDC00) : kBadUnicode;
}

// --- and the writers: each gives the end of what it wrote ---

char* writeUtf8(char* out, char32_t character) {
  if (character < 0x80) return *out = char(character), out + 1;
  const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  constexpr unsigned char marks[] = {0, 0xC0, 0xE0, 0xF0};
  *out++ = char(marks[more] | character >> (6 * more));
  for (int i = more - 1; i >= 0; --i) *out++ = char(0x80 | (character >> (6 * i) & 0x3F));
  return out;
}

// The bytes of a character in GBK, two with the lead byte high; 0 when it has none (and for the zero character).
constexpr unsigned gbkCode(char32_t character) {
  if (character < 0x80 || character == 0x80 || character == 0xFF) return character;
  return character < 0x10000 ? kGbkCodes[character] : 0;
}

char* writeGbk(char* out, char32_t character) {
  const unsigned code = gbkCode(character);
  if (code == 0 && character != 0) return out;
  if (code > 0xFF) *out++ = char(code >> 8);
  *out++ = char(code);
  return out;
}

char16_t* writeUtf16(char16_t* out, char32_t character) {
  if (character < 0x10000) return *out = char16_t(character), out + 1;
  *out++ = char16_t(0xD800 + ((character - 0x10000) >> 10));
  *out++ = char16_t(0xDC00 + ((character - 0x10000) & 0x3FF));
  return out;
}

// Converts in small pieces, so that the result takes no more room than it needs. `step` writes the next characters;
// `growth` is the most that one unit of the source becomes.
template <class Target, size_t growth, auto step, class Source>
Target convert(Source source) {
  constexpr size_t kPiece = 1024, kLongestStep = 8;
  typename Target::value_type piece[(kPiece + kLongestStep) * growth];
  Target target;
  target.reserve(source.size() * std::max<size_t>(growth, 2) / 2);  // what Chinese takes
  for (size_t at = 0; at < source.size();) {
    auto* out = piece;
    for (const size_t end = std::min(at + kPiece, source.size()); at < end;) out = step(out, source, at);
    target.append(piece, size_t(out - piece));
  }
  return target;
}

template <auto read, auto write>
constexpr auto readAndWrite = [](auto* out, auto source, size_t& at) { return write(out, read(source, at)); };

// From GBK straight to UTF-8: most of what the screens show goes this way.
char* gbkToUtf8(char* out, std::string_view text, size_t& at) {
  const char first = text[at];
  if (first >= 0) {
    uint64_t next;
    if (text.size() - at < sizeof next) return ++at, *out = first, out + 1;
    // Copy eight bytes, and keep the ASCII characters that they begin with.
    std::memcpy(&next, text.data() + at, sizeof next);
    std::memcpy(out, &next, sizeof next);
    const auto size = size_t(std::countr_zero(next & 0x8080808080808080)) / 8;
    at += size;
    return out + size;
  }
  if (gbkCharacterSize(text, at) == 1) {
    size_t next = at;  // `at` itself stays in a register when nothing takes its address
    out = writeUtf8(out, readGbk(text, next));
    return at = next, out;
  }
  const auto lead = static_cast<unsigned char>(first), trail = static_cast<unsigned char>(text[at + 1]);
  const Utf8Character& character = kGbkRowsInUtf8[size_t(lead - kFirstGbkLead)][size_t(trail - kFirstGbkTrail)];
  std::memcpy(out, &character, sizeof character);  // one copy; the next character overwrites the size byte
  at += 2;
  if (static_cast<unsigned char>(character.bytes[0]) >= 0xE0) [[likely]]
    return out + 3;  // the usual case, without a dependency on loading the size
  return out + character.size;
}

std::u16string unitsOf(std::string_view bytes, bool bigEndian) {
  std::u16string units(bytes.size() / 2, 0);
  for (size_t i = 0; i < units.size(); ++i) {
    const auto first = static_cast<unsigned char>(bytes[2 * i]), second = static_cast<unsigned char>(bytes[2 * i + 1]);
    units[i] = char16_t(bigEndian ? first << 8 | second : second << 8 | first);
  }
  return units;
}

std::string bytesOf(std::u16string_view units, bool bigEndian) {
  std::string bytes;
  bytes.reserve(units.size() * 2);
  for (const char16_t unit : units) {
    bytes += char(bigEndian ? unit >> 8 : unit);
    bytes += char(bigEndian ? unit : unit >> 8);
  }
  return bytes;
}

constexpr bool isUtf16Page(int page) { return page == kUtf16Page || page == kUtf16BigEndianPage; }
constexpr bool isKnownPage(int page) { return isGbkPage(page) || page == kUtf8Page || isUtf16Page(page); }

}  // namespace

std::string_view firstOutsideGbk(std::string_view utf8) {
  for (size_t at = 0; at < utf8.size();) {
    const size_t begin = at;
    const char32_t character = readUtf8(utf8, at);
    if (character != 0 && gbkCode(character) == 0) return utf8.substr(begin, at - begin);
  }
  return {};
}

std::optional<TClibStr> utf8ToGbkExactly(std::string_view utf8) {
  if (!firstOutsideGbk(utf8).empty()) return std::nullopt;
  return clibUtf8ToMultiByte(utf8);
}

}  // namespace foundation

using namespace foundation;

std::string clibMultiByteToUtf8(std::string_view gbk) { return convert<std::string, 3, gbkToUtf8>(gbk); }
TClibStr clibUtf8ToMultiByte(std::string_view utf8) {
  return TClibStr(convert<std::string, 1, readAndWrite<readUtf8, writeGbk>>(utf8));
}

std::u16string clibGbkToWide(std::string_view gbk) {
  return convert<std::u16string, 1, readAndWrite<readGbk, writeUtf16>>(gbk);
}
TClibStr clibWideToGbk(std::u16string_view units) {
  return TClibStr(convert<std::string, 2, readAndWrite<readUtf16, writeGbk>>(units));
}
std::u16string clibUtf8ToWide(std::string_view utf8) {
  return convert<std::u16string, 1, readAndWrite<readUtf8, writeUtf16>>(utf8);
}
std::string clibWideToUtf8(std::u16string_view units) {
  return convert<std::string, 3, readAndWrite<readUtf16, writeUtf8>>(units);
}

std::u16string MultiByteToWideChar(int codePage, std::string_view bytes) {
  if (isGbkPage(codePage)) return clibGbkToWide(bytes);
  return codePage == kUtf8Page ? clibUtf8ToWide(bytes) : std::u16string();
}

std::string WideCharToMultiByte(int codePage, std::u16string_view units) {
  if (isGbkPage(codePage)) return std::string(clibWideToGbk(units).view());
  return codePage == kUtf8Page ? clibWideToUtf8(units) : std::string();
}

std::optional<std::string> clibConvertText(std::string_view bytes, int sourceCodePage, int targetCodePage) {
  if (!isKnownPage(sourceCodePage) || !isKnownPage(targetCodePage)) return std::nullopt;
  if (sourceCodePage == targetCodePage || (isGbkPage(sourceCodePage) && isGbkPage(targetCodePage)))
    return std::string(bytes);
  const std::u16string units = isUtf16Page(sourceCodePage) ? unitsOf(bytes, sourceCodePage == kUtf16BigEndianPage)
                                                           : MultiByteToWideChar(sourceCodePage, bytes);
  return isUtf16Page(targetCodePage) ? bytesOf(units, targetCodePage == kUtf16BigEndianPage)
                                     : WideCharToMultiByte(targetCodePage, units);
}
