#include "ix/record_code_page.h"

#include <algorithm>

#include "foundation/text/gbk.h"
#include "ix/value_codec.h"

namespace ix {
namespace {

bool isRecord(std::string_view text) { return text.starts_with("IX,"); }

// Separators and line ends never stand in a value.
template <typename Convert>
std::string convertValues(std::string_view text, Convert convert) {
  std::string result;
  result.reserve(text.size() + text.size() / 2);
  while (!text.empty()) {
    const std::size_t end = std::min(text.find_first_of("|\r\n"), text.size());
    const std::string_view value = text.substr(0, end);
    if (std::ranges::all_of(value, [](char byte) { return byte >= 0; })) {
      result += value;
    } else {
      const std::optional<std::string> plain = unescape(value);
      result += plain ? escape(convert(*plain)) : convert(value);
    }
    if (end < text.size()) result += text[end];
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return result;
}

}  // namespace

std::string recordToUtf8(std::string_view gbk) {
  return isRecord(gbk) ? convertValues(gbk, clibMultiByteToUtf8) : clibMultiByteToUtf8(gbk);
}

std::optional<std::string> recordFromUtf8(std::string_view utf8) {
  if (!foundation::firstOutsideGbk(utf8).empty()) return std::nullopt;
  const auto toGbk = [](std::string_view text) { return std::string(clibUtf8ToMultiByte(text).view()); };
  return isRecord(utf8) ? convertValues(utf8, toGbk) : toGbk(utf8);
}

}  // namespace ix
