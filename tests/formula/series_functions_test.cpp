// Averages, conditions, windows, references and arithmetic, each by the cases that tell how it counts and rounds.
#include <gtest/gtest.h>

#include <random>

#include "formula/support/calculation.h"
#include "securities/price_limits.h"

using namespace formula;
using namespace formula::test;

namespace {

// An argument of more than one number must be as long as the expected values, because it is copied
// into a line of that length.
struct Case {
  const char* name;
  std::vector<Values> arguments;
  Values expected;
};

// Calls each function over as many bars as it has expected values.
void check(std::initializer_list<Case> cases) {
  for (const Case& each : cases) {
    // These bars matter to functions that read the chart itself. They are dated from 1 January
    // 2024, so 1240102 in a case means the second bar.
    Calculation calculation(Values(each.expected.size(), 10));
    const Values values = calculation.call(each.name, each.arguments);
    for (std::size_t bar = 0; bar < values.size(); ++bar) {
      const float expected = each.expected[bar];
      // A missing value must match exactly, while others get a margin that grows with their size.
      EXPECT_NEAR(values[bar], expected, isValid(expected) ? std::abs(expected) * 1e-6f + 1e-6f : 0)
          << each.name << " of " << testing::PrintToString(each.arguments) << " at bar " << bar;
    }
  }
}

const Values closes = {10, 11, 12, 11, 11, 13, 12, 14, 13, 15};

}  // namespace

TEST(Averages, StartAndGoOnAsTheyAreKnown) {
  // A gap after the first value counts as 0 in MA: over 4 and none the mean is 4 / 2 = 2. EMA
  // keeps its last result there, and weighs with 2 / (n + 1), so n = 3 takes 10 and 11 to 10.5.
  // MEMA starts from the plain mean of n bars. XMA centres its window and divides by the bars
  // there are: at bar 4 of {1, 2, 3, 4, 5, 9} it is (3 + 4 + 5 + 9) / 4 = 5.25.
  check({
      {"MA", {{1, 2, 3, 4, 6}, {3}}, {none, none, 2, 3, 13 / 3.0f}},
      {"MA", {{none, 2, 4, none, 6}, {2}}, {none, none, 3, 2, 3}},
      {"MA", {{1, 2, 3, 4, 6}, {1, 2, 0, 3, 9}}, {1, 1.5f, none, 3, none}},
      {"EMA",
       {closes, {3}},
       {10, 10.5f, 11.25f, 11.125f, 11.0625f, 12.03125f, 12.015625f, 13.0078125f, 13.00390625f, 14.001953125f}},
      {"EMA", {{none, 4, none, 8}, {3}}, {none, 4, 4, 6}},
      {"EMA", {{1, 2, 3}, {0}}, {1, 2, 3}},
      {"SMA", {{4, 8, none, 8}, {4}, {1}}, {4, 5, 5, 5.75f}},
      {"SMA", {{1, 2}, {3}, {3}}, {none, none}},
      {"MEMA", {{1, 2, 3, 6}, {3}}, {none, none, 2, 10 / 3.0f}},
      {"MEMA", {{1, 2, 3}, {3}}, {none, none, none}},
      {"EXPMEMA", {{1, none, 3}, {3}}, {none, none, 5 / 3.0f}},
      {"EXPMEMA", {{1, 2, 3, 6}, {3}}, {none, none, 2, 4}},
      {"WMA", {{1, 2, 3, 4, 8}, {3}}, {none, none, 14 / 6.0f, 20 / 6.0f, 35 / 6.0f}},
      {"TMA", {{1, 2, 3}, {0.5f}, {0.25f}}, {1, 1, 1.25f}},
      {"AMA", {{1, 2, none, 3}, {0.5f}}, {1, 1.5f, 1.5f, 2.25f}},
      {"DMA", {{1, 2, 3, 4}, {0.5f, 0.5f, 1.5f, none}}, {1, 1.5f, 3, 3}},
      {"XMA", {{1, 2, 3, 4, 5, 9}, {5}}, {2, 2.5f, 3, 4.6f, 5.25f, 6}},
      {"XMA", {{none, 2, 3, 4, 5, none}, {4}}, {none, 2.5f, 3, 3.5f, 4, none}},
      {"XMA", {{1, 2, 3, 4}, {4, 100, 1, 0}}, {1.5f, 2.5f, 3, none}},
  });
}

