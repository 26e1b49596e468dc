#include "formula/functions/frame/period_conversion.h"

#include <algorithm>

#include "formula/engine/calculation_context.h"

namespace formula {
namespace {

constexpr int every = -1;
constexpr int bits(std::initializer_list<int> codes) {
  int set = 0;
  for (const int code : codes) set |= 1 << code;
  return set;
}

// The longer periods that bars of a period can be turned into, as a set of their codes.
int targetsOf(int code) {
  using namespace period;
  switch (code) {
    case minute: return every;
    case minutes5: return every & ~bits({minute});
    case minutes15: return every & ~bits({minute, minutes5});
    case minutes30: return every & ~bits({minute, minutes5, minutes15});
    case minutes60: return bits({day, week, month, season, year});
    case day: return bits({week, month, season, year});
    case week: return bits({month, season, year});
    case month: return bits({season, year});
    case season: return bits({year});
    case seconds5: return bits({minutes5, minute});
    default: return 0;
  }
}

// A gap adds nothing to the sum.
void sumUp(Line group) {
  float sum = kInvalid;
  for (float& value : group) {
    if (isValid(value)) sum = isValid(sum) ? sum + value : value;
    value = sum;
  }
}

// The one value of a period. The invalid number is smaller than all others: a gap hides the lowest value, not the
// highest.
float valueOf(Series group, int mode) {
  switch (mode) {
    case firstOfPeriod: return group.front();
    case highestOfPeriod: return std::ranges::max(group);
    case lowestOfPeriod: return std::ranges::min(group);
    default: return group.back();
  }
}

}  // namespace

void ConvertToPeriod(const CCalcContext& context, Line series, int target, int mode) {
  if (target == context.nPeriod || series.empty()) return;
  if (target < 0 || target > period::highest || !(targetsOf(context.nPeriod) & 1 << target)) {
    std::ranges::fill(series, kInvalid);
    return;
  }
  const auto bars = context.pBars;
  for (std::size_t start = 0, bar = 1; bar <= series.size(); ++bar) {
    if (bar < series.size() && IsSamePeriod(context.times, bars[bar], bars[start], target)) continue;
    const Line group = series.subspan(start, bar - start);
    if (mode == sumSoFar)
      sumUp(group);
    else
      std::ranges::fill(group, valueOf(group, mode));
    start = bar;
  }
}

}  // namespace formula
