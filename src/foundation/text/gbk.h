// GBK to and from UTF-8 and UTF-16: the one converter of the program.
//
// The lenient forms never fail: what GBK lacks is left out, bytes that are no character read as U+20AC (GBK) or
// U+FFFD (UTF-8). Where a user's text goes into a request, ask `firstOutsideGbk` before and refuse the text.
// Reading also understands the four-byte codes of GB 18030; they are never written. Those of marks that turn all
// text behind them read as spaces.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "foundation/text/byte_text.h"

namespace foundation {

// Numbers by which files, servers and settings name a code page. GBK has several; see `isGbkPage`.
enum CodePage : int {
  kGbkPage = 936,
  kUtf16Page = 1200,
  kUtf16BigEndianPage = 1201,
  kUtf8Page = 65001,
};

constexpr bool isGbkPage(int codePage) {
  return codePage == kGbkPage || codePage == 0 || codePage == 1252 || codePage == 54936;
}

// The first character of a UTF-8 text that GBK lacks, or the first bytes that aren't UTF-8; empty when there is none.
std::string_view firstOutsideGbk(std::string_view utf8);

// The text in GBK, or nothing when a character would be lost.
std::optional<TClibStr> utf8ToGbkExactly(std::string_view utf8);

}  // namespace foundation

std::string clibMultiByteToUtf8(std::string_view gbk);
TClibStr clibUtf8ToMultiByte(std::string_view utf8);

std::u16string clibGbkToWide(std::string_view gbk);
TClibStr clibWideToGbk(std::u16string_view units);
std::u16string clibUtf8ToWide(std::string_view utf8);
std::string clibWideToUtf8(std::u16string_view units);

// By code page: GBK and UTF-8. Others give an empty text.
std::u16string MultiByteToWideChar(int codePage, std::string_view bytes);
std::string WideCharToMultiByte(int codePage, std::u16string_view units);

// The bytes of a text in another code page: GBK, UTF-8 and both kinds of UTF-16. Nothing for other pages.
std::optional<std::string> clibConvertText(std::string_view bytes, int sourceCodePage, int targetCodePage);

namespace foundation {

// Tells files in UTF-8 from those in GBK.
inline bool isUtf8(std::string_view bytes) { return clibWideToUtf8(clibUtf8ToWide(bytes)) == bytes; }

}  // namespace foundation
