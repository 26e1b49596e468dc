// zlib streams in memory.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace foundation {

std::string compressed(std::string_view bytes);

// What a whole stream holds; nothing when it is damaged, cut short or would give more than `limit` bytes.
std::optional<std::string> uncompressed(std::string_view stream, std::size_t limit);

}  // namespace foundation
