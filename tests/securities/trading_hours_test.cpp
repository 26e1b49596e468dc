/*
 * Checks how a table of trading sessions, built in or read from a text, turns a time of day into
 * the number of a trading minute. hoursOf picks the sessions by market and code, and the result
 * counts minutes from 1 across the breaks. The season decides which hour New York's sessions
 * cover, and newYorkSeason finds it from a time zone file or, failing that, from a list of dates.
 */
#include "securities/trading_hours.h"

#include <gtest/gtest.h>

namespace securities {
namespace {

// Hours above 24 belong to the following days, so 2630 is 02:30. Mixed line ends, a blank line and
// two lines that break off are there to show that the rest is still read.
constexpr std::string_view timecfg =
    "'NONE',??????,0930,1130,0,0,1300,1500\n"
    "\n"
    "'CZ',T????,0930,1130,0,0,1300,1515\r\n"
    "'CZ',????,0930,1130,0,0,1300,1500\r\n"
    "'KH',????,0930,1200,0,0,1300,1600\n"
    "'QS',AU??,2100,2630,0,0,3300,3415,3430,3530,3730,3900\n"
    "'QS',????,2100,2300,0,0,3300,3415,3430,3530,3730,3900\n"
    "'US',????,2130,2400,0,0,2400,2900\n"
    "'XX',????,09\n"
    "'ML'";

// Turns a clock reading into minutes since midnight: 1015 becomes 10 * 60 + 15 = 615.
int minuteAt(const TradingHours& hours, int hhmm) { return hours.minuteOf(hhmm / 100 * 60 + hhmm % 100); }

// A minute is numbered from its start, so 09:30 is 1 and 09:31 is 2. Times before the opening give
// 1, and the lunch break stays at 120.
TEST(TradingHours, MinutesOfTheMainland) {
  const TradingHoursTable table;
  const TradingHours& hours = table.hoursOf(1, "600000");
  EXPECT_EQ(hours.minutes(), 240);
  for (const auto& [time, minute] : {std::pair{900, 1},
                                     {930, 1},
                                     {931, 2},
                                     {1129, 120},
                                     {1130, 120},
                                     {1200, 120},
                                     {1300, 121},
                                     {1459, 240},
                                     {1500, 240},
                                     {1600, 240}})
    EXPECT_EQ(minuteAt(hours, time), minute) << time;
  // A period that ends with the morning is given the start of the afternoon: the fourth half hour
  // ends at 780, not 690. Periods beyond the last stay at the close.
  for (const auto& [period, end] : {std::pair{0, 600}, {3, 780}, {7, 900}, {8, 900}})
    EXPECT_EQ(hours.endOfPeriod(period, 30), end) << period;
}

TEST(TradingHours, BestPatternOfTheMarketWins) {
  const TradingHoursTable table(timecfg, Season::unknown);
  for (const auto& [market, code, minutes] : {std::tuple{0, "000001", 240},
                                              {2, "920001", 240},
                                              {47, "T2609", 255},
                                              {47, "IF2609", 240},
                                              {31, "00700", 330},
                                              {71, "00700", 330},
                                              {30, "AU2612", 555},
                                              {30, "CU2612", 345},
                                              {13, "X", 240},
                                              {39, "X", 240}})
    EXPECT_EQ(table.hoursOf(market, code).minutes(), minutes) << market << code;
}

// The day starts at 21:00, so 00:30 comes after 180 minutes of evening and is minute 211. From the
// night's close until 09:00 the count rests at 330, and 20:59 still belongs to the day that ended.
TEST(TradingHours, NightSessionGoesOnPastMidnight) {
  const TradingHoursTable table(timecfg, Season::unknown);
  const TradingHours& hours = table.hoursOf(30, "AU2612");
  for (const auto& [time, minute] : {std::pair{2100, 1},
                                     {2359, 180},
                                     {30, 211},
                                     {230, 330},
                                     {500, 330},
                                     {900, 331},
                                     {1015, 405},
                                     {1330, 466},
                                     {1500, 555},
                                     {2059, 555}})
    EXPECT_EQ(minuteAt(hours, time), minute) << time;
}

// The file's span of 21:30 to 05:00 covers 450 minutes. The season cuts an hour off one end,
// leaving 21:30 to 04:00 in summer and 22:30 to 05:00 in winter, 390 minutes each.
TEST(TradingHours, NewYorkOpensAndClosesAnHourEarlierInSummer) {
  const TradingHoursTable summer(timecfg, Season::summer), winter(timecfg, Season::winter);
  EXPECT_EQ(summer.hoursOf(74, "MOON").minutes(), 390);
  EXPECT_EQ(winter.hoursOf(74, "MOON").minutes(), 390);
  EXPECT_EQ(minuteAt(summer.hoursOf(74, "MOON"), 2130), 1);
  EXPECT_EQ(minuteAt(summer.hoursOf(74, "MOON"), 400), 390);
  EXPECT_EQ(minuteAt(winter.hoursOf(74, "MOON"), 2231), 2);
  EXPECT_EQ(minuteAt(winter.hoursOf(74, "MOON"), 459), 390);
  EXPECT_EQ(winter.hoursOf(31, "00700").sessions[0].open, 570);
}

TEST(Season, FromTheSystemsZoneFileOrTheShippedDates) {
  // The rule in the last line names the second Sunday in March and the first in November, which
  // are 8 March and 1 November in 2026. Both days already count to the new season.
  const std::string zone = std::string("TZif2") + std::string(40, '\0') + "\nEST5EDT,M3.2.0,M11.1.0\n";
  for (const auto& [date, season] : {std::pair{20260307, Season::winter},
                                     {20260308, Season::summer},
                                     {20261031, Season::summer},
                                     {20261101, Season::winter},
                                     {20270101, Season::winter}})
    EXPECT_EQ(newYorkSeason(date, zone, ""), season) << date;
  // With no list of dates to fall back on, each of these has to end as unknown. Day numbers such
  // as J60 are not read either.
  for (const char* damaged :
       {"", "TZif", "TZif\nEST5\n", "TZif\nE,M3.2,M11.1.0\n", "TZif\nE,M13.2.0,M11.1.0\n", "TZif\nE,J60,J300\n"})
    EXPECT_EQ(newYorkSeason(20260701, damaged, ""), Season::unknown) << damaged;

  // The latest date that has passed decides. On 1 July 2026 none has, so the season stays unknown.
  constexpr std::string_view mgrule =
      R"(<?xml version="1.0" encoding="UTF-8"?><date><a winter="20261101" summer="20270314"/></date>)";
  for (const auto& [date, season] :
       {std::pair{20260701, Season::unknown}, {20261201, Season::winter}, {20270401, Season::summer}})
    EXPECT_EQ(newYorkSeason(date, "", mgrule), season) << date;
  // Here winter is the later of the two dates, so the order of the attributes can't be what
  // decides.
  EXPECT_EQ(newYorkSeason(20271201, "", R"(<date><a winter="20271107" summer="20270314"/></date>)"), Season::winter);
}

}  // namespace
}  // namespace securities
