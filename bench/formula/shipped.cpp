// The shipped formulas as charts run them. Each time is that of the middle one of all.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <vector>

#include "formula/engine/storage/formula_store.h"

using namespace formula;

namespace {

// Runs the formulas the engine lists under 0 over made-up daily bars and reports the median time
// of one formula per round. The bars are built before the loop and stay outside the timing.
// timeMiddleFormula holds the loop and the clock and calls back for the work: oneFormula reuses
// one prepared context, while wholePane also pays for a new calculation, its data and its output
// buffers.
std::vector<tag_BarInfo> barsOfDays(std::size_t count) {
  std::vector<tag_BarInfo> bars(count);
  for (std::size_t i = 0; i < count; ++i) {
    tag_BarInfo& bar = bars[i];
    // Twelve months of 28 days make a year of 336 bars, so dates rise without a check of month
    // lengths: bar 335 is 28 December 1990, bar 336 is 1 January 1991.
    bar.year = std::uint16_t(1990 + i / 336);
    bar.month = std::uint8_t(1 + i / 28 % 12);
    bar.day = std::uint8_t(1 + i % 28);
    const double close = 20 + 5 * std::sin(double(i) / 50) + std::sin(double(i) * 1.7);
    bar.close = float(close);
    bar.open = float(close + 0.3 * std::sin(double(i) * 2.3));
    bar.high = std::max<float>(bar.open, bar.close) + 0.1f;
    bar.low = std::min<float>(bar.open, bar.close) - 0.1f;
    bar.volume = float(10000 + 37 * i % 5000);
    bar.amount = bar.volume * bar.close;
  }
  return bars;
}

// `run(number, lines)` computes one formula.
template <typename Run>
void timeMiddleFormula(benchmark::State& state, CMainCalcInterface& engine, Run run) {
  for (auto _ : state) {
    std::vector<double> seconds;
    for (int number = 0; number < engine.GetFormulaCount(0); ++number) {
      const auto start = std::chrono::steady_clock::now();
      run(number, std::size_t(engine.GetFormula(0, number)->nLineNum()));
      seconds.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    // Index 2 for 5 times and also for 4, where it is the upper of the two in the middle.
    // nth_element puts the right value there without a full sort.
    const auto middle = seconds.begin() + std::ssize(seconds) / 2;
    std::ranges::nth_element(seconds, middle);
    state.SetIterationTime(*middle);
  }
}

void oneFormula(benchmark::State& state) {
  CMainCalcInterface engine;
  engine.Init(VYR_HOME "/syscfg", "");
  const std::vector<tag_BarInfo> bars = barsOfDays(std::size_t(state.range(0)));
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars, 0);
  timeMiddleFormula(state, engine, [&](int number, std::size_t lines) {
    std::vector<BlockPointer> blocks(lines);
    benchmark::DoNotOptimize(context.CalcFormula(0, number, blocks));
  });
}

// In a chart that was just opened.
void wholePane(benchmark::State& state) {
  CMainCalcInterface engine;
  engine.Init(VYR_HOME "/syscfg", "");
  const std::vector<tag_BarInfo> bars = barsOfDays(std::size_t(state.range(0)));
  timeMiddleFormula(state, engine, [&](int number, std::size_t lines) {
    const auto calculation = engine.NewIndexCalc();
    calculation->SetData("600000", 1, period::day, bars, 0);
    std::vector<OutputBuffer> buffers(lines);
    for (OutputBuffer& buffer : buffers) buffer = calculation->GetOutLineBuf(bars.size());
    benchmark::DoNotOptimize(calculation->Calc(0, number, buffers));
    // The buffers go back to the calculation they came from before it ends with the lambda; this
    // is timed too.
    for (const OutputBuffer& buffer : buffers) calculation->ReleaseOutLineBuf(buffer);
  });
}

}  // namespace

// UseManualTime makes the library take the value given to SetIterationTime; otherwise it would
// report a whole round of formulas.
BENCHMARK(oneFormula)->Arg(1000)->Arg(24'000)->Arg(1'000'000)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(wholePane)->Arg(1000)->Arg(24'000)->Arg(1'000'000)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_MAIN();
