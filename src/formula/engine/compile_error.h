// Why a formula wasn't accepted, and where.
#pragma once

#include <cstdint>

#include "foundation/text/byte_text.h"

// The compiler's last error. `FormatGsCompileError` makes the text for the user from it.
struct SuperAnaly {
  std::int32_t code = 0;               // 0 is no error
  std::int16_t start = 0, length = 0;  // bytes of the source; 32767 is the largest value
  TClibStr formula = {};               // its name
  TClibStr statement = {};             // the one that fails
  TClibStr detail = {};                // Chinese, GBK
};
