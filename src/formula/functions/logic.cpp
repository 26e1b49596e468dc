// Conditions over bars, and choices between series. A condition gives 1 or 0, and no value before its arguments have
// their first ones. Numbers compare with the tolerance of the language; a bar without a value never rises, falls or
// crosses.
#include <algorithm>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"

namespace formula {
namespace {

constexpr bool isAbove(float a, float b) { return isValid(a) && isValid(b) && b <= a - tolerance(a); }
constexpr bool isBelow(float a, float b) { return isValid(a) && isValid(b) && b >= a + tolerance(a); }

// --- crossings ---

// Where both touch the crossing isn't decided: A may be above only some bars later.
void cross(CCalcContext&, Block& out, Arguments in) {
  const Series a = in[0], b = in[1];
  bool wasBelow = false;
  for (std::size_t bar = firstValid(a, b); bar < a.size(); ++bar) {
    const bool above = isAbove(a[bar], b[bar]);
    out.line()[bar] = wasBelow && above;
    if (above)
      wasBelow = false;
    else if (isBelow(a[bar], b[bar]))
      wasBelow = true;
  }
}

// From one bar to the next, after `n` bars below.
void crossAfterBarsBelow(CCalcContext&, Block& out, Arguments in) {
  const Series a = in[0], b = in[1];
  const std::int64_t wanted = lastWhole(in[2]);
  std::int64_t barsBelow = 0;
  for (std::size_t bar = 0, start = firstValid(a, b); bar < a.size(); ++bar) {
    if (bar > start)
      out.line()[bar] = isAbove(a[bar], b[bar]) && isBelow(a[bar - 1], b[bar - 1]) &&
                        barsBelow >= std::min(wanted, std::int64_t(bar));
    const bool below = isValid(a[bar]) && isValid(b[bar]) && a[bar] - b[bar] <= -0.00001f;
    barsBelow = below ? barsBelow + 1 : 0;
  }
}

// --- rows of bars ---

// 1 where the condition holds at `m` bars in a row. There is no result before `start` + m - 1.
template <typename Condition>
void holdsInARow(std::size_t start, float m, Line out, Condition condition) {
  const std::int64_t length = truncated(m);
  if (length <= 0 || std::int64_t(start) + length > std::int64_t(out.size())) return;
  std::int64_t row = 0;
  for (std::size_t bar = start; bar < out.size(); ++bar) {
    row = condition(bar) ? row + 1 : 0;
    if (std::int64_t(bar) >= std::int64_t(start) + length - 1) out[bar] = row >= length;
  }
}

template <auto compare>
void risesInARow(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const std::size_t start = firstValid(x);
  holdsInARow(start, lastValue(in[1]), out.line(),
              [&](std::size_t bar) { return bar > start && compare(x[bar], x[bar - 1]); });
}

void aboveInARow(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], y = in[1];
  const std::size_t start = firstValid(x, y);
  holdsInARow(start, lastValue(in[2]), out.line(), [&](std::size_t bar) { return isAbove(x[bar], y[bar]); });
}

// --- windows ---

void exists(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const std::int64_t length = lastWhole(in[1]);
  std::int64_t lastTrue = std::numeric_limits<std::int64_t>::min();
  for (auto bar = std::int64_t(firstValid(x)); bar < std::int64_t(x.size()); ++bar) {
    const float value = x[std::size_t(bar)];
    if (!isValid(value)) continue;
    if (!isNearZero(value)) lastTrue = bar;
    out.line()[std::size_t(bar)] = lastTrue > bar - length;
  }
}

// The window from `a` bars ago, 0 for the first bar, to `b` bars ago. `decides(value)` tells the bars that decide, and
// `use(bar, isThere)` learns whether the window has one.
template <typename Decides, typename Use>
void overWindow(Arguments in, Decides decides, Use use) {
  const Series x = in[0];
  if (!isValid(lastValue(in[1])) || !isValid(lastValue(in[2]))) return;
  const auto start = std::int64_t(firstValid(x)), count = std::int64_t(x.size());
  const std::int64_t a = lastWhole(in[1]), b = lastWhole(in[2]);
  std::int64_t next = start, latest = -1;
  for (std::int64_t bar = start; bar < count; ++bar) {
    const std::int64_t first = a == 0 ? start : std::max(bar - a, start), last = std::min(bar - b, count - 1);
    for (; next <= last; ++next)
      if (decides(x[std::size_t(next)])) latest = next;
    use(std::size_t(bar), latest >= first);
  }
}

void existsBetween(CCalcContext&, Block& out, Arguments in) {
  overWindow(in, isTrue, [&](std::size_t bar, bool isThere) {
    if (isValid(in[0][bar])) out.line()[bar] = isThere;
  });
}

void holdsBetween(CCalcContext&, Block& out, Arguments in) {
  overWindow(in, isNearZero, [&](std::size_t bar, bool isThere) { out.line()[bar] = !isThere; });
}

// The window may change from bar to bar.
void holdsAlways(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], n = in[1];
  std::int32_t row = 0;
  for (std::size_t bar = firstValid(x); bar < x.size(); ++bar) {
    const std::int32_t length = truncated(n[bar]);
    if (length > 0) row = isNearZero(x[bar]) ? 0 : row + 1;
    out.line()[bar] = length > 0 && row >= length;
  }
}

