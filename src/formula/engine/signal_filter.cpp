#include "formula/engine/signal_filter.h"

#include <cmath>

namespace formula {
namespace {

// The order in which the signals of one bar count.
constexpr std::int32_t inOrder[] = {signal::buyShort,     signal::buy,          signal::sell,
                                    signal::sellShort,    signal::buyShortBuy,  signal::sellSellShort,
                                    signal::closeAllLong, signal::closeAllShort};

bool keeps(std::int32_t flag, std::int32_t& state) {
  if (flag != signal::buyShortBuy && flag != signal::sellSellShort) return MergeLineFlag(flag, state) != 0;
  // Signals that reverse the position: they need none and leave the new one.
  const std::int32_t opened = flag == signal::buyShortBuy ? signal::buy : signal::sellShort;
  return std::exchange(state, opened) != opened;
}

bool isSet(float mark) { return std::abs(mark - 1) < 0.00001f; }

}  // namespace

std::int32_t CodeToLineFlag(float kind) {
  for (int code = 12; code <= 19; ++code)
    if (std::abs(kind - float(code)) < 0.00001f) return 1 << 4 * (code - 12);
  return 0;
}

int MergeLineFlag(std::int32_t flag, std::int32_t& state) {
  if (flag == state) return 0;
  if (flag == signal::closeAllLong || flag == signal::closeAllShort) return 1;
  if (state == signal::buy && flag != signal::sell) return 0;
  if (state == signal::sellShort && flag != signal::buyShort) return 0;
  const bool isFlat = state == signal::sell || state == signal::buyShort;
  if (isFlat && flag != signal::buy && flag != signal::sellShort) return 0;
  state = flag;
  return 1;
}

void filterSignals(std::span<const BlockPointer> lines, std::span<SignalWord> words, int bars) {
  // The words have a state of their own: there a reversing signal stands as two simple ones.
  std::int32_t state = 0, stateOfWords = 0;
  for (std::size_t bar = 0; bar < std::size_t(bars); ++bar)
    for (const std::int32_t flag : inOrder) {
      for (const BlockPointer& line : lines)
        if (line && line->kind >= 12 && CodeToLineFlag(float(line->kind)) == flag && isSet(line->line()[bar]) &&
            !keeps(flag, state))
          line->line()[bar] = 0;
      if (!words.empty() && words[bar].signals & flag && !keeps(flag, stateOfWords)) words[bar].signals &= ~flag;
    }
}

}  // namespace formula
