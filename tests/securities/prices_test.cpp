/*
 * Checks the price and routing rules of the markets against tables of worked cases. Daily limits
 * are worked out from a security's name, market, code, close and decimals. Price cages come from a
 * quote and the board that cageBoardOf finds for the code. Quote routes depend on who asks, for
 * which security and with which entitlements. The rows share no state, so a new case is one more
 * row, and the trace or message of a failure tells its code.
 */
#include <gtest/gtest.h>

#include "securities/price_cage.h"
#include "securities/price_limits.h"
#include "securities/quote_route.h"

namespace securities {
namespace {

// The rate follows the board first and the name second. A close of 10.00 gives 11.00 and 9.00 for
// 600000, 12.00 and 8.00 for 300001 and 688001, and 13.00 and 7.00 for 430047. A name that starts
// with S alone gets 5% on 600001, while ST and *ST keep the rate of their board, and the S of
// SP500ETF has no effect. Where no limit applies, as for the names C星柚 and N星柚, both results are
// 0.
TEST(PriceLimits, OfEveryBoard) {
  struct {
    std::string_view name;
    int market;
    std::string_view code;
    float close;
    // Limits are rounded to this many places, halves upwards: 15.55 gives 17.105 and 13.995, hence
    // 17.11 and 14.00. Market 2 rounds towards the close instead: 84.63 gives 110.019 and 59.241,
    // hence 110.01 and 59.25.
    int decimals;
    float upper, lower;
  } const rows[] = {
      {"纸月银行", 1, "600000", 10.00f, 2, 11.00f, 9.00f},
      {"纸月银行", 0, "000001", 15.55f, 2, 17.11f, 14.00f},
      {"纸月银行", 0, "002001", 3.33f, 2, 3.66f, 3.00f},
      {"纸月银行", 1, "605001", 7.77f, 2, 8.55f, 6.99f},
      {"示范50ETF", 1, "510050", 2.345f, 3, 2.580f, 2.111f},
      {"雪灯软件", 0, "300001", 10.00f, 2, 12.00f, 8.00f},
      {"雪灯软件", 0, "302001", 10.00f, 2, 12.00f, 8.00f},
      {"雪灯软件", 1, "688001", 10.00f, 2, 12.00f, 8.00f},
      {"绿狐食品", 2, "430047", 10.00f, 2, 13.00f, 7.00f},
      {"绿狐食品", 2, "920001", 10.00f, 2, 13.00f, 7.00f},
      {"ST纸船", 0, "000004", 10.00f, 2, 11.00f, 9.00f},
      {"*ST纸船", 1, "600001", 10.00f, 2, 11.00f, 9.00f},
      {"S纸船", 1, "600001", 10.00f, 2, 10.50f, 9.50f},
      {"ST纸鸢", 0, "300100", 10.00f, 2, 12.00f, 8.00f},
      {"*ST纸鸢", 1, "688100", 10.00f, 2, 12.00f, 8.00f},
      {"*ST纸鸢", 2, "920100", 10.00f, 2, 13.00f, 7.00f},
      {"SP500ETF", 1, "513500", 1.000f, 3, 1.100f, 0.900f},
      {"科创ETF示范", 1, "588000", 1.000f, 3, 1.200f, 0.800f},
      {"科创ETF示范", 1, "589000", 1.000f, 3, 1.200f, 0.800f},
      {"石猫重工", 2, "920101", 84.63f, 2, 110.01f, 59.25f},
      {"纸月银行", 1, "600000", 256.05f, 2, 281.66f, 230.45f},
      {"C星柚", 0, "301020", 10.00f, 2, 0, 0},
      {"ST石猫转", 1, "113002", 120, 3, 144, 96},
      {"石猫重工", 44, "833001", 10.00f, 2, 10.50f, 9.50f},
      {"纸月B", 1, "900901", 0.501f, 3, 0.551f, 0.451f},
      {"示范糖2609", 28, "SR609", 6000, 2, 6600, 5400},
      {"N星柚", 1, "688020", 10.00f, 2, 0, 0},
      {"石猫转债", 0, "123001", 101.333f, 3, 121.600f, 81.066f},
      {"石猫转债", 1, "118001", 98, 3, 117.6f, 78.4f},
      {"示范国债01", 1, "019701", 100, 3, 0, 0},
      {"示范可交换债", 1, "132001", 100, 3, 0, 0},
      {"Ｒ-001", 0, "131810", 2, 3, 0, 0},
      {"GC001", 1, "204001", 2, 3, 0, 0},
      {"纸月集团", 31, "00001", 10, 3, 0, 0},
      {"Owl Works", 74, "OWL", 10, 2, 0, 0},
      {"示范50ETF购3月3000", 8, "10000001", 0.1f, 4, 0, 0},
      {"沪市示范指数", 1, "999999", 3000, 2, 0, 0},
      {"深市示范成指", 0, "399001", 10'000, 2, 0, 0},
      {"北市示范50", 2, "899050", 1000, 2, 0, 0},
      {"示范糖指数", 28, "SRL9", 5603, 0, 0, 0},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.code);
    // The comparison allows only a few units in the last place of a float, so a limit that was
    // left unrounded, such as 17.105 for 17.11, fails.
    EXPECT_FLOAT_EQ(priceLimit(Limit::upper, row.name, row.market, row.code, row.close, row.decimals), row.upper);
    EXPECT_FLOAT_EQ(priceLimit(Limit::lower, row.name, row.market, row.code, row.close, row.decimals), row.lower);
  }
}

// The number depends on market and code together: 510050 is 17 in market 1, while 510001 is 22 in
// market 2. Three digits are not always enough either, since 121501 is 3 but 121401 is 4.
TEST(PriceLimits, TypeNumbersOfTheBoards) {
  struct {
    int market;
    std::string_view code;
    int type;
  } const rows[] = {{0, "000001", 0},  {0, "002001", 8},  {0, "030001", 1},  {0, "101901", 2},  {0, "110001", 3},
                    {0, "121501", 3},  {0, "121401", 4},  {0, "123001", 4},  {0, "131810", 5},  {0, "133001", 3},
                    {0, "159901", 6},  {0, "200002", 7},  {0, "300001", 9},  {0, "399001", 10}, {1, "000300", 20},
                    {1, "019701", 13}, {1, "113001", 15}, {1, "204001", 16}, {1, "230001", 13}, {1, "240001", 14},
                    {1, "580001", 12}, {1, "588000", 17}, {1, "510050", 17}, {1, "600000", 11}, {1, "688001", 19},
                    {1, "751001", 13}, {1, "900901", 18}, {1, "999999", 20}, {2, "430047", 21}, {2, "920001", 21},
                    {2, "510001", 22}, {31, "00700", 10}};
  for (const auto& row : rows) EXPECT_EQ(stockType(row.market, row.code), row.type) << row.code;
}

TEST(PriceCage, OfEveryBoard) {
  struct {
    int market;
    std::string_view code;
    // Fields that a row leaves out keep their defaults. Without bid and ask the last price is the
    // base, and a quote with nothing in it gives 0 for both prices. The phase can replace the
    // rule: with a previous close of 8, phase 2 allows 72 and 4 on 600000, but 72 and 0.01 on
    // 000001. Where both prices are -1, as for 600000 in phase 4, the phase has no cage to offer.
    CageQuote quote;
    // The daily limits cut the cage, so 10.20 becomes 10.10 and 9.79 becomes 9.85 in the row that
    // sets them. A sell price never drops below one tick: 0.05 less ten ticks gives 0.01. The row
    // of 246.40 lands exactly on 258.72 and 234.08, so the float noise of the quote must not shift
    // a result to the next tick.
    double highestBuy, lowestSell;
  } const rows[] = {
      {1, "600000", {.bid = 9.99f, .ask = 10.00f}, 10.20, 9.79},
      {1, "600000", {.bid = 1.99f, .ask = 2.00f}, 2.10, 1.89},
      {1, "600000", {.bid = 1.00f, .ask = 1.00f}, 1.10, 0.90},
      {1, "600000", {.bid = 0.05f, .ask = 0.05f}, 0.15, 0.01},
      {0, "300001", {.bid = 1.00f, .ask = 1.00f}, 1.10, 0.90},
      {1, "688001", {.bid = 1.00f, .ask = 1.00f}, 1.02, 0.98},
      {1, "688001", {.bid = 49.99f, .ask = 50.00f}, 51.00, 48.99},
      {2, "830799", {.bid = 9.99f, .ask = 10.00f}, 10.50, 9.50},
      {2, "830799", {.bid = 246.40f, .ask = 246.40f}, 258.72, 234.08},
      {2, "920001", {.bid = 9.99f, .ask = 10.00f}, 10.50, 9.50},
      {1, "113001", {.bid = 119.999f, .ask = 120.000f}, 122.400, 117.599},
      {1, "113001", {.bid = 101.575f, .ask = 101.575f}, 103.607, 99.544},
      {1, "600000", {.last = 12.34f}, 12.59, 12.09},
      {1, "600000", {.bid = 9.99f, .ask = 10.00f, .upperLimit = 10.10, .lowerLimit = 9.85}, 10.10, 9.85},
      {1, "600000", {}, 0, 0},
      {1, "600000", {.previousClose = 8, .phase = 2}, 72, 4},
      {0, "000001", {.previousClose = 8, .phase = 2}, 72, 0.01},
      {0, "000001", {.last = 10, .phase = 8}, 11, 9},
      {1, "600000", {.last = 10, .lowerLimit = 9, .phase = 4}, -1, -1},
      {1, "688001", {.last = 10, .phase = 2}, -1, -1},
  };
  for (const auto& row : rows) {
    // Codes repeat between rows, so the ask is needed to tell which row failed.
    SCOPED_TRACE(testing::Message() << row.code << " " << row.quote.ask);
    const ProtectivePrices prices = protectivePrices(row.market, cageBoardOf(row.market, row.code), row.quote);
    // The tolerance is far below float precision. Results have to be rounded as doubles, because
    // 10.20 held as a float is already off by about 2e-7.
    EXPECT_NEAR(prices.highestBuy, row.highestBuy, 1e-9);
    EXPECT_NEAR(prices.lowestSell, row.lowestSell, 1e-9);
  }
  // A caller's own rate and ticks replace those of the board, and the wider of the two still wins:
  // 5% of 10 is 0.50, a hundred ticks are 1.00, hence 11 and 9.
  const ProtectivePrices own =
      protectivePrices(1, cageBoardOf(1, "600000"), {.bid = 10, .ask = 10}, {.rate = 0.05f, .ticks = 100});
  EXPECT_NEAR(own.highestBuy, 11, 1e-9);
  EXPECT_NEAR(own.lowestSell, 9, 1e-9);
}

// With Level 2, the order book of 600000 gets ten levels from target 4, while trades get ten
// levels from target 0. For 510050 and 123001 the same rights change nothing.
TEST(QuoteRoute, FollowsSecurityAndEntitlements) {
  using enum QuoteRequester;
  const QuoteEntitlements none, all{.mainlandLevel2 = true, .hongKongLevel2 = true, .unitedStatesLevel2 = true};
  // Differs from `all` in the last flag alone, which takes the Hong Kong and United States rows
  // from target 3 back to target 1.
  const QuoteEntitlements own{
      .mainlandLevel2 = true, .hongKongLevel2 = true, .unitedStatesLevel2 = true, .ownLevel2Servers = true};
  const QuoteEntitlements connect{.connectAsHongKong = true};
  struct {
    QuoteRequester requester;
    int market;
    std::string_view code;
    // Refers to the entitlements declared above, which therefore have to outlive the rows.
    const QuoteEntitlements& entitlements;
    // The market that goes into the request can differ from the security's own: the order book of
    // market 71 is asked for as 31, unless the entitlements are `own`.
    int sent, levels, target;
  } const rows[] = {{orderBook, 1, "600000", none, 1, 5, 0},     {orderBook, 1, "600000", all, 1, 10, 4},
                    {trades, 1, "600000", all, 1, 10, 0},        {charts, 1, "510050", all, 1, 5, 0},
                    {orderBook, 0, "123001", all, 0, 5, 0},      {orderBook, 31, "00700", none, 31, 5, 1},
                    {orderBook, 31, "00700", all, 31, 5, 3},     {orderBook, 31, "00700", own, 31, 5, 1},
                    {orderBook, 71, "00700", all, 31, 5, 3},     {orderBook, 71, "00700", own, 71, 5, 1},
                    {orderBook, 71, "00700", connect, 31, 5, 1}, {trades, 71, "00700", connect, 71, 5, 1},
                    {allTrades, 71, "00700", all, 71, 5, 3},     {pages, 71, "00700", none, 31, 5, 1},
                    {baseQuote, 74, "MOON", all, 74, 5, 3},      {baseQuote, 74, "MOON", own, 74, 5, 1}};
  for (const auto& row : rows) {
    SCOPED_TRACE(testing::Message() << static_cast<int>(row.requester) << " " << row.market << " " << row.code);
    const QuoteRoute route = quoteRoute(row.requester, row.market, row.code, row.entitlements);
    EXPECT_EQ(route.market, row.sent);
    EXPECT_EQ(route.levels, row.levels);
    EXPECT_EQ(route.target, row.target);
  }
}

// The whole book of market 31 needs Level 2 or one of certain brokers, and the broker helps the
// order book but not the pages. Market 43 and the mainland need neither.
TEST(QuoteRoute, HongKongWithoutLevel2ShowsOneLevel) {
  const auto shows = [](int market, std::string_view broker, QuoteRequester requester = QuoteRequester::orderBook) {
    return showsWholeBook(requester, market, "00700", {.broker = broker});
  };
  EXPECT_FALSE(shows(31, ""));
  EXPECT_TRUE(shows(43, ""));
  EXPECT_TRUE(shows(31, "VOBE"));
  EXPECT_TRUE(shows(31, "VUKA"));
  EXPECT_FALSE(shows(31, "VUKA", QuoteRequester::pages));
  EXPECT_TRUE(showsWholeBook(QuoteRequester::orderBook, 31, "00700", {.hongKongLevel2 = true}));
  EXPECT_TRUE(showsWholeBook(QuoteRequester::orderBook, 1, "600000", {}));
  // The Level 2 right for the United States doesn't open the whole book there.
  EXPECT_FALSE(showsWholeBook(QuoteRequester::orderBook, 74, "MOON", {.unitedStatesLevel2 = true}));
}

}  // namespace
}  // namespace securities
