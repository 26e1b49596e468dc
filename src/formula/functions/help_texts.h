// How functions are used, for the editor's list: more than their captions say.
#pragma once

#include <string_view>

namespace formula {

// Of "ZIG" or "FINANCE(3)": Chinese, UTF-8, in lines. Empty for most.
std::string_view helpText(std::string_view name);

}  // namespace formula
