/*
 * Checks the functions that estimate at which prices the holders of a share bought it, from each
 * day's price range and its volume as a part of the tradable shares. Share sets up a calculation
 * whose data callback reports 1000 such shares from a chosen bar on. The tests move that bar
 * between calls, and the next call sees the change because the callback reads the field each time.
 * Some results are compared with fixed numbers, others with what a second function gives for the
 * same holders.
 */
#include <gtest/gtest.h>

#include <random>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

struct Day {
  float high, low, close, volume;
};

// A share of which 1000 can be traded, as far as the chart knows: from the bar `knownFrom` on.
struct Share : Calculation {
  std::size_t knownFrom = 0;

  explicit Share(const std::vector<Day>& days, std::string_view code = "600000")
      : Calculation(barsOf(days), period::day, code) {
    // The callback holds `this`, so a Share must stay where it was built.
    engine.SetDataCallbacks(
        [this](const DataQuestion& question, std::span<std::byte> records) {
          if (question.dataType != data::capital) return 0;
          const float shares = 1000;
          // A record takes 12 bytes, with the shares as a float at offset 8. Bars before
          // `knownFrom` are left as the engine handed them over.
          for (std::size_t bar = knownFrom; bar < records.size() / 12; ++bar)
            std::memcpy(records.data() + bar * 12 + 8, &shares, sizeof shares);
          return question.count;
        },
        {}, {}, {});
  }
  // Static, because it runs while the base class is being built, before the members of Share
  // exist.
  static std::vector<tag_BarInfo> barsOf(const std::vector<Day>& days) {
    std::vector<tag_BarInfo> bars = dailyBars(Values(days.size()));
    for (std::size_t i = 0; i < days.size(); ++i) {
      bars[i].high = days[i].high;
      bars[i].low = days[i].low;
      bars[i].close = days[i].close;
      bars[i].volume = days[i].volume;
    }
    return bars;
  }
};

// With 1000 shares the volumes mean that 20%, 30% and 10% change hands.
const std::vector<Day> threeDays = {
    {10.10f, 9.90f, 10.00f, 200}, {10.30f, 10.00f, 10.20f, 300}, {10.20f, 10.00f, 10.05f, 100}};
const Values closes = {10.00f, 10.20f, 10.05f};

}  // namespace

TEST(HoldingCost, KnowsAtWhichPricesSharesWereBought) {
  Share share(threeDays);
  expectNear(share.call("WINNER", {closes}), {0.4737f, 0.8784f, 0.2885f}, "WINNER");
  // No one bought below 9 and everyone below 1e12, hence 0 and 1. A gap as price stays a gap.
  expectNear(share.call("WINNER", {{9, 1e12f, none}}), {0, 1, none}, "WINNER");
  expectNear(share.call("COST", {{50}}), {10.0026f, 10.1051f, 10.0949f}, "COST");
  expectNear(share.call("COSTEX", {{9}, {11}}), {10.0067f, 10.1026f, 10.1021f}, "COSTEX");
  // 0.8 is 1 - 200 / 1000 and 0.7 is 1 - 300 / 1000: what the volume of the bar before has left in
  // old hands.
  expectNear(share.call("PPART", {{1}}), {none, 0.8f, 0.7f}, "PPART");
  expectNear(share.call("PPART", {{0}}), {1, 1, 1}, "PPART");
  // A percentage of 0, above 100 or missing has no price. Comparing with == works because `none`
  // equals itself, unlike NaN.
  for (const float percent : {0.0f, 101.0f, none})
    EXPECT_EQ(share.call("COST", {{percent}}), Values(3, none)) << percent;
  // Bar 0 now has no known shares, so holdings start at bar 1 and the price falls within that
  // day's range, 10.00 to 10.30.
  share.knownFrom = 1;
  expectNear(share.call("COST", {{50}}), {none, 10.1462f, 10.1256f}, "COST");
  EXPECT_EQ(share.call("WINNER", {closes})[0], none);
  EXPECT_EQ(share.call("PPART", {{1}}), Values({none, none, 0.7f}));
}

TEST(HoldingCost, LeavesOutIndexesAndPricesBeyondTenThousand) {
  Share index(threeDays, "000001");
  EXPECT_EQ(index.call("WINNER", {closes}), Values(3, none));
  // The high of 10001 on the first day also empties the second, ordinary one. PPART still answers,
  // 1 - 100 / 1000 = 0.9.
  Share dear({{10001, 10, 10, 100}, {11, 10, 10, 100}});
  EXPECT_EQ(dear.call("COST", {{50}}), Values(2, none));
  EXPECT_EQ(dear.call("PPART", {{1}}), Values({none, 0.9f}));
}

// What was bought within the last bars is what a chart shows that doesn't know the shares before them.
TEST(HoldingCost, TellsLateBuyersFromEarlyOnes) {
  std::mt19937 random(1);
  std::uniform_real_distribution<float> any(0, 1);
  std::vector<Day> days;
  Values prices;
  for (int i = 0; i < 60; ++i) {
    const float low = 10 + any(random), high = low + any(random);
    // Every eleventh day, from day 5 on, trades 1200, more than the 1000 shares there are.
    days.push_back({high, low, high, i % 11 == 5 ? 1200 : 400 * any(random)});
    prices.push_back(10.5f + any(random));
  }
  Share share(days);
  const Values all = share.call("WINNER", {prices});
  EXPECT_EQ(share.call("PWINNER", {{0}, prices}), all);
  EXPECT_EQ(share.call("PWINNER", {{-1}, prices}), Values(60, none));
  for (const int n : {1, 2, 7, 60}) {
    // The loop below leaves `knownFrom` at a late bar, but LWINNER has to see every share.
    share.knownFrom = 0;
    const Values late = share.call("LWINNER", {{float(n)}, prices});
    for (std::size_t bar = 0; bar < 60; ++bar) {
      if (bar + 1 < std::size_t(n)) {
        EXPECT_EQ(late[bar], none);
        continue;
      }
      // Leaves exactly n known bars up to this one: for n = 7 and bar 20 they are 14 to 20.
      share.knownFrom = bar + 1 - std::size_t(n);
      EXPECT_NEAR(late[bar], share.call("WINNER", {prices})[bar], 1e-5) << n << " bars, bar " << bar;
    }
  }
  share.knownFrom = 0;
  // PWINNER over 3 bars must equal WINNER of 3 bars earlier. The price is constant because
  // otherwise the two would be asked about different prices.
  const Values early = share.call("PWINNER", {{3}, {10.8f}}), then = share.call("WINNER", {{10.8f}});
  EXPECT_EQ(early[2], none);
  EXPECT_TRUE(std::equal(early.begin() + 3, early.end(), then.begin()));
}
