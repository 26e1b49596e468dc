// The letters after a security's name in lists and panels: K STAR, Z a special ChiNext share, R margin trading,
// N newly listed.
#pragma once

#include <cstdint>
#include <string_view>

namespace securities {

// `flags` and `specialType` are the fields of its quote. Empty when there is nothing to mark.
std::string_view nameMarks(std::string_view name, int market, std::string_view code, std::uint32_t flags,
                           std::uint32_t specialType);

}  // namespace securities
