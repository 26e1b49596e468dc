#include <gtest/gtest.h>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

// Bars half a yuan up and down around their closes.
Calculation shareAt(const Values& closes) {
  std::vector<tag_BarInfo> bars = dailyBars(closes);
  for (tag_BarInfo& bar : bars) {
    bar.high = bar.close + 0.5f;
    bar.low = bar.close - 0.5f;
  }
  return Calculation(std::move(bars));
}

const Values closes = {10, 11, 12, 11, 11, 13, 12, 14, 13, 15};

}  // namespace

TEST(TurningPoints, ZigzagTurnsWherePricesMoveFarEnough) {
  struct Case {
    const char* name;
    Values closes, kind, size, expected;
  };
  const Values hills = {10, 12, 14, 13, 10, 12, 12.1f, 15};
  for (const Case& each : {
           Case{"ZIG", hills, {3}, {10}, {10, 12, 14, 12, 10, 11.6667f, 13.3333f, 15}},
           {"ZIG", hills, {1}, {10}, {10.5f, 12.5f, 14.5f, 12.5f, 10.5f, 12.1667f, 13.8333f, 15.5f}},
           {"ZIGA", hills, {3}, {4}, {10, 12, 14, 12, 10, 11.6667f, 13.3333f, 15}},
           {"ZIGA", hills, {3}, {4.1f}, {10, 10.7143f, 11.4286f, 12.1429f, 12.8571f, 13.5714f, 14.2857f, 15}},
           {"ZIG", hills, {3}, {90}, {10, 10.7143f, 11.4286f, 12.1429f, 12.8571f, 13.5714f, 14.2857f, 15}},
           {"ZIG", hills, {3}, {0}, Values(8, 0)},
           {"ZIG", hills, {3}, {none}, Values(8, 0)},
           // The series itself; a bar without a value has that of the one before.
           {"ZIG", hills, {none, 20, 24, none, 20, 22, 24, 21}, {10}, {0, 20, 24, 22, 20, 22, 24, 21}},
           {"ZIG", {5}, {3}, {10}, {5}},
       })
    expectNear(shareAt(each.closes).call(each.name, {each.kind, each.size}), each.expected, each.name);
}

TEST(TurningPoints, FindPeaksAndTroughsOfTheZigzag) {
  Calculation share = shareAt({10, 12, 14, 12, 10, 13, 15, 12, 13});
  const auto call = [&](const char* name, float which) { return share.call(name, {{3}, {10}, {which}}); };
  EXPECT_EQ(call("PEAK", 1), Values({none, none, 14, 14, 14, 14, 15, 15, 15}));
  EXPECT_EQ(call("PEAKBARS", 1), Values({none, none, 0, 1, 2, 3, 0, 1, 2}));
  EXPECT_EQ(call("PEAKBARS", 2), Values({none, none, none, none, none, none, 4, 5, 6}));
  EXPECT_EQ(call("TROUGH", 1), Values({none, none, none, none, 10, 10, 10, 12, 12}));
  EXPECT_EQ(call("TROUGHBARS", 1), Values({none, none, none, none, 0, 1, 2, 0, 1}));
  EXPECT_EQ(call("PEAK", 0), Values(9, none));
  EXPECT_EQ(call("PEAK", 1e9f), Values(9, none));
  const Values late = {none, none, 14, 12, 10, 13, 15, 12, 13};
  EXPECT_EQ(share.call("TROUGH", {late, {10}, {1}}), Values({none, none, none, none, 10, 10, 10, 12, 12}))
      << "bars before the first price are no trough";
}

TEST(TurningPoints, StopAndReverse) {
  Calculation share = shareAt(closes);
  expectNear(share.call("SAR", {{3}, {2}, {20}}),
             {none, none, 9.5f, 9.58f, 9.6568f, 9.8874f, 10.1041f, 10.4558f, 10.7794f, 11.2514f}, "SAR");
  EXPECT_EQ(share.call("SAR", {{10}, {2}, {20}}), Values(10, none));
  Calculation hill = shareAt({10, 11, 12, 13, 10, 9, 8, 9, 12, 13});
  expectNear(hill.call("SAR", {{2}, {10}, {20}}), {none, 9.5f, 10.1f, 10.78f, 13.5f, 12.5f, 11.5f, 10.7f, 8.5f, 9.5f},
             "SAR");
  EXPECT_EQ(hill.call("SARTURN", {{2}, {10}, {20}}), Values({none, 0, 0, 0, -1, 0, 0, 0, 1, 0}));
  expectNear(hill.call("NEWSAR", {{2}, {100}}), {none, 9.5f, 9.8f, 10.54f, 13.5f, 13, 11.9f, 11.22f, 7.5f, 8.1f},
             "NEWSAR");
  EXPECT_EQ(hill.call("NEWSAR", {{10}, {100}})[9], 7.5f);
}

TEST(TurningPoints, LockFactorComparesTurnovers) {
  Calculation share(Values{1, 1, 1, 1});
  EXPECT_EQ(share.call("LFS"), Values(4, none)) << "no chart";
  share.engine.SetDataCallbacks(
      [](const DataQuestion&, std::span<std::byte> records) {
        const float shares = 1000;
        std::memcpy(records.data() + 12 + 8, &shares, sizeof shares);  // only known at the second bar
        return 4;
      },
      {}, {}, {});
  expectNear(share.call("LFS"), {none, 0, 6.05042f, 11.20796f}, "LFS");
}
