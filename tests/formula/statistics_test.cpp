/*
 * Checks statistics over moving windows against written-out values, against plain sums, and
 * against the same function given its window length in another form. Functions that need an index
 * or a volatility get them through data callbacks. A test builds a Calculation on a price series
 * and calls functions by name; callbacks have to be set on its engine before the call that needs
 * them.
 */
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

const Values closes = {10, 11, 12, 11, 11, 13, 12, 14, 13, 15};

}  // namespace

TEST(Statistics, GiveTheKnownValues) {
  struct Case {
    const char* name;
    Values x, n, expected;
  };
  const Values gap = {1, 2, 3, none, 4, 5, 6, 7, 8, 9};
  // Lengths are rounded: in VAR 2.6 works as 3 and 2.4 as 2. VARP takes a missing value as 0, so
  // over 2, 3 and none it is 13 / 3 - 25 / 9 = 1.55556, whereas DEVSQ and SLOPE give none while
  // the gap is in the window.
  for (const Case& each : {
           Case{"STD", closes, {3}, {none, none, 1, 0.57735f, 0.57735f, 1.1547f, 1, 1, 1, 1}},
           {"VAR", closes, {1}, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
           {"VAR", closes, {3, 3, 2.6f, 2.4f, 2, 2, 2, 2, 2, 0}, {none, none, 1, 0.5f, 0, 2, 0.5f, 2, 0.5f, none}},
           {"VARP",
            closes,
            {3},
            {0, 0, 0.66667f, 0.22222f, 0.22222f, 0.88889f, 0.66667f, 0.66667f, 0.66667f, 0.66667f}},
           {"VARP", gap, {3}, {0, 0, 0.66667f, 1.55556f, 2.88889f, 4.66667f, 0.66667f, 0.66667f, 0.66667f, 0.66667f}},
           {"VARP", closes, {3e9f}, Values(10, none)},
           {"STDP", closes, {9}, {none, none, none, none, none, none, none, none, 1.19670f, 1.34256f}},
           {"AVEDEV",
            closes,
            {3},
            {none, none, 0.66667f, 0.44444f, 0.44444f, 0.88889f, 0.66667f, 0.66667f, 0.66667f, 0.66667f}},
           {"DEVSQ", gap, {3}, {none, none, 2, none, none, none, 2, 2, 2, 2}},
           {"FORCAST", closes, {2}, {none, 11, 12, 11, 11, 13, 12, 14, 13, 15}},
           {"FORCAST", closes, {3}, {none, none, 12, 11.33333f, 10.83333f, 12.66667f, 12.5f, 13.5f, 13.5f, 14.5f}},
           {"SLOPE", closes, {2}, {none, 1, 1, -1, 0, 2, -1, 2, -1, 2}},
           {"SLOPE", gap, {3}, {none, none, 1, none, none, none, 1, 1, 1, 1}},
           {"SLOPE", closes, {1}, Values(10, none)},
           {"STDDEV",
            {1, 1, 2, 2, 0, 2, 2, 4, 4, 4},
            {3},
            {none, none, none, 0.346574f, 0.346574f, 0, 0, 0, 0.346574f, 0.346574f}},
           {"STDDEV", closes, {1}, Values(10, none)},
       })
    expectNear(Calculation(closes).call(each.name, {each.x, each.n}), each.expected, each.name);
}

TEST(Statistics, CompareTwoSeries) {
  const Values x = {1, 2, 3, 4, 4, 4, 5, none, 7, 8}, y = {2, 4, 6, 2, 4, 6, 6, 6, 6, 9};
  Calculation calculation(closes);
  // The covariance divides by n - 1, and BETAEX divides it by the variance of y: at bar 3 that is
  // -2 / 8 = -0.25. Where a series stands still over the window, BETAEX is 0 and RELATE repeats
  // its last result.
  expectNear(calculation.call("COVAR", {x, y, {2}}), {none, 1, 1, -2, 0, 0, 0, none, none, 1.5f}, "COVAR");
  expectNear(calculation.call("BETAEX", {x, y, {2}}), {none, 0.5f, 0.5f, -0.25f, 0, 0, 0, none, none, 0.33333f},
             "BETAEX");
  expectNear(calculation.call("RELATE", {x, y, {2}}), {none, 1, 1, -1, -1, -1, -1, none, none, 1}, "RELATE");
  EXPECT_EQ(calculation.call("BETAEX", {x, y, {1}})[0], 0);
}

// Long windows, and those that change from bar to bar, are computed in other ways than short ones.
TEST(Statistics, OnlySeeTheWindow) {
  // The numbers uniform_real_distribution makes differ between standard libraries even with a
  // fixed seed, so results are compared with each other and not with written-out values.
  std::mt19937 random(1);
  std::uniform_real_distribution<float> price(10, 20);
  Values clean(400);
  std::ranges::generate(clean, [&] { return price(random); });
  Values x = clean;
  x[60] = 1e12f;
  x[61] = none;
  Calculation calculation(clean);
  for (const char* name : {"AVEDEV", "DEVSQ", "FORCAST", "SLOPE", "STD", "VARP"})
    for (const int n : {20, 250}) {
      const Values expected = calculation.call(name, {clean, {float(n)}});
      const Values after = calculation.call(name, {x, {float(n)}});
      // From this bar on, the window holds neither bar 60 nor bar 61. Exact equality shows that
      // the huge value has left nothing behind in a running sum.
      EXPECT_TRUE(std::equal(after.begin() + 62 + n, after.end(), expected.begin() + 62 + n)) << name << n;
      Values lengths(400, float(n));
      // One differing length makes the series of lengths vary; bar 0 is left out of the comparison
      // for that reason.
      lengths[0] = 1;
      const Values varying = calculation.call(name, {clean, lengths});
      for (std::size_t bar = 1; bar < 400; ++bar) ASSERT_NEAR(varying[bar], expected[bar], 1e-4) << name << n;
    }
  const Values deviation = calculation.call("AVEDEV", {clean, {250}});
  // The deviation is worked out again in double from its definition, as the reference for a long
  // window.
  const double mean = std::accumulate(clean.end() - 250, clean.end(), 0.0) / 250;
  EXPECT_NEAR(deviation.back(),
              std::accumulate(clean.end() - 250, clean.end(), 0.0,
                              [=](double sum, float value) { return sum + std::abs(value - mean) / 250; }),
              1e-5);
}

// The index doubles while the share gains half, bar by bar; neither has a change at the first bar.
TEST(Statistics, AskTheChartForIndexesAndVolatilities) {
  Calculation share(Values{10, 15, 15, 22.5f, 22.5f});
  EXPECT_EQ(share.call("IVOLAT", {{20}, {1}}), Values(5, 0)) << "no chart";
  std::string request;
  share.engine.SetDataCallbacks(
      [](const DataQuestion& question, std::span<std::byte> records) {
        if (question.code != "999999") return 0;
        const auto bars = dailyBars({1000, 2000, 2000, 4000, 4000});
        std::ranges::copy(std::as_bytes(std::span(bars)), records.begin());
        return 5;
      },
      {},
      [&](int type, std::span<const std::byte> bytes, std::span<std::byte> answer) {
        EXPECT_EQ(type, 35);
        request.assign(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        const float volatility = 0.25f;
        // Byte 4 is where the second float of the answer starts, which is why only bar 1 gets
        // 0.25.
        std::memcpy(answer.data() + 4, &volatility, sizeof volatility);
        return 1;
      },
      {});
  // Both series change at bars 1 and 3 only, by 0.5 against 1, which makes the beta 0.5. Two
  // changes are first known at bar 2, so the bars before it have none.
  EXPECT_EQ(share.call("BETA", {{2}}), Values({none, none, 0.5f, 0.5f, 0.5f}));
  EXPECT_EQ(share.call("IVOLAT", {{20.9f}, {1}}), Values({0, 0.25f, 0, 0, 0}));
  // The literals carry explicit lengths because they contain nulls, and the code stands apart
  // because \0 followed by a 6 would read as one octal escape. \x14 is 20, the length 20.9 without
  // its fraction.
  EXPECT_EQ(request.substr(0, 46), std::string("\x01\0"
                                               "600000",
                                               8) +
                                       std::string(25, '\0') +
                                       std::string("\4\0\0\0"
                                                   "\x14\0\0\0"
                                                   "\1"
                                                   "\5\0\0\0",
                                                   13));
  EXPECT_EQ(request.size(), 46u + 35 * 5);
}

// Going through every window bar by bar would take minutes here.
TEST(Statistics, WindowsSinceTheFirstBarAgreeWithFixedOnesAndStayCheap) {
  constexpr int kBars = 200'003;
  Values x, growing;
  for (int i = 0; i < kBars; ++i) {
    x.push_back(float(10 + i % 7) + float(i) / 1000);
    // The length at a bar is the number of bars so far: bar 12 has 13, and must agree there with a
    // fixed length of 13. A float holds whole numbers of this size exactly.
    growing.push_back(float(i + 1));
  }
  Calculation calculation(x);
  for (const char* name : {"SUM", "MA", "XMA", "STD", "SLOPE"}) {
    const Values changing = calculation.call(name, {x, growing});
    for (const int bars : {2, 13, 4097, kBars}) {
      const float fixed = calculation.call(name, {x, {float(bars)}})[std::size_t(bars - 1)];
      EXPECT_NEAR(changing[std::size_t(bars - 1)], fixed, std::abs(fixed) * 1e-5) << name << " " << bars;
    }
  }
}
