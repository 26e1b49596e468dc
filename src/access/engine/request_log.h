// The engine's log: which request went where, and how it ended. Names, numbers and lengths; never a body that could
// carry a secret.
//
// Levels: 0 what is always written, 1 errors, 2 warnings, 3 what happens, 4 every request, 5 every step. Any thread may
// write.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/diagnostics/append_log.h"

// "@DATE" in the path becomes today's date, YYYYMMDD. An empty path names ulmex.log in the log folder. A log that is
// open already stays where it is.
void UlmexLogOpen(std::string path, int level, std::int64_t maxSize = foundation::kUsualLogLimit);
void UlmexLogSetLevel(int level);

// Asked before a text is made that costs something.
bool UlmexLogWants(int level);
[[gnu::format(printf, 2, 3)]] void UlmexLog(int level, const char* format, ...);
// The bytes as hexadecimal digits. Only for what can't hold a secret.
void UlmexLogHex(int level, std::string_view bytes);
