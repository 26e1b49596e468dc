/*
 * Runs filterSignals on hand-made marks and checks which of them stay. It clears marks in place,
 * in the blocks and in the words beside them, depending on the position that earlier signals left
 * open, so the results are read from the objects passed in.
 */
#include "formula/engine/signal_filter.h"

#include <gtest/gtest.h>

using namespace formula;

namespace {

BlockPointer signalLine(int kind, std::initializer_list<float> marks) {
  auto block = std::make_shared<Block>(marks.size(), 2);
  std::ranges::copy(marks, block->line().begin());
  block->kind = kind;
  return block;
}

std::vector<float> marksOf(const BlockPointer& block) { return {block->line().begin(), block->line().end()}; }

}  // namespace

TEST(SignalFilter, LetsOnlyOpenPositionsBeClosed) {
  // At bar 1 the position is already open, so the second buy goes. Bar 3 both buys and sells,
  // which leaves nothing for the sell at bar 4 to close.
  const BlockPointer buy = signalLine(12, {1, 1, 0, 1, 0, 1}), sell = signalLine(13, {0, 0, 1, 1, 1, 0}),
                     closeAll = signalLine(18, {1, 0, 0, 0, 0, 1}), plain = signalLine(0, {1, 1, 1, 1, 1, 1});
  filterSignals(std::vector<BlockPointer>{plain, sell, buy, nullptr, closeAll}, {}, 6);
  EXPECT_EQ(marksOf(buy), std::vector<float>({1, 0, 0, 1, 0, 1}));
  EXPECT_EQ(marksOf(sell), std::vector<float>({0, 0, 1, 1, 0, 0}));
  EXPECT_EQ(marksOf(closeAll), std::vector<float>({1, 0, 0, 0, 0, 1}));
  EXPECT_EQ(marksOf(plain), std::vector<float>(6, 1));
}

TEST(SignalFilter, ReversingSignalsLeaveTheNewPosition) {
  const BlockPointer sellShort = signalLine(14, {1, 0, 0}), reverse = signalLine(16, {0, 1, 1}),
                     buy = signalLine(12, {0, 0, 1});
  // Bar 1 turns the short position into a long one, so at bar 2 neither the reverse nor the buy
  // has anything left to do.
  std::vector<SignalWord> words = {
      {signal::sellShort}, {signal::buyShort | signal::buy}, {signal::buyShort | signal::buy}};
  filterSignals(std::vector{sellShort, reverse, buy}, words, 3);
  EXPECT_EQ(marksOf(reverse), std::vector<float>({0, 1, 0}));
  EXPECT_EQ(marksOf(buy), std::vector<float>({0, 0, 0}));
  EXPECT_EQ(words[1].signals, signal::buyShort | signal::buy);
  EXPECT_EQ(words[2].signals, 0);
}
