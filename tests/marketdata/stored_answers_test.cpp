/*
 * Checks the code that makes or renews answers out of other messages, working on their raw bytes.
 * A push is merged into a stored order book, a quote list is built or refreshed from that book,
 * the security is picked out of a request, and one page serves several ordinary requests. The
 * tests write a record to bytes, hand these to the function and read the result back. Input that
 * is cut short must leave a stored answer untouched or give an empty string, never a half-made
 * answer.
 */
#include "marketdata/stored_answers.h"

#include <gtest/gtest.h>

#include "marketdata/base_quote.h"
#include "marketdata/list_answers.h"
#include "marketdata/page_answers.h"
#include "marketdata/page_request.h"
#include "marketdata/pushes.h"
#include "marketdata/requested_security.h"
#include "support/byte_fixtures.h"

namespace marketdata {
namespace {

// In the requests laid out here the market is at offset 2 and the code at 4, behind the function
// number. The push record and the page have no such number, so there they are at 0 and 2.
const SecurityKey share{1, "600000"};

TEST(Pushes, StreamRequestAndRecord) {
  EXPECT_EQ(write(StreamRequest{share, 10}).value(),
            ByteFixture(37).u16(0, 4680).i16(2, 1).text(4, "600000").u8(26, 10).bytes());
  const ByteFixture record = ByteFixture(119)
                                 .i16(0, 1)
                                 .text(2, "600000")
                                 .u8(24, 1)
                                 .i32(35, 93005)
                                 .i32(39, 8)
                                 .f32(43, 10)
                                 .f32(47, 10.1f)
                                 .f32(51, 10.6f)
                                 .f32(55, 9.9f)
                                 .f32(59, 10.5f)
                                 .f32(63, 1)
                                 .u32(67, 1300)
                                 .i32(71, 50)
                                 .f32(75, 1e6f)
                                 .u32(79, 12)
                                 .f32(83, 1.2f)
                                 .u8(87, 1)
                                 .f32(90, 700)
                                 .f32(99, 10.4f)
                                 .u32(103, 30);
  const auto push = read<QuotePush>(record.bytes());
  ASSERT_TRUE(push);
  EXPECT_EQ(push->low, 9.9f);
  EXPECT_EQ(push->levels.at(0).buyp, 10.4f);
  EXPECT_EQ(write(*push).value(), record.bytes());

  // The record starts after two bytes of the pushed message. The explicit length keeps the second,
  // a zero, which the bare literal would lose. Cut to 100 bytes, the message holds 98 of the
  // record's 119, and an incomplete record gives an empty string.
  const std::string body = std::string("\x77\0", 2) + record.bytes();
  EXPECT_EQ(pushedRecord(body), record.bytes());
  EXPECT_EQ(pushedRecord(body.substr(0, 100)), "");
}

TEST(StoredAnswers, TakeAPushAndKeepTheRest) {
  std::string book = write(OrderBookAnswer{.security = share,
                                           .quote = Quote{.date = 20261224, .last = 10, .volume = 1000, .trades = 77},
                                           .levels = {{.buyp = 9}, {.buyp = 8}}})
                         .value();
  book[96 + 53] = 'x';  // a byte that nobody here knows
  const QuotePush push{
      .time = 93005, .last = 10.5f, .volume = 1300, .side = 1, .afterHoursVolume = 700, .levels = {{.buyp = 10.4f}}};
  // The book is changed in place. The push brings one level, so the first is replaced and the
  // second stays at 8, and the 77 trades of the book survive as well.
  applyPush(book, write(push).value());
  const auto after = read<OrderBookAnswer>(book);
  EXPECT_EQ(after->quote->last, 10.5f);
  EXPECT_EQ(after->quote->time, 93005);
  EXPECT_EQ(after->quote->volume, 1300);
  EXPECT_EQ(after->quote->afterHoursVolume, 700);
  EXPECT_EQ(after->quote->trades, 77);
  EXPECT_EQ(after->levels[0].buyp, 10.4f);
  EXPECT_EQ(after->levels[1].buyp, 8);

  // The price was left unset in this push. It must not overwrite the 10.5 that is stored, though
  // the volume may be newer.
  applyPush(book, write(QuotePush{.volume = 1400}).value());
  EXPECT_EQ(read<OrderBookAnswer>(book)->quote->last, 10.5f) << "a push without a price";

  const std::string whole = book;
  applyPush(book, write(push).value().substr(0, 98));
  EXPECT_EQ(book, whole);
  // The book is cut at every length short of the whole. A push must not be written past the end of
  // the string, nor make it longer, nor change part of it before the missing bytes are noticed.
  for (std::size_t size = 0; size < whole.size(); ++size) {
    std::string damaged = whole.substr(0, size);
    applyPush(damaged, write(push).value());
    EXPECT_EQ(damaged, whole.substr(0, size));
  }
}

TEST(StoredAnswers, QuoteListFollowsTheOrderBook) {
  const std::string book = write(OrderBookAnswer{.security = share,
                                                 .name = "纸月",
                                                 .decimals = 3,
                                                 .phase = 4,
                                                 .quote = Quote{.last = 10.5f, .volume = 1300, .openInterest = 5},
                                                 .finance = Finance{.totalCapital = 9},
                                                 .levels = {{.buyp = 10.4f, .buyv = 30}}})
                               .value();
  // The fields come from different parts of the book: the quote, the finance block, the first
  // level and the values beside them. A field that the book does not have, such as upperLimit,
  // still gets its column and reads as 0.
  const QuoteFields fields{QuoteField::last,         QuoteField::volume, QuoteField::totalCapital,
                           QuoteField::openInterest, QuoteField::bid,    QuoteField::decimals,
                           QuoteField::upperLimit,   QuoteField::phase,  QuoteField::limitStatus2};
  auto quotes = read<BaseQuoteAnswer>(baseQuoteFrom(book, fields));
  ASSERT_TRUE(quotes && quotes->rows.size() == 1);
  EXPECT_FALSE(quotes->cut);
  QuoteRow& row = quotes->rows[0];
  EXPECT_EQ(row.security, share);
  EXPECT_EQ(row.name, "纸月");
  EXPECT_EQ(row.value(QuoteField::last), 10.5);
  EXPECT_EQ(row.value(QuoteField::totalCapital), 9);
  // The price is stored as a float, and 10.4 has no exact form in one, so the expected value must
  // be 10.4f. The 10.5 above is exact and needs no suffix.
  EXPECT_EQ(row.value(QuoteField::bid), 10.4f);
  EXPECT_EQ(row.value(QuoteField::decimals), 3);
  EXPECT_EQ(row.value(QuoteField::upperLimit), 0) << "the order book has no such block";
  EXPECT_EQ(row.value(QuoteField::phase), 4);
  EXPECT_EQ(baseQuoteFrom(book.substr(0, 300), fields), "");

  // The row is a reference into quotes, so these values are in the bytes written below. The
  // refresh must replace last, which the book knows better, but keep the other two: openInterest
  // although the book has a 5 for it, and upperLimit because the book has none.
  row.set(QuoteField::last, 1);
  row.set(QuoteField::openInterest, 12034005);  // the day's new issues
  row.set(QuoteField::upperLimit, 11);
  std::string stored = write(*quotes).value();
  refreshBaseQuote(stored, book);
  // The row is copied, since the answer it comes from is a temporary that is gone after this line.
  const QuoteRow renewed = read<BaseQuoteAnswer>(stored)->rows[0];
  EXPECT_EQ(renewed.value(QuoteField::last), 10.5);
  EXPECT_EQ(renewed.value(QuoteField::openInterest), 12034005);
  EXPECT_EQ(renewed.value(QuoteField::upperLimit), 11);
}

TEST(RequestedSecurity, OfRequestsAboutOne) {
  EXPECT_EQ(requestedSecurity(write(OrderBookRequest{share}).value()), share);
  EXPECT_EQ(requestedSecurity(write(PageRequest{share}).value()), share);
  EXPECT_EQ(requestedSecurity(write(BaseQuoteRequest{.securities = {share}}).value()), share);
  // Two securities give no result, even when they are the same one, so the number asked for
  // decides and not whether they differ.
  EXPECT_FALSE(requestedSecurity(write(BaseQuoteRequest{.securities = {share, share}}).value()));
  EXPECT_FALSE(requestedSecurity(write(QuoteListRequest()).value()));
  EXPECT_FALSE(requestedSecurity(write(OrderBookRequest{share}).value().substr(0, 25)));
}

TEST(Page, RequestOfABarPage) {
  // The settings of the bars stand together: 5 for the week at 93, the multiple at 95 and the 240
  // wanted bars at 97. The switches before them take one byte each.
  EXPECT_EQ(write(PageRequest{.security = share,
                              .levels = 10,
                              .bars = true,
                              .period = BarPeriod::week,
                              .multiple = 1,
                              .wantedBars = 240})
                .value(),
            ByteFixture(184)
                .u16(0, 4679)
                .i16(2, 1)
                .text(4, "600000")
                .u8(26, 1)
                .u8(27, 1)
                .u8(29, 1)
                .u8(30, 1)
                .u8(31, 10)
                .u8(32, 1)
                .u8(36, 1)
                .u16(93, 5)
                .u16(95, 1)
                .u16(97, 240)
                .bytes());
}

TEST(Page, HoldsTheOrdinaryAnswers) {
  // The sections follow one another without gaps: header to 252, quote block to 372, five levels
  // of 20 to 472, three minutes of 18 to 526, two trades of 18 to 562. Their sizes are in the
  // header, 120 at 88, 5 at 108, 3 at 116 and 2 at 124, so changing one moves all the later
  // offsets.
  const ByteFixture page = ByteFixture(252 + 120 + 5 * 20 + 3 * 18 + 2 * 18)
                               .i16(0, 1)
                               .text(2, "600000")
                               .text(24, "\xD6\xBD\xD4\xC2")
                               .u8(68, 2)
                               .i32(81, 15)
                               .u8(86, 3)
                               .i32(88, 120)
                               .i32(108, 5)
                               .i32(116, 3)
                               .i32(124, 2)
                               .i32(252, 2026'03'02)
                               .f32(252 + 12, 10)
                               .f32(252 + 28, 10.5f)
                               .f32(372, 10.4f)
                               .i16(472, 570)
                               .f32(474, 10.5f)
                               .i32(526, 34200)
                               .f32(530, 10.5f);
  const auto ask = [&](const auto& request) { return answerFromPage(page.bytes(), write(request).value()); };

  const std::string book = ask(OrderBookRequest{share});
  EXPECT_EQ(book.size(), 316u);
  EXPECT_EQ(read<OrderBookAnswer>(book)->delayMinutes, 15);
  EXPECT_EQ(read<OrderBookAnswer>(book)->levels.at(0).buyp, 10.4f);

  const std::string quotes = ask(BaseQuoteRequest{.securities = {share}});
  EXPECT_EQ(quotes.size(), 310u);
  EXPECT_EQ(quotes.substr(20, 6), std::string("\1\0\0\0\1\0", 6));
  EXPECT_EQ(read<BaseQuoteAnswer>(quotes)->rows.at(0).value(QuoteField::last), 10.5);

  const std::string minutes = ask(TrendDayRequest{share});
  EXPECT_EQ(minutes.size(), 209u);
  EXPECT_EQ(read<TrendDayAnswer>(minutes)->previousClose, 10);
  EXPECT_EQ(read<TrendDayAnswer>(minutes)->trailer->last, 10.5f);

  const std::string trades = ask(TradesRequest{share});
  EXPECT_EQ(trades.size(), 195u);
  // Neither the minutes nor the trades carry a date of their own in this page. Both answers take
  // it from the start of the quote block, at 252.
  EXPECT_EQ(std::pair(read<TrendDayAnswer>(minutes)->date, read<TradesAnswer>(trades)->date),
            std::pair(2026'03'02, 2026'03'02));
  EXPECT_EQ(read<TradesAnswer>(trades)->trades.at(0).second, 34200);

  // The fixture sets nothing for the auction, the days or the bars, and still these requests get a
  // well-sized answer. An empty string is kept for requests that a page cannot serve, like the two
  // below.
  EXPECT_EQ(ask(CallAuctionRequest{share}).size(), 36u);
  EXPECT_EQ(ask(TrendDaysRequest{share}).size(), 191u);
  EXPECT_EQ(ask(BarsRequest{.security = share, .period = BarPeriod::week}).size(), 153u);
  EXPECT_EQ(ask(TipRequest{share}), "");
  EXPECT_EQ(ask(NewSharesRequest()), "");
  // The cut at 500 falls among the minutes, while all that an order book needs ends at 472. The
  // page is still refused, so its full length has to be checked before any section is used.
  EXPECT_EQ(answerFromPage(page.bytes().substr(0, 500), write(OrderBookRequest{share}).value()), "")
      << "a damaged page answers nothing";
  // The size of the quote block is made negative, huge and one less than the real 120. Each must
  // be caught before it is used to find the sections behind the block.
  for (const std::int32_t count : {-1, 0x7FFFFFFF, 119})
    EXPECT_EQ(answerFromPage(ByteFixture(page).i32(88, count).bytes(), write(OrderBookRequest{share}).value()), "")
        << count;
}

}  // namespace
}  // namespace marketdata
