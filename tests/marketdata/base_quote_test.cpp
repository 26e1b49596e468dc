/*
 * Checks the byte layout of the quote table messages and the value rules behind them, by comparing
 * what write produces with bytes placed by hand and by reading such bytes back. A set of field
 * bits drives both directions: a request sends it as a mask, and an answer carries one too, so
 * that a reader knows how many four-byte values follow in a row. Rows keep their values by field
 * and give them out as numbers or rounded prices on demand. The last test needs no message: it
 * looks at finding fields by name and at the limits on decimals.
 */
#include "marketdata/base_quote.h"

#include <gtest/gtest.h>

#include "support/byte_fixtures.h"

namespace marketdata {
namespace {

TEST(BaseQuote, RequestNamesFieldsAndSecurities) {
  // No fields are given, so the mask in bytes 2 to 9 is the default one. The size is 24 bytes of
  // head plus 24 for a security, of which 2 are the market and 22 the code.
  const std::string panel = write(BaseQuoteRequest{.securities = {{31, "00700"}}}).value();
  EXPECT_EQ(panel, ByteFixture(48)
                       .text(0, "\x2b\x12\xff\xff\xff\xff\xff\x58\xff\x07")
                       .u16(22, 1)
                       .i16(24, 31)
                       .text(26, "00700")
                       .bytes());

  // These four fields are bits 0, 4, 7 and 31: the first three give 0x91 in byte 2, the last gives
  // 0x80 in byte 5. The last code has 30 digits but 21 are written, which leaves a zero at the end
  // of its 22 bytes.
  const BaseQuoteRequest strip{{QuoteField::previousClose, QuoteField::last, QuoteField::amount, QuoteField::decimals},
                               {{1, "999999"}, {0, "399001"}, {27, "HSI"}, {0, std::string(30, '7')}}};
  const std::string bytes = write(strip).value();
  EXPECT_EQ(bytes, ByteFixture(120)
                       .text(0, "\x2b\x12\x91")
                       .u8(5, 0x80)
                       .u16(22, 4)
                       .i16(24, 1)
                       .text(26, "999999")
                       .i16(48, 0)
                       .text(50, "399001")
                       .i16(72, 27)
                       .text(74, "HSI")
                       .i16(96, 0)
                       .text(98, std::string(21, '7'))
                       .bytes());

  const auto back = read<BaseQuoteRequest>(bytes);
  ASSERT_TRUE(back);
  EXPECT_EQ(back->fields, strip.fields);
  // Comparing the whole lists would fail, because the shortened last code no longer equals the one
  // in the request.
  EXPECT_EQ(back->securities[2], (SecurityKey{27, "HSI"}));
  // One byte less than the 120 that a count of four securities calls for.
  EXPECT_FALSE(read<BaseQuoteRequest>(bytes.substr(0, 119)));
  EXPECT_FALSE(read<QuoteListRequest>(bytes)) << "another function";
}

TEST(BaseQuote, RequestHoldsOneToEightySecurities) {
  // 24 + 80 * 24 makes 1944. With 0 or 81 securities write gives nothing, and value_or turns that
  // into size 0.
  for (const auto& [securities, size] : {std::pair{0, 0}, {1, 48}, {80, 1944}, {81, 0}})
    EXPECT_EQ(
        write(BaseQuoteRequest{.securities = std::vector(securities, SecurityKey{1, "600000"})}).value_or("").size(),
        size);
  EXPECT_EQ(write(BaseQuoteRequest{.securities = {{1, "\U0001F4C8"}}}), std::nullopt) << "no such character in GBK";
}

TEST(BaseQuote, ListRequest) {
  const QuoteListRequest request{.domain = 6,
                                 .subCode = "X",
                                 .sortColumn = 14,
                                 .start = 20,
                                 .wanted = 30,
                                 .order = QuoteListRequest::descending,
                                 .fields = {0x21, 0x4},
                                 .withBeijing = true};
  EXPECT_EQ(write(request).value(), ByteFixture(45)
                                        .u16(0, 4652)
                                        .i16(2, 6)
                                        .text(4, "X")
                                        .i16(15, 14)
                                        .i32(17, 20)
                                        .i16(21, 30)
                                        .i16(23, 1)
                                        .u32(25, 0x21)
                                        .u32(29, 0x4)
                                        .u8(44, 1)
                                        .bytes());
  QuoteListRequest other = request;
  // withBeijing is still true in this copy, yet byte 44 becomes 0: the flag goes out for domain 6
  // but not for domain 5.
  other.domain = 5;
  EXPECT_EQ(write(other).value()[44], 0);
}

// Bits without a meaning take their four bytes all the same.
TEST(BaseQuote, AnswerHasFourBytesForEverySetBit) {
  // A row has 68 bytes of market, code and name, then the values in ascending order of their bits:
  // 0, 5 and 31 of the first word, 9 and 14 of the second. The first row starts at 26 with its
  // values at 94, the second at 114 with its values at 182.
  const ByteFixture answer = ByteFixture(26 + 2 * (68 + 4 * 5))
                                 .u32(0, 0x80000021)
                                 .u32(4, 1 << 9 | 1 << 14)
                                 .i16(24, 2)
                                 .i16(26, 1)
                                 .text(28, "600000")
                                 .text(50, "\xD6\xBD\xD4\xC2")
                                 .f32(94, 10.5f)
                                 .u32(98, 3'000'000'000)
                                 .i32(102, 3)
                                 .u32(106, 77)
                                 .f32(110, 1200)
                                 .i16(114, 0)
                                 .text(116, "000001")
                                 .text(138, std::string(43, 'x') + "\xD6")
                                 .i32(190, -1);
  const auto quotes = read<BaseQuoteAnswer>(answer.bytes());
  ASSERT_TRUE(quotes);
  ASSERT_EQ(quotes->rows.size(), 2u);
  EXPECT_FALSE(quotes->cut);
  const QuoteRow& first = quotes->rows[0];
  EXPECT_EQ(first.security, (SecurityKey{1, "600000"}));
  EXPECT_EQ(first.name, "纸月");
  EXPECT_EQ(first.value(QuoteField::previousClose), 10.5);
  EXPECT_EQ(first.value(QuoteField::volume), 3e9);
  EXPECT_EQ(first.value(QuoteField::decimals), 3);
  EXPECT_EQ(first.value(QuoteField::afterHoursVolume), 1200);
  EXPECT_EQ(first.value(QuoteField::last), 0) << "not in the answer";
  EXPECT_EQ(quotes->rows[1].name, std::string(43, 'x')) << "half a character is none";
  EXPECT_EQ(quotes->rows[1].value(QuoteField::decimals), -1);
  // The 77 under the bit without a meaning has to survive as well, since the first 114 bytes are
  // compared whole with only the row count changed to 1.
  EXPECT_EQ(write(BaseQuoteAnswer{quotes->fields, {first}}).value(),
            ByteFixture(answer).i16(24, 1).bytes().substr(0, 114));
}

TEST(BaseQuote, AnswerOfThePanelsFields) {
  BaseQuoteAnswer answer{.fields = BaseQuoteRequest::panelFields, .rows = {QuoteRow()}};
  answer.rows[0].set(QuoteField::orderImbalance, -12.5);
  const std::string bytes = write(answer).value();
  // 26 + 68 + 4 * 54, as the panel's mask has 54 bits set.
  EXPECT_EQ(bytes.size(), 310u);
  EXPECT_EQ(read<BaseQuoteAnswer>(bytes)->rows[0].value(QuoteField::orderImbalance), -12.5);
}

TEST(BaseQuote, PricesAreRoundedToTheirDecimals) {
  QuoteRow row;
  // Two decimals are used while the row has none of its own.
  row.set(QuoteField::last, 12.3456f);
  EXPECT_EQ(row.price(QuoteField::last), 12.35);
  row.set(QuoteField::decimals, 3);
  EXPECT_EQ(row.price(QuoteField::last), 12.346);
  // Too large for a signed 32-bit integer and outside the accepted range, so the default of two
  // comes back.
  row.set(QuoteField::decimals, 4e9);
  EXPECT_EQ(row.decimals(), 2);
}

TEST(QuoteFields, NamesOfRequests) {
  QuoteFields fields;
  for (const char* name : {"CLOSE", "NOW", "HYZF"}) fields.add(*quoteFieldByName(name));
  // Bits 0, 4 and 29: 0x1 + 0x10 + 0x20000000.
  EXPECT_EQ(fields.first(), 0x20000011u);
  // A field can have another name in answers than in requests. The lookup takes request names only
  // and minds upper and lower case, which is why HYZAF and close find nothing below.
  EXPECT_EQ(quoteFieldInfo(QuoteField::industryChange).answerName, "HYZAF");
  EXPECT_EQ(quoteFieldByName("LEAD"), quoteFieldByName("WFSY"));
  for (const char* name : {"close", "HYZAF", ""}) EXPECT_FALSE(quoteFieldByName(name)) << name;
  EXPECT_EQ(priceDecimals(3), 3);
  EXPECT_EQ(priceDecimals(2'000'000'000), 2);
  EXPECT_EQ(priceDecimals(-1), 2);
}

}  // namespace
}  // namespace marketdata
