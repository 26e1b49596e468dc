// Windows of a fixed length that slide over a series: what all their bars give together, such as a sum.
//
// Nothing is ever taken out of a sum again: the rounding errors of all bars that passed through would stay in it, and
// one huge value would spoil every sum after it. The series is cut into blocks as long as the window, so that each
// window is the end of one block and the beginning of the next:
//
//   a b c d | e f g h | i j ...      c..f = (c + d) + (e + f)
//
// The ends are added up from a block's last bar back, the beginnings from its first bar on. The cost is linear in the
// number of bars, whatever the length.
//
//   slideWindow(start, x.size(), 5, [=](std::size_t bar) { return double(x[bar]); },
//               [=](std::size_t bar, double sum) { result[bar] = float(sum / 5); });
//
// What `part(bar)` gives for a single bar is a number or has a `+` that puts neighbours together, the older one on the
// left. Made without a value it stands for no bars. Where `use` would divide by the same number at every bar, multiply
// by the reciprocal instead: the divisions would take a quarter of the time.
#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <type_traits>
#include <vector>

namespace formula {

// The value for a bar without one, where a window containing that bar must have no value: NaN affects only those
// windows.
constexpr double kGap = std::numeric_limits<double>::quiet_NaN();
constexpr double valueOrGap(float value) { return isValid(value) ? value : kGap; }

// For windows that need two sums: of the values, and of each value times itself or times its bar.
struct Sums {
  double values = 0, products = 0;
  friend Sums operator+(const Sums& a, const Sums& b) { return {a.values + b.values, a.products + b.products}; }
};
// The bar as `int`, which vector instructions turn into `double`.
constexpr Sums timesBar(double value, std::size_t bar) { return {value, value * int(bar)}; }

// For windows whose values are multiplied.
struct Product {
  double value = 1;
  explicit operator float() const { return float(value); }
  friend Product operator+(Product a, Product b) { return {a.value * b.value}; }
};

// Calls `use(bar, whole)` at every bar from `first` to `end` - 1 with its window: the `length` bars that end there, or
// all from `first` on where there are less; not before the bar `firstUse`.
template <typename PartOf, typename Use>
void growWindow(std::size_t first, std::size_t end, std::size_t length, PartOf part, Use use,
                std::size_t firstUse = 0) {
  using Whole = std::invoke_result_t<PartOf, std::size_t>;
  if (length == 0 || first >= end) return;
  if (end - first <= length) {
    Whole whole{};
    for (std::size_t bar = first; bar < end; ++bar) {
      whole = whole + part(bar);
      if (bar >= firstUse) use(bar, whole);
    }
    return;
  }
  // Many bars at a time, in loops of their own: where no bar needs the one before, they become vector instructions.
  const std::size_t most = length * (1 + 127 / length);  // whole blocks, at least 128 bars
  std::vector<Whole> parts(most), beginnings(most);
  std::vector<Whole> ends(most + length);  // what the window of each bar holds of the block before
  for (std::size_t chunk = first; chunk < end; chunk += most) {
    const std::size_t size = std::min(most, end - chunk);
    for (std::size_t i = 0; i < size; ++i) parts[i] = part(chunk + i);
    for (std::size_t block = 0; block < size; block += length) {
      const std::size_t next = std::min(block + length, size);
      Whole beginning{}, rest{};
      for (std::size_t i = block, last = next; i < next; ++i) {
        beginnings[i] = beginning = beginning + parts[i];
        ends[length + --last] = rest;
        rest = parts[last] + rest;
      }
    }
    for (std::size_t i = firstUse > chunk ? firstUse - chunk : 0; i < size; ++i)
      use(chunk + i, ends[i] + beginnings[i]);
    std::copy(ends.end() - std::ptrdiff_t(length), ends.end(), ends.begin());
  }
}

// The same at the bars at which a window is complete.
template <typename PartOf, typename Use>
void slideWindow(std::size_t first, std::size_t end, std::size_t length, PartOf part, Use use) {
  growWindow(first, end, length, part, use, first + length - 1);
}

// Windows whose length changes from bar to bar. A segment tree over the bars holds the combined value of each node's
// bars, so that a window costs the logarithm of its length and nothing is taken out of a sum here either.
template <typename PartOf>
class WindowTree {
 public:
  using Whole = std::invoke_result_t<PartOf, std::size_t>;

  WindowTree(std::size_t bars, PartOf part) : bars_(bars), tree_(2 * bars) {
    for (std::size_t bar = 0; bar < bars; ++bar) tree_[bars + bar] = part(bar);
    for (std::size_t node = bars; node-- > 1;) tree_[node] = tree_[2 * node] + tree_[2 * node + 1];
  }

  // Of the `length` bars that end with `last`; at least one.
  Whole of(std::size_t last, std::size_t length) const {
    Whole older{}, newer = tree_[bars_ + last];
    for (std::size_t left = bars_ + last + 1 - length, right = bars_ + last; left < right; left /= 2, right /= 2) {
      if (left % 2 == 1) older = older + tree_[left++];
      if (right % 2 == 1) newer = tree_[--right] + newer;
    }
    return older + newer;
  }

 private:
  std::size_t bars_;
  std::vector<Whole> tree_;  // node n has the children 2n and 2n + 1; the bars are the leaves
};

}  // namespace formula
