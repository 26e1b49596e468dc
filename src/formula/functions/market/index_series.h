// The indexes that belong to a security.
#pragma once

#include <string>
#include <string_view>

#include "formula/functions/frame/host_records.h"
#include "formula/functions/frame/series.h"

class CCalcContext;

namespace formula {

// The index of the security's board; the Shanghai composite for other markets.
std::string_view mainlandIndexCode(const CCalcContext& context);
// The same, but "HSI" for Hong Kong.
std::string_view mainIndexCode(const CCalcContext& context);

// Whether the security is itself the index of an industry or another block.
bool isBlockIndex(const CCalcContext& context);
// The index of the profile's industry, as that market names it.
std::string industryIndexCode(const ProfileRecord& profile, int setcode);

// The closes of the security's market index, bar by bar. `out` comes filled with the invalid number and stays so
// when the chart has no index; a bar whose day or period the index lacks is 0.
void marketIndexCloses(CCalcContext& context, Line out);

}  // namespace formula