TEST(Conditions, HoldOverBars) {
  // EXISTR looks from its second argument back to its third: with 2 and 1, bar 3 sees bars 1 and
  // 2. A 0 as the second means from the first bar, and a negative third reaches ahead. EVERY gives
  // 0 until its window is full, but LAST gives 1 at bar 0, where it has no bars to test. IF
  // repeats its last result when the condition is missing.
  check({
      {"CROSS", {{1, 2, 2, 3, 1, 3}, {2}}, {0, 0, 0, 1, 0, 1}},
      {"CROSS", {{none, 1, none, 1, 3}, {2}}, {none, 0, 0, 0, 1}},
      {"LONGCROSS", {{1, 1, 1, 3, 1, 3}, {2}, {3}}, {none, 0, 0, 1, 0, 0}},
      {"UPNDAY", {{1, 2, 3, 4, 5}, {3}}, {none, none, 0, 1, 1}},
      {"UPNDAY", {{none, 1, 2, 2}, {1}}, {none, 0, 1, 0}},
      {"DOWNNDAY", {{5, 4, 3, 3, 2, 1}, {2}}, {none, 0, 1, 0, 0, 1}},
      {"NDAY", {{3, 3, 1, 3, 3}, {2}, {2}}, {none, 1, 0, 0, 1}},
      {"EXIST", {{0, 1, 0, 0, none, 0}, {2}}, {0, 1, 1, 0, none, 0}},
      {"EXISTR", {{0, 1, 0, 0, 0}, {2}, {1}}, {0, 0, 1, 1, 0}},
      {"EXISTR", {{0, 0, 0, 1}, {0}, {-2}}, {0, 1, 1, 1}},
      {"EVERY", {{1, 1, 0, 1, 1}, {2}}, {0, 1, 0, 0, 1}},
      {"LAST", {{0, 1, 1, 0, 1}, {2}, {1}}, {1, 0, 0, 1, 0}},
      {"RANGE", {{1, 2, 3}, {1}, {3}}, {0, 1, 0}},
      {"BETWEEN", {{1, 2, 3, 4}, {3}, {1}}, {1, 1, 1, 0}},
      {"NOT", {{none, 0, 2}}, {none, 1, 0}},
      {"IF", {{none, 0, 1, none}, {5}, {6}}, {none, 6, 5, 5}},
      {"IFN", {{0, 1}, {5}, {6}}, {5, 6}},
      {"VALUEWHEN", {{0, 1, 0, 1}, {5, 6, 7, 8}}, {none, 6, 6, 8}},
      {"ISVALID", {{none, 0}}, {0, 1}},
  });
}

