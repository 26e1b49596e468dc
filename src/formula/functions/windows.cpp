// What the last bars of a series come to: extremes and where they were, ranks, counts, sums and products.
//
// A window ends at its bar. Its length may change from bar to bar; no window is gone through bar by bar.
#include <algorithm>
#include <optional>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/sliding_window.h"
#include "formula/functions/frame/sorted_window.h"

namespace formula {
namespace {

// --- the highest and the lowest ---

constexpr float kNone = -std::numeric_limits<float>::infinity();

// The highest of neighbouring bars: the first that no later one has beaten, by coming within the tolerance. Whoever
// beats it beats all that it has left standing, so that neighbours can be put together. The lowest value is the highest
// one with the other sign.
template <typename Bar>
struct Extreme {
  float value = kNone;
  float limit = kNone;  // what an older value must reach so that none of these beats it
  [[no_unique_address]] Bar bar = {};

  friend Extreme operator+(const Extreme& older, const Extreme& newer) {
    const Extreme& unbeaten = older.value >= newer.limit ? older : newer;
    return {unbeaten.value, std::max(older.limit, newer.limit), unbeaten.bar};
  }
};
// In place of the bar where only the value counts, which is twice as fast.
struct AnyBar {
  AnyBar(std::size_t = 0) {}
};

template <int sign, typename Bar>
auto extremeOf(Series x) {
  return [=](std::size_t bar) {
    const float value = isValid(x[bar]) ? sign * x[bar] : kNone;
    return Extreme<Bar>{value, isValid(x[bar]) ? value + tolerance(value) : kNone, Bar(bar)};
  };
}

// A length of 0 or one that goes too far back means all bars so far.
std::size_t lengthAt(std::size_t bar, float length) {
  const std::int32_t whole = truncated(length);
  return whole <= 0 || std::size_t(whole) > bar + 1 ? bar + 1 : std::size_t(whole);
}

// `result(bar, extreme)` makes the output of a window that has a value.
template <int sign, typename Bar, typename Result>
void extremes(Series x, Series n, Line out, Result result) {
  const auto part = extremeOf<sign, Bar>(x);
  const auto write = [=](std::size_t bar, const Extreme<Bar>& extreme) {
    out[bar] = extreme.value == kNone ? kInvalid : result(bar, extreme);
  };
  if (isSameEverywhere(n)) {
    if (isValid(lastValue(n))) growWindow(0, x.size(), lengthAt(x.size() - 1, n.back()), part, write);
    return;
  }
  const WindowTree windows(x.size(), part);
  std::optional<Extreme<Bar>> extreme;  // of the bar before, whose window begins with `first`
  std::size_t first = 0;
  for (std::size_t bar = firstValid(x); bar < x.size(); ++bar) {
    if (!isValid(n[bar])) {
      extreme.reset();
      continue;
    }
    // Most windows of changing length reach back to some event, and grow by a bar at each.
    const std::size_t length = lengthAt(bar, n[bar]);
    const bool hasGrown = extreme && bar + 1 - length == first;
    extreme = hasGrown ? *extreme + part(bar) : windows.of(bar, length);
    first = bar + 1 - length;
    write(bar, *extreme);
  }
}

template <int sign>
void extremeValue(CCalcContext&, Block& out, Arguments in) {
  extremes<sign, AnyBar>(in[0], in[1], out.line(),
                         [](std::size_t, const auto& extreme) { return sign * extreme.value; });
}

template <int sign>
void barsSinceExtreme(CCalcContext&, Block& out, Arguments in) {
  extremes<sign, std::size_t>(in[0], in[1], out.line(),
                              [](std::size_t bar, const auto& extreme) { return float(bar - extreme.bar); });
}

// Of the bars from `n1` ago to `n2` ago.
template <int sign>
void extremeOfPast(Series x, Series n1, Series n2, Line out) {
  const auto part = extremeOf<sign, AnyBar>(x);
  const auto write = [=](std::size_t bar, const Extreme<AnyBar>& extreme) {
    out[bar] = validOrNothing(sign * extreme.value);
  };
  const std::int32_t start = lastWhole(n1), end = lastWhole(n2);
  if (isSameEverywhere(n1) && isSameEverywhere(n2) && start > 0 && end >= 0 && end <= start) {
    const std::size_t delay = std::min(std::size_t(end), x.size());
    for (std::size_t bar = 0; bar < delay; ++bar) write(bar, part(0));
    growWindow(0, x.size() - delay, std::size_t(start - end) + 1, part,
               [=](std::size_t bar, const Extreme<AnyBar>& extreme) { write(bar + delay, extreme); });
    return;
  }
  const WindowTree windows(x.size(), part);
  for (std::size_t bar = firstValid(x); bar < x.size(); ++bar) {
    if (!isValid(n1[bar]) || !isValid(n2[bar])) continue;
    const auto ago = std::int64_t(lengthAt(bar, n1[bar]));
    const std::int64_t first = std::max<std::int64_t>(std::int64_t(bar) - ago, 0);
    const std::int64_t last = std::clamp(std::int64_t(bar) - truncated(n2[bar]), first, std::int64_t(x.size()) - 1);
    write(bar, windows.of(std::size_t(last), std::size_t(last - first + 1)));
  }
}

void highestOrLowestOfPast(CCalcContext&, Block& out, Arguments in) {
  if (lastWhole(in[1]) == 1)
    extremeOfPast<-1>(in[0], in[2], in[3], out.line());
  else
    extremeOfPast<1>(in[0], in[2], in[3], out.line());
}

// For how many bars the value has been above, or below, all others. One without a value is below them.
template <auto isFurther>
void barsSinceFurther(CCalcContext&, Block& out, Arguments in) {
  std::vector<std::pair<std::size_t, float>> unbeaten;  // bars that a later one has passed can't end a row any more
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    const float value = validOrNothing(in[0][bar]);
    while (!unbeaten.empty() && isFurther(value - unbeaten.back().second)) unbeaten.pop_back();
    if (isValid(value)) out.line()[bar] = float(unbeaten.empty() ? bar : bar - unbeaten.back().first - 1);
    unbeaten.emplace_back(bar, value);
  }
}
constexpr bool isHigher(float difference) { return difference > 0.00001f; }
constexpr bool isLower(float difference) { return difference < -0.00001f; }

// --- ranks ---

// 1 for the highest of the window, or for the lowest; equal ones share a rank.
template <bool highestFirst>
void rank(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const std::int32_t wanted = lastWhole(in[1]);
  const std::size_t length = wanted <= 0 ? x.size() : std::size_t(wanted);
  SortedWindow window(x);
  for (std::size_t bar = 0; bar < x.size(); ++bar) {
    if (bar >= length) window.remove(bar - length);
    window.add(bar);
    if (!isValid(x[bar])) continue;
    const int before = highestFirst ? window.above(x[bar] + tolerance(x[bar])).count
                                    : window.all().count - window.above(x[bar] - tolerance(x[bar])).count;
    out.line()[bar] = float(before + 1);
  }
}

// Of the `m` bars that end `n` bars ago the one whose value is number `t`; the earliest first among equal ones. Where
// the window is shorter than `t`, its last one.
template <bool highest, typename Result>
void findExtreme(Arguments in, Line out, Result result) {
  std::vector<float> values(in[0].begin(), in[0].end());
  if (!highest)
    for (float& value : values) value = isValid(value) ? -value : kInvalid;
  SortedWindow window(values);
  std::size_t first = 0, end = 0;  // of the bars in the window
  for (std::size_t bar = 0; bar < out.size(); ++bar) {
    const std::int64_t n = truncated(in[1][bar]), m = truncated(in[2][bar]), t = truncated(in[3][bar]);
    if (n < 0 || n > std::int64_t(bar) || m <= 0 || t <= 0) continue;
    const std::size_t newEnd = bar + 1 - std::size_t(n), newFirst = newEnd - std::min(std::size_t(m), newEnd);
    while (end < newEnd) window.add(end++);
    while (first > newFirst) window.add(--first);
    while (end > newEnd) window.remove(--end);
    while (first < newFirst) window.remove(first++);
    const auto place = std::min(std::size_t(t), end - first);
    if (place <= std::size_t(window.all().count)) out[bar] = result(bar, window.barOfHighest(int(place)));
  }
}

template <bool highest>
void foundValue(CCalcContext&, Block& out, Arguments in) {
  findExtreme<highest>(in, out.line(), [&](std::size_t, std::size_t found) { return validOrNothing(in[0][found]); });
}

template <bool highest>
void barsSinceFound(CCalcContext&, Block& out, Arguments in) {
  findExtreme<highest>(in, out.line(), [](std::size_t bar, std::size_t found) { return float(bar - found); });
}

// --- counts, sums and products ---

// A constant length below 1 means all bars; a length that varies from bar to bar means that only when it is below 0.
void countOnes(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], n = in[1];
  const std::size_t start = firstValid(x);
  if (start == x.size()) return;
  const bool isSame = std::ranges::all_of(n.subspan(start), [&](float each) { return isNearZero(each - n[start]); });
  std::vector<std::int32_t> ones(x.size() + 1);  // before each bar
  for (std::size_t bar = 0; bar < x.size(); ++bar) {
    ones[bar + 1] = ones[bar] + isNearZero(x[bar] - 1);
    const float length = isSame ? n[start] : n[bar];
    const bool isAll = !isValid(length) || length < (isSame ? 0.00001f : -0.00001f);
    const std::int64_t whole =
        isAll ? std::int64_t(bar) + 1 : std::min<std::int64_t>(truncated(length), std::int64_t(bar) + 1);
    out.line()[bar] = float(ones[bar + 1] - ones[bar + 1 - std::size_t(std::max<std::int64_t>(whole, 0))]);
  }
}

