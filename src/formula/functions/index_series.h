// The market index beside the bars of a security.
#pragma once

#include "formula/functions/frame/series.h"

class CCalcContext;

namespace formula {

// The closes of the security's market index, bar by bar. `out` comes filled with the invalid number and stays so
// when the chart has no index; a bar whose day or period the index lacks is 0.
void marketIndexCloses(CCalcContext& context, Line out);

}  // namespace formula
