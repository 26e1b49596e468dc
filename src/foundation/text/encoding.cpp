#include "foundation/text/encoding.h"

#include <algorithm>

namespace foundation {

// Some GBK words have the form of UTF-8, too: 证券 would be two letters of other scripts, and nothing else.
CodePage encodingOf(std::string_view bytes) {
  constexpr char16_t kAfterLatin = 0x180, kThreeBytes = 0x800;
  const std::u16string units = clibUtf8ToWide(bytes);
  const auto isOdd = [](char16_t unit) { return unit >= kAfterLatin && clibWideToGbk({&unit, 1}).IsEmpty(); };
  const bool hasLongOnes = std::ranges::any_of(units, [](char16_t unit) { return unit >= kThreeBytes; });
  return isUtf8(bytes) && (hasLongOnes || std::ranges::none_of(units, isOdd)) ? kUtf8Page : kGbkPage;
}

std::string readAsUtf8(std::string_view bytes) {
  return encodingOf(bytes) == kUtf8Page ? std::string(bytes) : clibMultiByteToUtf8(bytes);
}

}  // namespace foundation
