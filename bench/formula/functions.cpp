// The functions that indicators are made of, over a million bars: those with a window beside loops written by hand, and
// all others with a short and with a long window, which has to cost about the same.
#include <benchmark/benchmark.h>

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "formula/engine/calculation_context.h"
#include "formula/engine/function_table.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/series.h"

using namespace formula;

namespace {

// Times single functions of the function table, five of them beside a plain loop. byHand() and
// add() only register benchmarks; they run at the end of main(), when the registering calls have
// long returned. Loops and functions read the same prices(), and call() fills one block per
// argument and calls the function's body directly, without a formula or the compiler. A function
// with a window is registered for 20 and for 100,000 bars, so a cost that grows with the window
// shows at once.
constexpr std::size_t kBars = 1'000'000, kWindow = 20;

// Prices that wander, as real ones do: no two windows are alike.
const std::vector<float>& prices() {
  static const std::vector<float> all = [] {
    std::vector<float> prices(kBars);
    std::uint32_t noise = 1;
    double price = 100;
    for (float& each : prices) {
      // Starts from a fixed number and wraps at 32 bits, so each run gets the same prices.
      noise = noise * 1664525 + 1013904223;
      // The upper 24 bits make a number from 0 to just below 1, less a half. The pull towards 100
      // keeps the price from drifting away: at 110 it is -0.01, so the step lies between -0.255
      // and 0.245.
      price += (double(noise >> 8) / (1 << 24) - 0.5 + (100 - price) * 0.001) * 0.5;
      // Cuts to two decimals: 100.237 becomes 100.23.
      each = float(int(price * 100)) / 100;
    }
    return prices;
  }();
  return all;
}

// --- by hand ---

void meanByHand(Series x, Line out) {
  double sum = 0;
  for (std::size_t bar = 0; bar < x.size(); ++bar) {
    sum += isValid(x[bar]) ? x[bar] : 0;
    // An invalid price has to count as 0 on leaving as it did on entering, or the sum would be
    // wrong from then on. The divisor stays 20 even so.
    if (bar >= kWindow) sum -= isValid(x[bar - kWindow]) ? x[bar - kWindow] : 0;
    if (bar + 1 >= kWindow) out[bar] = float(sum / double(kWindow));
  }
}

void sumByHand(Series x, Line out) {
  double sum = 0;
  for (std::size_t bar = 0; bar < x.size(); ++bar) {
    sum += isValid(x[bar]) ? x[bar] : 0;
    if (bar >= kWindow) sum -= isValid(x[bar - kWindow]) ? x[bar - kWindow] : 0;
    // Written from the first bar on, with the sum of fewer bars at the start, whereas the mean
    // leaves its first 19 bars alone.
    out[bar] = float(sum);
  }
}

template <auto stays>
void extremeByHand(Series x, Line out) {
  // Holds bars, not values, so that age can be checked. If the first prices are 10, 12, 11, the
  // highest keeps bars 1 and 2; bar 1 leaves at bar 21, and bar 2 leads if nothing has beaten it.
  std::deque<std::size_t> unbeaten;
  for (std::size_t bar = 0; bar < x.size(); ++bar) {
    while (!unbeaten.empty() && !stays(x[unbeaten.back()], x[bar])) unbeaten.pop_back();
    unbeaten.push_back(bar);
    if (unbeaten.front() + kWindow <= bar) unbeaten.pop_front();
    out[bar] = x[unbeaten.front()];
  }
}
// The older price stays only if it leads by the tolerance or more; otherwise the later one takes
// its place, which also lasts longer in the window.
constexpr bool staysHighest(float value, float later) { return value >= later + tolerance(later); }
constexpr bool staysLowest(float value, float later) { return value <= later - tolerance(later); }

void averageByHand(Series x, Line out) {
  // Starting with the first price makes bar 0 come out as itself: (2 + 19) / 21 of it. The series
  // must not be empty.
  float average = x[0];
  for (std::size_t bar = 0; bar < x.size(); ++bar)
    out[bar] = average = float((2.0 * x[bar] + average * (double(kWindow) - 1)) / (double(kWindow) + 1));
}

void byHand(const char* name, void (*loop)(Series, Line)) {
  // Captures by value, as the benchmark runs after this call has returned.
  const auto run = [=](benchmark::State& state) {
    std::vector<float> out(kBars);
    for (auto _ : state) {
      loop(prices(), out);
      benchmark::DoNotOptimize(out.data());
    }
    state.SetItemsProcessed(state.iterations() * int64_t(kBars));
  };
  benchmark::RegisterBenchmark((std::string(name) + " by hand").c_str(), run)->Unit(benchmark::kMillisecond);
}

// --- functions ---

enum Argument { price, condition, window, one };  // a condition holds at every tenth bar

void call(benchmark::State& state, const char* name, const std::vector<Argument>& kinds, float length) {
  std::vector<tag_BarInfo> bars(kBars);
  for (std::size_t bar = 0; bar < kBars; ++bar) {
    bars[bar].close = prices()[bar];
    bars[bar].volume = 100;
  }
  CMainCalcInterface engine;
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars, 0);
  std::vector<BlockPointer> blocks;
  // Plain pointers into what blocks owns. blocks may grow meanwhile, since that moves the owners
  // and not the blocks themselves.
  std::vector<const Block*> arguments;
  for (const Argument kind : kinds) {
    const Line line = blocks.emplace_back(context.AllocOutputLines())->line();
    // Even a constant such as the window is a whole series, with the same number at each bar.
    for (std::size_t bar = 0; bar < kBars; ++bar)
      line[bar] = kind == price       ? prices()[bar]
                  : kind == condition ? float(bar % 10 == 0)
                  : kind == window    ? length
                                      : 1;
    arguments.push_back(blocks.back().get());
  }
  // Used without a check, so each name passed to add() has to be in the table.
  const Function& function = *functionTable().find(name);
  const BlockPointer out = context.AllocOutputLines();
  for (auto _ : state) {
    function.body(context, *out, Arguments(arguments));
    benchmark::DoNotOptimize(out->line().data());
  }
  state.SetItemsProcessed(state.iterations() * int64_t(kBars));
}