// --- bar by bar ---

// From the first bar on at which one of the limits has a value. One that has none is below everything.
template <auto isInside>
void insideLimits(CCalcContext&, Block& out, Arguments in) {
  const std::size_t start = std::min(firstValid(in[1]), firstValid(in[2]));
  for (std::size_t bar = start; bar < out.bars(); ++bar)
    out.line()[bar] = isInside(validOrNothing(in[0][bar]), validOrNothing(in[1][bar]), validOrNothing(in[2][bar]));
}
constexpr bool isInRange(float x, float low, float high) { return low <= x - tolerance(x) && high >= x + tolerance(x); }
constexpr bool isBetween(float x, float a, float b) {
  return std::max(a, b) > x - tolerance(x) && x + tolerance(x) > std::min(a, b);
}

void negation(CCalcContext&, Block& out, Arguments in) {
  for (std::size_t bar = firstValid(in[0]); bar < out.bars(); ++bar) out.line()[bar] = in[0][bar] == 0;
}

void hasValue(CCalcContext&, Block& out, Arguments in) { std::ranges::transform(in[0], out.line().begin(), isValid); }

// A later condition without a value holds.
template <std::size_t whenZero, std::size_t otherwise>
void choice(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], zero = in[whenZero], other = in[otherwise];
  const Line result = out.line();
  for (std::size_t bar = firstValid(x); bar < x.size(); ++bar) {
    const float ifZero = zero[bar], ifOther = other[bar];  // both read: the choice then needs no branch
    result[bar] = validOrNothing(x[bar] == 0 ? ifZero : ifOther);
  }
}

void valueWhen(CCalcContext&, Block& out, Arguments in) {
  const Series condition = in[0], x = in[1];
  float value = kInvalid;
  for (std::size_t bar = firstValid(condition); bar < x.size(); ++bar) {
    if (condition[bar] != 0) value = validOrNothing(x[bar]);
    out.line()[bar] = value;
  }
}

void skipRest(CCalcContext& context, Block&, Arguments in) {
  if (std::abs(lastValue(in[0])) > 0.00001f) context.bSkipRest = true;
}

constexpr Function logicFunctions[] = {
    {"CROSS", "", 0, Shape::two, "上穿", cross},
    {"LONGCROSS", "", 0, Shape::three, "持续周期后上穿", crossAfterBarsBelow},
    {"UPNDAY", "", 0, Shape::two, "连涨", risesInARow<isAbove>},
    {"DOWNNDAY", "", 0, Shape::two, "连跌", risesInARow<isBelow>},
    {"NDAY", "", 0, Shape::three, "连大", aboveInARow},
    {"EXIST", "", 0, Shape::two, "存在", exists},
    {"EXISTR", "", 0, Shape::three, "存在", existsBetween},
    {"EVERY", "", 0, Shape::two, "一直存在", holdsAlways},
    {"LAST", "", 0, Shape::three, "持续存在", holdsBetween},
    {"RANGE", "", 0, Shape::three, "介于某个范围之间", insideLimits<isInRange>},
    {"BETWEEN", "", 0, Shape::three, "介于", insideLimits<isBetween>},
    {"NOT", "", 0, Shape::one, "取反", negation},
    {"ISVALID", "", 0, Shape::one, "判断有效值", hasValue},
    takingTexts(0b110, {"IF", "IFF", 0, Shape::three, "条件判断", choice<2, 1>}),
    takingTexts(0b110, {"IFN", "", 0, Shape::three, "条件反判断", choice<1, 2>}),
    takingTexts(0b10, {"VALUEWHEN", "", 0, Shape::two, "条件跟随", valueWhen}),
    {.name = "TESTSKIP", .shape = Shape::skip, .caption = "是否就此返回", .body = skipRest, .eachCallCounts = true},
};

}  // namespace

FunctionFamily logic() { return logicFunctions; }

}  // namespace formula
