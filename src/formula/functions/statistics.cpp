// Deviation, variance, regression and correlation of the last N bars.
//
// N may change from bar to bar; the mean and squared deviations and `STDDEV` take it from the last bar. A window has
// a value from the bar on at which it is full, counted from the first bar with a value. Sums are taken in double
// precision and no bar is ever taken out of them again (frame/sliding_window.h); a bar without a value that lies in a
// window leaves it without one, except that it is 0 to variances.
#include <algorithm>
#include <optional>

#include "formula/functions/families.h"
#include "formula/functions/frame/host_data.h"
#include "formula/functions/frame/sliding_window.h"
#include "formula/functions/frame/sorted_window.h"
#include "formula/functions/market/index_series.h"
#include "foundation/bytes/byte_writer.h"

namespace formula {
namespace {

// Calls `use(bar, n, sum)` at every bar from `first` on with a full window of n bars.
template <typename PartOf, typename Use>
void overWindows(Series lengths, std::size_t first, PartOf part, Use use) {
  if (first >= lengths.size()) return;
  if (isSameEverywhere(lengths)) {
    const int n = rounded(lengths.front());
    if (n > 0)
      slideWindow(first, lengths.size(), std::size_t(n), part,
                  [=](std::size_t bar, const auto& sum) { use(bar, n, sum); });
    return;
  }
  const WindowTree windows(lengths.size(), part);
  for (std::size_t bar = first; bar < lengths.size(); ++bar) {
    const int n = rounded(lengths[bar]);
    if (n >= 1 && std::size_t(n) <= bar - first + 1) use(bar, n, windows.of(bar, std::size_t(n)));
  }
}

// --- one series ---

enum class Of { sample, population };
enum class Root { no, yes };

template <Of of, Root root>
void variance(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], lengths = in[1];
  const Line result = out.line();
  const std::size_t first = firstValid(x);
  // The variance of a population is 0 until its first window is full.
  if (of == Of::population && root == Root::no)
    for (std::size_t bar = first; bar < x.size(); ++bar) result[bar] = rounded(lengths[bar]) > 0 ? 0 : kInvalid;
  const auto part = [=](std::size_t bar) {
    const double value = isValid(x[bar]) ? x[bar] : 0;
    return Sums{value, value * value};
  };
  overWindows(lengths, first, part, [=](std::size_t bar, double n, const Sums& window) {
    const double deviations = std::max(window.products * n - window.values * window.values, 0.0);
    const double variance = n < 2 ? 0 : deviations * (1 / (of == Of::sample ? (n - 1) * n : n * n));
    result[bar] = validOrNothing(float(root == Root::yes ? std::sqrt(variance) : variance));
  });
}

void squaredDeviations(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const int n = lastWhole(in[1]);
  if (n < 1) return;
  const auto part = [=](std::size_t bar) {
    const double value = valueOrGap(x[bar]);
    return Sums{value, value * value};
  };
  const Line result = out.line();
  slideWindow(firstValid(x), x.size(), std::size_t(n), part, [=](std::size_t bar, const Sums& window) {
    const double deviations = window.products - window.values * window.values / n;
    result[bar] = validOrNothing(float(deviations < 0 ? 0 : deviations));
  });
}

// Windows up to this length are gone through bar by bar.
constexpr int kShortWindow = 200;

// The deviations above the mean add up to the same as those below it: long windows sum only one side.
void averageDeviation(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const int n = lastWhole(in[1]);
  const std::size_t first = firstValid(x);
  if (n < 1 || x.size() - first < std::size_t(n)) return;
  std::optional<SortedWindow> sorted;
  if (n > kShortWindow) sorted.emplace(x);
  for (std::size_t bar = first; sorted && bar < first + std::size_t(n) - 1; ++bar) sorted->add(bar);
  const Line result = out.line();
  const auto part = [=](std::size_t bar) { return valueOrGap(x[bar]); };
  slideWindow(first, x.size(), std::size_t(n), part, [&](std::size_t bar, double sum) {
    const std::size_t oldest = bar + 1 - std::size_t(n);
    const double mean = sum / n;
    double deviations = 0;
    if (sorted) {
      sorted->add(bar);
      const SortedWindow::Sum higher = sorted->above(mean);
      deviations = 2 * (higher.values - higher.count * mean);
      sorted->remove(oldest);
    } else {
      for (const float value : x.subspan(oldest, std::size_t(n))) deviations += std::abs(value - mean);
    }
    result[bar] = std::isnan(sum) ? kInvalid : validOrNothing(float(deviations / n));
  });
}

// Of the changes of the logarithm in a window that ends before the bar.
void deviationOfReturns(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const std::size_t first = firstValid(x);
  const int n = lastWhole(in[1]);
  if (n < 2) return;
  std::vector<double> returns(x.size());
  for (std::size_t bar = first + 1; bar < x.size(); ++bar)
    if (x[bar] > 0.00001f && x[bar - 1] > 0.00001f) returns[bar] = std::log(double(x[bar]) / x[bar - 1]);
  const int count = n - 1;
  const Line result = out.line();
  slideWindow(
      first + 1, x.empty() ? 0 : x.size() - 1, std::size_t(count),
      [&](std::size_t bar) {
        return Sums{returns[bar], returns[bar] * returns[bar]};
      },
      [=](std::size_t bar, const Sums& window) {
        const double deviations = window.products - window.values * window.values / count;
        result[bar + 1] = validOrNothing(float(std::sqrt(std::max(deviations, 0.0) / count)));
      });
}

// --- the straight line that lies closest to the window's values ---

enum class Show { slope, lastValue };

template <Show show>
void regression(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const Line result = out.line();
  const auto part = [=](std::size_t bar) { return timesBar(valueOrGap(x[bar]), bar); };
  overWindows(in[1], firstValid(x), part, [=](std::size_t bar, double n, const Sums& window) {
    if (n < 2) return;
    const double middle = (n - 1) / 2;
    const double slope = (window.products - (int(bar) - middle) * window.values) / (n * (n * n - 1) / 12);
    result[bar] = validOrNothing(float(show == Show::slope ? slope : window.values / n + slope * middle));
  });
}

// --- two series ---

// Means and deviations from them: equal values have none, however large they are.
struct Pairs {
  double count = 0, x = 0, y = 0;
  double xx = 0, yy = 0, xy = 0;
  friend Pairs operator+(const Pairs& a, const Pairs& b) {
    const double count = a.count + b.count, dx = b.x - a.x, dy = b.y - a.y;
    const double share = b.count / count, weight = a.count * share;
    return {count,
            a.x + dx * share,
            a.y + dy * share,
            a.xx + b.xx + dx * dx * weight,
            a.yy + b.yy + dy * dy * weight,
            a.xy + b.xy + dx * dy * weight};
  }
};

// Calls `use(bar, n, window)` at every bar with a full window in which both series have a value at each bar.
template <typename Use>
void overPairs(Series x, Series y, Series lengths, Use use) {
  const auto part = [=](std::size_t bar) {
    return Pairs{.count = 1, .x = valueOrGap(x[bar]), .y = valueOrGap(y[bar])};
  };
  overWindows(lengths, firstValid(x, y), part, [=](std::size_t bar, double n, const Pairs& window) {
    if (!std::isnan(window.x) && !std::isnan(window.y)) use(bar, n, window);
  });
}

void covariance(CCalcContext&, Block& out, Arguments in) {
  const Line result = out.line();
  overPairs(in[0], in[1], in[2], [=](std::size_t bar, double n, const Pairs& window) {
    result[bar] = n < 2 ? 0 : validOrNothing(float(window.xy / (n - 1)));
  });
}

// A series that stands still has no correlation: the bar before is repeated.
void correlation(CCalcContext&, Block& out, Arguments in) {
  const Line result = out.line();
  overPairs(in[0], in[1], in[2], [=](std::size_t bar, double n, const Pairs& window) {
    const double deviations = std::sqrt(window.xx / n) * std::sqrt(window.yy / n);
    if (deviations > 0.00001)
      result[bar] = validOrNothing(float(window.xy / n / deviations));
    else if (bar > 0)
      result[bar] = result[bar - 1];
  });
}

// How much x moves when y moves by one. Repeats the bar before while y stands still.
void writeCoefficients(Series x, Series y, Series lengths, Line result) {
  overPairs(x, y, lengths, [=](std::size_t bar, double, const Pairs& window) {
    if (window.yy >= 0.00001)
      result[bar] = validOrNothing(float(window.xy / window.yy));
    else
      result[bar] = bar > 0 ? result[bar - 1] : 0;
  });
}

void coefficient(CCalcContext&, Block& out, Arguments in) { writeCoefficients(in[0], in[1], in[2], out.line()); }

// Turns prices into changes, 0.1 for 10 percent. The first bar has none; beside a price of nothing it is 0.
void toReturns(Line prices) {
  for (std::size_t bar = prices.size(); bar-- > 1;) {
    const float before = prices[bar - 1];
    if (!isValid(prices[bar]) || !isValid(before))
      prices[bar] = kInvalid;
    else
      prices[bar] = before < 0.00001f ? 0 : validOrNothing(prices[bar] / before - 1);
  }
  if (!prices.empty()) prices[0] = kInvalid;
}

void beta(CCalcContext& context, Block& out, Arguments in) {
  const BlockPointer own = context.AllocOutputLines(), index = context.AllocOutputLines();
  if (!own || !index) return;
  functionTable().find("CLOSE")->body(context, *own, Arguments({}));
  marketIndexCloses(context, index->line());
  toReturns(own->line());
  toReturns(index->line());
  writeCoefficients(own->line(), index->line(), in[0], out.line());
}

// --- volatility of options: the chart's server knows it ---

//   0  u16  setcode         33  i32  period       42  i32  number of bars
//   2  char code[30]        37  i32  N            46  bars, oldest first
//  32  u8   0               41  u8   0 historical of what the option is about, 1 implied
std::string volatilityRequest(const CCalcContext& context, int n, int kind) {
  foundation::ByteWriter request;
  request.u16(std::uint16_t(context.nSetCode));
  if (!request.text(context.szCode, 30)) return {};
  request.u8(0);
  request.i32(context.nPeriod);
  request.i32(n);
  request.u8(std::uint8_t(kind));
  request.i32(context.nBars);
  const auto bars = std::as_bytes(context.pBars);
  request.append({reinterpret_cast<const char*>(bars.data()), bars.size()});
  return request.take();
}

void optionVolatility(CCalcContext& context, Block& out, Arguments in) {
  constexpr int kRequest = 35;
  const Line result = out.line();
  std::ranges::fill(result, 0.0f);
  const std::string request = volatilityRequest(context, lastWhole(in[0]), lastWhole(in[1]));
  if (!request.empty() && !result.empty())
    requestFromHost(context, kRequest, std::as_bytes(std::span(request)), std::as_writable_bytes(result));
  std::ranges::transform(result, result.begin(), validOrNothing);
}

constexpr Function statisticsFunctions[] = {
    {"STD", "", 1149, Shape::two, "估算标准差", variance<Of::sample, Root::yes>},
    {"STDP", "", 1150, Shape::two, "总体标准差", variance<Of::population, Root::yes>},
    {"VAR", "", 1151, Shape::two, "估算样本方差", variance<Of::sample, Root::no>},
    {"VARP", "", 1152, Shape::two, "总体样本方差", variance<Of::population, Root::no>},
    {"AVEDEV", "", 1153, Shape::two, "平均绝对偏差", averageDeviation},
    {"DEVSQ", "", 1154, Shape::two, "数据偏差平方和", squaredDeviations},
    {"FORCAST", "", 1155, Shape::two, "线性回归预测值", regression<Show::lastValue>},
    {"SLOPE", "", 1156, Shape::two, "线性回归斜率", regression<Show::slope>},
    {"COVAR", "", 1157, Shape::three, "协方差", covariance},
    {"RELATE", "", 1158, Shape::three, "相关系数", correlation},
    {"BETA", "", 1159, Shape::one, "β(Beta)系数", beta},
    {"BETAEX", "", 1160, Shape::three, "相关放大系数", coefficient},
    {"STDDEV", "", 1317, Shape::two, "标准偏差", deviationOfReturns},
    {"IVOLAT", "", 1318, Shape::two, "期权波动率", optionVolatility},
};

}  // namespace

FunctionFamily statistics() { return statisticsFunctions; }

}  // namespace formula
