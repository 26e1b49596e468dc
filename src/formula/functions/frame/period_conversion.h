// Turns a series into values of a longer period: CLOSE#WEEK shows every day the week's last close.
#pragma once

#include "formula/functions/frame/series.h"

class CCalcContext;

namespace formula {

// What a period makes of its bars.
enum PeriodMode : int { lastOfPeriod, sumSoFar, firstOfPeriod, highestOfPeriod, lowestOfPeriod };

// Rewrites `series`, which was computed on the context's bars. It becomes invalid where the target isn't a longer
// period than that of the bars.
void ConvertToPeriod(const CCalcContext& context, Line series, int targetPeriod, int mode);

}  // namespace formula