TEST(Arithmetic, RoundsAndKeepsToItsDomains) {
  // Input outside the domain, or a result too large for a float, repeats the previous result: 10
  // to the power 40 gives the 8 before it. ACOS of 2 at the first bar has nothing to repeat and is
  // none. ROUND and INTPART lift values just below a step, so 2.497 and 2.99995 both become 3,
  // while FLOOR takes 2.999999 to 2.
  check({
      {"MAX", {{none, 1, 3, none}, {2}}, {none, 2, 3, 2}},
      {"MIN6", {{1, 9}, {2, 9}, {3, 9}, {4, 8}, {5, 9}, {none, 9}}, {none, 8}},
      {"LN", {{0.5f, -1, 1}}, {-0.693147f, -0.693147f, 0}},
      {"ACOS", {{2, 1.000001f, 0}}, {none, 0, 1.570796f}},
      {"SQRT", {{-1, 4, -1}}, {none, 2, 2}},
      {"EXP", {{0, 1, 100}}, {1, 2.718282f, 2.718282f}},
      {"POW", {{2, -8, 10, -2, 0, 0}, {3, 1 / 3.0f, 40, 3, 2, 0}}, {8, 8, 8, -8, 0, 0}},
      {"CEILING", {{3, 3.5f, 2.999999f, -2.5f, -2.999999f}}, {3, 4, 3, -2, -2}},
      {"FLOOR", {{3, 3.5f, 2.999999f, -2.5f, -3}}, {3, 3, 2, -3, -3}},
      {"INTPART", {{2.99995f, -2.5f, 1e12f}}, {3, -2, 1e12f}},
      {"FRACPART", {{2.75f, -2.75f}}, {0.75f, -0.75f}},
      {"ROUND", {{2.497f, 2.49f, -2.5f, none, 1e12f}}, {3, 2, -3, none, 1e12f}},
      {"ROUND2", {{3.14159f, -3.146f}, {2}}, {3.14f, -3.15f}},
      {"ROUND2", {{3.141592f}, {9}}, {3.1416f}},
      {"SIGN", {{2, -2, 0, none}}, {1, -1, 0, none}},
      {"SGN", {{2, -2, 0, none}}, {1, -1, 0, -1}},
      {"MOD", {{7, -8, -7, 3e9f, 5}, {3, 3, 3, 7, 0}}, {1, -1, 0, float(3000000000 % 7), none}},
  });
  const Values random = Calculation(Values(200)).call("RAND", {{3}});
  for (const float number : {1.0f, 2.0f, 3.0f}) EXPECT_TRUE(std::ranges::count(random, number)) << number;
  EXPECT_EQ(std::ranges::count_if(random, [](float x) { return x < 1 || x > 3; }), 0);
}

TEST(References, FindOtherBars) {
  const Values x = {0, 1, 0, 0, 1, 0};
  // A fixed REF distance that reaches before the first bar gives none, but among changing
  // distances the 5 at bar 2 still gives a value; 1.9 counts as 1. BARSLASTS with 2 counts from
  // the last hit but one, or from the only hit so far. BARSSINCEN sees just 3 bars, so at bar 6
  // the hit of bar 3 is gone. DTPRICE rounds 10.05 * 0.9 = 9.045 up to 9.05.
  check({
      {"REF", {{1, 2, 3, 4}, {1}}, {none, 1, 2, 3}},
      {"REF", {{1, 2, 3, 4}, {0, 1.9f, 5, 2}}, {1, 1, 1, 2}},
      {"REFV", {{1, 2, 3, 4}, {2}}, {1, 1, 1, 2}},
      {"REFX", {{1, 2, 3, 4}, {1}}, {2, 3, 4, none}},
      {"REFXV", {{1, 2, 3, 4}, {2}}, {3, 4, 4, 4}},
      {"REFXV", {{1, 2}, {2}}, {1, 1}},
      {"REFDATE", {{1, 2, 3, 4}, {1240102}}, {2, 2, 2, 2}},
      {"REFDATE", {{1, 2}, {1231231}}, {none, none}},
      {"BARSLAST", {x}, {none, 0, 1, 2, 0, 1}},
      {"BARSLASTS", {x, {2}}, {none, 0, 1, 2, 3, 4}},
      {"BARSNEXT", {x}, {1, 0, 2, 1, 0, none}},
      {"BARSSINCE", {x}, {none, 0, 1, 2, 3, 4}},
      {"BARSSINCEN", {{0, 0, 1, 1, 0, 0, 0}, {3}}, {none, none, 0, 1, 2, 2, none}},
      {"BARSLASTCOUNT", {{none, 1, 1, 1, 0, 1}}, {none, none, 1, 2, 0, 1}},
      {"BARSCOUNT", {{none, 5, none, 5}}, {none, 0, 1, 2}},
      {"BARSTATUS", {}, {1, 0, 2}},
      {"BARSTATUS", {}, {1}},
      {"CURRBARSCOUNT", {}, {3, 2, 1}},
      {"ALIGNRIGHT", {{1, none, 2, none}}, {none, none, 1, 2}},
      {"CONST", {{1, 2}}, {2, 2}},
      {"REVERSE", {{none, 2, none}}, {none, -2, none}},
      {"TFILT", {{1, 2, 3, 4}, {1240102}, {0}, {1240103}, {0}}, {none, 2, 3, none}},
      {"TFILT", {{1, 2}, {1240101}, {1025}, {1240101}, {1345}}, {none, none}},
      {"ZTPRICE", {{10, none}, {0.1f}}, {11, none}},
      {"DTPRICE", {{10.05f}, {0.1f}}, {9.05f}},
      {"VYRDLL1", {{1}, {1}, {1}, {1}}, {none}},
  });
}

