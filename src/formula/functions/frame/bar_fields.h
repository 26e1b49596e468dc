// The numbers of a bar by name, to hand them to functions that do the same with each. As lambdas they have types of
// their own, so that the compiler sees through them.
#pragma once

#include "formula/engine/bar.h"

namespace formula::field {

inline constexpr auto open = [](const tag_BarInfo& bar) -> float { return bar.open; };
inline constexpr auto high = [](const tag_BarInfo& bar) -> float { return bar.high; };
inline constexpr auto low = [](const tag_BarInfo& bar) -> float { return bar.low; };
inline constexpr auto close = [](const tag_BarInfo& bar) -> float { return bar.close; };
inline constexpr auto volume = [](const tag_BarInfo& bar) -> float { return bar.volume; };
inline constexpr auto amount = [](const tag_BarInfo& bar) -> float { return bar.amount; };
inline constexpr auto extra = [](const tag_BarInfo& bar) -> float { return bar.extra; };
inline constexpr auto openInterest = [](const tag_BarInfo& bar) -> float { return float(bar.openInterest()); };
inline constexpr auto advancing = [](const tag_BarInfo& bar) -> float { return bar.advancing(); };
inline constexpr auto declining = [](const tag_BarInfo& bar) -> float { return bar.declining(); };

}  // namespace formula::field
