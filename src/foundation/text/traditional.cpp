#include "foundation/text/traditional.h"

#include <algorithm>
#include <cstdio>

#include "foundation/text/gbk.h"

namespace foundation {

TraditionalTable::TraditionalTable(std::string_view utf8) {
  const std::u16string text = clibUtf8ToWide(utf8);
  for (std::size_t line = 0; line < text.size();) {
    const std::size_t end = std::min(text.find(u'\n', line), text.size());
    if (end - line >= 2 && !traditional_.emplace(text[line + 1], text[line]).second)
      std::printf("有冲突:%s\n", clibWideToUtf8(std::u16string_view(text).substr(line, 2)).c_str());
    line = end + 1;
  }
}

std::u16string TraditionalTable::convert(std::u16string_view text) const {
  std::u16string result(text);
  for (char16_t& character : result)
    if (const auto found = traditional_.find(character); found != traditional_.end()) character = found->second;
  return result;
}

}  // namespace foundation
