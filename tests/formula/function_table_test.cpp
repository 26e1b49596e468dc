// What holds for every function of the language, whatever a formula gives it.
#include <gtest/gtest.h>

#include <bit>
#include <random>

#include "formula/functions/families.h"
#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

// A seed fixes the whole sequence, as the standard lays down the output of `std::mt19937`. The
// tests seed with the round's number, so a round that fails can be run again with the same input.
class Noise {
 public:
  explicit Noise(std::uint32_t seed) : next_(seed) {}

  // Gives 0 to end - 1. `end` must be positive, since 0 would divide by zero.
  int below(int end) { return int(next_() % std::uint32_t(end)); }
  float ordinary() { return float(below(10000)) / 10000; }

  // Random numbers of every size, with those at which functions change their behaviour.
  float wild() {
    // 2147483648 is 2^31, one more than the largest 32-bit int, and 3e38 lies so near the largest
    // float that doubling it overflows.
    constexpr float special[] = {
        0, 1, -1, 2, 5, 20, 499, 500, 501, 0.5f, 1e-6f, 1e12f, -1e12f, 3e38f, 2147483648.0f, 1040229, 93000};
    // Of twelve draws, one each gives a gap, a NaN and an infinity, three give a special number,
    // and six fall through to the default, which ranges from -10 to just under 30.
    switch (below(12)) {
      case 0: return kInvalid;
      case 1: return std::numeric_limits<float>::quiet_NaN();
      case 2: return std::numeric_limits<float>::infinity() * (below(2) ? 1.0f : -1.0f);
      case 3:
      case 4:
      case 5: return special[below(std::size(special))];
      default: return ordinary() * 40 - 10;
    }
  }

  // About three bytes in four become 0, so that small numbers, short texts and empty fields turn
  // up beside garbage.
  void fill(std::span<std::byte> bytes) {
    for (std::byte& byte : bytes) byte = std::byte(below(4) ? 0 : below(256));
  }

 private:
  std::mt19937 next_;
};

// The dates follow no order and need not exist: month runs from 0 to 13, day from 0 to 32, hour
// from 0 to 24. Prices may be gaps, NaN or infinite, and a high may lie below its low.
std::vector<tag_BarInfo> wildBars(Noise& noise, int count) {
  std::vector<tag_BarInfo> bars = dailyBars(Values(std::size_t(count), 10));
  for (tag_BarInfo& bar : bars) {
    bar = {.year = std::uint16_t(2020 + noise.below(3)),
           .month = std::uint8_t(noise.below(14)),
           .day = std::uint8_t(noise.below(33)),
           .hour = std::uint8_t(noise.below(25))};
    bar.open = noise.wild();
    bar.high = noise.wild();
    bar.low = noise.wild();
    bar.close = noise.wild();
    bar.amount = noise.wild();
    bar.volume = noise.wild();
    bar.extra = noise.wild();
  }
  return bars;
}

// A chart that answers everything with noise, and with wrong counts.
DataCallback noisyChart(Noise& noise) {
  // The callback keeps a reference, so `noise` must outlive the calculation that it is set on. One
  // answer in four claims between -1000 and 999 records, whatever was asked for.
  return [&noise](const DataQuestion& question, std::span<std::byte> records) {
    noise.fill(records);
    return noise.below(4) ? question.count : noise.below(2000) - 1000;
  };
}

struct Call {
  std::vector<BlockPointer> arguments;
  BlockPointer out;

  // `fill` stands in the block before: only operators see it.
  void run(CCalcContext& context, const Function& function, float fill) {
    // These are bare pointers. The blocks stay alive because `arguments` owns them for the whole
    // call.
    std::vector<const Block*> operands;
    for (const BlockPointer& argument : arguments) operands.push_back(argument.get());
    out = context.AllocOutputLines(factsOf(function.shape).lines);
    if (function.shape >= Shape::operation) std::ranges::fill(out->all(), fill);
    function.body(context, *out, Arguments(operands));
  }
};

// Comparing bits lets a NaN equal itself and tells 0 from -0, neither of which == on floats would
// do.
bool isSameBits(Series a, Series b) {
  return std::ranges::equal(a, b, {}, std::bit_cast<std::uint32_t, float>, std::bit_cast<std::uint32_t, float>);
}

