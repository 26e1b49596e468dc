// Moving averages.
//
// An average starts at the first bar with a value. In a window a bar without a value counts as 0; an average that goes
// on from bar to bar repeats itself there.
#include <algorithm>

#include "formula/engine/calculation_context.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/sliding_window.h"

namespace formula {
namespace {

double valueOrZero(float value) { return isValid(value) ? value : 0; }

// --- from bar to bar ---

// `step(bar, value, previous)` gives the next average. While there is none it is infinite. Here `std::isfinite` is
// quicker than looking at the bits: every bar waits for the average of the one before.
template <typename Step>
void continueFrom(std::size_t bar, float average, Series x, Line out, Step step) {
  for (; bar < x.size(); ++bar) {
    if (isValid(x[bar])) average = std::isfinite(average) ? step(bar, x[bar], average) : x[bar];
    out[bar] = validOrNothing(average);
  }
}

template <typename Step>
void startWithFirstValue(Series x, Line out, Step step) {
  continueFrom(firstValid(x), INFINITY, x, out, step);
}

// `share` is the part of the value in the new average.
float exponentialStep(float value, float previous, double share) {
  return float(value * share + previous * (1 - share));
}

// The length may change from bar to bar; below 1 it is 1.
void exponential(CCalcContext&, Block& out, Arguments in) {
  const Series n = in[1];
  float lastN = kInvalid;
  double share = 1;
  startWithFirstValue(in[0], out.line(), [&](std::size_t bar, float value, float previous) {
    if (n[bar] != lastN) {
      lastN = n[bar];
      share = lastN > 1 ? 2 / (std::trunc(double(lastN)) + 1) : 1;
    }
    return exponentialStep(value, previous, share);
  });
}

void weightedStep(CCalcContext&, Block& out, Arguments in) {
  const std::int32_t length = lastWhole(in[1]), weight = lastWhole(in[2]);
  if (length <= 0 || weight >= length || !isValid(lastValue(in[2]))) return;
  const float n = float(length), m = float(weight), rest = n - m;
  startWithFirstValue(in[0], out.line(),
                      [=](std::size_t, float value, float previous) { return (m * value + rest * previous) / n; });
}

void factorsOfBoth(CCalcContext&, Block& out, Arguments in) {
  const float a = lastValue(in[1]), b = lastValue(in[2]);
  if (!isValid(a) || !isValid(b)) return;
  startWithFirstValue(in[0], out.line(),
                      [=](std::size_t, float value, float previous) { return a * previous + b * value; });
}

void adaptive(CCalcContext&, Block& out, Arguments in) {
  const float a = lastValue(in[1]);
  if (!isValid(a)) return;
  startWithFirstValue(in[0], out.line(),
                      [=](std::size_t, float value, float previous) { return previous + a * (value - previous); });
}

// Every bar has a factor of its own; from 1 on the average is the value itself.
void dynamic(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], factors = in[1];
  continueFrom(firstValid(x, factors), INFINITY, x, out.line(), [&](std::size_t bar, float value, float previous) {
    const float a = factors[bar];
    if (!isValid(a)) return previous;
    return a <= 1 - tolerance(a) ? a * value + (1 - a) * previous : value;
  });
}

// --- from bar to bar, from the mean of the first bars on ---

// In the first window a bar without a value counts as the one before.
double meanOfFirst(Series x, std::size_t start, std::size_t length) {
  double sum = 0;
  float value = 0;
  for (const float each : x.subspan(start, length)) {
    if (isValid(each)) value = each;
    sum += value;
  }
  return sum / double(length);
}

template <typename Step>
void startWithMean(Series x, Line out, std::int32_t length, Step step) {
  const std::size_t start = firstValid(x);
  if (length <= 0 || start + std::size_t(length) > x.size()) return;
  const std::size_t first = start + std::size_t(length) - 1;
  const auto mean = float(meanOfFirst(x, start, std::size_t(length)));
  out[first] = validOrNothing(mean);
  continueFrom(first + 1, mean, x, out, step);
}

// Unlike the exponential form, it needs one more bar after the first window.
void smoothed(CCalcContext&, Block& out, Arguments in) {
  const std::int32_t length = lastWhole(in[1]);
  if (std::int64_t(firstValid(in[0])) + length >= std::int64_t(in[0].size())) return;
  const float n = float(length);
  startWithMean(in[0], out.line(), length,
                [=](std::size_t, float value, float previous) { return (previous * (n - 1) + value) / n; });
}

void smoothedExponential(CCalcContext&, Block& out, Arguments in) {
  const std::int32_t length = lastWhole(in[1]);
  const double share = 2 / (length + 1.0);
  startWithMean(in[0], out.line(), length,
                [=](std::size_t, float value, float previous) { return exponentialStep(value, previous, share); });
}

// --- of a window ---

auto sumsOf(Series x) {
  return WindowTree(x.size(), [=](std::size_t bar) { return valueOrZero(x[bar]); });
}

void simple(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], n = in[1];
  const Line result = out.line();
  const std::size_t start = firstValid(x);
  if (isSameEverywhere(n)) {
    const std::int32_t length = lastWhole(n);
    if (length > 0)
      slideWindow(
          start, x.size(), std::size_t(length), [=](std::size_t bar) { return valueOrZero(x[bar]); },
          [=](std::size_t bar, double sum) { result[bar] = validOrNothing(float(sum * (1.0 / length))); });
    return;
  }
  const auto sums = sumsOf(x);
  for (std::size_t bar = start; bar < x.size(); ++bar) {
    const std::int32_t length = truncated(n[bar]);
    if (length <= 0 || std::size_t(length) > bar - start + 1) continue;
    result[bar] = validOrNothing(float(sums.of(bar, std::size_t(length)) / length));
  }
}

