/*
 * Estimates from bars at which prices the shares now in circulation changed hands. CalcChip first
 * lays out the levels, then walks from the newest bar to the oldest, spreads the volume still held
 * over the bar's levels and keeps a copy at certain ages. After that come the running sum and,
 * from it, the middle cost and the two ranges. total() is 0 until that sum exists, so the order
 * must stay.
 */
#include "ui/charts/kline/chips/chip_distribution.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr double kMostChipLevels = 1 << 16;
constexpr float kLeastChipPrice = 0.00001f, kMostChipPrice = 1e9f;
constexpr int kUsualBarLevels = 85, kMostBarLevels = 999;

// A volume that isn't finite would spoil the sums, and a NaN price fails the comparisons.
bool holdsChips(const Analyse_Unit& bar) {
  return bar.lowp >= kLeastChipPrice && bar.highp >= bar.lowp && bar.highp < kMostChipPrice &&
         std::isfinite(bar.volumn);
}

double GetPriceUnit(int decimals) { return decimals >= 0 && decimals <= 5 ? std::pow(10.0, -decimals) : 0.01; }

// Bars of every period count shares: the host has already multiplied the servers' hundredths for weeks and longer.
double turnoverOf(const Analyse_Unit& bar, const ChipOptions& options) {
  constexpr double least = 0.00001, sharesInUnit = 10'000, indexFloat = 1e12, unknown = 0.01;
  const double own = std::abs(bar.fSettle);
  double turnover = unknown;
  // A bar's own count comes first, except for shares whose volumes are adjusted to today's float;
  // without any count a turnover of 1% is assumed. 5,000,000 shares traded of 10,000 units give
  // 0.05.
  if (own > least && (options.isIndex || !options.alwaysToday))
    turnover = bar.volumn / (own * sharesInUnit);
  else if (options.isIndex)
    turnover = bar.volumn / indexFloat;
  else if (options.capital > least)
    turnover = bar.volumn / (options.capital * sharesInUnit);
  return turnover > 0 ? std::min(turnover, 1.0) : 0;
}

// Makes room for the prices of all bars; false when none has any.
bool layOutLevels(ChipDistribution& chips, std::span<const Analyse_Unit> bars, int decimals) {
  float low = kMostChipPrice;
  for (const Analyse_Unit& bar : bars) {
    if (!holdsChips(bar)) continue;
    low = std::min(low, bar.lowp);
    chips.highest = std::max(chips.highest, bar.highp);
  }
  if (chips.highest < low) return false;
  const double unit = GetPriceUnit(decimals);
  // Prices from 10 to 1000 at 0.01 span 99,000 steps, more than 65,536, so the step is doubled to
  // 0.02.
  chips.step = unit * std::max(1.0, std::ceil((chips.highest - low) / unit / kMostChipLevels));
  chips.lowest = std::llround(low / chips.step);
  chips.volumes.resize(size_t(chips.levelOf(chips.highest)) + 1);
  return true;
}

// The levels of a bar always add up to `volume`.
void spreadBar(ChipDistribution& chips, const Analyse_Unit& bar, double volume, const ChipOptions& options) {
  const int low = int(chips.levelOf(bar.lowp)), high = int(chips.levelOf(bar.highp));
  const int most =
      options.mostLevels >= 1 && options.mostLevels <= kMostBarLevels ? options.mostLevels : kUsualBarLevels;
  const int count = std::min(high - low + 1, most), last = count - 1, peak = last / 2;
  if (volume / count < kLeastChips) return;
  // A bar with more than `most` levels gets its chips at evenly spaced ones, with gaps between:
  // 201 levels on 85 give a stride of 200 / 84, about 2.38.
  const double stride = last > 0 ? double(high - low) / last : 0;
  const auto level = [&](int index) -> double& { return chips.volumes[size_t(low + int(index * stride + 0.5))]; };

  if (options.spread == ChipSpread::uniform) {
    for (int index = 0; index < count; ++index) level(index) += volume / count;
  } else if (options.spread == ChipSpread::triangular && peak == 0) {
    // One or two levels leave no slope up to a peak, and `rise` below would divide by 0.
    chips.volumes[size_t(high)] += volume;
  } else if (options.spread == ChipSpread::triangular) {
    // With this top the triangle adds up to the volume: 100 on 5 levels gives a top of 50 and the
    // parts 0, 25, 50, 25, 0.
    const double top = 2 * volume / last, rise = top / peak, fall = top / (last - peak);
    for (int index = 0; index < count; ++index) level(index) += index < peak ? index * rise : (last - index) * fall;
  }
}