template <typename Whole>
void total(Series x, Series n, Line out) {
  const std::size_t start = firstValid(x);
  const auto part = [=](std::size_t bar) { return isValid(x[bar]) ? Whole{x[bar]} : Whole{}; };
  const auto write = [=](std::size_t bar, Whole whole) { out[bar] = validOrNothing(float(whole)); };
  const bool isSame = isSameEverywhere(n);
  const std::int32_t length = lastWhole(n);
  growWindow(start, x.size(), isSame && length > 0 ? std::size_t(length) : x.size(), part, write);
  if (isSame) return;
  const WindowTree windows(x.size(), part);
  for (std::size_t bar = start; bar < x.size(); ++bar) {
    const std::int32_t own = truncated(n[bar]);
    if (own > 0 && std::size_t(own) <= bar - start + 1) write(bar, windows.of(bar, std::size_t(own)));
  }
}

void sum(CCalcContext&, Block& out, Arguments in) { total<double>(in[0], in[1], out.line()); }

void product(CCalcContext&, Block& out, Arguments in) {
  std::ranges::fill(out.line().first(firstValid(in[0])), 1.0f);
  total<Product>(in[0], in[1], out.line());
}

// Finds how many of the latest bars add up to an amount, with a segment tree: each node holds the sum of its bars and
// their largest suffix sum.
class BarsOfSum {
 public:
  explicit BarsOfSum(Series x) : leaves_(std::bit_ceil(x.size() + 1)), tree_(2 * leaves_) {
    for (std::size_t bar = 0; bar < x.size(); ++bar)
      if (isValid(x[bar])) tree_[leaves_ + bar] = {x[bar], x[bar]};
    for (std::size_t node = leaves_; --node > 0;) {
      const Node &older = tree_[2 * node], &newer = tree_[2 * node + 1];
      tree_[node] = {older.sum + newer.sum, std::max(newer.highest, newer.sum + older.highest)};
    }
  }

