// What an instruction of a formula gives: a line with one number per bar, or the up to six lines of a drawing.
#pragma once

#include <cassert>
#include <cstddef>
#include <memory>
#include <vector>

#include "formula/functions/frame/series.h"

namespace formula {

class Block {
 public:
  Block(std::size_t bars, int lines) { reshape(bars, lines); }

  // As new, but the values are anything.
  void reshape(std::size_t bars, int lines) {
    bars_ = bars;
    lines_ = lines;
    values_.resize(bars * std::size_t(lines));
    kind = 0;
    isNumber = false;
  }

  std::size_t bars() const { return bars_; }
  int lines() const { return lines_; }
  Line line(int number = 0) {
    assert(number < lines_);
    return {values_.data() + bars_ * std::size_t(number), bars_};
  }
  Series line(int number = 0) const { return const_cast<Block*>(this)->line(number); }
  Line all() { return values_; }
  Series all() const { return values_; }

  // 0 is an ordinary series, 1 to 11 and 20 to 22 are drawings, 12 to 19 trading signals. Written by the evaluator.
  int kind = 0;
  // The same number at every bar because it is one: a constant of the formula or a parameter.
  bool isNumber = false;

 private:
  std::size_t bars_ = 0;
  int lines_ = 0;
  std::vector<float> values_;
};

// The block returns to its pool when the last pointer to it is dropped.
using BlockPointer = std::shared_ptr<Block>;

// Blocks that all calculations of an engine use again and again: fresh memory costs more than most formulas.
class BlockPool {
 public:
  // The block's values aren't cleared. Null when more than `kMostValues` would be in use.
  BlockPointer take(std::size_t bars, int lines);

  static constexpr std::size_t kMostValues = 300'000'000;

 private:
  std::vector<BlockPointer> blocks_;
};

}  // namespace formula
