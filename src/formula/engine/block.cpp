#include "formula/engine/block.h"

namespace formula {

void BlockPool::setBars(std::size_t bars) {
  if (bars == bars_) return;
  bars_ = bars;
  blocks_.clear();
}

BlockPointer BlockPool::take(int lines) {
  std::size_t valuesInUse = bars_ * std::size_t(lines);
  for (const BlockPointer& block : blocks_) {
    if (block.use_count() > 1)
      valuesInUse += block->all().size();
    else if (block->lines() == lines) {
      block->kind = 0;
      block->isNumber = false;
      return block;
    }
  }
  if (valuesInUse > kMostValues) return nullptr;
  return blocks_.emplace_back(std::make_shared<Block>(bars_, lines));
}

}  // namespace formula
