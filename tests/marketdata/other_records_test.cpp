/*
 * Pins the byte layout of market data requests and answers, offset by offset. Expected bytes are
 * laid out in a ByteFixture of the full size. For requests they are compared with what write
 * returns, while answers go through expectBothWays, which reads them, checks a field or two and
 * writes them back. Chinese text travels as GBK, two bytes a character, and comes out of the
 * records as UTF-8, the tip answer being an exception. Other checks feed in cut or overlong input
 * and expect an empty list, a cut flag, a shortened request or no request. The tests share nothing
 * but constants, so their order does not matter.
 */
#include <gtest/gtest.h>

#include "marketdata/company_texts.h"
#include "marketdata/level_queues.h"
#include "marketdata/list_answers.h"
#include "marketdata/movement_alerts.h"
#include "marketdata/quote_files.h"
#include "marketdata/symbol_search.h"
#include "support/byte_fixtures.h"

namespace marketdata {
namespace {

// The two characters in GBK, four bytes, as they stand in an answer. The records hold the same
// text as UTF-8, which takes six, so lengths and offsets in the fixtures must be counted with this
// constant and not with the literal 纸月.
constexpr std::string_view paperMoon = "\xD6\xBD\xD4\xC2";  // 纸月

// Reads the bytes, lets the test look, and expects the same bytes back.
template <class Record>
void expectBothWays(const ByteFixture& bytes, auto&& look) {
  // A failed ASSERT leaves just this helper: look is not called on an empty optional, and the
  // calling test goes on with its next line.
  const std::optional<Record> record = read<Record>(bytes.bytes());
  ASSERT_TRUE(record);
  look(*record);
  // The comparison covers the whole answer, so a fixture may set a byte only if the record keeps
  // it or the writer puts it there again. When write refuses the record, value() throws, which
  // gtest reports as a failure.
  EXPECT_EQ(write(*record).value(), bytes.bytes());
}

TEST(CompanyTexts, SectionsTextsAndNotices) {
  // The nine characters of the code are cut to seven. Market 2 leaves offset 2 unset, unlike
  // market 1 in the text request below, and fits the answer further down whose market 2 is read as
  // 0. The closing 1 at offset 13 is put there by the writer, as no field of the request gives it.
  EXPECT_EQ(write(CompanySectionsRequest{{2, "920001123"}}).value(),
            ByteFixture(14).u16(0, 4611).text(4, "9200011").u8(13, 1).bytes());
  // One section takes 100 bytes after the two of the count: a title of 12 at 2, a file name of 80
  // at 14, then two numbers of four bytes at 94 and 98, which ends at 102.
  expectBothWays<CompanySectionsAnswer>(
      ByteFixture(102).i16(0, 1).text(2, paperMoon).text(14, "600000.txt").i32(94, 100).i32(98, 2000),
      [](const auto& answer) { EXPECT_EQ(answer.sections[0].title, "纸月"); });
  EXPECT_EQ(write(CompanyTextRequest{{1, "600000"}, "600000.txt", 100, 2000}).value(), ByteFixture(104)
                                                                                           .u16(0, 4612)
                                                                                           .i16(2, 1)
                                                                                           .text(4, "600000")
                                                                                           .text(12, "600000.txt")
                                                                                           .i32(92, 100)
                                                                                           .i32(96, 2000)
                                                                                           .u8(103, 1)
                                                                                           .bytes());
  // The 4 at offset 10 is the length of the text in GBK bytes, so the answer ends at 12 + 4 = 16.
  expectBothWays<CompanyTextAnswer>(ByteFixture(16).i16(0, 1).text(2, "600000").u16(10, 4).text(12, paperMoon),
                                    [](const auto& answer) { EXPECT_EQ(answer.text, "纸月"); });
  EXPECT_EQ(read<CompanyTextAnswer>(ByteFixture(12).i16(0, 2).text(2, "920001").bytes())->security.market, 0)
      << "some servers name Beijing by its own number";
  // Four bytes are promised but three arrive, D6 BD D4. The first two make 纸, and the lone D4 must
  // be dropped instead of becoming a broken character. The flag cut tells the caller that text is
  // missing.
  const auto half = read<CompanyTextAnswer>(ByteFixture(15).u16(10, 4).text(12, paperMoon.substr(0, 3)).bytes());
  EXPECT_EQ(half->text, "纸");
  EXPECT_TRUE(half->cut);

  // The fields are packed without padding: a single byte at 2 puts the 32-bit start at the odd
  // offset 3. A plain aligned struct would not match these bytes.
  EXPECT_EQ(write(NoticesRequest{.type = 3, .start = 20, .wanted = 10, .security = {1, "600000"}}).value(),
            ByteFixture(74).u16(0, 4630).u8(2, 3).u32(3, 20).u16(7, 10).i16(9, 1).text(11, "600000").bytes());
  // Ten bytes of header, with the number of notices at 8, and then 372 for one notice: 10 + 372 =
  // 382.
  expectBothWays<NoticesAnswer>(ByteFixture(382)
                                    .i32(0, 90)
                                    .i32(4, 20)
                                    .i16(8, 1)
                                    .i32(10, 5)
                                    .i32(14, 20261224)
                                    .i32(18, 93000)
                                    .text(22, paperMoon)
                                    .text(149, paperMoon)
                                    .text(181, "notice/5"),
                                [](const auto& answer) { EXPECT_EQ(answer.notices[0].address, "notice/5"); });
}

TEST(QuoteFiles, InfoAndParts) {
  // The name begins at 6 here and at 14 in the request for a part. Both leave 100 bytes for it, 6
  // + 100 = 106 and 14 + 100 = 114.
  EXPECT_EQ(write(FileInfoRequest{"bi/block.zip"}).value(),
            ByteFixture(106).u16(0, 4629).text(6, "bi/block.zip").bytes());
  // The checksum fills the answer to its end, 9 + 32 = 41, with no room for a closing zero. It has
  // to be read by its width, as a search for the terminator would run past the data.
  expectBothWays<FileInfoAnswer>(ByteFixture(41).i32(4, 65000).text(9, std::string(32, 'A')),
                                 [](const auto& answer) { EXPECT_EQ(answer.md5.size(), 32u); });
  EXPECT_EQ(write(FilePartRequest{1, 30000, 30000, "bi/block.zip"}).value(),
            ByteFixture(114).u16(0, 4631).u32(2, 1).u32(6, 30000).u32(10, 30000).text(14, "bi/block.zip").bytes());
  // The part holds a zero byte and 0xFF, so it must be taken by its length and kept as raw bytes,
  // without the text conversion. The explicit 4 is needed because a string_view made from the bare
  // literal would stop at the zero and hold just "a".
  expectBothWays<FilePartAnswer>(ByteFixture(12).u32(4, 4).text(8, std::string_view("a\0b\xFF", 4)),
                                 [](const auto& answer) { EXPECT_EQ(answer.bytes.size(), 4u); });
  // Four bytes follow the header while the length promises 0xFFFFFFFF. Adding the header's 8 in 32
  // bits would wrap round to 7 and make the answer look complete, so the length has to be compared
  // without such a sum.
  EXPECT_TRUE(read<FilePartAnswer>(ByteFixture(12).u32(4, 0xFFFFFFFF).bytes())->cut);
}

TEST(SymbolSearch, RequestAndAnswer) {
  const SymbolSearchRequest request{.text = "纸月", .offset = 20, .byClass = true, .market = 31, .hongKongFirst = true};
  // Unlike the other requests here, this one has no function number in front: the text itself
  // starts at offset 0. The same fixture serves for both directions, first as the expected output
  // and then as input.
  const ByteFixture bytes =
      ByteFixture(107).text(0, paperMoon).i32(51, 20).u8(55, 20).u8(56, 0x7E).u8(57, 31).u8(58, 1).u8(62, 3).u8(66, 32);
  EXPECT_EQ(write(request).value(), bytes.bytes());
  expectBothWays<SymbolSearchRequest>(bytes, [](const auto& back) {
    EXPECT_EQ(back.market, 31);
    EXPECT_TRUE(back.byClass && back.hongKongFirst && !back.restricted);
  });
  // The slot for the text has 51 bytes. Sixty characters are cut to 50, so that the last byte
  // remains a zero and the text stays terminated.
  EXPECT_EQ(write(SymbolSearchRequest{.text = std::string(60, 'x')}).value().substr(0, 51),
            std::string(50, 'x') + '\0');
  // This character has no GBK form. The request is refused as a whole, where a text that is merely
  // too long is shortened.
  EXPECT_EQ(write(SymbolSearchRequest{.text = "\U0001F4C8"}), std::nullopt)
      << "a search for half of what was typed would mislead";

  // Rows vary in length: a market byte, three texts that each end in a zero, and four more bytes.
  // The first takes 1 + 7 + 5 + 2 + 4 = 19, the second, with two empty texts, 1 + 6 + 1 + 1 + 4 =
  // 13. Their sum, 32, stands at offset 2.
  const ByteFixture found = ByteFixture(4 + 19 + 13)
                                .u8(0, 2)
                                .u16(2, 32)
                                .u8(4, 1)
                                .text(5, "600000")
                                .text(12, paperMoon)
                                .text(17, "Z")
                                .u8(23, 31)
                                .text(24, "00700")
                                .text(30, "")
                                .text(31, "");
  // The second security comes out right only if the first row was stepped over by its exact
  // length, so these checks guard the walk through the rows as well as the fields.
  expectBothWays<SymbolSearchAnswer>(found, [](const auto& answer) {
    ASSERT_EQ(answer.symbols.size(), 2u);
    EXPECT_EQ(answer.symbols[0].name, "纸月");
    EXPECT_EQ(answer.symbols[1].security, (SecurityKey{31, "00700"}));
  });
  // Three rows are promised and none follow. The answer is still read, with an empty list, so the
  // count must not be trusted before the bytes are there.
  EXPECT_TRUE(read<SymbolSearchAnswer>(ByteFixture(4).u8(0, 3).bytes())->symbols.empty());
}

TEST(LevelQueues, LevelsOrdersAndBestQueues) {
  EXPECT_EQ(write(PriceLevelsRequest{{1, "600000"}, 100}).value(),
            ByteFixture(37).u16(0, 4672).i16(2, 1).text(4, "600000").u16(26, 100).bytes());
  // Two bids and three asks share one run of rows, 11 bytes each, 36 + 5 * 11 = 91. The bids come
  // first, so the first ask begins at 36 + 2 * 11 = 58. Its order count is at 67, after the price,
  // the volume and one more byte.
  expectBothWays<PriceLevelsAnswer>(ByteFixture(36 + 55)
                                        .i16(0, 1)
                                        .i32(24, 5)
                                        .i32(28, 6)
                                        .i16(32, 2)
                                        .i16(34, 3)
                                        .f32(58, 10.5f)
                                        .i32(62, 900)
                                        .u8(66, 1)
                                        .i16(67, 12),
                                    [](const auto& answer) { EXPECT_EQ(answer.asks.at(0).orders, 12); });
  // The six bytes from 31 on are not given by the request but added by the writer. They go through
  // text() because that sets raw bytes at an offset.
  EXPECT_EQ(write(OrderQueueRequest{{1, "600000"}, true, 10.5f}).value(), ByteFixture(45)
                                                                              .u16(0, 4673)
                                                                              .i16(2, 1)
                                                                              .text(4, "600000")
                                                                              .u8(26, 1)
                                                                              .f32(27, 10.5f)
                                                                              .text(31, "\xFF\xFF\xFF\xFF\x88\x13")
                                                                              .bytes());
  // The volumes start at 30 with two bytes each, so the second is at 32 and the answer ends at 34.
  // The -1 shows that they are signed.
  expectBothWays<OrderQueueAnswer>(ByteFixture(34).i32(24, 2).i16(28, 2).i16(32, -1),
                                   [](const auto& answer) { EXPECT_EQ(answer.volumes.at(1), -1); });

  EXPECT_EQ(write(BestQueuesRequest{{1, "600000"}}).value(),
            ByteFixture(26).u16(0, 4671).i16(2, 1).text(4, "600000").bytes());
  // The message has room for 50 lots on a side, the bids from 40 and the asks from 140. The count
  // of bid orders may be larger: it says 70, yet the last lot is the one at index 49, offset 40 +
  // 49 * 2 = 138. Where the count is smaller it sets the length, so two asks give a vector of two.
  expectBothWays<BestQueues>(ByteFixture(242)
                                 .i16(0, 1)
                                 .text(2, "600000")
                                 .f32(28, 10)
                                 .f32(32, 10.1f)
                                 .u16(36, 70)
                                 .u16(38, 2)
                                 .u16(138, 50)
                                 .u16(140, 7)
                                 .u16(142, 8),
                             [](const auto& queues) {
                               EXPECT_EQ(queues.bidOrders, 70);
                               EXPECT_EQ(queues.bidLots.at(49), 50);
                               EXPECT_EQ(queues.askLots, (std::vector<std::uint16_t>{7, 8}));
                             });
}

TEST(MovementAlerts, OfSecuritiesAndSectors) {
  const std::vector<SecurityKey> three(3, {1, "600000"});
  EXPECT_EQ(write(AlertsRequest{.securities = three}).value().size(), 95u);
  EXPECT_EQ(write(AlertsRequest{.wanted = 20}).value(),
            ByteFixture(24).u16(0, 4663).i32(4, -1).i32(8, 20).u8(12, 1).bytes());
  // Too many securities make write refuse the request. The list of days in a TradingDaysRequest is
  // treated differently and gets cut to what fits.
  EXPECT_EQ(write(AlertsRequest{.securities = std::vector<SecurityKey>(81)}), std::nullopt);

  // Rows of 32 bytes start at 2, 34 and 66, and the names follow at 98. The 16-bit type at offset
  // 9 of a row decides how the rest is laid out: type 1 has whole numbers after its price and a
  // byte, type 17 three floats in a row, type 20 a byte and then two floats. A change to one
  // layout must leave the others alone.
  const ByteFixture alerts = ByteFixture(2 + 3 * 32 + 9)
                                 .i16(0, 3)
                                 .i16(2, 1)
                                 .text(4, "600000")
                                 .i16(11, 1)
                                 .f32(18, 10.5f)
                                 .u8(22, 4)
                                 .i32(23, 100)
                                 .i32(27, 50)
                                 .u8(31, 9)
                                 .i16(32, 3005)
                                 .i16(34, 1)
                                 .text(36, "600001")
                                 .i16(43, 17)
                                 .u8(49, 2)
                                 .f32(50, 12.3f)
                                 .f32(54, 50000)
                                 .f32(58, 7)
                                 .i16(66, 0)
                                 .text(68, "000001")
                                 .i16(75, 20)
                                 .u8(82, 4)
                                 .f32(83, 11)
                                 .f32(87, 8)
                                 .text(98, std::string(paperMoon) + ",b,c,");
  // The time is split over two fields, the hour in a byte and 3005 in the next two: 3005 / 100
  // gives minute 30 and the remainder second 5. The names keep their last comma, as the bytes
  // could not be written back without it.
  expectBothWays<AlertsAnswer>(alerts, [](const AlertsAnswer& answer) {
    EXPECT_EQ(answer.alerts[0].step, 50);
    EXPECT_EQ(answer.alerts[0].minute, 30);
    EXPECT_EQ(answer.alerts[0].second, 5);
    EXPECT_EQ(answer.alerts[1].value3, 7);
    EXPECT_EQ(answer.alerts[2].limitKind, 4);
    EXPECT_EQ(answer.alerts[2].value2, 8);
    EXPECT_EQ(answer.names, "纸月,b,c,");
  });

  EXPECT_EQ(write(MarketSignalsRequest{.lastTime = 93000}).value(),
            ByteFixture(50).u16(0, 4677).i32(2, 1).i32(6, 93000).bytes());
  // One signal of 128 bytes follows the 28 of the header, whose count is at 24. The third leader
  // starts at 130, so its name at 144 shows that the first two were skipped by the right width.
  const ByteFixture signals = ByteFixture(156)
                                  .i32(20, 9)
                                  .i32(24, 1)
                                  .u8(28, 2)
                                  .i32(29, 93005)
                                  .text(33, paperMoon)
                                  .text(63, "up")
                                  .u8(73, 1)
                                  .i32(74, 880301)
                                  .f32(78, 1.5f)
                                  .u8(130, 1)
                                  .text(131, "600000")
                                  .f32(140, 9.9f)
                                  .text(144, "abcdefghi");
  expectBothWays<MarketSignalsAnswer>(signals, [](const auto& answer) {
    EXPECT_EQ(answer.signals[0].blockIndex, 880301);
    EXPECT_EQ(answer.signals[0].leaders[2].name, "abcdefghi");
  });
  // A count that is negative or too large empties the list, although the bytes of one signal are
  // present. Each round changes a copy, which leaves the shared fixture as it was.
  for (const int promised : {201, -1})
    EXPECT_TRUE(read<MarketSignalsAnswer>(ByteFixture(signals).i32(24, promised).bytes())->signals.empty());
}

TEST(ListAnswers, RequestsWithoutParameters) {
  EXPECT_EQ(write(NewSharesRequest()).value(), ByteFixture(16).u16(0, 4659).bytes());
  EXPECT_EQ(write(OptionsRequest()).value(), ByteFixture(16).u16(0, 4660).bytes());
  EXPECT_EQ(write(HotSecuritiesRequest{1, 30}).value(), ByteFixture(16).u16(0, 4664).i16(2, 1).i16(4, 30).bytes());
  EXPECT_EQ(write(TipRequest{{1, "600000"}, 3}).value(),
            ByteFixture(44).u16(0, 4668).i16(2, 1).text(4, "600000").u8(26, 3).bytes());
  EXPECT_EQ(write(SeatsRequest{{1, "600000"}}).value(),
            ByteFixture(40).u16(0, 4640).i16(2, 1).text(4, "600000").bytes());
  // The block name has exactly 20 characters and ends at 48, one byte before the end of the
  // request. It must not lose its last character to a terminator.
  EXPECT_EQ(write(BlockRequest{{1, "600000"}, 2, 3, "A_BLOCK_OF_20_BYTES_"}).value(),
            ByteFixture(49)
                .u16(0, 4632)
                .i16(2, 1)
                .text(4, "600000")
                .u8(26, 2)
                .u8(27, 3)
                .text(28, "A_BLOCK_OF_20_BYTES_")
                .bytes());
}

TEST(ListAnswers, BothWays) {
  expectBothWays<NewSharesAnswer>(ByteFixture(86)
                                      .i16(0, 1)
                                      .i32(2, 20261224)
                                      .i16(10, 1)
                                      .text(12, "688999")
                                      .text(23, paperMoon)
                                      .i32(34, 20261225)
                                      .f32(38, 12.5f)
                                      .i32(54, 787999)
                                      .i32(62, 20261228)
                                      .f32(74, 30),
                                  [](const auto& answer) { EXPECT_EQ(answer.shares[0].subscriptionCode, 787999); });
  // The text is 24 bytes long, as offset 2 says, and options() splits it into pairs of market and
  // code. The pair "2," has no code and is left out, while "9,x" counts without a closing comma.
  // Writing back still gives the same bytes, since the record keeps the text and not the pairs.
  expectBothWays<OptionsAnswer>(ByteFixture(28).u16(2, 24).text(4, "1,600000,0,000001,2,,9,x"), [](const auto& answer) {
    EXPECT_EQ(answer.options(), (std::vector<SecurityKey>{{1, "600000"}, {0, "000001"}, {9, "x"}}));
  });
  expectBothWays<HotSecuritiesAnswer>(
      ByteFixture(80).i32(0, 20261224).i16(4, 1).i16(6, 1).text(8, "600000").text(31, paperMoon).i16(76, -5),
      [](const auto& answer) { EXPECT_EQ(answer.securities[0].rate, -5); });
  expectBothWays<TradingDaysAnswer>(ByteFixture(10).i16(0, 2).i32(2, 20261224).i32(6, 20261225),
                                    [](const auto& answer) { EXPECT_EQ(answer.dates[1], 20261225); });
  expectBothWays<ConditionSearchAnswer>(ByteFixture(26).i16(0, 1).i16(2, 8).text(4, "10000001"),
                                        [](const auto& answer) { EXPECT_EQ(answer.securities[0].code, "10000001"); });
  // This text is UTF-8 on the wire: the two characters take six bytes, the length at 25 says 6,
  // and 27 + 6 = 33. Passing it through the GBK conversion would garble it.
  expectBothWays<TipAnswer>(ByteFixture(33).i16(0, 1).text(2, "600000").u8(24, 3).u16(25, 6).text(27, "纸月"),
                            [](const auto& answer) { EXPECT_EQ(answer.text, "纸月"); });
  // Eighty numbers of 5 bytes start at 26 and eighty names of 11 bytes at 426. The last of each
  // are at 26 + 79 * 5 = 421 and 426 + 79 * 11 = 1295, so a wrong width or count shows at once.
  expectBothWays<SeatsAnswer>(ByteFixture(1306).i16(0, 1).u8(24, 3).u8(25, 2).text(421, "9999").text(1295, paperMoon),
                              [](const auto& answer) {
                                EXPECT_EQ(answer.numbers[79], "9999");
                                EXPECT_EQ(answer.names[79], "纸月");
                              });
  expectBothWays<BlockAnswer>(
      ByteFixture(35).u8(0, 2).u8(1, 3).text(2, "X1").i16(21, 1).u32(23, 8).text(27, "1|600000"),
      [](const auto& answer) { EXPECT_EQ(answer.text, "1|600000"); });
  expectBothWays<ShapeMatchAnswer>(
      ByteFixture(38).i32(0, 1).i16(6, 1).i16(8, 1).text(10, "600000").text(19, paperMoon).f32(34, 95.5f),
      [](const auto& answer) { EXPECT_EQ(answer.matches[0].likeness, 95.5f); });
  // Same size and same count at 6 as before, but without the 1 at offset 0. That field has to be
  // looked at first, as the row must not be taken when it is missing.
  EXPECT_TRUE(read<ShapeMatchAnswer>(ByteFixture(38).i16(6, 1).bytes())->matches.empty());
}

TEST(ListAnswers, RequestsWithLists) {
  // The days lie in 80 slots of two bytes after a header of 14, so the request has 174 bytes
  // however few are used. The count at 12 tells how many are meant, and the days are signed.
  const ByteFixture days = ByteFixture(174).u16(0, 4666).i32(2, 20261224).i16(6, 1).u16(12, 2).i16(14, 5).i16(16, -5);
  EXPECT_EQ(write(TradingDaysRequest{.baseDate = 20261224, .forwardRule = 1, .days = {5, -5}}).value(), days.bytes());
  EXPECT_EQ(read<TradingDaysRequest>(days.bytes())->days.at(1), -5);
  // A hundred days are cut to the 80 slots, and the count must say 80 as well, or the receiver
  // would read past the list.
  const std::string many = write(TradingDaysRequest{.days = std::vector<std::int16_t>(100)}).value();
  EXPECT_EQ(many.size(), 174u);
  EXPECT_EQ(many[12], 80);

  const ByteFixture search = ByteFixture(354)
                                 .u16(0, 4667)
                                 .i16(2, 8)
                                 .text(4, "510050")
                                 .f32(26, 3)
                                 .u16(30, 500)
                                 .u16(32, 1)
                                 .i16(34, 7)
                                 .f32(38, 12);
  EXPECT_EQ(
      write(ConditionSearchRequest{.security = {8, "510050"}, .price = 3, .conditions = {{.type = 7, .value1 = 12}}})
          .value(),
      search.bytes());
  EXPECT_EQ(read<ConditionSearchRequest>(search.bytes())->conditions.at(0).value1, 12);
  // The request has the same 354 bytes for 25 conditions as for one, so a long list must not make
  // it grow.
  EXPECT_EQ(
      write(ConditionSearchRequest{.conditions = std::vector<ConditionSearchRequest::Condition>(25)}).value().size(),
      354u);

  const std::string shape =
      write(ShapeMatchRequest{.security = {1, "600000"}, .shape = std::vector<float>(20, 1.5f)}).value();
  // The header of 115 bytes is followed by twenty floats, 115 + 20 * 4 = 195. The 138 expected at
  // offset 53 is the number of bytes from 57 to the end, so it has to change with the length of
  // the shape.
  ASSERT_EQ(shape.size(), 195u);
  EXPECT_EQ(shape.substr(0, 115), ByteFixture(115)
                                      .u16(0, 4690)
                                      .text(2, "ShapeMatch.dll")
                                      .u32(53, 138)
                                      .u16(57, 1000)
                                      .f32(59, 90)
                                      .u16(63, 4)
                                      .u16(69, 1)
                                      .text(71, "600000")
                                      .f32(101, 100)
                                      .u16(113, 10)
                                      .bytes());
  EXPECT_EQ(read<ShapeMatchRequest>(shape)->shape.at(19), 1.5f);
}

}  // namespace
}  // namespace marketdata
