// The pinyin initials of a Chinese name, from which a group gets its title: 科技 is "KJ".
#pragma once

#include <string>
#include <string_view>

namespace watchlists {

// One character for each of the GBK text: ASCII in upper case, the initial of a character of GB 2312, "[" for one
// without a reading. Any other character gives "#", or makes the whole result empty when `strict`.
std::string GetPinyinInitials(std::string_view gbk, bool strict);

}  // namespace watchlists
