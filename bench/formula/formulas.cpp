// Compiled formulas over a million bars, each beside a loop that somebody wrote by hand for it, and the compiler.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <string>
#include <vector>

#include "formula/engine/calculation_context.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/series.h"

using namespace formula;

namespace {

// Runs four indicators as C++ loops and as formulas over the same bars, so that the difference
// shows what the engine costs. byHand() calls a loop that fills lines allocated beforehand;
// asFormula() compiles and prepares first and times CalcFormula() alone, and compile() times the
// compiler. The loops are put together from RunningAverage and Extreme, which carry their state
// from bar to bar and so have to be made anew for each pass.
constexpr std::size_t kBars = 1'000'000;
using Lines = std::array<std::vector<float>, 3>;

const std::vector<tag_BarInfo>& bars() {
  static const std::vector<tag_BarInfo> all = [] {
    std::vector<tag_BarInfo> bars(kBars);
    for (std::size_t i = 0; i < kBars; ++i) {
      // For bar 1 this gives 10 + 0.7 + 0.02 = 10.72, with a high of 10.82 and a low of 10.57.
      // High and low are at least about 0.15 apart on every bar, which kdj() needs, as it divides
      // by such a range.
      bars[i].close = 10 + 0.1f * float(7 * i % 13) + float(i % 1000) * 0.02f;
      bars[i].high = bars[i].close + 0.05f * float(1 + i % 3);
      bars[i].low = bars[i].close - 0.05f * float(1 + (i + 1) % 3);
    }
    return bars;
  }();
  return all;
}

// --- by hand ---

// An average that goes on from bar to bar; a bar without a value repeats the one before.
struct RunningAverage {
  double weight, rest, divisor;
  float last = kInvalid;

  // The first valid value starts the average as it is; until then the invalid one is handed on.
  // With ema(12), a last average of 10 and a value of 23 give (2 * 23 + 10 * 11) / 13 = 12.
  float next(float value) {
    if (!isValid(last)) return last = value;
    return isValid(value) ? last = float((weight * value + last * rest) / divisor) : last;
  }
};
// Here and in sma() the weight and the rest add up to the divisor, so a constant price stays what
// it is.
RunningAverage ema(int n) { return {2, double(n - 1), double(n + 1)}; }
RunningAverage sma(int n) { return {1, double(n - 1), double(n)}; }

void macd(Lines& out) {
  RunningAverage fast = ema(12), slow = ema(26), middle = ema(9);
  for (std::size_t i = 0; i < kBars; ++i) {
    const float close = bars()[i].close;
    out[0][i] = fast.next(close) - slow.next(close);
    // Averages the difference just written, so the order of these lines matters. On bar 0 both
    // averages equal the close and all three lines are 0.
    out[1][i] = middle.next(out[0][i]);
    out[2][i] = (out[0][i] - out[1][i]) * 2;
  }
}

// The highest or lowest of the last bars: candidates that a later one beats are dropped.
template <typename Better>
struct Extreme {
  std::size_t window;
  std::deque<std::pair<std::size_t, float>> candidates = {};

