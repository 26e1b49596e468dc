// Answers value by value, at the offsets at which the clients look for them.
#include <gtest/gtest.h>

#include <set>

#include "market/bytes.h"
#include "market/market.h"
#include "market/quotes/handlers.h"
#include "market/wire_client.h"
#include "marketdata/order_book.h"
#include "marketdata/quote_columns.h"

using namespace market;
using namespace market::test;
using namespace std::string_literals;

namespace {

// One minute after the close at 15:00.
constexpr int afterClose = 15 * 3600 + 60;

// What a day without a crowd holds when three trades were made in it.
class ThreeTrades : public testing::Test {
 protected:
  // The market must be quiet before the opening, or other trades would mix with these. The first
  // trade falls at 9:30:05, the other two at 9:31:15, so they lie in two different minutes.
  ThreeTrades() : market({.at = 9 * 3600}), client(market.ports().quotes) {
    EXPECT_EQ(market.run("quiet"), "ok");
    market.advance(std::chrono::seconds(1800 + 5));
    EXPECT_EQ(market.run("trade 600000 17.50 300 buy"), "ok");
    market.advance(std::chrono::seconds(70));
    EXPECT_EQ(market.run("trade 600000 17.20 500 sell"), "ok");
    EXPECT_EQ(market.run("trade 600000 17.40 1250 buy"), "ok");
  }
  // 5250 + 8600 + 21750 = 35600, for 2050 shares.
  static constexpr float amount = 300 * 17.50f + 500 * 17.20f + 1250 * 17.40f;

  Market market;
  WireClient client;
};

}  // namespace

TEST(MarketQuotes, KnowTheirClient) {
  Market market;
  WireClient client(market.ports().quotes);
  const std::string load = client.ask(9900, std::string(30, '\0'));
  ASSERT_EQ(load.size(), 25u);
  // Both numbers come from the answer itself, so the test holds for whatever limits the market
  // announces.
  EXPECT_GT(at<std::uint32_t>(load, 1), at<std::uint32_t>(load, 5));

  const std::string touch = client.ask(9901, std::string(82, '\0'));
  ASSERT_EQ(touch.size(), 42u);
  EXPECT_EQ(touch.substr(12, 4), "\x7F\0\0\1"s);
  EXPECT_EQ(at<std::uint32_t>(touch, 36), 1772416800u);  // 2026-03-02 10:00 in UTC+8
  EXPECT_EQ(client.ask(9905, std::string(1, '\0')), std::string(1, '\0'));
}

TEST(MarketQuotes, HaveTheLengthsThatClientsCountOn) {
  Market market({.at = afterClose});
  WireClient client(market.ports().quotes);
  const std::string one =
      ByteFixture(48).u16(0, 4651).u32(2, 0xFFFFFFFF).u32(6, 0x07FF58FF).u16(22, 1).i16(24, 1).text(26, "600000");
  // A list answer has 26 bytes of head and, for each row, 68 bytes and 4 for each bit set in the
  // two masks. Here 32 + 22 bits give 26 + 68 + 216 = 310.
  EXPECT_EQ(client.quote(one).size(), 310u);
  const std::string strip = ByteFixture(24 + 4 * 24)
                                .u16(0, 4651)
                                .u32(2, 0x80000093)
                                .u16(22, 4)
                                .i16(24, 1)
                                .text(26, "999999")
                                .i16(48, 0)
                                .text(50, "399001")
                                .i16(72, 0)
                                .text(74, "399006")
                                .i16(96, 1)
                                .text(98, "000688");
  // Five bits are set, so four rows take 4 * (68 + 20) bytes, and the head makes it 378.
  EXPECT_EQ(client.quote(strip).size(), 378u);
  EXPECT_EQ(client.quote(request(4650, 42).u8(26, 1).u8(31, 5)).size(), 316u);
  // After the close the day has 240 minutes of 18 bytes. With the head of 35 and the quote of 120
  // that byte 30 asks for, this makes 4475.
  EXPECT_EQ(client.quote(request(4653, 40).u8(30, 1)).size(), 4475u);
  // A head of 39 bytes and 50 trades of 18.
  EXPECT_EQ(client.quote(request(4655, 46).u16(34, 50)).size(), 939u);
  EXPECT_EQ(client.quote(request(4671, 26)).size(), 242u);
}

