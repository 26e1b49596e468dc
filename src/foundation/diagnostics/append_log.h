// The one way in which every log of the program reaches its file.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace foundation {

constexpr std::int64_t kUsualLogLimit = std::int64_t{1} << 30;

// Appends `text` to a file that only its owner can read. A file that would grow beyond `limit` bytes is first kept
// as `path`.1, in place of an older one. False when it can't be written; never follows a link.
bool appendToLog(const std::string& path, std::string_view text, std::int64_t limit = kUsualLogLimit);

}  // namespace foundation