void add(const char* name, const std::vector<Argument>& arguments) {
  const bool hasWindow = std::ranges::count(arguments, window) > 0;
  // Without a window there is one run, and its 0 is never read. With one the titles become "MA 20"
  // and "MA 100000".
  for (const float length : hasWindow ? std::vector<float>{kWindow, kBars / 10} : std::vector<float>{0}) {
    const std::string title = name + (hasWindow ? " " + std::to_string(int(length)) : std::string());
    // The list of arguments is copied, as the one written in main() is gone when the benchmark
    // runs.
    const auto run = [=](benchmark::State& state) { call(state, name, arguments, length); };
    benchmark::RegisterBenchmark(title.c_str(), run)->Unit(benchmark::kMillisecond);
  }
}

}  // namespace

int main(int count, char** arguments) {
  byHand("MA 20", meanByHand);
  add("MA", {price, window});
  byHand("SUM 20", sumByHand);
  add("SUM", {price, window});
  byHand("HHV 20", extremeByHand<staysHighest>);
  add("HHV", {price, window});
  byHand("LLV 20", extremeByHand<staysLowest>);
  add("LLV", {price, window});
  byHand("EMA 20", averageByHand);
  add("EMA", {price, window});
  // The order in the braces is the order in which the function gets its arguments; here the last
  // is a series of 1.
  for (const char* name : {"SMA", "TMA"}) add(name, {price, window, one});
  for (const char* name : {"MEMA", "EXPMEMA", "WMA", "XMA", "REF", "REFX", "HHVBARS", "HOD", "LOD", "SUMBARS", "MULAR"})
    add(name, {price, window});
  for (const char* name : {"BARSLASTS", "BARSSINCEN", "EXIST", "EVERY", "COUNT", "FILTER", "FILTERX", "BACKSET"})
    add(name, {condition, window});
  add("LAST", {condition, window, one});
  add("LONGCROSS", {price, price, window});
  add("HHVLLV", {price, one, window, one});
  for (const char* name : {"FINDHIGH", "FINDLOWBARS"}) add(name, {price, one, window, one});
  for (const char* name : {"TOPRANGE", "LOWRANGE", "ABS", "LN", "ROUND"}) add(name, {price});
  for (const char* name : {"CROSS", "MAX"}) add(name, {price, price});
  add("IF", {condition, price, price});
  // With no arguments, the context is all that these get to work from.
  for (const char* name : {"CLOSE", "VOL", "DCLOSE", "DATE"}) add(name, {});
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