TEST_F(ThreeTrades, StandInTheBookAndTheQuote) {
  // Byte 26 asks for the quote of 120 bytes, byte 27 for another 80, and byte 31 for the number of
  // levels, 20 bytes each. Parts that are not asked for are left out, which moves those behind
  // them.
  const std::string book = client.quote(request(4650, 42).u8(26, 1).u8(27, 1).u8(31, 5));
  ASSERT_EQ(book.size(), 96u + 120 + 80 + 100);
  EXPECT_EQ(book.substr(0, 6), "\1\1\0\0\0\5"s);
  EXPECT_EQ(at<std::int16_t>(book, 8), 1);
  EXPECT_EQ(textAt(book, 10), "600000");
  EXPECT_EQ(book[76], 2);  // decimals
  EXPECT_EQ(book[94], 3);  // continuous trading
  const std::size_t quote = 96;
  EXPECT_EQ(at<std::int32_t>(book, quote), 20260302);
  // The time of the last trade, 9:31:15, written as one number.
  EXPECT_EQ(at<std::int32_t>(book, quote + 4), 93115);
  // The previous close, then open, high, low and last. The last price is that of the third trade,
  // 17.40, and not the highest.
  EXPECT_FLOAT_EQ(at<float>(book, quote + 12), 17.25f);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 16), 17.50f);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 20), 17.50f);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 24), 17.20f);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 28), 17.40f);
  // 2050 shares are 20 lots of 100 and 50 odd shares.
  EXPECT_EQ(at<std::int32_t>(book, quote + 36), 20);  // lots, and the odd shares beside them
  EXPECT_EQ(at<std::int32_t>(book, quote + 54), 50);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 40), amount);
  // The sale of 500 shares gives 5 lots; the purchases of 300 and 1250 give 15, without the odd
  // 50.
  EXPECT_EQ(at<std::int32_t>(book, quote + 44), 5);
  EXPECT_EQ(at<std::int32_t>(book, quote + 48), 15);
  EXPECT_EQ(book[quote + 52], 0);
  EXPECT_EQ(at<std::int32_t>(book, quote + 82), 3);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 94), amount / 2050);
  // Ten percent above and below 17.25 are 18.975 and 15.525, and both are rounded half up to the
  // cent.
  EXPECT_FLOAT_EQ(at<float>(book, quote + 120), 18.98f);
  EXPECT_FLOAT_EQ(at<float>(book, quote + 124), 15.53f);
}

