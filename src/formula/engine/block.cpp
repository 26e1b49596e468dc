#include "formula/engine/block.h"

#include <algorithm>

namespace formula {

BlockPointer BlockPool::take(std::size_t bars, int lines) {
  const std::size_t size = bars * std::size_t(lines);
  const auto isFree = [](const BlockPointer& block) { return block.use_count() == 1; };
  auto free = std::ranges::find_if(
      blocks_, [&](const BlockPointer& block) { return block->all().size() == size && isFree(block); });
  if (free == blocks_.end()) {
    std::size_t valuesInUse = size;
    for (const BlockPointer& block : blocks_)
      if (!isFree(block)) valuesInUse += block->all().size();
    if (valuesInUse > kMostValues) return nullptr;
    free = std::ranges::find_if(blocks_, isFree);
  }
  if (free == blocks_.end()) return blocks_.emplace_back(std::make_shared<Block>(bars, lines));
  (*free)->reshape(bars, lines);
  return *free;
}

}  // namespace formula
