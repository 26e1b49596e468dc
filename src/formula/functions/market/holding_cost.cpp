// At which prices the shares now held were bought.
//
// The shares lie in buckets of one cent. At every bar holders sell: as large a part of each bucket as the bar's volume
// is of all tradable shares. Then the volume is laid over the bar's prices as a triangle with its top in the middle.
//
//   COST    the price below which a part of the shares was bought
//   WINNER  the part that was bought below a price; PWINNER and LWINNER only see what was bought before or within
//           the last N bars
//   COSTEX  the average price of what was bought between two prices
//   PPART   the part that was bought more than N bars ago, whatever its price
#include <algorithm>
#include <numeric>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/security_class.h"
#include "formula/functions/frame/sliding_window.h"

namespace formula {
namespace {

constexpr float kRoundUp = float(kRounding);

// The buckets, from the lowest price of all bars to the highest.
struct Grid {
  static constexpr double kHighestPrice = 10000;
  static constexpr std::size_t kMostSteps = 50'000'000;

  double lowest = kHighestPrice + 1, highest = -lowest;
  int lowestCent = 0, highestCent = 0;

  explicit Grid(std::span<const tag_BarInfo> bars) {
    for (const tag_BarInfo& bar : bars) {
      if (isValid(bar.low)) lowest = std::min<double>(lowest, bar.low);
      if (isValid(bar.high)) highest = std::max<double>(highest, bar.high);
    }
    if (!isUsable()) return;
    lowestCent = truncated(lowest * 100 + 1 + kRounding);
    highestCent = truncated(highest * 100 - 1 + kRounding);
  }
  bool isUsable() const { return lowest >= -kHighestPrice && lowest <= highest && highest <= kHighestPrice; }
  std::size_t buckets() const { return std::size_t(std::max(highestCent - lowestCent + 1, 0)); }

  // The bucket of a price; prices beyond the grid are in the first or the last one.
  int bucketOf(float price) const {
    return int(std::clamp(std::trunc(price * 100 + kRoundUp), float(lowestCent), float(highestCent))) - lowestCent;
  }
  // How many buckets lie at or below a price.
  std::size_t upTo(float price) const {
    const float cent = std::trunc(price * 100 + kRoundUp);
    return cent < float(lowestCent) ? 0 : std::size_t(bucketOf(price)) + 1;
  }
};

// The shares in the buckets. All are held at one scale, so that a sale touches none of them, and are summed up in
// groups, so that questions don't go through every bucket.
class Holdings {
 public:
  explicit Holdings(std::size_t buckets) : shares_(buckets), groups_(buckets / kGroup + 1) {}

  void clear() {
    for (std::size_t group = 0; group < groups_.size(); ++group)
      if (groups_[group] > 0) std::fill_n(shares_.begin() + std::ptrdiff_t(group * kGroup), sizeOf(group), 0.0);
    std::ranges::fill(groups_, 0.0);
    scale_ = 1;
  }

  // Leaves this part of all shares.
  void keep(double part) {
    scale_ *= part;
    if (scale_ > 1e-100) return;
    for (std::vector<double>* all : {&shares_, &groups_})
      for (double& shares : *all) shares *= scale_;
    scale_ = 1;
  }

  // Lays shares over the buckets from `low` to `high`.
  void add(int low, int high, double shares) {
    if (low > high || !(shares > 0)) return;
    const int middle = int((low + high) * 0.5 + kRounding);
    const double top = shares / scale_, rise = middle - low, fall = high - middle;
    if (middle == low || middle == high) {
      shares_[std::size_t(middle)] += top;
    } else {
      for (int i = low; i < middle; ++i) shares_[std::size_t(i)] += (i - low) * top / (rise * rise);
      for (int i = middle; i <= high; ++i) shares_[std::size_t(i)] += (high - i) * top / (rise * fall);
    }
    for (std::size_t group = std::size_t(low) / kGroup; group <= std::size_t(high) / kGroup; ++group)
      groups_[group] = sum(group * kGroup, group * kGroup + sizeOf(group));
  }

  double total() const { return sumOfGroups(groups_.size()) * scale_; }

  // What the first buckets hold.
  double below(std::size_t buckets) const {
    const std::size_t group = buckets / kGroup;
    return (sumOfGroups(group) + sum(group * kGroup, buckets)) * scale_;
  }

  // The first bucket with more than `limit` in it and those below it; the last one when there is none.
  std::size_t firstAbove(double limit) const {
    double sum = 0;
    std::size_t group = 0;
    while (group + 1 < groups_.size() && (sum + groups_[group]) * scale_ <= limit) sum += groups_[group++];
    double part = 0;
    for (std::size_t bucket = group * kGroup; bucket < shares_.size(); ++bucket) {
      part += shares_[bucket];
      if ((sum + part) * scale_ > limit) return bucket;
    }
    return shares_.size() - 1;
  }

  double operator[](std::size_t bucket) const { return shares_[bucket] * scale_; }

