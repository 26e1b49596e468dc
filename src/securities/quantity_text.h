// Quantities out of the texts of trading answers, such as "1200股".
#pragma once

#include <cstdint>
#include <string_view>

namespace securities {

// The number before the unit 手, 股, 张 or 份; 0 for "-" and for a text without one.
std::int64_t quantityOf(std::string_view text);

// The same in pieces: bonds counted in lots (手, or a trade unit of 1) have ten of them.
std::int64_t quantityOf(std::string_view text, int tradeUnit, bool bond);

}  // namespace securities
