/*
 * Checks how a market number and a code lead to a category and a volume unit, and how share
 * capital reaches each bar through the chart's data callback. The first two are plain calls, while
 * the fetch needs a Calculation with the callback set on its engine.
 */
#include "formula/functions/frame/security_class.h"

#include <gtest/gtest.h>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

TEST(SecurityClass, DecidesTheLot) {
  struct Case {
    int setcode;
    const char* code;
    int category;
    float unit;
  };
  // Code 000001 stands here twice: market 0 gives it category 0 and unit 100, market 1 category 20
  // and unit 1.
  for (const Case& each : {Case{0, "000001", 0, 100},
                           {0, "002001", 8, 100},
                           {0, "123001", 4, 10},
                           {0, "399001", 10, 1},
                           {1, "600000", 11, 100},
                           {1, "580001", 12, 1},
                           {1, "113001", 15, 10},
                           {1, "000001", 20, 1},
                           {1, "019001", 13, 10},
                           {2, "920001", 21, 100},
                           {2, "899050", 21, 1},
                           {31, "00700", 10, 0.01f},
                           {12, "", 10, 0.0001f},
                           {74, "X", 10, 1}}) {
    EXPECT_EQ(CalcStockCategory(each.setcode, each.code), each.category) << each.code;
    EXPECT_EQ(CalcVolumeUnit(each.setcode, each.code), each.unit) << each.code;
  }
}

TEST(SecurityClass, AsksTheChartForTheSharesAtEachBar) {
  Calculation calculation(Values{1, 2});
  EXPECT_EQ(FetchBarCapital(calculation.context)[1].flow, 0) << "no chart";
  calculation.engine.SetDataCallbacks(
      [](const DataQuestion& question, std::span<std::byte> records) {
        EXPECT_EQ(question.dataType, data::capital);
        // The date is already in the buffer when the callback runs. Sending it back as the flow
        // shows which bar the record belongs to; 20240102 is even, so a float holds it exactly.
        std::int32_t date = 0;
        std::memcpy(&date, records.data() + 12, sizeof date);
        const float flow = float(date);
        std::memcpy(records.data() + 20, &flow, sizeof flow);
        return 2;
      },
      {}, {}, {});
  EXPECT_EQ(FetchBarCapital(calculation.context)[1].flow, 20240102);
}