// The oldest bar counts once, the latest as often as there are bars.
void weighted(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const std::int32_t length = lastWhole(in[1]);
  if (length <= 0) return;
  const auto part = [=](std::size_t bar) { return timesBar(valueOrZero(x[bar]), bar); };
  const Line result = out.line();
  const double weights = double(length) * (length + 1.0) / 2;
  slideWindow(firstValid(x), x.size(), std::size_t(length), part, [=](std::size_t bar, const Sums& window) {
    result[bar] = validOrNothing(float((window.products - (int(bar) - length) * window.values) / weights));
  });
}

// Half of the window lies ahead. At both ends of the series it is cut off.
void centred(CCalcContext&, Block& out, Arguments in) {
  const Series n = in[1];
  const std::size_t start = firstValid(in[0]);
  Series x = in[0].subspan(start);
  while (!x.empty() && !isValid(x.back())) x = x.first(x.size() - 1);
  const Line result = out.line().subspan(start);
  const auto count = std::int64_t(x.size());
  const auto windowAt = [&](std::int64_t bar, std::int64_t length) {
    const std::int64_t first = std::max<std::int64_t>(bar - length / 2, 0),
                       end = std::min(bar + (length + 1) / 2, count);
    return x.subspan(std::size_t(first), std::size_t(end - first));
  };
  const auto write = [&](std::int64_t bar, double sum, Series window) {
    result[std::size_t(bar)] = validOrNothing(float(sum / double(window.size())));
  };
  if (isSameEverywhere(n)) {
    // A window of twice as many bars holds all of them, wherever it stands. There are zeros around the series.
    const std::int64_t length = std::min<std::int64_t>(lastWhole(n), 2 * count);
    if (length <= 0) return;
    const std::int64_t behind = length / 2, ahead = length - behind - 1;
    const auto part = [&](std::size_t place) {
      const std::int64_t bar = std::int64_t(place) - behind;
      return bar >= 0 && bar < count ? valueOrZero(x[std::size_t(bar)]) : 0;
    };
    slideWindow(0, std::size_t(behind + count + ahead), std::size_t(length), part, [&](std::size_t place, double sum) {
      const std::int64_t bar = std::int64_t(place) - behind - ahead;
      write(bar, sum, windowAt(bar, length));
    });
    return;
  }
  const auto sums = sumsOf(x);
  for (std::int64_t bar = 0; bar < count; ++bar) {
    const std::int64_t length = truncated(n[start + std::size_t(bar)]);
    if (length <= 0) continue;
    const Series window = windowAt(bar, length);
    write(bar, sums.of(std::size_t(&window.back() - x.data()), window.size()), window);
  }
}

constexpr Function averageFunctions[] = {
    {"MA", "", 0, Shape::two, "简单移动平均", simple},
    {"EMA", "EXPMA", 0, Shape::two, "指数移动平均", exponential},
    {"SMA", "", 0, Shape::three, "移动平均", weightedStep},
    {"MEMA", "", 0, Shape::two, "平滑移动平均", smoothed},
    {"EXPMEMA", "", 0, Shape::two, "指数平滑移动平均", smoothedExponential},
    {"WMA", "", 0, Shape::two, "加权移动平均", weighted},
    {"TMA", "", 0, Shape::three, "移动平均", factorsOfBoth},
    {"AMA", "", 0, Shape::two, "自适应均线", adaptive},
    {"DMA", "", 0, Shape::two, "动态移动平均", dynamic},
    {"XMA", "", 0, Shape::two, "偏移移动平均", centred},
};

}  // namespace

FunctionFamily averages() { return averageFunctions; }

}  // namespace formula
