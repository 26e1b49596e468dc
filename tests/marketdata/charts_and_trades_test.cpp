/*
 * Checks the messages for trades, minute lines, auctions, bars and capital changes against bytes
 * placed by hand. Requests are written and compared; answers are read, chosen values are looked
 * at, and the result is written again to show that no byte was lost or moved. One helper puts the
 * same quote after the records of trades, one-day lines and bars, and a second one checks it, so
 * the two have to change together. Some tests alter a few bytes of a fixture, such as the market
 * or a volume, to show how the meaning of one value depends on another.
 */
#include <gtest/gtest.h>

#include "marketdata/after_hours_trades.h"
#include "marketdata/capital_changes.h"
#include "marketdata/kline_bars.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"
#include "support/byte_fixtures.h"

namespace marketdata {
namespace {

// The quote after charts and trades.
ByteFixture withTrailer(const ByteFixture& records) {
  ByteFixture bytes(records.bytes().size() + 120);
  // Offsets count from the end of the records, so the same 120 bytes fit behind any number of
  // them.
  const std::size_t at = records.bytes().size();
  return bytes.text(0, records.bytes())
      .text(at, "\xD6\xBD\xD4\xC2")
      .u8(at + 44, 3)
      .u8(at + 45, 1)
      .i32(at + 56, 20261224)
      .i32(at + 60, 150000)
      .f32(at + 64, 10)
      .f32(at + 80, 10.5f)
      .u32(at + 88, 4'000'000'000)
      .f32(at + 112, 10.2f)
      .i32(at + 116, 17);
}

void expectTrailer(const std::optional<QuoteTrailer>& trailer) {
  // A failed ASSERT leaves only this helper; the test that called it goes on.
  ASSERT_TRUE(trailer);
  EXPECT_EQ(trailer->name, "纸月");
  EXPECT_EQ(trailer->decimals, 3);
  EXPECT_TRUE(trailer->index);
  EXPECT_EQ(trailer->last, 10.5f);
  // Kept in full here, whereas the same number as the volume of a minute reads as 0 in TrendDay.
  EXPECT_EQ(trailer->volume, 4'000'000'000);
  EXPECT_EQ(trailer->industry, 17);
}

TEST(Trades, RequestAndAnswer) {
  // The 50 at offset 34 is a default, as the request gives only the security and the trailer.
  EXPECT_EQ(write(TradesRequest{.security = {1, "688001"}, .trailer = true}).value(),
            ByteFixture(46).u16(0, 4655).i16(2, 1).text(4, "688001").u16(34, 50).u8(36, 1).bytes());

  // 39 bytes of head, then 18 for a trade: second, price, volume and difference take four bytes
  // each and the side takes two.
  ByteFixture records = ByteFixture(39 + 4 * 18)
                            .i16(0, 1)
                            .text(2, "688001")
                            .i32(24, 20261224)
                            .u8(28, 1)
                            .i16(29, 4)
                            .i32(31, 7)
                            .i32(35, 900);
  // 15 * 3600 + 180 is 15:03, where after hours begins in this test; one second earlier is still
  // normal trading. Side 5 makes a trade after hours even at 34200, which is 9:30, and side 1 at
  // second 0 does not.
  const std::pair<int, int> secondsAndSides[] = {{15 * 3600 + 179, 0}, {15 * 3600 + 180, 0}, {34200, 5}, {0, 1}};
  std::size_t at = 39;
  for (const auto& [second, side] : secondsAndSides) {
    records.i32(at, second)
        .f32(at + 4, 50.5f)
        .u32(at + 8, 3'000'000'000)
        .i32(at + 12, -3)
        .i16(at + 16, static_cast<std::int16_t>(side));
    at += 18;
  }
  const ByteFixture bytes = withTrailer(records);
  const auto answer = read<TradesAnswer>(bytes.bytes());
  ASSERT_TRUE(answer);
  ASSERT_EQ(answer->trades.size(), 4u);
  EXPECT_EQ(answer->all, 900);
  EXPECT_EQ(answer->trades[0].nowVol, 3'000'000'000u);
  EXPECT_EQ(answer->trades[0].volinstock_dif, -3);
  EXPECT_EQ(answer->trades[3].inOutFlag, 1);
  // nphflag has no place in the 18 bytes. Reading derives it from the second and the side, and
  // writing has to leave it out for the bytes below to match.
  for (const auto& [trade, afterHours] : {std::pair{0, 0}, {1, 1}, {2, 1}, {3, 0}})
    EXPECT_EQ(answer->trades[trade].nphflag, afterHours) << trade;
  expectTrailer(answer->trailer);
  EXPECT_EQ(write(*answer).value(), bytes.bytes());
}

TEST(Trades, SidesInHongKongAreBytes) {
  // In market 31 the two bytes of the side are separate signed numbers: byte 55 goes to hkttflag,
  // and 0xFF in byte 56 becomes -1 in hkinoutflag. Writing must choose this form by the market
  // too, or the bytes would not come back.
  ByteFixture bytes = ByteFixture(57).i16(0, 31).text(2, "00700").i16(29, 1).u8(55, 1).u8(56, 0xFF);
  auto answer = read<TradesAnswer>(bytes.bytes());
  EXPECT_EQ(answer->trades[0].hkttflag, 1);
  EXPECT_EQ(answer->trades[0].hkinoutflag, -1);
  EXPECT_EQ(answer->trades[0].inOutFlag, 0);
  EXPECT_EQ(write(*answer).value(), bytes.bytes());
  // In market 0 the same two bytes are one 16-bit number, low byte first. Byte 56 is cleared
  // because 0xFF there would make it -255 instead of 1.
  answer = read<TradesAnswer>(ByteFixture(bytes).i16(0, 0).u8(56, 0).bytes());
  EXPECT_EQ(answer->trades[0].inOutFlag, 1);
  EXPECT_EQ(answer->trades[0].hkttflag, 0);
}

TEST(Trades, BySecondAndAfterHours) {
  EXPECT_EQ(write(SecondTicksRequest{{0, "000001"}, true, -1, 60}).value(),
            ByteFixture(46).u16(0, 4646).text(4, "000001").u8(26, 1).i32(27, -1).u16(31, 60).bytes());
  // One tick of 14 bytes after a head of 35. Its price is an integer and is handed on unscaled.
  const ByteFixture ticks =
      ByteFixture(49).text(2, "000001").i32(24, 77).i16(33, 1).i32(35, 34200).i32(39, 1050).i32(43, 8).u8(48, 1);
  EXPECT_EQ(read<SecondTicksAnswer>(ticks.bytes())->ticks[0].price, 1050);
  EXPECT_EQ(write(*read<SecondTicksAnswer>(ticks.bytes())).value(), ticks.bytes());

  EXPECT_EQ(write(AfterHoursRequest{{1, "688001"}}).value(),
            ByteFixture(40).u16(0, 0x1223).i16(2, 1).text(4, "688001").u16(26, 1000).bytes());
  // A trade is 18 bytes long as in TradesAnswer, but the head has 38, so the side stands at 38 +
  // 16 = 54. The second 54300 is 15:05.
  const ByteFixture late =
      ByteFixture(56).i16(0, 1).text(2, "688001").i16(36, 1).i32(38, 54300).f32(42, 50).u32(46, 9).i16(54, 5);
  EXPECT_EQ(read<AfterHoursAnswer>(late.bytes())->trades[0].inOutFlag, 5);
  EXPECT_EQ(write(*read<AfterHoursAnswer>(late.bytes())).value(), late.bytes());
}

TEST(TrendDay, OneDay) {
  // Of the 25 digits 21 are written, so byte 25 stays zero and the date keeps its place at 26.
  EXPECT_EQ(write(TrendDayRequest{{1, std::string(25, '6')}, 20261224, true, true}).value(),
            ByteFixture(40)
                .u16(0, 4653)
                .i16(2, 1)
                .text(4, std::string(21, '6'))
                .i32(26, 20261224)
                .u8(30, 1)
                .u8(31, 1)
                .bytes());

  // A minute takes 18 bytes: its number in the day, where 570 is 9:30, then two floats, the volume
  // and a last value of four bytes. The second minute starts at 35 + 18 = 53.
  const ByteFixture bytes = withTrailer(ByteFixture(35 + 36)
                                            .i16(0, 1)
                                            .text(2, "999999")
                                            .i32(24, 20261224)
                                            .u8(28, 1)
                                            .f32(29, 3000)
                                            .i16(33, 2)
                                            .i16(35, 570)
                                            .f32(37, 3010)
                                            .f32(41, 3005)
                                            .u32(45, 3'999'999'999)
                                            .f32(49, 2999)
                                            .i16(53, 571));
  const auto day = read<TrendDayAnswer>(bytes.bytes());
  // The size belongs to the assertion because minutes[1] is used below.
  ASSERT_TRUE(day && day->minutes.size() == 2);
  EXPECT_EQ(day->previousClose, 3000);
  EXPECT_EQ(day->minutes[0].volume, 3'999'999'999);
  EXPECT_EQ(day->minutes[0].lead, 2999);
  EXPECT_EQ(day->minutes[1].minute, 571);
  expectTrailer(day->trailer);
  EXPECT_EQ(write(*day).value(), bytes.bytes());
  // A volume of 4'000'000'000 is taken as none, while 3'999'999'999 above is kept, so the limit
  // lies exactly between them.
  EXPECT_EQ(read<TrendDayAnswer>(ByteFixture(bytes).u32(45, 4'000'000'000).bytes())->minutes[0].volume, 0);
  // In market 28 the last four bytes of a minute are an integer, the open interest, and not the
  // float that goes to lead elsewhere.
  EXPECT_EQ(read<TrendDayAnswer>(ByteFixture(bytes).i16(0, 28).u32(49, 12345).bytes())->minutes[0].openInterest, 12345);

  TrendDayAnswer whole{.minutes = std::vector<TrendMinute>(240), .trailer = QuoteTrailer()};
  // 35 + 240 * 18 + 120.
  EXPECT_EQ(write(whole).value().size(), 4475u);
}

TEST(TrendDay, CallAuction) {
  EXPECT_EQ(write(CallAuctionRequest{{0, "000001"}}).value(),
            ByteFixture(44).u16(0, 4669).text(4, "000001").u32(30, 500).bytes());
  // A point has 16 bytes after a head of 36. The second 33300 is 9:15, and the unmatched volume is
  // signed so that -20 comes through.
  const ByteFixture bytes =
      ByteFixture(52).text(2, "000001").i16(24, 1).u32(36, 33300).f32(40, 10.5f).u32(44, 7).i32(48, -20);
  const auto auction = read<CallAuctionAnswer>(bytes.bytes());
  EXPECT_EQ(auction->points.at(0).unmatched, -20);
  EXPECT_EQ(write(*auction).value(), bytes.bytes());
}

TEST(TrendDay, SeveralDaysShowThoseWithData) {
  EXPECT_EQ(write(TrendDaysRequest{{0, "000001"}, 5}).value(),
            ByteFixture(40).u16(0, 4670).text(4, "000001").i16(30, 5).u8(32, 1).bytes());
  // The head has five dates from 24 and five closes from 44, then the number of days, the minutes
  // of a day and the minutes in all. Records of 14 bytes start at 71. Five days are listed, but
  // 482 minutes at 241 a day are enough for two.
  ByteFixture bytes = ByteFixture(71 + 482 * 14)
                          .text(2, "000001")
                          .i16(64, 5)
                          .i16(67, 241)
                          .i16(69, 482)
                          .i16(71, 570)
                          .f32(73, 10)
                          .i32(81, 9);
  // Belong by index to the dates, which count down from 20261224.
  const float closes[] = {10.5f, 0, 10.8f, 11.0f, 0};
  for (int i = 0; i < 5; ++i) bytes.i32(24 + 4 * i, 20261224 - i).f32(44 + 4 * i, closes[i]);
  const auto days = read<TrendDaysAnswer>(bytes.bytes());
  ASSERT_TRUE(days);
  EXPECT_EQ(days->minutes[0].volume, 9);
  const auto shown = days->shownDays();
  // Three closes are not zero, but there are minutes for two days only. Day 1 is passed over, so
  // days 0 and 2 are shown, and shown[1] has to take both its date and its close from index 2.
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_EQ(shown[1].date, 20261222);
  EXPECT_EQ(shown[1].previousClose, 10.8f);
  EXPECT_EQ(write(*days).value(), bytes.bytes());
}

TEST(Bars, RequestAndAnswer) {
  // severalMinutes goes out as 8, and how many minutes make a bar, here 7, stands in a field of
  // its own.
  EXPECT_EQ(write(BarsRequest{.security = {1, "600000"},
                              .period = BarPeriod::severalMinutes,
                              .multiple = 7,
                              .skip = 100,
                              .wanted = 140,
                              .adjustment = BarsRequest::forward,
                              .adjustVolumes = true})
                .value(),
            ByteFixture(48)
                .u16(0, 4654)
                .i16(2, 1)
                .text(4, "600000")
                .u16(26, 8)
                .u16(28, 7)
                .i32(30, 100)
                .u16(34, 140)
                .u16(36, 1)
                .u8(38, 1)
                .u8(39, 1)
                .u8(40, 1)
                .u8(41, 1)
                .bytes());
  // A head of 33 bytes, then 36 for a bar. The first bar is left zero and the second starts at 69,
  // so a wrong step between bars would show in its values.
  const ByteFixture bytes = withTrailer(ByteFixture(33 + 72)
                                            .i16(0, 1)
                                            .text(2, "600000")
                                            .i16(24, 5)
                                            .u8(26, 1)
                                            .i16(27, 2)
                                            .i32(29, 3)
                                            .i32(69, 20261224)
                                            .f32(77, 10)
                                            .f32(81, 11)
                                            .f32(85, 9)
                                            .f32(89, 10.5f)
                                            .f32(93, 1e9f)
                                            .f32(97, 1234)
                                            .f32(101, -150000));
  const auto bars = read<BarsAnswer>(bytes.bytes());
  ASSERT_TRUE(bars && bars->bars.size() == 2);
  EXPECT_EQ(bars->bars[1].high, 11);
  // Period 5 counts volumes in hundreds: 1234 * 100 = 123400. Reading leaves the volume as sent,
  // and whoever uses it applies the factor.
  EXPECT_EQ(bars->bars[1].volume * static_cast<float>(volumeFactor(bars->period)), 123400);
  EXPECT_EQ(bars->bars[1].word, -150000);
  expectTrailer(bars->trailer);
  EXPECT_EQ(write(*bars).value(), bytes.bytes());
  // The four bytes of the volume can also hold an integer. wholeVolume takes their bits as one and
  // gives 4321, where the float would be close to zero.
  EXPECT_EQ(read<BarsAnswer>(ByteFixture(bytes).i32(97, 4321).bytes())->bars[1].wholeVolume(), 4321);
}

TEST(CapitalChanges, RequestAndAnswer) {
  EXPECT_EQ(write(CapitalChangesRequest{{1, "600008"}}).value(),
            ByteFixture(40).u16(0, 4638).i16(2, 1).text(4, "600008").bytes());
  // Two changes of 29 bytes each. The first is left zero and the second starts at 50 + 29 = 79.
  const ByteFixture bytes = ByteFixture(50 + 58)
                                .i16(0, 1)
                                .text(2, "600008")
                                .i32(38, 2)
                                .i32(79, 20260615)
                                .u8(83, 1)
                                .f32(84, 2.5f)
                                .f32(88, 8)
                                .f32(92, 3)
                                .f32(96, 1);
  const auto changes = read<CapitalChangesAnswer>(bytes.bytes());
  ASSERT_TRUE(changes && changes->changes.size() == 2);
  EXPECT_EQ(changes->changes[1].cash, 2.5f);
  EXPECT_EQ(changes->changes[1].rightsShares, 1);
  EXPECT_EQ(write(*changes).value(), bytes.bytes());
  // The count is only a claim: 2'147'483'647 changes are announced, 58 bytes are there, and
  // reading ends after the two that fit. A loop bound by the count alone would run past the end.
  EXPECT_EQ(read<CapitalChangesAnswer>(ByteFixture(bytes).i32(38, 0x7FFFFFFF).bytes())->changes.size(), 2u);
}

}  // namespace
}  // namespace marketdata