 private:
  static constexpr std::size_t kGroup = 64;

  std::size_t sizeOf(std::size_t group) const { return std::min(kGroup, shares_.size() - group * kGroup); }
  double sum(std::size_t first, std::size_t end) const {
    return std::accumulate(shares_.begin() + std::ptrdiff_t(first), shares_.begin() + std::ptrdiff_t(end), 0.0);
  }
  double sumOfGroups(std::size_t end) const {
    return std::accumulate(groups_.begin(), groups_.begin() + std::ptrdiff_t(end), 0.0);
  }

  std::vector<double> shares_;
  std::vector<double> groups_;  // the sums of kGroup buckets each
  double scale_ = 1;
};

// What the bars do to the holdings.
class Trading {
 public:
  // Not possible for indexes, and where prices lie too high.
  explicit Trading(const CCalcContext& context) : bars_(context.pBars), grid_(context.pBars) {
    if (!grid_.isUsable() || grid_.buckets() == 0 || IsIndexCode(context.szCode, context.nSetCode)) return;
    const std::size_t mostBars = Grid::kMostSteps / grid_.buckets();
    firstBar_ = bars_.size() - std::min(bars_.size(), mostBars);
    capitals_ = FetchBarCapital(context);
    const int category = CalcStockCategory(context.nSetCode, context.szCode);
    const bool isWarrant = category == 1 || category == 12;
    sharesPerUnit_ = isWarrant ? 100 : 1;
  }

  bool isPossible() const { return !capitals_.empty(); }
  const Grid& grid() const { return grid_; }
  // Earlier bars are skipped, so that a long series of expensive shares doesn't take too long.
  std::size_t firstBar() const { return firstBar_; }

  // Where the shares aren't known, nothing happens.
  bool knowsShares(std::size_t bar) const { return capitals_[bar].flow > 0.00001f; }

  // The part of the shares that stays with its holders.
  double kept(std::size_t bar) const {
    if (!knowsShares(bar)) return 1;
    return std::clamp(1 - volume(bar) / (capitals_[bar].flow / sharesPerUnit_), 0.0, 1.0);
  }

  // Adds what was bought at the bar, or a part of it.
  void buy(Holdings& holdings, std::size_t bar, double part = 1) const {
    const float high = bars_[bar].high, low = bars_[bar].low;
    if (knowsShares(bar) && isValid(high) && isValid(low))
      holdings.add(grid_.bucketOf(low), grid_.bucketOf(high), volume(bar) * part);
  }

  void trade(Holdings& holdings, std::size_t bar) const {
    holdings.keep(kept(bar));
    buy(holdings, bar);
  }

 private:
  double volume(std::size_t bar) const {
    const float volume = bars_[bar].volume;
    return std::isfinite(volume) ? std::max(volume, 0.0f) : 0;
  }