TEST_F(ThreeTrades, StandInListsMinutesBarsAndTicks) {
  // Last, volume and decimals: one value for each bit, in the order of the bits.
  const std::string list =
      client.quote(ByteFixture(48).u16(0, 4651).u32(2, 0x80000030).u16(22, 1).i16(24, 1).text(26, "600000"));
  // Three bits are set, so the row's values start at 26 + 68 = 94 and take 12 bytes.
  ASSERT_EQ(list.size(), 26u + 68 + 12);
  EXPECT_EQ(at<std::uint32_t>(list, 0), 0x80000030u);
  EXPECT_EQ(at<std::int16_t>(list, 24), 1);
  EXPECT_FLOAT_EQ(at<float>(list, 94), 17.40f);
  EXPECT_EQ(at<std::uint32_t>(list, 98), 20u);
  EXPECT_EQ(at<std::int32_t>(list, 102), 2);

  const std::string minutes = client.quote(request(4653, 40));
  ASSERT_EQ(minutes.size(), 35u + 2 * 18);
  EXPECT_FLOAT_EQ(at<float>(minutes, 29), 17.25f);
  EXPECT_EQ(at<std::int16_t>(minutes, 33), 2);
  // Minutes are named by their end, counted from midnight: a trade at 9:30:05 belongs to 9:31,
  // which is 9 * 60 + 31 = 571.
  EXPECT_EQ(at<std::int16_t>(minutes, 35), 571);
  EXPECT_FLOAT_EQ(at<float>(minutes, 37), 17.50f);
  EXPECT_EQ(at<std::uint32_t>(minutes, 45), 3u);
  EXPECT_EQ(at<std::int16_t>(minutes, 53), 572);
  // The average runs over the whole day so far, while the volume beside it belongs to this minute:
  // 1750 shares, shown as 17 lots.
  EXPECT_FLOAT_EQ(at<float>(minutes, 59), amount / 2050);
  EXPECT_EQ(at<std::uint32_t>(minutes, 63), 17u);

  const std::string bars = client.quote(request(4654, 48).i16(26, 7).i16(34, 2).u8(39, 1).u8(41, 1));
  // 33 bytes of head and 36 for each bar, so the second bar begins at 69.
  ASSERT_EQ(bars.size(), 33u + 2 * 36);
  EXPECT_EQ(at<std::int32_t>(bars, 69), 20260302);
  EXPECT_EQ(at<std::int32_t>(bars, 73), 9 * 3600 + 32 * 60);  // the end of the minute
  EXPECT_FLOAT_EQ(at<float>(bars, 85), 17.20f);
  // Bars count shares where the minutes above count lots.
  EXPECT_FLOAT_EQ(at<float>(bars, 97), 1750.0f);

  const std::string ticks = client.quote(request(4655, 46).u16(34, 2));
  ASSERT_EQ(ticks.size(), 39u + 2 * 18);
  // The number of trades in the day, although only the last two were asked for. The first of those
  // two is the sale of 500 shares.
  EXPECT_EQ(at<std::int32_t>(ticks, 35), 3);
  EXPECT_EQ(at<std::int32_t>(ticks, 39), 9 * 3600 + 31 * 60 + 15);
  EXPECT_FLOAT_EQ(at<float>(ticks, 43), 17.20f);
  EXPECT_EQ(at<std::uint32_t>(ticks, 47), 5u);
  EXPECT_EQ(at<std::int16_t>(ticks, 55), 1);
}

TEST_F(ThreeTrades, MakeOneMemberOfTheIndexRise) {
  // Two bits ask for two counts, the risers and the fallers, which end the row and so can be read
  // from the end of the answer. Only 600000 has traded, at 17.40 against 17.25.
  const std::string counts =
      client.quote(ByteFixture(48).u16(0, 4651).u32(2, 3u << 24).u16(22, 1).i16(24, 1).text(26, "999999"));
  EXPECT_EQ(at<std::uint32_t>(counts, counts.size() - 8), 1u);
  EXPECT_EQ(at<std::uint32_t>(counts, counts.size() - 4), 0u);
}

TEST(MarketQuotes, AnAuctionShowsItsMatchInPlaceOfTheOrders) {
  Market market({.at = 9 * 3600 + 20 * 60});
  WireClient client(market.ports().quotes);
  // At 9:20 the opening auction is collecting orders. The first level shows the matching price and
  // volume on both sides; the second has no price and shows what is left over, on one side at
  // most.
  const auto book = marketdata::read<marketdata::OrderBookAnswer>(client.quote(request(4650, 42).u8(31, 5)));
  ASSERT_TRUE(book && book->levels.size() == 5);
  const auto &match = book->levels[0], &rest = book->levels[1];
  EXPECT_GT(match.buyp, 0);
  EXPECT_EQ(match.buyp, match.sellp);
  EXPECT_EQ(match.buyv, match.sellv);
  EXPECT_EQ(rest.buyp + rest.sellp, 0);
  EXPECT_TRUE(rest.buyv == 0 || rest.sellv == 0);
}

