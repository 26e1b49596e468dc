#include "formula/engine/dates_and_periods.h"

#include <gtest/gtest.h>

#include "formula/functions/frame/period_conversion.h"
#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

const TradingTimes shanghai{.segments = {{{570, 690}, {780, 900}}}, .start = 570, .end = 900};

tag_BarInfo barAt(int hour, int minute, int day = 2) {
  return {
      .year = 2024, .month = 1, .day = std::uint8_t(day), .hour = std::uint8_t(hour), .minute = std::uint8_t(minute)};
}

}  // namespace

TEST(Dates, CountDaysAndWeeks) {
  EXPECT_EQ(DaysSince1980({1980, 1, 1}), 2);
  EXPECT_EQ(DaysSince1980({1980, 1, 5}), 6);
  EXPECT_EQ(DayOfWeekOfDate({1980, 1, 5}), 6);
  EXPECT_EQ(DaysBetweenDates(20240301, 20240228), 2);
  EXPECT_EQ(DaysBetweenDates(0, 20241399), 0) << "no dates: today";
  EXPECT_NO_FATAL_FAILURE(DaysSince1980({})) << "the date of an empty bar";
}

TEST(Periods, BarsBelongToThePeriodInWhichTheyEnd) {
  struct Minute {
    int hour, minute, period;
  };
  const Minute minutes[] = {{9, 31, 0}, {9, 35, 0}, {9, 36, 1}, {11, 30, 23}, {13, 1, 24}, {15, 0, 47}};
  for (const Minute& a : minutes)
    for (const Minute& b : minutes)
      EXPECT_EQ(IsSamePeriod(shanghai, barAt(a.hour, a.minute), barAt(b.hour, b.minute), period::minutes5),
                a.period == b.period)
          << a.hour << ':' << a.minute << " and " << b.hour << ':' << b.minute;
  EXPECT_FALSE(IsSamePeriod(shanghai, barAt(9, 31, 2), barAt(9, 31, 3), period::minutes5));
}

TEST(Periods, GoOnPastMidnight) {
  const TradingTimes night{.segments = {{{1260, 1590}, {1980, 2055}}}, .start = 1260, .end = 2055};
  EXPECT_TRUE(IsSamePeriod(night, barAt(0, 31), barAt(0, 35), period::minutes5));
  EXPECT_FALSE(IsSamePeriod(night, barAt(0, 31), barAt(0, 36), period::minutes5));
}

TEST(Periods, TradingMinutesStandStillInTheBreak) {
  const std::pair<int, int> minutes[] = {{560, 1},   {570, 1},   {689, 120}, {700, 120},
                                         {780, 121}, {899, 240}, {1000, 240}};
  for (const auto& [minute, index] : minutes) EXPECT_EQ(TradingMinuteIndex(minute, shanghai), index) << minute;
}

TEST(Periods, SeriesTurnIntoValuesOfLongerOnes) {
  Calculation calculation({1, 5, 2, 3, 3, 0, 0, 8, 9});  // from a Monday on
  const auto weekly = [&](int mode) {
    Values values = {1, 5, 2, none, 3, 0, 0, 8, 9};
    ConvertToPeriod(calculation.context, values, period::week, mode);
    return values;
  };
  // Weeks begin on Sunday, the seventh bar.
  EXPECT_EQ(weekly(lastOfPeriod), Values({0, 0, 0, 0, 0, 0, 9, 9, 9}));
  EXPECT_EQ(weekly(firstOfPeriod), Values({1, 1, 1, 1, 1, 1, 0, 0, 0}));
  EXPECT_EQ(weekly(highestOfPeriod), Values({5, 5, 5, 5, 5, 5, 9, 9, 9}));
  EXPECT_EQ(weekly(sumSoFar), Values({1, 6, 8, 8, 11, 11, 0, 8, 17}));

  Values values = {1, 2, 3, 4, 5, 6, 7, 8, 9};
  ConvertToPeriod(calculation.context, values, period::minutes5, lastOfPeriod);
  EXPECT_EQ(values, Values(9, none)) << "a day has no five-minute values";
}

TEST(MarketCodes, NameTheirMarketInFrontOrBehind) {
  struct Case {
    const char* reference;
    int setcode;
    const char* code;
  };
  for (const Case& each : {Case{"SH600000", 1, "600000"},
                           {"BJ430001", 2, "430001"},
                           {"47_IFL0", 47, "IFL0"},
                           {"600000SH", 1, "600000"},
                           {"000014", 9, "000014"},
                           {"", 9, ""},
                           {"47_", 47, ""}}) {
    int setcode = 9;
    TClibStr code;
    ParseMarketCode(each.reference, setcode, code);
    EXPECT_EQ(setcode, each.setcode) << each.reference;
    EXPECT_EQ(code, each.code);
  }
}

TEST(BarRange, CountsBeyondTheFirstBarStopThere) {
  const auto bars = dailyBars({5, 9, 3, 4});
  float low = 0, high = 0;
  BarsHighLow(bars, 3, 2, low, high);
  EXPECT_EQ(low, 3);
  EXPECT_EQ(high, 4);
  BarsHighLow(bars, 3, 100, low, high);
  EXPECT_EQ(high, 9);
}
