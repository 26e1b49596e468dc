// Windows of a fixed length that slide over a series: what all their bars give together, such as a sum.
//
// Nothing is ever taken out of a sum again: the rounding errors of all bars that passed through would stay in it, and
// one huge value would spoil every sum after it. The series is cut into blocks as long as the window, so that each
// window is the end of one block and the beginning of the next:
//
//   a b c d | e f g h | i j ...      c..f = (c + d) + (e + f)
//
// The ends are added up once for each block, from its last bar back; the beginning grows from bar to bar. The cost is
// linear in the number of bars, whatever the length.
//
//   slideWindow(start, x.size(), 5, [&](std::size_t bar) { return double(x[bar]); }, std::plus(),
//               [&](std::size_t bar, double sum) { result[bar] = float(sum / 5); });
#pragma once

#include <algorithm>
#include <cstddef>
#include <optional>
#include <span>
#include <type_traits>
#include <vector>

namespace formula {

// The value for a bar without one, where a window containing that bar must have no value: NaN affects only those
// windows.
constexpr double kGap = std::numeric_limits<double>::quiet_NaN();
constexpr double valueOrGap(float value) { return isValid(value) ? value : kGap; }

// Calls `use(bar, whole)` at every bar from `first` to `end` - 1 at which a window of `length` bars is complete.
// `part(bar)` is what a single bar gives, and `join(older, newer)` puts neighbours together.
template <typename PartOf, typename Join, typename Use>
void slideWindow(std::size_t first, std::size_t end, std::size_t length, PartOf part, Join join, Use use) {
  if (length == 0 || first >= end || end - first < length) return;
  if (length == 1) {
    for (std::size_t bar = first; bar < end; ++bar) use(bar, part(bar));
    return;
  }
  std::vector<decltype(part(first))> ends(length);  // of the block before: from a bar to its last one
  const auto sumEnds = [&](std::size_t block) {
    auto sum = ends[length - 1] = part(block + length - 1);
    for (std::size_t i = length - 1; i-- > 1;) ends[i] = sum = join(part(block + i), sum);
  };
  auto whole = part(first);
  for (std::size_t bar = first + 1; bar < first + length; ++bar) whole = join(whole, part(bar));
  use(first + length - 1, whole);
  for (std::size_t block = first + length; block < end; block += length) {
    sumEnds(block - length);
    const std::size_t size = std::min(length, end - block);
    auto beginning = part(block);
    use(block, join(ends[1], beginning));
    for (std::size_t i = 1; i < size; ++i) {
      beginning = join(beginning, part(block + i));
      use(block + i, i + 1 < length ? join(ends[i + 1], beginning) : beginning);
    }
  }
}

// The same, and before the first complete window at every bar with all bars from `first` on.
template <typename PartOf, typename Join, typename Use>
void growWindow(std::size_t first, std::size_t end, std::size_t length, PartOf part, Join join, Use use) {
  if (first >= end) return;
  auto soFar = part(first);
  use(first, soFar);
  for (std::size_t bar = first + 1; bar < end && bar - first < length; ++bar) use(bar, soFar = join(soFar, part(bar)));
  if (end - first > length) slideWindow(first, end, length, part, join, use);
}

// Windows whose length changes from bar to bar. A segment tree over the bars holds the combined value of each node's
// bars, so that a window costs the logarithm of its length and nothing is taken out of a sum here either.
template <typename PartOf, typename Join>
class WindowTree {
 public:
  using Whole = std::invoke_result_t<PartOf, std::size_t>;

  WindowTree(std::size_t bars, PartOf part, Join join) : bars_(bars), join_(join), tree_(2 * bars) {
    for (std::size_t bar = 0; bar < bars; ++bar) tree_[bars + bar] = part(bar);
    for (std::size_t node = bars; node-- > 1;) tree_[node] = join(tree_[2 * node], tree_[2 * node + 1]);
  }

  // Of the `length` bars that end with `last`; at least one.
  Whole of(std::size_t last, std::size_t length) const {
    std::optional<Whole> older;
    Whole newer = tree_[bars_ + last];
    for (std::size_t left = bars_ + last + 1 - length, right = bars_ + last; left < right; left /= 2, right /= 2) {
      if (left % 2 == 1) older = older ? join_(*older, tree_[left++]) : tree_[left++];
      if (right % 2 == 1) newer = join_(tree_[--right], newer);
    }
    return older ? join_(*older, newer) : newer;
  }

 private:
  std::size_t bars_;
  Join join_;
  std::vector<Whole> tree_;  // node n has the children 2n and 2n + 1; the bars are the leaves
};

}  // namespace formula
