// The bars of a window in the order of their values: how many of them lie above a limit, and their sum.
//
// A segment tree covers all bars of the series, sorted by value; every node holds the count and the sum of the window's
// bars below it. Adding or removing a bar sums up its branch anew, so that no rounding error stays behind, and costs
// the logarithm of the length of the series, as does every question.
#pragma once

#include <algorithm>
#include <bit>
#include <vector>

#include "formula/functions/frame/series.h"

namespace formula {

class SortedWindow {
 public:
  struct Sum {
    int count = 0;
    double values = 0;
    friend Sum operator+(const Sum& a, const Sum& b) { return {a.count + b.count, a.values + b.values}; }
  };

  // Without any bar at first. Bars without a value never join.
  explicit SortedWindow(Series series) : places_(series.size()) {
    for (std::size_t bar = series.size(); bar-- > 0;)
      if (isValid(series[bar])) bars_.push_back(bar);
    std::ranges::stable_sort(bars_, {}, [&](std::size_t bar) { return series[bar]; });
    for (const std::size_t bar : bars_) {
      places_[bar] = values_.size() + 1;
      values_.push_back(series[bar]);
    }
    leaves_ = std::bit_ceil(values_.size() + 1);
    tree_.resize(2 * leaves_);
  }

  void add(std::size_t bar) {
    if (places_[bar] > 0) set(places_[bar] - 1, {1, values_[places_[bar] - 1]});
  }
  void remove(std::size_t bar) {
    if (places_[bar] > 0) set(places_[bar] - 1, {});
  }

  Sum all() const { return tree_[1]; }

  // The bar of the highest value for 1, of the second for 2, up to `all().count`. Of equal values the earliest comes
  // first.
  std::size_t barOfHighest(int number) const {
    std::size_t node = 1;
    while (node < leaves_) {
      node = 2 * node + 1;
      if (tree_[node].count >= number) continue;
      number -= tree_[node].count;
      --node;
    }
    return bars_[node - leaves_];
  }

  Sum above(double limit) const {
    const auto first = std::ranges::upper_bound(values_, limit, {}, [](float value) { return double(value); });
    std::size_t node = leaves_ + std::size_t(first - values_.begin());
    Sum sum = tree_[node];
    for (; node > 1; node /= 2)
      if (node % 2 == 0) sum = sum + tree_[node + 1];
    return sum;
  }

 private:
  void set(std::size_t place, const Sum& own) {
    std::size_t node = leaves_ + place;
    tree_[node] = own;
    while (node /= 2) tree_[node] = tree_[2 * node] + tree_[2 * node + 1];
  }

  std::vector<std::size_t> places_;  // of each bar in `values_`, from 1; 0 without a value
  std::vector<std::size_t> bars_;    // with a value, the lowest first
  std::vector<float> values_;        // theirs
  std::size_t leaves_ = 1;
  std::vector<Sum> tree_;  // node n has the children 2n and 2n + 1; the values are the leaves
};

}  // namespace formula
