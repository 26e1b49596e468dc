#include "ix/record_code_page.h"

#include <algorithm>

#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "ix/record_format.h"
#include "ix/value_codec.h"

namespace ix {
namespace {

bool isRecord(std::string_view text) { return text.starts_with("IX,"); }

bool declaresUtf8(std::string_view text) {
  if (!isRecord(text)) return false;
  for (const std::string_view tag : foundation::splitGbk(text.substr(0, text.find_first_of("\r\n")), ','))
    if (equalsIgnoringCase(tag.substr(0, 5), "SPEC=")) return clibAtol(tag.substr(5)) & option::utf8;
  return false;
}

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
  if (declaresUtf8(gbk)) return std::string(gbk);
  return isRecord(gbk) ? convertValues(gbk, clibMultiByteToUtf8) : clibMultiByteToUtf8(gbk);
}

std::optional<std::string> recordFromUtf8(std::string_view utf8) {
  if (declaresUtf8(utf8)) return std::string(utf8);
  if (!foundation::firstOutsideGbk(utf8).empty()) return std::nullopt;
  const auto toGbk = [](std::string_view text) { return std::string(clibUtf8ToMultiByte(text).view()); };
  return isRecord(utf8) ? convertValues(utf8, toGbk) : toGbk(utf8);
}

}  // namespace ix