struct CostBound {
  double price = 0;
  double share = 0;  // of the chips up to it, counted from where the search began
};

enum class CountedFrom { bottom, top };

// The level at which the cumulative share comes nearest to `wanted`.
std::optional<CostBound> costBound(const ChipDistribution& chips, double wanted, CountedFrom from) {
  std::optional<CostBound> before;
  double sum = 0;
  for (size_t index = 0; index < chips.volumes.size(); ++index) {
    const size_t level = from == CountedFrom::bottom ? index : chips.volumes.size() - 1 - index;
    if (chips.volumes[level] < kLeastChips) continue;
    sum += chips.volumes[level];
    const CostBound bound{chips.priceOf(double(level)), sum / chips.total()};
    // The sum has reached `wanted`; the level before wins if it was strictly nearer. For 0.5,
    // shares of 0.45 and 0.60 give the first level, 0.30 and 0.60 the second.
    if (bound.share >= wanted) return before && wanted - before->share < bound.share - wanted ? before : bound;
    before = bound;
  }
  return std::nullopt;
}

// Leaves out the share `tail` at each end. If the lower end cuts off more than that, the upper end cuts off less.
std::optional<CostRange> costRange(const ChipDistribution& chips, double tail) {
  const std::optional<CostBound> low = costBound(chips, tail, CountedFrom::bottom);
  // With a tail of 0.05 and a lower end that cuts off 0.07, the upper end aims at 0.03.
  const auto high = low ? costBound(chips, 2 * tail - low->share, CountedFrom::top) : std::nullopt;
  return high ? std::optional(CostRange{low->price, high->price}) : std::nullopt;
}

}  // namespace

double ChipDistribution::levelOf(double price) const { return std::round(price / step) - double(lowest); }

double ChipDistribution::shareOf(double volume) const {
  return total() < kLeastChips ? 0 : std::clamp(volume / total(), 0.0, 1.0);
}

double ChipDistribution::shareAtOrBelow(double price) const {
  // A price above the highest level counts as that level; below level 0, or without levels, the
  // share is 0.
  const double level = std::min(levelOf(price), double(atOrBelow.size()) - 1);
  return level >= 0 ? shareOf(atOrBelow[size_t(level)]) : 0;
}

ChipDistribution CalcChip(std::span<const Analyse_Unit> bars, const ChipOptions& options) {
  ChipDistribution chips;
  if (!layOutLevels(chips, bars, options.decimals)) return chips;
  chips.close = bars.back().closep;
  chips.date = bars.back().date;

  double stillHeld = 1;
  size_t age = 0;
  const auto takeBarsUpTo = [&](size_t oldest) {
    for (; age < std::min(oldest, bars.size()); ++age) {
      const Analyse_Unit& bar = bars[bars.size() - 1 - age];
      if (holdsChips(bar)) spreadBar(chips, bar, bar.volumn * stillHeld, options);
      // Weighs on the older bars still to come, even if this bar holds no chips itself. With decay
      // 1, turnovers of 0.1 and 0.2 leave the third bar 0.9 * 0.8 = 0.72 of its volume.
      stillHeld *= std::max(0.0, 1 - turnoverOf(bar, options) * options.decay);
    }
  };
  for (size_t index = 0; index < kChipAges.size(); ++index) {
    // Goes on where the last call stopped, so kChipAges must ascend; once the bars run out, the
    // later copies are alike.
    takeBarsUpTo(size_t(kChipAges[index]));
    chips.recent[index] = chips.volumes;
    chips.recentTotals[index] = std::accumulate(chips.volumes.begin(), chips.volumes.end(), 0.0);
  }
  takeBarsUpTo(bars.size());

  chips.atOrBelow.resize(chips.volumes.size());
  std::partial_sum(chips.volumes.begin(), chips.volumes.end(), chips.atOrBelow.begin());
  if (const auto middle = costBound(chips, 0.5, CountedFrom::bottom)) chips.middleCost = middle->price;
  chips.range90 = costRange(chips, 0.05);
  chips.range70 = costRange(chips, 0.15);
  return chips;
}
