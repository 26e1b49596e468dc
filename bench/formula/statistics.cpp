// Statistics over a million bars, with a short and with a long window, beside a standard deviation written by hand; and
// the costs of a share's holders over 5,000 bars.
#include <benchmark/benchmark.h>

#include <cmath>
#include <cstring>
#include <string>
#include <vector>

#include "formula/engine/calculation_context.h"
#include "formula/engine/function_table.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/series.h"

using namespace formula;

namespace {

// Measures single functions of the formula engine by calling their bodies directly, without a
// formula around them. add registers one function with its arguments and a number of bars; when
// the benchmark runs, callFunction builds the bars, a context and one block per argument, then
// repeats the call into the same output block. deviationByHand does a 20-bar deviation in a plain
// loop over the same kind of bars, as the yardstick for STD.
constexpr std::size_t kManyBars = 1'000'000, kChartBars = 5'000;
// Found again with ==, so it must be a value that equals itself, which a NaN would not.
constexpr float kClose = kInvalid;  // as an argument: the close of each bar, not a number

// Closes climb by about 20 over 1,000 bars and then fall back, with a ripple of up to 1.2 on top.
// High and low lie 0.1 to 0.3 away from the close, so low < close < high holds.
std::vector<tag_BarInfo> makeBars(std::size_t count) {
  std::vector<tag_BarInfo> bars(count);
  for (std::size_t i = 0; i < count; ++i) {
    bars[i].close = 10 + 0.1f * float(7 * i % 13) + float(i % 1000) * 0.02f;
    bars[i].high = bars[i].close + 0.1f * float(1 + i % 3);
    bars[i].low = bars[i].close - 0.1f * float(1 + (i + 1) % 3);
    bars[i].volume = float(100000 + 1000 * (i % 17));
  }
  return bars;
}

// Keeps two running sums, so the cost of a bar does not depend on the window. The first 19 results
// stay kInvalid because their window is not full.
void deviationByHand(benchmark::State& state) {
  constexpr std::size_t window = 20;
  std::vector<float> closes, deviations(kManyBars, kInvalid);
  for (const tag_BarInfo& bar : makeBars(kManyBars)) closes.push_back(bar.close);
  for (auto _ : state) {
    double sum = 0, squares = 0;
    for (std::size_t i = 0; i < closes.size(); ++i) {
      // An invalid close counts as 0. The same rule applies when the bar leaves the window, or the
      // sums would drift.
      const double close = isValid(closes[i]) ? closes[i] : 0;
      sum += close;
      squares += close * close;
      if (i >= window) {
        const double gone = isValid(closes[i - window]) ? closes[i - window] : 0;
        sum -= gone;
        squares -= gone * gone;
      }
      // The sample variance from the sums. Ten closes of 10 and ten of 12 give sum 220 and squares
      // 2440, so (48800 - 48400) / 380 = 1.05. Rounding can push a flat window slightly below
      // zero, hence the max before the root.
      const double variance = (squares * window - sum * sum) / ((window - 1) * window);
      if (i + 1 >= window) deviations[i] = float(std::sqrt(std::max(variance, 0.0)));
    }
    benchmark::DoNotOptimize(deviations.data());
  }
  state.SetItemsProcessed(state.iterations() * int64_t(kManyBars));
}

void callFunction(benchmark::State& state, const std::string& name, const std::vector<float>& numbers,
                  std::size_t count) {
  const std::vector<tag_BarInfo> bars = makeBars(count);
  CMainCalcInterface engine;
  // Answers questions for capital by writing the share count at byte 8 of each 12-byte record: 24
  // bytes get it at 8 and 20. For other data the buffer stays as it came.
  engine.SetDataCallbacks(
      [](const DataQuestion& question, std::span<std::byte> records) {
        const float shares = 10'000'000;
        for (std::size_t at = 8; question.dataType == data::capital && at < records.size(); at += 12)
          std::memcpy(records.data() + at, &shares, sizeof shares);
        return question.count;
      },
      {}, {}, {});
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars, 0);
  std::vector<BlockPointer> blocks;
  // Plain pointers into what `blocks` owns, so `blocks` has to live until the last call of the
  // function.
  std::vector<const Block*> arguments;
  for (const float number : numbers) {
    const Line line = blocks.emplace_back(context.AllocOutputLines())->line();
    // A constant argument becomes a line with the same number at each bar.
    for (std::size_t i = 0; i < count; ++i) line[i] = number == kClose ? bars[i].close : number;
    arguments.push_back(blocks.back().get());
  }
  const Function& function = *functionTable().find(name);
  const BlockPointer out = context.AllocOutputLines();
  for (auto _ : state) {
    function.body(context, *out, Arguments(arguments));
    benchmark::DoNotOptimize(out->line().data());
  }
  state.SetItemsProcessed(state.iterations() * int64_t(count));
}

void add(const std::string& name, const std::vector<float>& numbers, std::size_t bars) {
  std::string title = name;
  for (const float number : numbers) title += number == kClose ? " CLOSE" : " " + std::to_string(int(number));
  // Captures by value, because the benchmark runs from main long after add has returned and its
  // references have ended.
  const auto run = [=](benchmark::State& state) { callFunction(state, name, numbers, bars); };
  benchmark::RegisterBenchmark(title.c_str(), run)->Unit(benchmark::kMillisecond);
}

}  // namespace

int main(int count, char** arguments) {
  benchmark::RegisterBenchmark("STD 20 by hand", deviationByHand)->Unit(benchmark::kMillisecond);
  // Two windows a thousandfold apart: a function with running sums takes about the same time for
  // both, one that walks its window again for each bar does not.
  for (const float window : {20.0f, 20'000.0f}) {
    for (const char* name : {"STD", "VARP", "AVEDEV", "DEVSQ", "SLOPE", "STDDEV"})
      add(name, {kClose, window}, kManyBars);
    for (const char* name : {"COVAR", "RELATE", "BETAEX"}) add(name, {kClose, kClose, window}, kManyBars);
  }
  add("ZIG", {kClose, 5}, kManyBars);
  add("SAR", {10, 2, 20}, kManyBars);
  add("WINNER", {kClose}, kChartBars);
  add("COST", {50}, kChartBars);
  add("COSTEX", {kClose, 10}, kChartBars);
  add("PWINNER", {20, kClose}, kChartBars);
  add("LWINNER", {20, kClose}, kChartBars);
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