TEST(MarketQuotes, AgreeWithOneAnother) {
  Market market({.at = afterClose});
  WireClient client(market.ports().quotes);
  for (const std::string code : {"600000", "688001", "600008"}) {
    const std::string book = client.quote(request(4650, 42, 1, code).u8(26, 1));
    const std::string day = client.quote(request(4653, 40, 1, code));
    const int count = at<std::int16_t>(day, 33);
    // A whole trading day has 240 minutes.
    EXPECT_EQ(count, 240);
    std::int64_t volume = 0;
    // The lots of the minutes must add up to the quote's volume exactly, so dropping the odd
    // shares in each minute separately would show here.
    for (int i = 0; i < count; ++i) volume += at<std::uint32_t>(day, 45 + 18 * std::size_t(i));
    EXPECT_EQ(volume, at<std::int32_t>(book, 96 + 36)) << code;

    const std::string bars = client.quote(request(4654, 48, 1, code).i16(26, 4).i16(34, 1).u8(39, 1));
    // Pairs of offsets, in the bar and in the quote: open, high, low, last and amount.
    for (const auto& [bar, quote] : {std::pair(41, 16), {45, 20}, {49, 24}, {53, 28}, {57, 40}})
      EXPECT_FLOAT_EQ(at<float>(bars, std::size_t(bar)), at<float>(book, 96 + std::size_t(quote))) << code;

    // Each of five days is the day that a request by its date gives.
    const std::string days = client.quote(request(4670, 40, 1, code).i16(30, 5));
    // Five dates stand from 24 and five previous closes from 44; the count of minutes follows at
    // 69 and the minutes themselves from 71.
    ASSERT_EQ(at<std::int16_t>(days, 69), 5 * 240);
    for (std::size_t i = 0; i < 5; ++i) {
      const std::string one = client.quote(request(4653, 40, 1, code).i32(26, at<std::int32_t>(days, 24 + 4 * i)));
      EXPECT_EQ(at<float>(one, 29), at<float>(days, 44 + 4 * i));
      for (std::size_t minute = 0; minute < 240; ++minute)
        EXPECT_EQ(one.substr(35 + 18 * minute, 14), days.substr(71 + 14 * (240 * i + minute), 14));
    }
  }
}

TEST(MarketQuotes, MinutesOfBondsEndAtThreeOrHalfPast) {
  Market market({.at = 15 * 3600 + 1800});
  WireClient client(market.ports().quotes);
  for (const int goesOn : {0, 1}) {
    const std::string day = client.quote(request(4653, 40, 1, "204001").u8(31, goesOn));
    // The last record is 18 bytes long and begins with its minute: 900 is 15:00 and 930 is 15:30.
    EXPECT_EQ(at<std::int16_t>(day, day.size() - 18), 900 + 30 * goesOn);
  }
}

TEST(MarketQuotes, MinuteBarsOfTodayBeginWithItsFirstTrade) {
  Market market({.at = 9 * 3600});
  WireClient client(market.ports().quotes);
  market.run("quiet");
  market.advance(std::chrono::seconds(1800 + 65));
  // The trade falls at 9:31:05. The minute before it had none and gets no bar, so the first bar
  // ends at 9:32.
  market.run("trade 600000 17.50 300 buy");
  const std::string bars = client.quote(request(4654, 48).i16(26, 7).i16(34, 1).u8(39, 1).u8(41, 1));
  EXPECT_EQ(at<std::int32_t>(bars, 33), 20260302);
  EXPECT_EQ(at<std::int32_t>(bars, 37), 9 * 3600 + 32 * 60);
}

TEST(MarketQuotes, BarsCountSharesButThoseOfAnIndexLots) {
  Market market({.at = afterClose});
  WireClient client(market.ports().quotes);
  for (const auto& [code, inLot] : {std::pair("600000", 100), {"999999", 1}}) {
    const double lots = at<std::int32_t>(client.quote(request(4650, 42, 1, code).u8(26, 1)), 96 + 36);
    const std::string bars = client.quote(request(4654, 48, 1, code).i16(26, 4).i16(34, 1).u8(39, 1));
    // The bar's volume is a float and includes odd shares that the quote's lots drop, hence the
    // tolerance of a thousandth.
    EXPECT_NEAR(at<float>(bars, 61) / inLot, lots, lots / 1000) << code;
  }
}

TEST(MarketQuotes, BarsOfAContractEndWithTheOpenInterestAndSettlementOfTheQuote) {
  Market market({.at = afterClose});
  WireClient client(market.ports().quotes);
  const std::string book = client.quote(request(4650, 42, 28, "SR2609").u8(26, 1));
  const std::string bars = client.quote(request(4654, 48, 28, "SR2609").i16(26, 4).i16(34, 1).u8(39, 1).u8(41, 1));
  // The open interest stands where the bar of a share has its amount.
  EXPECT_EQ(at<float>(bars, 57), at<std::int32_t>(book, 96 + 74));
  EXPECT_EQ(at<float>(bars, 65), at<float>(book, 96 + 78));
}