TEST(Windows, CountTheirBars) {
  const Values x = {3, 5, 5, 2, 1, 4};
  // A fixed length of 0 means all bars since the first. Among changing lengths HHV and SUM still
  // read 0 that way, but COUNT gives 0. Of equal highs the later counts, hence HHVBARS 0 at bar 2.
  // SUMBARS includes the current bar and gives the bar's index if the amount is not reached;
  // SUMBARSX leaves the current bar out and then gives none.
  check({
      {"HHV", {x, {0}}, {3, 5, 5, 5, 5, 5}},
      {"HHV", {x, {2}}, {3, 5, 5, 5, 2, 4}},
      {"HHV", {x, {2, 2, 1, 0, 1, 3}}, {3, 5, 5, 5, 1, 4}},
      {"HHVBARS", {x, {4}}, {0, 0, 0, 1, 2, 3}},
      {"LLV", {{none, 5, none, 2, 4, 4}, {2}}, {none, 5, 5, 2, 2, 4}},
      {"LLVBARS", {{none, 5, none, 2, 4, 4}, {0}}, {none, 0, 1, 0, 1, 2}},
      {"HHVLLV", {x, {0}, {2}, {1}}, {3, 3, 5, 5, 5, 2}},
      {"HHVLLV", {x, {1}, {2}, {1}}, {3, 3, 3, 5, 2, 1}},
      {"HOD", {{3, 5, 5, 2, none, 4}, {3}}, {1, 1, 1, 3, none, 1}},
      {"LOD", {{3, 5, 5, 2, none, 4}, {0}}, {1, 2, 2, 1, none, 3}},
      {"TOPRANGE", {{none, 2, 1, 2, 3}}, {none, 1, 0, 1, 4}},
      {"LOWRANGE", {{none, 2, 1, 2, 0}}, {none, 0, 1, 0, 3}},
      {"FINDHIGH", {x, {0}, {5}, {2}}, {3, 3, 5, 5, 5, 5}},
      {"FINDHIGH", {x, {1}, {2}, {1}}, {none, 3, 5, 5, 5, 2}},
      {"FINDHIGH", {x, {0}, {5}, {0}}, Values(6, none)},
      {"FINDHIGHBARS", {x, {0}, {5}, {1}}, {0, 0, 1, 2, 3, 4}},
      {"FINDLOW", {x, {0}, {3}, {2}}, {3, 5, 5, 5, 2, 2}},
      {"FINDLOWBARS", {x, {0}, {9}, {1}}, {0, 1, 2, 0, 0, 1}},
      {"COUNT", {{none, 1, 0, 1, 1}, {0}}, {0, 1, 1, 2, 3}},
      {"COUNT", {{none, 1, 0, 1, 1}, {2}}, {0, 1, 1, 1, 2}},
      {"COUNT", {{1, 1, 0, 1, 1}, {0, 2, 2, 0, -1}}, {0, 2, 1, 0, 4}},
      {"SUM", {{none, 1, 2, none, 4}, {2}}, {none, 1, 3, 2, 4}},
      {"SUM", {{1, 2, 3}, {0}}, {1, 3, 6}},
      {"SUM", {{1, 2, 3, 4}, {0, 1, 9, 3}}, {1, 2, 6, 9}},
      {"MULAR", {{none, 2, 3, 4}, {0}}, {1, 2, 6, 24}},
      {"MULAR", {{1, 2, 3, 4}, {2}}, {1, 2, 6, 12}},
      {"SUMBARS", {{5, 1, 2, 3}, {3}}, {1, 2, 2, 1}},
      {"SUMBARSX", {{1, 1, 2, 3}, {4}}, {none, none, 2, 1}},
      {"SUMBARS", {{1, 1, 2, 3}, {40}}, {0, 1, 2, 3}},
  });
}