  std::span<const tag_BarInfo> bars_;
  Grid grid_;
  std::size_t firstBar_ = 0;
  std::vector<BarCapital> capitals_;
  double sharesPerUnit_ = 1;
};

constexpr double kNoShares = 0.00001;

void cost(CCalcContext& context, Block& out, Arguments in) {
  const float part = lastValue(in[0]) / 100;
  if (!(part >= 0.00001f && part <= 1.00001f)) return;
  const Trading trading(context);
  if (!trading.isPossible()) return;
  const Grid& grid = trading.grid();
  Holdings holdings(grid.buckets());
  const Line result = out.line();
  float price = kInvalid;
  for (std::size_t bar = trading.firstBar(); bar < result.size(); ++bar) {
    if (trading.knowsShares(bar)) {
      trading.trade(holdings, bar);
      const double total = holdings.total(), almostAll = total * (1 - 1e-12);
      const std::size_t bucket = holdings.firstAbove(std::min(total * part - kNoShares, almostAll));
      price = float(grid.lowest + double(bucket) * (grid.highest - grid.lowest) / double(grid.buckets()));
    }
    result[bar] = price;
  }
}

// Shares below a price, and all.
struct Share {
  double below = 0, total = 0;
};

// Writes the part, or what the bar before has when there are no shares.
void writePart(Line out, std::size_t bar, const Share& share) {
  if (share.total > kNoShares)
    out[bar] = float(share.below / share.total);
  else if (bar > 0)
    out[bar] = out[bar - 1];
}

// Among the shares that were held `delay` bars ago already.
void writeWinners(const CCalcContext& context, Series price, int delay, Line out) {
  const Trading trading(context);
  if (!trading.isPossible() || delay < 0) return;
  Holdings holdings(trading.grid().buckets());
  for (std::size_t bar = trading.firstBar(), at = bar + std::size_t(delay); at < out.size(); ++bar, ++at) {
    if (!trading.knowsShares(bar)) continue;
    trading.trade(holdings, bar);
    if (isValid(price[at])) writePart(out, at, {holdings.below(trading.grid().upTo(price[at])), holdings.total()});
  }
}

void winners(CCalcContext& context, Block& out, Arguments in) { writeWinners(context, in[0], 0, out.line()); }
void earlyWinners(CCalcContext& context, Block& out, Arguments in) {
  writeWinners(context, in[1], lastWhole(in[0]), out.line());
}

// Among what was bought in the last n bars. As with all sliding windows (frame/sliding_window.h) these bars are the
// end of one block of n bars and the beginning of the next.
void lateWinners(CCalcContext& context, Block& out, Arguments in) {
  const Trading trading(context);
  const Series price = in[1];
  const Line result = out.line();
  if (!trading.isPossible() || lastWhole(in[0]) < 1) return;
  const auto n = std::size_t(lastWhole(in[0]));
  if (n > result.size()) return;
  const auto shareAt = [&](const Holdings& holdings, std::size_t bar) {
    return Share{isValid(price[bar]) ? holdings.below(trading.grid().upTo(price[bar])) : 0, holdings.total()};
  };
  Holdings holdings(trading.grid().buckets());
  std::vector<Share> ends(n);  // of the block before, as they count at the bar that is n - 1 bars later
  const std::size_t first = trading.firstBar() - std::min(trading.firstBar(), n - 1);
  for (std::size_t block = first; block < result.size(); block += n) {
    const std::size_t next = std::min(block + n, result.size());
    holdings.clear();
    double kept = 1;
    for (std::size_t bar = block; bar < next; ++bar) {
      trading.trade(holdings, bar);
      kept *= trading.kept(bar);
      if (bar + 1 < first + n || !isValid(price[bar])) continue;
      const Share beginning = shareAt(holdings, bar);
      const Share end = bar + 1 < block + n ? ends[bar + 1 - block] : Share{};
      writePart(result, bar, {end.below * kept + beginning.below, end.total * kept + beginning.total});
    }
    if (next == result.size()) break;
    holdings.clear();
    kept = 1;
    for (std::size_t i = n - 1; i > 0; --i) {
      trading.buy(holdings, block + i, kept);
      kept *= trading.kept(block + i);
      if (next + i - 1 < result.size()) ends[i] = shareAt(holdings, next + i - 1);
    }
  }
}

void costBetween(CCalcContext& context, Block& out, Arguments in) {
  const Trading trading(context);
  if (!trading.isPossible()) return;
  const Grid& grid = trading.grid();
  Holdings holdings(grid.buckets());
  const Line result = out.line();
  for (std::size_t bar = trading.firstBar(); bar < result.size(); ++bar) {
    if (!trading.knowsShares(bar)) continue;
    trading.trade(holdings, bar);
    if (!isValid(in[0][bar]) || !isValid(in[1][bar])) continue;
    const auto [first, end] = std::minmax({grid.upTo(in[0][bar]), grid.upTo(in[1][bar])});
    double shares = 0, paid = 0;
    for (std::size_t bucket = first; bucket < end; ++bucket) {
      shares += holdings[bucket];
      paid += holdings[bucket] * (grid.lowestCent + double(bucket)) * 0.01;
    }
    if (std::abs(paid) > kNoShares)
      result[bar] = float(paid / shares);
    else if (bar > 0)
      result[bar] = result[bar - 1];
  }
}

// Forward-adjusted bars count all shares as there are today.
void heldSince(CCalcContext& context, Block& out, Arguments in) {
  const std::int32_t n = lastWhole(in[0]);
  if (n < 0) return;
  const std::vector<BarCapital> capitals = FetchBarCapital(context);
  const Line result = out.line();
  const auto write = [&](std::size_t bar, double part) {
    if (capitals[bar].flow > 0.00001f) result[bar] = validOrNothing(float(part));
  };
  if (n == 0)
    for (std::size_t bar = 0; bar < result.size(); ++bar) write(bar, 1);
  if (n == 0 || result.empty()) return;
  const auto kept = [&](std::size_t bar) {
    const double shares = context.nAdjust == 1 ? capitals.back().flow : capitals[bar].flow;
    return Product{shares > 0 ? std::clamp(1 - context.pBars[bar].volume / shares, 0.0, 1.0) : kGap};
  };
  slideWindow(0, result.size() - 1, std::size_t(n), kept,
              [&](std::size_t bar, Product part) { write(bar + 1, part.value); });
}

constexpr Function costFunctions[] = {
    {"COST", "", 1182, Shape::one, "成本分布", cost},
    {"WINNER", "", 1189, Shape::one, "获利盘比例", winners},
    {"LWINNER", "", 1190, Shape::two, "近期获利盘比例", lateWinners},
    {"PWINNER", "", 1191, Shape::two, "远期获利盘比例", earlyWinners},
    {"COSTEX", "", 1192, Shape::two, "区间成本", costBetween},
    {"PPART", "", 1193, Shape::one, "远期成本分布比例", heldSince},
};

}  // namespace

FunctionFamily holdingCost() { return costFunctions; }

}  // namespace formula