TEST(MarketQuotes, PagesNameEverySecurityOnce) {
  Market market({.at = 9 * 3600 + 20 * 60});
  WireClient client(market.ports().quotes);
  std::set<std::string> codes;
  int rows = 0;
  // A page with fewer than 20 rows is the last. If the number of securities is a multiple of 20,
  // an empty page ends the loop.
  for (int start = 0, count = 20; count == 20; start += count) {
    const std::string page = client.quote(
        ByteFixture(45).u16(0, 4652).i16(2, 6).i16(15, 14).i32(17, start).i16(21, 20).i16(23, 1).u32(25, 0x10).u8(44,
                                                                                                                  1));
    count = at<std::int16_t>(page, 24);
    rows += count;
    // With one bit set a row takes 68 + 4 = 72 bytes. Its first 24 hold market and code together,
    // so the same code in two markets counts as two names.
    for (int i = 0; i < count; ++i) codes.insert(page.substr(26 + std::size_t(i) * 72, 24));
  }
  EXPECT_GT(rows, 180);
  // A security that appeared on two pages would make the set smaller than the number of rows.
  EXPECT_EQ(codes.size(), std::size_t(rows));
}

// Also those that nobody has traded: all of them before the opening, one of Beijing all day.
TEST(MarketQuotes, ListsAreSortedByThePriceThatTheirRowsShow) {
  using enum marketdata::QuoteField;
  // This asks the world directly, without a connection, so that fields can be read by name.
  World world(1, 2026'03'02);
  for (const int hour : {9, 10}) {
    world.setTime(hour * 3600);
    const auto page = answer(world, marketdata::QuoteListRequest{.domain = 11'003,
                                                                 .sortColumn = marketdata::ColumnId::last,
                                                                 .wanted = 80,
                                                                 .order = marketdata::QuoteListRequest::descending,
                                                                 .fields = {previousClose, last}});
    // Before the first trade the last price is 0 and the row shows the previous close instead.
    // Sorting by the bare last price would put such rows at the end.
    const auto price = [](const marketdata::QuoteRow& row) {
      return row.value(row.value(last) != 0 ? last : previousClose);
    };
    EXPECT_EQ(page.rows.size(), 15u);
    EXPECT_TRUE(std::ranges::is_sorted(page.rows, std::greater(), price)) << hour;
  }
}

TEST(MarketQuotes, AnswersRepeatTheNameThatWasAsked) {
  Market market;
  WireClient client(market.ports().quotes);
  const std::string connect = client.quote(request(4650, 42, 71, "00001").u8(26, 1));
  EXPECT_EQ(at<std::int16_t>(connect, 8), 71);
  EXPECT_GT(at<float>(connect, 96 + 12), 0);
  const std::string index = client.quote(request(4650, 42, 1, "000001").u8(26, 1));
  EXPECT_EQ(textAt(index, 10), "000001");
  EXPECT_EQ(index[86], 1);
  EXPECT_EQ(index[5], 0);  // no levels
  // An unknown code gets the head of 96 bytes alone, although the quote and five levels were asked
  // for.
  const std::string nobody = client.quote(request(4650, 42, 1, "123456").u8(26, 1).u8(31, 5));
  EXPECT_EQ(nobody.size(), 96u);
  // 東 ends in the byte "|".
  EXPECT_NE(client.quote(request(4650, 42, 1, "600006")).find("\x96\x7C"), std::string::npos);
}

TEST(MarketQuotes, SearchPutsCodesBeforeInitialsBeforeNames) {
  Market market;
  WireClient client(market.ports().quotes);
  // The code of the first hit, or an empty string if there was none. The size is checked before
  // the count in the first byte is read.
  const auto first = [&](std::string_view text) {
    const std::string found = client.ask(10003, std::string(ByteFixture(107).text(0, text).u8(55, 5)));
    return found.size() > 5 && found[0] > 0 ? textAt(found, 5) : "";
  };
  // The beginning of a code, then the initials of a name, then two characters of a name in GBK.
  EXPECT_EQ(first("60000"), "600000");
  EXPECT_EQ(first("zyyh"), "000001");
  EXPECT_EQ(first("\xD6\xBD\xD4\xC2"), "000001");  // 纸月
  EXPECT_EQ(first("nothing"), "");
}