  // The latest bar from which on the bars up to `last` come to the amount.
  std::optional<std::size_t> startOf(float amount, std::size_t last) const {
    const auto comesTo = [=](double sum) { return amount < float(sum) + tolerance(float(sum)); };
    double sum = 0;
    for (std::size_t node = leaves_ + last;; --node) {
      if (comesTo(sum + tree_[node].highest)) return descend(node, sum, comesTo);
      sum += tree_[node].sum;
      while (node % 2 == 0) node /= 2;  // all below it is done
      if (node == 1) return std::nullopt;
    }
  }

 private:
  struct Node {
    double sum = 0, highest = 0;
  };

  template <typename ComesTo>
  std::size_t descend(std::size_t node, double sum, ComesTo comesTo) const {
    while (node < leaves_) {
      node = 2 * node + 1;
      if (comesTo(sum + tree_[node].highest)) continue;
      sum += tree_[node].sum;
      --node;
    }
    return node - leaves_;
  }

  std::size_t leaves_;
  std::vector<Node> tree_;  // node n has the children 2n and 2n + 1; the bars are the leaves
};

// `SUMBARS` counts the bars and goes as far as it can, `SUMBARSX` counts those before the current one.
template <bool countsCurrent>
void barsOfSum(CCalcContext&, Block& out, Arguments in) {
  const BarsOfSum sums(in[0]);
  const std::size_t start = firstValid(in[0]);
  for (std::size_t bar = start; bar < out.bars(); ++bar) {
    if (!isValid(in[1][bar])) continue;
    const auto first = sums.startOf(in[1][bar], bar);
    if (first && *first >= start)
      out.line()[bar] = float(bar - *first + countsCurrent);
    else if (countsCurrent)
      out.line()[bar] = float(bar - start);
  }
}

