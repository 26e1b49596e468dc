/*
 * Checks how answers with minutes of trading enter the state of a trend chart, and which ranges
 * its scales get from that state. A test starts from a sample state and a sample answer, changes
 * what it is about, hands the answer to a take function and then reads the series or the ranges.
 * The take functions return false for answers that the state's mode doesn't show. The last test
 * sums the trades after the close and needs no state.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <functional>

#include "trend_samples.h"
#include "ui/charts/intraday/model/after_hours_minutes.h"
#include "ui/charts/intraday/model/price_range.h"

namespace {

using marketdata::TrendDayAnswer;

TEST(TrendRanges, SpanWhatTheDayShows) {
  using Change = std::function<void(TrendState&, TrendDayAnswer&)>;
  const Change nothing = [](TrendState&, TrendDayAnswer&) {};
  // Each call puts a fresh quote in place of the old one. A case that sets two fields therefore
  // calls it once and goes on through baseQuote.
  const auto withBaseQuote = [](TrendState& state) -> EVyrSinHqInfo& { return state.baseQuote.emplace(); };
  // The range reaches equally far to both sides of the previous close, 10 unless a case changes
  // it. In the first case 10.6 is farthest away, by 0.6, so the range is 9.4 to 10.6. A price of
  // 30 would give -10 below, which is held at 0.01. A flat day still gets two ticks either way,
  // 9.98 to 10.02.
  const struct {
    const char* what;
    std::vector<float> prices;
    Change change;
    double lowest, highest;
  } cases[] = {
      {"centred on the close", {10.2f, 10.6f, 9.9f}, nothing, 9.4, 10.6},
      {"centred at the price of an option",
       {0.0304f, 0.0276f},
       [](auto&, auto& day) { day.trailer->previousClose = 0.0284f, day.trailer->decimals = 4; },
       0.0264,
       0.0304},
      {"a tick a row at least", {9.99f, 10.01f}, nothing, 9.98, 10.02},
      {"suspended", {}, nothing, 9.98, 10.02},
      {"at the limit all day", {11, 11}, nothing, 9, 11},
      {"never below zero", {30}, nothing, 0.01, 30},
      {"damaged prices", {10.5f, NAN, INFINITY, -3}, nothing, 9.5, 10.5},
      {"unusual decimals", {}, [](auto&, auto& day) { day.trailer->decimals = 1; }, 9.95, 10.05},
      {"the high lies between two minutes", {10.1f}, [](auto&, auto& day) { day.trailer->high = 10.4f; }, 9.6, 10.4},
      {"a small index isn't cut off", {10.8f}, [](auto&, auto& day) { day.trailer->index = true; }, 9.2, 10.8},
      {"a bid before the opening", {}, [&](auto& state, auto&) { withBaseQuote(state).buyP = {9.7f}; }, 9.7, 10.3},
      {"no previous close", {10}, [](auto&, auto& day) { day.trailer->previousClose = 0; }, 9.95, 10.05},
      {"nothing known", {}, [](auto&, auto& day) { day.trailer->previousClose = 0; }, 0, 0},
      {"an auction, at first without a price",
       {10.2f},
       [](TrendState& state, auto&) {
         state.options.offersAuction = true;
         // The point without a price must be passed over; taken as 0 it would pull the range far
         // below 9.5.
         takeTrendAuction(state, {.points = {{.price = 0}, {.price = 10.5f}}});
       },
       9.5,
       10.5},
      {"on the scale of the limits",
       {10.2f},
       [&](TrendState& state, auto&) {
         state.options.scalesToLimits = true;
         withBaseQuote(state).fztj = 11;
         state.baseQuote->fdtj = 9;
       },
       9,
       11},
  };
  for (const auto& [what, prices, change, lowest, highest] : cases) {
    TrendState state = trendStateOf();
    TrendDayAnswer day = trendDayOf(prices);
    // The change comes before the day is taken, since it may alter the answer as well as the
    // state.
    change(state, day);
    ASSERT_TRUE(takeTrendDay(state, day)) << what;
    EXPECT_NEAR(trendRangesOf(state).lowestPrice, lowest, 1e-4) << what;
    EXPECT_NEAR(trendRangesOf(state).highestPrice, highest, 1e-4) << what;
  }
}

TEST(TrendRanges, HoldHugeVolumesAndSkipMinutesWithoutInterest) {
  TrendState state = trendStateOf();
  TrendDayAnswer day = trendDayOf({10, 10, 10});
  day.minutes[0].volume = 0;
  // The volume doesn't fit a signed 32-bit number. The scale leaves a tenth above it, 3.3e9.
  // Interest runs from 2% below 5000 to 1% above 6000; counting the first minute, which has none,
  // would drag the lower end down to 0.
  day.minutes[1] = {.price = 10, .volume = 3'000'000'000, .openInterest = 5000};
  day.minutes[2].openInterest = 6000;
  takeTrendDay(state, day);
  const TrendRanges ranges = trendRangesOf(state);
  EXPECT_DOUBLE_EQ(ranges.volume, 3.3e9);
  EXPECT_DOUBLE_EQ(ranges.lowestInterest, 4900);
  EXPECT_DOUBLE_EQ(ranges.highestInterest, 6060);
}

TEST(TrendIntake, MendsMissingPricesAndWildAverages) {
  TrendState state = trendStateOf();
  // A missing price takes the one before it, and the first takes the previous close, 10. An
  // average that is missing, or as far from the price as 12.1 is from 10.4, also gives way to the
  // one before.
  TrendDayAnswer day = trendDayOf({0, 10.5f, 0, 10.4f});
  day.minutes[1].average = 10.25f;
  day.minutes[2].average = 0;
  day.minutes[3].average = 12.1f;
  takeTrendDay(state, day);
  std::vector<std::pair<float, float>> points;
  for (const Minute_Unit& minute : state.series.minutes) points.emplace_back(minute.now, minute.average);
  EXPECT_EQ(points,
            (std::vector<std::pair<float, float>>{{10, 10}, {10.5f, 10.25f}, {10.5f, 10.25f}, {10.4f, 10.25f}}));
}

TEST(TrendIntake, PutsTheOldestDayFirst) {
  TrendState state = trendStateOf(TrendForm::stockPage, 5);
  marketdata::TrendDaysAnswer answer = trendDaysOf(3, 120);
  // The answer has the latest day first, with 120 minutes, then 240 for each earlier day. Index
  // 360 is thus the first minute of the oldest day, which comes to stand at 0 in the series.
  answer.minutes[360].price = 0;
  ASSERT_TRUE(takeTrendDays(state, answer));
  EXPECT_EQ(state.series.minutes[0].now, 5) << "the close before the oldest day, not that before the latest";
  // A second answer replaces the series, so there are 120 + 2 × 240 = 600 minutes and not twice as
  // many. The prices equal the day of the month, 6 to 8, and each day's previous close is one
  // less.
  ASSERT_TRUE(takeTrendDays(state, trendDaysOf(3, 120)));
  ASSERT_EQ(state.series.minutes.size(), 600);
  for (const auto& [index, day] : {std::pair{0, 6}, {239, 6}, {240, 7}, {479, 7}, {480, 8}, {599, 8}}) {
    EXPECT_EQ(state.series.minutes[std::size_t(index)].now, day) << index;
    EXPECT_EQ(state.dayOfMinute(index).date, 20240300 + day) << index;
    EXPECT_EQ(state.dayOfMinute(index).previousClose, day - 1) << index;
  }
  EXPECT_NEAR(trendRangesOf(state).lowestPrice, 6 * 0.995, 1e-4);
  EXPECT_NEAR(trendRangesOf(state).highestPrice, 8 * 1.005, 1e-4);
}

TEST(TrendIntake, ShowsWhatIsWholeOfACutAnswer) {
  // Writes the answer out, keeps its first bytes and reads it again, as if the connection had
  // broken off there.
  const auto cutAt = [](const auto& answer, std::size_t size) {
    return *marketdata::read<std::decay_t<decltype(answer)>>(marketdata::write(answer)->substr(0, size));
  };
  TrendState day = trendStateOf();
  // The minutes start after 35 bytes and take 18 each, so 61 are whole and 7 bytes of the next are
  // left over.
  ASSERT_TRUE(takeTrendDay(day, cutAt(wholeTrendDay(), 35 + 18 * 61 + 7)));
  EXPECT_EQ(day.series.minutes.size(), 61);
  EXPECT_NEAR(trendRangesOf(day).lowestPrice, 9.5, 1e-4);

  TrendState days = trendStateOf(TrendForm::stockPage, 5);
  // Room for 500 minutes: 100 of the latest day, 240 of the day before and 160 of a third. The
  // third is incomplete and is dropped, which leaves 340.
  ASSERT_TRUE(takeTrendDays(days, cutAt(trendDaysOf(5, 100), 71 + 14 * 500)));
  ASSERT_EQ(days.series.minutes.size(), 340);
  EXPECT_EQ(days.series.minutes[239].now, 7);
  EXPECT_EQ(days.series.minutes[240].now, 8);
  EXPECT_EQ(days.dayOfMinute(0).date, 20240307);

  marketdata::TrendDaysAnswer nights = trendDaysOf(5, 200);
  // Turns the morning into a night session, 9:31 + 690 minutes = 21:01, and moves the afternoon to
  // 9:01. The clock now falls back in the middle of a trading day, which must not be taken for the
  // start of another. Of 500 minutes, 200 + 240 remain.
  for (marketdata::TrendMinute& minute : nights.minutes) minute.minute += minute.minute < 780 ? 690 : -240;
  ASSERT_TRUE(takeTrendDays(days, cutAt(nights, 71 + 14 * 500)));
  ASSERT_EQ(days.series.minutes.size(), 440);
  EXPECT_EQ(days.series.minutes[0].minute, 21 * 60 + 1);
  EXPECT_EQ(days.series.minutes[240].minute, 21 * 60 + 1);
}

TEST(TrendIntake, DropsWhatTheModeDoesNotShow) {
  // One state for each mode: today alone, five days, and a past day. The first refuses a dated
  // answer and the last one without a date. None of the refused answers may leave a quote behind.
  TrendState today = trendStateOf(), days = trendStateOf(TrendForm::stockPage, 5),
             past = trendStateOf(TrendForm::pastDay);
  EXPECT_FALSE(takeTrendDay(today, wholeTrendDay(), 20240301));
  EXPECT_FALSE(takeTrendDays(today, trendDaysOf(5, 1)));
  EXPECT_FALSE(takeTrendDay(days, wholeTrendDay()));
  EXPECT_FALSE(takeTrendAuction(days, {}));
  EXPECT_FALSE(takeTrendDay(past, wholeTrendDay()));
  EXPECT_FALSE(today.series.quote || days.series.quote || past.series.quote);
}

TEST(TrendIntake, AsksForTheAuctionUntilTradingBeginsAndAgainNextDay) {
  TrendState state = trendStateOf();
  state.options.offersAuction = true;
  takeTrendAuction(state, {.points = {{.price = 10}}});
  // A day without minutes means that trading hasn't begun, so the points may still grow. The first
  // minute ends the asking but keeps the points; a new date drops them and asks again, unless
  // trading is suspended.
  takeTrendDay(state, trendDayOf({}));
  EXPECT_TRUE(state.needsAuctionPoints());
  TrendDayAnswer day = trendDayOf({10});
  takeTrendDay(state, day);
  EXPECT_FALSE(state.needsAuctionPoints());
  EXPECT_EQ(state.series.auction.size(), 1);

  ++day.trailer->date;
  takeTrendDay(state, day);
  EXPECT_TRUE(state.needsAuctionPoints());
  EXPECT_TRUE(state.series.auction.empty());
  state.baseQuote.emplace().zqflag = int(QuoteFlag::suspended);
  EXPECT_FALSE(state.needsAuctionPoints());
}

TEST(TrendIntake, ForgetsYesterdaysBaseQuote) {
  TrendState state = trendStateOf();
  TrendDayAnswer day = trendDayOf({});
  // Quote and day start with the same date, so the quote stays; once the day moves on, it is out
  // of date and goes.
  state.baseQuote.emplace().hqdate = day.trailer->date = 2026'03'02;
  takeTrendDay(state, day);
  EXPECT_TRUE(state.baseQuote);
  ++day.trailer->date;
  takeTrendDay(state, day);
  EXPECT_FALSE(state.baseQuote);
}

TEST(AfterHoursMinutes, SumsTradesByTheMinute) {
  const auto trade = [](int minute, int second, std::uint32_t volume) {
    // Seconds count from midnight, and the minutes given here from 15:00.
    return TickInfo{.second = 15 * 3600 + minute * 60 + second, .nowPrice = 50, .nowVol = volume};
  };
  const AfterHoursMinutes minutes = afterHoursMinutesOf(std::vector{
      trade(5, 0, 23), trade(5, 30, 2), trade(5, 40, 1), trade(12, 0, 7), trade(30, 0, 4), trade(31, 0, 99)});
  // A trade at 15:05:00 still belongs to the fifth minute, at index 4; the two after it add up to
  // 3 in the sixth. The trade at 15:31 isn't counted, which leaves five.
  EXPECT_EQ(minutes.volumes[4], 23);
  EXPECT_EQ(minutes.volumes[5], 3);
  EXPECT_EQ(minutes.lastBar(), 12);
  EXPECT_EQ(minutes.trades, 5);
  EXPECT_EQ(minutes.groups(), 9);

  // The scale is the next round step that holds the largest volume: 20 fits 20 exactly, while 23
  // needs 30.
  for (const auto& [volume, scale] : {std::pair{0u, 0}, {3u, 5}, {7u, 10}, {20u, 20}, {23u, 30}})
    EXPECT_EQ(afterHoursMinutesOf(std::vector{trade(5, 0, volume)}).scale, scale);
  EXPECT_EQ(afterHoursMinutesOf(std::vector{trade(5, 0, 1)}).lastBar(), 5);
  EXPECT_EQ(afterHoursMinutesOf({}).groups(), 1);
}

}  // namespace
