// Calls function bodies over small series, and makes bars for them.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "formula/engine/calculation_context.h"
#include "formula/engine/function_table.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/series.h"

namespace formula::test {

using Values = std::vector<float>;

// "no value" in expected series and in arguments.
constexpr float none = kInvalid;

inline void expectNear(const Values& values, const Values& expected, const std::string& what) {
  ASSERT_EQ(values.size(), expected.size()) << what;
  for (std::size_t bar = 0; bar < values.size(); ++bar)
    EXPECT_NEAR(values[bar], expected[bar], std::abs(expected[bar]) * 1e-5 + 5e-5) << what << " bar " << bar;
}

// Daily bars of one price each, from 1 January 2024 on.
inline std::vector<tag_BarInfo> dailyBars(const Values& closes) {
  std::vector<tag_BarInfo> bars;
  for (const float close : closes) {
    tag_BarInfo bar{.year = 2024, .month = 1, .day = std::uint8_t(1 + bars.size())};
    bar.open = bar.high = bar.low = bar.close = close;
    bar.volume = 100;
    bars.push_back(bar);
  }
  return bars;
}

// An engine with a security, and calls of single functions.
struct Calculation {
  CMainCalcInterface engine;
  CCalcContext context{engine};
  std::vector<tag_BarInfo> bars;

  explicit Calculation(std::vector<tag_BarInfo> given, int period = period::day, std::string_view code = "600000",
                       int setcode = 1)
      : bars(std::move(given)) {
    context.PrepareStock(code, setcode, period, bars, 0);
  }
  explicit Calculation(const Values& closes) : Calculation(dailyBars(closes)) {}

  // The function over arguments as long as the bars; a single number stands for a whole series.
  Values call(std::string_view name, const std::vector<Values>& arguments = {}, int line = 0) {
    const Function& function = *functionTable().find(name);
    std::vector<BlockPointer> blocks;
    std::vector<const Block*> operands;
    for (const Values& argument : arguments) {
      const BlockPointer block = blocks.emplace_back(context.AllocOutputLines());
      if (argument.size() == 1)
        std::ranges::fill(block->line(), argument[0]);
      else
        std::ranges::copy(argument, block->line().begin());
      block->isNumber = argument.size() == 1;
      operands.push_back(block.get());
    }
    const BlockPointer out = context.AllocOutputLines(factsOf(function.shape).lines);
    function.body(context, *out, Arguments(operands));
    const Series result = out->line(line);
    return {result.begin(), result.end()};
  }
};

// Compiles a formula and gives its lines over the bars, empty where the run ended before it.
inline std::vector<Values> runFormula(CMainCalcInterface& engine, tag_INDEXINFO& record,
                                      const std::vector<tag_BarInfo>& bars, int periodCode = period::day,
                                      std::string_view code = "600000", int setcode = 1) {
  if (!engine.CompileFormula(record)) return {};
  CCalcContext context(engine);
  context.PrepareStock(code, setcode, periodCode, bars, 0);
  std::vector<BlockPointer> blocks(CCalcContext::kMostLines);
  std::vector<Values> lines;
  for (int i = 0, count = context.CalcFormula(record, blocks); i < count; ++i)
    lines.push_back(blocks[std::size_t(i)]
                        ? Values(blocks[std::size_t(i)]->line().begin(), blocks[std::size_t(i)]->line().end())
                        : Values());
  return lines;
}

}  // namespace formula::test
