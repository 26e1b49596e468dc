// The numbers of a bar by name, to hand them to functions that do the same with each.
#pragma once

#include "formula/engine/bar.h"

namespace formula::field {

inline float open(const tag_BarInfo& bar) { return bar.open; }
inline float high(const tag_BarInfo& bar) { return bar.high; }
inline float low(const tag_BarInfo& bar) { return bar.low; }
inline float close(const tag_BarInfo& bar) { return bar.close; }
inline float volume(const tag_BarInfo& bar) { return bar.volume; }
inline float amount(const tag_BarInfo& bar) { return bar.amount; }
inline float extra(const tag_BarInfo& bar) { return bar.extra; }
inline float openInterest(const tag_BarInfo& bar) { return float(bar.openInterest()); }
inline float advancing(const tag_BarInfo& bar) { return bar.advancing(); }
inline float declining(const tag_BarInfo& bar) { return bar.declining(); }

}  // namespace formula::field