TEST(References, PriceLimitsAreThoseOfTheOrderBook) {
  struct Board {
    const char* code;
    int market;
    float rate;
  };
  // The rate must be the one priceLimit applies by itself for this market and code, since only the
  // chart functions are given it.
  for (const auto& [code, market, rate] : {Board{"600000", 1, 0.1f}, {"300001", 0, 0.2f}, {"430001", 2, 0.3f}}) {
    Values closes;
    // Steps of 7 cents pass through all endings from 00 to 99, so the rounding to a cent is tried
    // on each.
    for (int cent = 101; cent < 100'000; cent += 7) closes.push_back(float(cent) / 100);
    Calculation calculation(dailyBars(closes), period::day, code, market);
    const Values up = calculation.call("ZTPRICE", {closes, {rate}}),
                 down = calculation.call("DTPRICE", {closes, {rate}});
    for (std::size_t i = 0; i < closes.size(); ++i) {
      ASSERT_EQ(up[i], securities::priceLimit(securities::Limit::upper, "", market, code, closes[i], 2)) << closes[i];
      ASSERT_EQ(down[i], securities::priceLimit(securities::Limit::lower, "", market, code, closes[i], 2));
    }
  }
}

// The functions find their bars by shortcuts; these go through every window bar by bar.
TEST(Windows, AgreeWithPlainScans) {
  constexpr int count = 300;
  // Gives the index of the highest bar; a later bar that is equal within the tolerance takes over,
  // as in HHVBARS.
  const auto highest = [](const Values& x, int first, int last) {
    int found = first;
    for (int bar = first; bar <= last; ++bar)
      if (!(x[std::size_t(found)] >= x[std::size_t(bar)] + tolerance(x[std::size_t(bar)]))) found = bar;
    return found;
  };
  std::mt19937 noise(1);
  for (int round = 0; round < 30; ++round) {
    Values x(count), n(count), amounts(count);
    for (std::size_t bar = 0; bar < count; ++bar) {
      x[bar] = float(int(noise() % 9) - 2) + float(noise() % 3) * 6e-6f;  // many are nearly equal
      // Even rounds use one length for all bars, odd rounds draw 1 to 40 for each bar, so fixed
      // and changing windows are both met.
      n[bar] = float(1 + (round % 2 ? noise() % 40 : round));
      amounts[bar] = float(noise() % 30);
    }
    Calculation calculation(x);
    const Values highs = calculation.call("HHVBARS", {x, n}), ranks = calculation.call("HOD", {x, n}),
                 ranges = calculation.call("TOPRANGE", {x}), sums = calculation.call("SUMBARSX", {x, amounts}),
                 seconds = calculation.call("FINDLOW", {x, {1}, n, {2}});
    for (int bar = 0; bar < count; ++bar) {
      const auto at = std::size_t(bar);
      const float value = x[at];
      EXPECT_EQ(highs[at], float(bar - highest(x, std::max(bar + 1 - int(n[at]), 0), bar)));

      int rank = 1;
      // HOD takes a single length, that of the last bar, so the scan uses n.back() even where
      // lengths change.
      for (int each = std::max(bar + 1 - int(n.back()), 0); each < bar; ++each)
        rank += x[std::size_t(each)] >= value + tolerance(value);
      EXPECT_EQ(ranks[at], float(rank));

      // An earlier bar has to be lower by more than 0.00001 to count: a difference of 6e-6 ends
      // the run, one of 12e-6 does not.
      int range = 0;
      while (range < bar && value - x[std::size_t(bar - range - 1)] > 0.00001f) ++range;
      EXPECT_EQ(ranges[at], float(range));

      // Values can be negative, so the sum can fall again; what counts is the first time it
      // reaches the amount.
      double sum = value;
      int bars = 0;
      while (bars < bar && !(amounts[at] < float(sum) + tolerance(float(sum)))) sum += x[std::size_t(bar - ++bars)];
      EXPECT_EQ(sums[at], amounts[at] < float(sum) + tolerance(float(sum)) ? float(bars) : none);

      // FINDLOW starts one bar back here, so bar 0 has no window. With a single earlier bar, that
      // bar also stands for the second lowest.
      if (bar == 0) continue;
      Values window(x.begin() + std::max(bar - int(n[at]), 0), x.begin() + bar);
      std::ranges::sort(window);
      EXPECT_EQ(seconds[at], window[std::min<std::size_t>(1, window.size() - 1)]);
    }
  }
}

TEST(Windows, AddUpWithoutDrift) {
  Values x(5000, 0.1f);
  // Next to 1e30 the tenths vanish even in a double, so a total kept by adding and subtracting
  // would stay wrong afterwards. At bar 120 the window is bars 101 to 120, and 20 * 0.1 = 2.
  x[100] = 1e30f;
  const Values sums = Calculation(x).call("SUM", {x, {20}});
  EXPECT_EQ(sums[99], 2);
  EXPECT_EQ(sums[120], 2) << "the huge value has left";
  EXPECT_EQ(sums.back(), 2);
}

TEST(SignalFilters, DropWhatRepeats) {
  // FILTER silences the 5 bars after a hit: bar 0 drops bar 3, and bar 6 passes. FILTERX goes from
  // the last bar back, so with 2 the hit at bar 4 drops bar 2, and bar 0 stays. With a last
  // argument of 0, TFILTER and TTFILTER give the number of the signal let through; the other
  // numbers used here show only that signal, as 1.
  check({
      {"FILTER", {{1, 0, 0, 1, 0, 0, 1}, {5}}, {1, 0, 0, 0, 0, 0, 1}},
      {"FILTERX", {{1, 0, 1, 0, 1}, {2}}, {1, 0, 0, 0, 1}},
      {"FILTERX", {{1, 0, 1, 0, 1}, {1}}, {1, 0, 1, 0, 1}},
      {"BACKSET", {{none, 0, 0, 0, 1, 0}, {2}}, {none, 0, 0, 1, 1, 0}},
      {"BACKSET", {{0, 1, 0, 1}, {9}}, {1, 1, 1, 1}},
      {"TFILTER", {{0, 1, 1, 0, 0, 0}, {0, 0, 0, 0, 1, 1}, {0}}, {0, 1, 0, 0, 2, 0}},
      {"TFILTER", {{0, 1, 1, 0, 0, 0}, {0, 0, 0, 0, 1, 1}, {2}}, {0, 0, 0, 0, 1, 0}},
      {"TTFILTER", {{1, 1, 0, 0}, {0, 0, 1, 1}, {0, 0, 1, 0}, {0, 1, 0, 1}, {0}}, {1, 0, 2, 4}},
      {"TTFILTER", {{1, 1, 0, 0}, {0, 0, 1, 1}, {0, 0, 1, 0}, {0, 1, 0, 1}, {4}}, {0, 0, 0, 1}},
  });
}
