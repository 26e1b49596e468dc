/*
 * Checks the order book messages, above all where things stand in an answer whose length varies.
 * Five flags at its start tell which blocks follow the head, and a count tells how many price
 * levels come after them, so the place of the levels is the sum of the blocks that are there. The
 * tests place values by hand, read them, look at some by name and write the result again to
 * compare it with the input. A helper lays out levels at whatever offset the blocks before them
 * lead to.
 */
#include "marketdata/order_book.h"

#include <gtest/gtest.h>

#include "support/byte_fixtures.h"

namespace marketdata {
namespace {

// Works on its own copy and returns it, so a fixture can be built inside the call. A level has 20
// bytes: price, volume and seats for buying, then the same for selling.
ByteFixture levelsAt(ByteFixture bytes, std::size_t offset, int levels) {
  // Prices and buying volumes differ from level to level, so a wrong step between levels shows:
  // level 4 buys at 10 - 4 = 6.
  for (int i = 0; i < levels; ++i, offset += 20)
    bytes.f32(offset, 10.0f - i)
        .u32(offset + 4, 4'000'000'000u + i)
        .u16(offset + 8, 7)
        .f32(offset + 10, 11.0f + i)
        .u32(offset + 14, 300)
        .u16(offset + 18, 9);
  return bytes;
}

TEST(OrderBook, Request) {
  // The 1 in byte 26 and the 5 levels in byte 31 are defaults, as only the security is given.
  const OrderBookRequest request{.security = {1, "600000"}};
  EXPECT_EQ(write(request).value(),
            ByteFixture(42).u16(0, 4650).i16(2, 1).text(4, "600000").u8(26, 1).u8(31, 5).bytes());
  EXPECT_EQ(read<OrderBookRequest>(write(request).value())->levels, 5);
}

TEST(OrderBook, QuoteAndFiveLevels) {
  // 96 bytes of head, 120 of quote and 5 * 20 of levels make 316. Only the flag in byte 0 is set,
  // so the levels start at 96 + 120 = 216.
  const ByteFixture bytes = levelsAt(ByteFixture(316)
                                         .u8(0, 1)
                                         .u8(5, 5)
                                         .i16(8, 1)
                                         .text(10, "600000")
                                         .text(32, "\xD6\xBD\xD4\xC2")
                                         .u8(76, 2)
                                         .i32(89, 15)
                                         .u8(94, 3)
                                         .i32(96, 20261224)
                                         .i32(100, 93005)
                                         .i32(104, 17)
                                         .f32(108, 10)
                                         .f32(112, 10.1f)
                                         .f32(116, 10.5f)
                                         .f32(120, 9.9f)
                                         .f32(124, 10.2f)
                                         .f32(128, 1.5f)
                                         .u32(132, 3'000'000'000)
                                         .f32(136, 1e9f)
                                         .u32(140, 5)
                                         .u32(144, 6)
                                         .u8(148, 1)
                                         .i32(150, 42)
                                         .f32(154, 7)
                                         .f32(162, 1.25f)
                                         .u32(166, 8)
                                         .u32(170, 9)
                                         .f32(174, 3.5f)
                                         .i32(178, 1000)
                                         .f32(182, 0.8f)
                                         .f32(186, 2.5f)
                                         .f32(190, 10.15f)
                                         .f32(194, 9.8f)
                                         .f32(198, 10.6f)
                                         .f32(202, 10.9f)
                                         .i32(206, 12)
                                         .f32(210, 1300),
                                     216, 5);
  const auto book = read<OrderBookAnswer>(bytes.bytes());
  // The quote is optional and depends on byte 0, so it is checked before it is dereferenced below.
  ASSERT_TRUE(book && book->quote);
  EXPECT_EQ(book->security, (SecurityKey{1, "600000"}));
  EXPECT_EQ(book->name, "纸月");
  EXPECT_EQ(book->phase, 3);
  const Quote& quote = *book->quote;
  // The digits of the number read as 09:30:05; it is not a count of seconds as in the trades.
  EXPECT_EQ(quote.time, 93005);
  EXPECT_EQ(quote.previousClose, 10);
  // More than a signed 32-bit number can hold, so the four bytes must be read as unsigned.
  EXPECT_EQ(quote.volume, 3'000'000'000);
  EXPECT_EQ(quote.settlement, 3.5f);
  EXPECT_EQ(quote.auctionHighest(), 10.9f);
  EXPECT_EQ(quote.afterHoursVolume, 1300);
  ASSERT_EQ(book->levels.size(), 5u);
  EXPECT_EQ(book->levels[4].buyp, 6);
  EXPECT_EQ(book->levels[4].buyv, 4'000'000'004u);
  EXPECT_EQ(book->levels[0].sellseatnum, 9);
  // Also covers the values without a check of their own. Two fields swapped alike in reading and
  // writing would still pass here, which is what the checks by name above are for.
  EXPECT_EQ(write(*book).value(), bytes.bytes()) << "every value stands where it was";
}

TEST(OrderBook, LevelsFollowTheBlocksThatAreThere) {
  // The flags stand for blocks of 120, 80, 240, 240 and 240 bytes. With none the levels start at
  // 96, with all at 96 + 920 = 1016, with the last alone at 336, and with the first and fourth at
  // 96 + 120 + 240 = 456. The strings are given a length because they would otherwise end at their
  // first zero byte.
  for (const auto& [flags, offset] : {std::pair{std::string(5, '\0'), 96},
                                      {std::string(5, '\1'), 1016},
                                      {std::string("\0\0\0\0\1", 5), 336},
                                      {std::string("\1\0\0\1\0", 5), 456}}) {
    const ByteFixture bytes = levelsAt(ByteFixture(offset + 20).text(0, flags).u8(5, 1), offset, 1);
    const auto book = read<OrderBookAnswer>(bytes.bytes());
    ASSERT_EQ(book->levels.size(), 1u) << offset;
    EXPECT_EQ(book->levels[0].sellp, 11);
    // A block that was there must be written again even when its values are all zero; leaving it
    // out would make the result shorter.
    EXPECT_EQ(write(*book).value().size(), bytes.bytes().size());
  }
  // Byte 5 is signed: 0xFF is -1 and not 255.
  EXPECT_TRUE(read<OrderBookAnswer>(ByteFixture(96).u8(5, 0xFF).bytes())->levels.empty()) << "a negative number";
}

TEST(OrderBook, EveryFigureOfTheBlocks) {
  // Byte 0 stays zero, so there is no quote and the other blocks move up: they start at 96, 176,
  // 416 and 656. With a quote, all offsets from 96 on would be 120 higher.
  const ByteFixture bytes = ByteFixture(96 + 80 + 3 * 240)
                                .u8(1, 1)
                                .u8(2, 1)
                                .u8(3, 1)
                                .u8(4, 1)
                                .f32(96, 11)
                                .f32(100, 9)
                                .i16(132, -2)
                                .i32(134, 17)
                                .f32(138, 1.5f)
                                .i32(142, 3)
                                .f32(176, 5)
                                .i16(180, 1)
                                .i16(210, 16)
                                .f32(212, 2)
                                .f32(220, 6)
                                .i16(254, -16)
                                .f32(260, 7)
                                .f32(416, 1)
                                .i16(424, 5)
                                .i32(426, 17)
                                .i32(430, 20260930)
                                .f32(446, 0.5f)
                                .f32(450, 22)
                                .f32(534, 1.75f)
                                .i32(680, 99)
                                .u32(688, 2048)
                                .f32(704, -4)
                                .f32(732, 8)
                                .f32(744, 3)
                                .u32(752, 510050);
  const auto book = read<OrderBookAnswer>(bytes.bytes());
  ASSERT_TRUE(book && book->extended && book->moneyFlow && book->finance && book->more);
  EXPECT_EQ(book->extended->region, -2);
  // The five days are the second group of 44 bytes in the money flow and start at 176 + 44 = 220.
  // Their 16 shares follow one float, so the last stands at 224 + 15 * 2 = 254, where -16 was put.
  EXPECT_EQ(book->moneyFlow->fiveDays.shares[15], -16);
  EXPECT_EQ(book->moneyFlow->fiveDays.turnoverRate, 7);
  EXPECT_EQ(book->finance->totalAssets, 22);
  EXPECT_EQ(book->finance->netAssetsPerShare, 1.75f);
  // Within its block netInflow stands at 48 and underlying at 96, which gives 656 + 48 = 704 and
  // 656 + 96 = 752.
  EXPECT_EQ(book->more->netInflow, -4);
  EXPECT_EQ(book->more->underlying, 510050u);
  EXPECT_EQ(write(*book).value(), bytes.bytes());
}

}  // namespace
}  // namespace marketdata
