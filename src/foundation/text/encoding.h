// Texts that don't tell their encoding: UTF-8 or GBK.
#pragma once

#include <string>
#include <string_view>

#include "foundation/text/gbk.h"

namespace foundation {

CodePage encodingOf(std::string_view bytes);
std::string readAsUtf8(std::string_view bytes);

}  // namespace foundation