  // The candidates get strictly worse from front to back, so the front is the answer. For the
  // highest, 5, 3, 4 leave 5 and 4: the 3 is older and lower than the 4 and can't win again. An
  // equal value gives way to the later one. Each bar enters once and leaves at most once, so the
  // cost doesn't grow with the window.
  float next(std::size_t bar, float value) {
    while (!candidates.empty() && !Better()(candidates.back().second, value)) candidates.pop_back();
    candidates.emplace_back(bar, value);
    // With a window of 9, bar 0 leaves at bar 9. One check is enough, as no more than one bar gets
    // too old at each step.
    if (candidates.front().first + window <= bar) candidates.pop_front();
    return candidates.front().second;
  }
};

void kdj(Lines& out) {
  Extreme<std::greater<float>> highest{9};
  Extreme<std::less<float>> lowest{9};
  RunningAverage k = sma(3), d = sma(3);
  for (std::size_t i = 0; i < kBars; ++i) {
    const float high = highest.next(i, bars()[i].high), low = lowest.next(i, bars()[i].low);
    out[0][i] = k.next((bars()[i].close - low) / (high - low) * 100);
    out[1][i] = d.next(out[0][i]);
    out[2][i] = 3 * out[0][i] - 2 * out[1][i];
  }
}

void rsi(Lines& out) {
  // The copy gives the changes averages of their own, with the same lengths and nothing in them
  // yet.
  std::array<RunningAverage, 3> gains = {sma(6), sma(12), sma(24)}, changes = gains;
  // A change needs a bar before it, so bar 0 keeps the 0 from resize(). On bar 1 gain and change
  // are the same, and all three lines give 100.
  for (std::size_t i = 1; i < kBars; ++i) {
    const float change = bars()[i].close - bars()[i - 1].close;
    for (std::size_t line = 0; line < 3; ++line)
      out[line][i] = gains[line].next(std::max(change, 0.0f)) / changes[line].next(std::abs(change)) * 100;
  }
}

void boll(Lines& out) {
  constexpr std::size_t window = 20;
  double sum = 0, squares = 0;
  for (std::size_t i = 0; i < kBars; ++i) {
    const double close = bars()[i].close;
    sum += close;
    squares += close * close;
    // Only the bar that falls out is subtracted, at bar 20 that is bar 0, so the cost doesn't
    // depend on the window. The sums are double to keep the rounding of a million steps small.
    if (i >= window) {
      const double gone = bars()[i - window].close;
      sum -= gone;
      squares -= gone * gone;
    }
    if (i + 1 < window) continue;
    // The squared deviations are the sum of squares less sum * mean. Ten closes of 9 and ten of 11
    // give 2020 - 200 * 10 = 20, and the root of 20 / 19 is about 1.03. Rounding can push a flat
    // window just below 0, where the root would be no number, hence the max().
    const double mean = sum / window, deviation = std::sqrt(std::max(squares - sum * mean, 0.0) / (window - 1));
    out[0][i] = float(mean);
    out[1][i] = float(mean + 2 * deviation);
    out[2][i] = float(mean - 2 * deviation);
  }
}

void byHand(benchmark::State& state, void (*indicator)(Lines&)) {
  Lines lines;
  for (std::vector<float>& line : lines) line.resize(kBars);
  for (auto _ : state) {
    indicator(lines);
    benchmark::DoNotOptimize(lines[2].data());
  }
  state.SetItemsProcessed(int64_t(state.iterations()) * int64_t(kBars));
}

// --- as formulas ---

constexpr const char* kMacd = "DIF:EMA(CLOSE,12)-EMA(CLOSE,26);DEA:EMA(DIF,9);MACD:(DIF-DEA)*2;";
// kdj() writes K, D and J in this order; RSV is only a step on the way and has no line there.
constexpr const char* kKdj =
    "RSV:=(CLOSE-LLV(LOW,9))/(HHV(HIGH,9)-LLV(LOW,9))*100;K:SMA(RSV,3,1);D:SMA(K,3,1);J:3*K-2*D;";
constexpr const char* kRsi =
    "LC:=REF(CLOSE,1);R1:SMA(MAX(CLOSE-LC,0),6,1)/SMA(ABS(CLOSE-LC),6,1)*100;"
    "R2:SMA(MAX(CLOSE-LC,0),12,1)/SMA(ABS(CLOSE-LC),12,1)*100;R3:SMA(MAX(CLOSE-LC,0),24,1)/"
    "SMA(ABS(CLOSE-LC),24,1)*100;";
constexpr const char* kBoll = "MID:MA(CLOSE,20);UPPER:MID+2*STD(CLOSE,20);LOWER:MID-2*STD(CLOSE,20);";

void asFormula(benchmark::State& state, const char* source) {
  CMainCalcInterface engine;
  tag_INDEXINFO record;
  record.lpszDefTxt = source;
  // A source that doesn't compile ends the benchmark with the compiler's own message.
  if (!engine.CompileFormula(record)) return state.SkipWithError(engine.GetCompileError().detail.ToUTF8().c_str());
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars(), 0);
  // Room for the most lines that a formula can have, so the same code serves each source.
  std::vector<BlockPointer> lines(CCalcContext::kMostLines);
  for (auto _ : state) benchmark::DoNotOptimize(context.CalcFormula(record, lines));
  state.SetItemsProcessed(int64_t(state.iterations()) * int64_t(kBars));
}

void compile(benchmark::State& state) {
  CMainCalcInterface engine;
  tag_INDEXINFO record;
  record.lpszDefTxt = kRsi;
  for (auto _ : state) benchmark::DoNotOptimize(engine.CompileFormula(record));
  // The rate is in characters of source text, not in bars as above.
  state.SetBytesProcessed(int64_t(state.iterations()) * record.lpszDefTxt.GetLength());
}

}  // namespace

// Benchmarks run in the order of these lines, so each loop is printed right above its formula.
BENCHMARK_CAPTURE(byHand, MACD, macd)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(asFormula, MACD, kMacd)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(byHand, KDJ, kdj)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(asFormula, KDJ, kKdj)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(byHand, RSI, rsi)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(asFormula, RSI, kRsi)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(byHand, BOLL, boll)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(asFormula, BOLL, kBoll)->Unit(benchmark::kMillisecond);
BENCHMARK(compile);
BENCHMARK_MAIN();
