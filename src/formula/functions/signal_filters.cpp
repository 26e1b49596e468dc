// Signals that stand too close to each other or have no counterpart are left out.
#include <algorithm>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"

namespace formula {
namespace {

constexpr bool isOrder(float value) { return isValid(value) && value - tolerance(value) >= 0.5f; }

// A signal silences the `n` bars after it.
void silenceAfter(CCalcContext&, Block& out, Arguments in) {
  const auto count = std::int64_t(out.bars());
  std::ranges::fill(out.line(), 0.0f);
  for (std::int64_t bar = 0; bar < count; ++bar) {
    if (!isTrue(in[0][std::size_t(bar)])) continue;
    out.line()[std::size_t(bar)] = 1;
    bar += std::max(truncated(in[1][std::size_t(bar)]), 0);
  }
}

// Seen from the end, a signal silences the `n` bars before it.
void silenceBefore(CCalcContext&, Block& out, Arguments in) {
  std::ranges::fill(out.line(), 0.0f);
  for (auto bar = std::int64_t(out.bars()) - 1; bar >= 0; --bar) {
    if (!isTrue(in[0][std::size_t(bar)])) continue;
    out.line()[std::size_t(bar)] = 1;
    const std::int64_t silent = truncated(in[1][std::size_t(bar)]);
    if (silent >= 0 && silent <= bar) bar -= silent;
  }
}

// A signal also marks the bars before it, `n` in all. A later bar without a value counts as one.
void markBefore(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const auto start = std::int64_t(firstValid(x));
  std::int64_t first = std::int64_t(x.size());  // bars from here on are marked as far as has been seen
  for (auto bar = std::int64_t(x.size()) - 1; bar >= start; --bar) {
    if (!isNearZero(x[std::size_t(bar)]))
      first = std::min(first, bar - std::max(truncated(in[1][std::size_t(bar)]), 1) + 1);
    out.line()[std::size_t(bar)] = first <= bar;
  }
}

// Of buying and selling only what changes the position. `which` wants one of them, or 0 both as 1 and 2.
void pairLongSignals(CCalcContext&, Block& out, Arguments in) {
  const std::int32_t which = lastWhole(in[2]);
  bool isLong = false;
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    float buy = validOrNothing(in[0][bar]), sell = validOrNothing(in[1][bar]);
    if (isOrder(buy)) {
      if (isLong && (which == 0 || which == 1))
        buy = 0;
      else
        isLong = true;
    } else if (isOrder(sell)) {
      if (!isLong && (which == 0 || which == 2))
        sell = 0;
      else
        isLong = false;
    }
    out.line()[bar] = which == 1 ? buy : which == 2 ? sell : isOrder(buy) ? 1 : isOrder(sell) ? 2 : 0;
  }
}

// The same for both directions: opening and closing a long position, then a short one.
void pairAllSignals(CCalcContext&, Block& out, Arguments in) {
  struct Kind {
    bool isShort, opens;
  };
  constexpr Kind kinds[] = {{false, true}, {false, false}, {true, true}, {true, false}};
  const std::int32_t which = lastWhole(in[4]);
  bool isOpen[] = {false, false};
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    float result = 0;
    for (std::int32_t number = 1; number <= 4; ++number) {
      const Kind kind = kinds[number - 1];
      float signal = validOrNothing(in[std::size_t(number - 1)][bar]);
      bool& open = isOpen[kind.isShort];
      if (isOrder(signal)) {
        if (open == kind.opens && (which == 0 || which == number))
          signal = 0;
        else
          open = kind.opens;
      }
      if (which == number)
        result = signal;
      else if ((which < 1 || which > 4) && result == 0 && isOrder(signal))
        result = float(number);
    }
    out.line()[bar] = result;
  }
}

constexpr Function filterFunctions[] = {
    {"FILTER", "", 0, Shape::two, "过滤", silenceAfter},
    {"FILTERX", "", 0, Shape::two, "反向过滤", silenceBefore},
    {"BACKSET", "", 0, Shape::two, "向前赋值", markBefore},
    {"TFILTER", "", 0, Shape::three, "信号过滤(多头)", pairLongSignals},
    {"TTFILTER", "", 0, Shape::five, "信号过滤(多空)", pairAllSignals},
};

}  // namespace

FunctionFamily signalFilters() { return filterFunctions; }

}  // namespace formula
