#include <gtest/gtest.h>

#include "foundation/system/clock.h"

TEST(Clock, ReadsWhatItPrints) {
  for (const int date : {19700102, 20240229, 20240701, 20991231}) {
    const std::time_t time = clibMakeTime(date, 93005);
    EXPECT_EQ(clibTimeToDate(time), date);
    EXPECT_EQ(clibFormatDateTime(time), clibFormatDateNumber(date) + " 09:30:05");
    EXPECT_EQ(clibParseDateTime(clibFormatDateTime(time)), time);
    EXPECT_EQ(clibFormatDateTimeMs(time * 1000 + 7), clibFormatDate(time) + "/09:30:05.007");
  }
  EXPECT_EQ(clibFormatTimeMs(0), "");
  for (const char* text : {"", "2024-02-29", "2024-02-29  09:30:00", "2024-02 09:30:00", "2024-02-29 09:30:00:00"})
    EXPECT_EQ(clibParseDateTime(text), 0) << text;
}

TEST(Clock, CountsDaysOverLeapYears) {
  EXPECT_EQ(clibDaysBetween(20240301, 20240228), 2);
  EXPECT_EQ(clibDaysBetween(20230301, 20230228), 1);
  EXPECT_EQ(clibDaysBetween(20230228, 20230301), -1);
  EXPECT_EQ(clibDaysBetween(21000301, 20000301), 36524);
}

TEST(Clock, MeasuresOnlyWhatHasStarted) {
  EXPECT_EQ(clibElapsed(1500, 1000), 500u);
  EXPECT_EQ(clibElapsed(1000, 1500), 0u);
  EXPECT_EQ(clibElapsed(1500, 0), 0u);
}