// Calls every function over arguments that `fill(function, argument, line)` makes; `check` sees each result.
template <typename Fill, typename Check>
void callAll(Calculation& calculation, Fill fill, Check check) {
  for (const FunctionFamily& family : allFamilies())
    for (const Function& function : family) {
      // An entry without a body has nothing to call, though its name still counts in
      // HasEveryNameOnce.
      if (!function.body) continue;
      Call call;
      // Copies of the arguments, taken before the call, since a function that wrote into its input
      // would spoil a block that other parts of a formula may still read.
      std::vector<Values> before;
      for (int i = 0; i < factsOf(function.shape).arguments; ++i) {
        fill(call.arguments.emplace_back(calculation.context.AllocOutputLines())->line());
        before.emplace_back(call.arguments.back()->line().begin(), call.arguments.back()->line().end());
      }
      call.run(calculation.context, function, 7);
      for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_TRUE(isSameBits(before[i], call.arguments[i]->line())) << function.name << " changes argument " << i;
      check(function, call);
      // The context is shared by the whole run, so a function that sets one of these flags would
      // otherwise affect the functions called after it.
      calculation.context.bAbort = calculation.context.bSkipRest = calculation.context.bOther = false;
    }
}

}  // namespace

TEST(FunctionTable, HasEveryNameOnce) {
  // Names and aliases go into one list, so an alias that equals another function's name is found
  // too. Sorting brings equal names side by side for `adjacent_find`.
  std::vector<std::string_view> names;
  for (const FunctionFamily& family : allFamilies())
    for (const Function& function : family)
      for (const std::string_view name : {function.name, function.alias})
        if (!name.empty()) names.push_back(name);
  std::ranges::sort(names);
  const auto twice = std::ranges::adjacent_find(names);
  // `*twice` is evaluated when the check fails, and then it points at a real name, not at the end.
  EXPECT_EQ(twice, names.end()) << *twice;
}

TEST(FunctionTable, EndsInNumbersWhateverTheArgumentsAre) {
  for (const int count : {0, 1, 2, 500})
    for (std::uint32_t round = 0; round < 12; ++round) {
      // The round picks everything else. Round 7, for example, takes the weekly period (7 / 3 =
      // 2), the security 00700 (7 % 4 = 3), a noisy chart (7 is odd) and 1 as the last argument of
      // PrepareStock.
      Noise noise(round);
      constexpr int periods[] = {period::day, period::minutes5, period::week, period::severalMinutes};
      const std::pair<const char*, int> securities[] = {{"600000", 1}, {"300001", 0}, {"IF2401", 47}, {"00700", 31}};
      const auto [code, setcode] = securities[round % 4];
      Calculation calculation(wildBars(noise, count), periods[round / 3], code, setcode);
      if (round % 2) calculation.engine.SetDataCallbacks(noisyChart(noise), {}, {}, {});
      calculation.context.PrepareStock(code, setcode, periods[round / 3], calculation.bars, int(round % 3));
      // About half of the arguments hold one number on every bar, as a constant does. The others
      // begin with 0 to 19 gaps, as the result of a moving average might, and go on with noise.
      const auto fill = [&](Line line) {
        const float same = noise.wild();
        const bool isNumber = noise.below(2);
        const int leading = noise.below(20);
        for (int bar = 0; bar < count; ++bar)
          line[std::size_t(bar)] = isNumber ? same : bar < leading ? kInvalid : noise.wild();
      };
      callAll(calculation, fill, [&](const Function& function, Call& call) {
        // A copy, because the second run below puts a new block in `call.out`. A gap passes the
        // check for finite values; NaN and infinity don't.
        const Values values(call.out->all().begin(), call.out->all().end());
        EXPECT_TRUE(std::ranges::all_of(values, [](float value) { return std::isfinite(value); }))
            << function.name << ", " << count << " bars, round " << round;
        if (function.shape < Shape::operation) return;
        // The first run found 7 in the block, this one finds gaps. A bar that the operator doesn't
        // write would keep 7 once and a gap once, and so differ.
        call.run(calculation.context, function, kInvalid);
        EXPECT_TRUE(isSameBits(values, call.out->all())) << function.name << " leaves what stood in its block";
      });
    }
}

// A gap that is taken for a number shows as a huge one.
TEST(FunctionTable, TakesNoGapForANumber) {
  for (std::uint32_t round = 0; round < 20; ++round) {
    Noise noise(round);
    Values closes(200);
    for (float& close : closes) close = 1 + noise.ordinary();
    Calculation calculation(closes);
    const auto fill = [&](Line line) {
      // The numbers given stay below 10, so a valid result of 1e20 or more points to a gap that
      // went into the arithmetic.
      const float same = noise.below(2) ? float(noise.below(10)) : noise.ordinary();
      const bool isNumber = noise.below(2);
      for (float& value : line) value = isNumber ? same : noise.below(10) ? noise.ordinary() : kInvalid;
    };
    callAll(calculation, fill, [&](const Function& function, const Call& call) {
      if (function.name == "AMA" || function.name == "TMA" || function.name == "MULAR") return;  // may grow without end
      EXPECT_TRUE(
          std::ranges::all_of(call.out->all(), [](float value) { return !isValid(value) || std::abs(value) < 1e20f; }))
          << function.name << ", round " << round;
    });
  }
}