constexpr Function windowFunctions[] = {
    {"HHV", "", 0, Shape::two, "最高值", extremeValue<1>},
    {"LLV", "", 0, Shape::two, "最低值", extremeValue<-1>},
    {"HHVBARS", "", 0, Shape::two, "上一高点位置", barsSinceExtreme<1>},
    {"LLVBARS", "", 0, Shape::two, "上一低点位置", barsSinceExtreme<-1>},
    {"HHVLLV", "", 0, Shape::four, "阶段最高最低值", highestOrLowestOfPast},
    {"HOD", "", 0, Shape::two, "高值名次", rank<true>},
    {"LOD", "", 0, Shape::two, "低值名次", rank<false>},
    {"TOPRANGE", "", 0, Shape::one, "当前值是近多少周期内的最大值", barsSinceFurther<isHigher>},
    {"LOWRANGE", "", 0, Shape::one, "当前值是近多少周期内的最小值", barsSinceFurther<isLower>},
    {"FINDHIGH", "", 0, Shape::four, "寻找指定周期内的特定最大值", foundValue<true>},
    {"FINDHIGHBARS", "", 0, Shape::four, "寻找指定周期内的特定最大值到当前的周期数", barsSinceFound<true>},
    {"FINDLOW", "", 0, Shape::four, "寻找指定周期内的特定最小值", foundValue<false>},
    {"FINDLOWBARS", "", 0, Shape::four, "寻找指定周期内的特定最小值到当前的周期数", barsSinceFound<false>},
    {"COUNT", "", 0, Shape::two, "统计", countOnes},
    {"SUM", "", 0, Shape::two, "累和", sum},
    {"MULAR", "", 0, Shape::two, "累乘", product},
    {"SUMBARS", "", 0, Shape::two, "累加到指定值的周期数", barsOfSum<true>},
    {"SUMBARSX", "", 0, Shape::two, "累加到指定值的周期数", barsOfSum<false>},
};

}  // namespace

FunctionFamily windows() { return windowFunctions; }

}  // namespace formula
