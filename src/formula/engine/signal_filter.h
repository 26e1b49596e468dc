// Trading signals come in pairs: a position that is open isn't opened again, and only what is open can be closed.
#pragma once

#include <cstdint>
#include <span>

#include "formula/engine/block.h"
#include "formula/engine/calculation_context.h"

namespace formula {

// Flags of signals. Signal words (`SignalWord`) are sets of them.
namespace signal {
constexpr std::int32_t buy = 0x1, sell = 0x10, sellShort = 0x100, buyShort = 0x1000, buyShortBuy = 0x10000,
                       sellSellShort = 0x100000, closeAllLong = 0x1000000, closeAllShort = 0x10000000;
}

// The flag of a block's kind, 12 to 19; 0 for others.
std::int32_t CodeToLineFlag(float kind);

// Whether a signal still means something after those before it, of which `state` keeps the last; 1 keeps it.
int MergeLineFlag(std::int32_t flag, std::int32_t& state);

// Takes out the signals that mean nothing: the mark of the line becomes 0, the bit of the bar's word is cleared.
void filterSignals(std::span<const BlockPointer> lines, std::span<SignalWord> words, int bars);

}  // namespace formula
