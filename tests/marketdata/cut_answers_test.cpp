// Every answer, cut at every byte: what is whole stays, the rest is missing and the answer says so.

#include <gtest/gtest.h>

#include "marketdata/after_hours_trades.h"
#include "marketdata/base_quote.h"
#include "marketdata/capital_changes.h"
#include "marketdata/company_texts.h"
#include "marketdata/level_queues.h"
#include "marketdata/list_answers.h"
#include "marketdata/movement_alerts.h"
#include "marketdata/page_request.h"
#include "marketdata/pushes.h"
#include "marketdata/quote_files.h"
#include "marketdata/symbol_search.h"

namespace marketdata {
namespace {

// Below `head` bytes there is no answer. From there on the part that was read, written again, has the same bytes
// after the head as the whole answer.
template <class Answer>
void cutEverywhere(std::size_t head, const Answer& answer) {
  const std::string whole = write(answer).value();
  // Otherwise no length after the head would be tried, and the loop would show nothing about the
  // records.
  ASSERT_GT(whole.size(), head);
  ASSERT_TRUE(read<Answer>(whole));
  EXPECT_FALSE(read<Answer>(whole)->cut);
  EXPECT_EQ(write(*read<Answer>(whole)).value(), whole);
  for (std::size_t size = 0; size < whole.size(); ++size) {
    // Adds the length of the cut to a failure message, which the line number alone would not tell.
    SCOPED_TRACE(size);
    const std::string bytes = whole.substr(0, size);  // a copy of its own: a read after the end is found
    const std::optional<Answer> part = read<Answer>(bytes);
    // The head by itself is enough for an answer, even with no record behind it.
    ASSERT_EQ(part.has_value(), size >= head);
    if (!part) continue;
    // True at the bare head as well, since the head announces more than is there.
    ASSERT_TRUE(part->cut);
    const std::string again = write(*part).value();
    // A record read in part has to go, because writing it would fill it up to its full size. The
    // base quote answer below has 26 + 2 * 284 = 594 bytes; cut at 400 it keeps one row and is
    // written as 310.
    ASSERT_LE(again.size(), size);
    // The head is skipped because its counts now tell of fewer records. The rest must be a
    // beginning of the whole, so nothing behind a cut record may be kept and moved up.
    ASSERT_EQ(again.substr(head), whole.substr(head, again.size() - head));
  }
}

// Stands before book, which copies it: these constants are built in the order they are written
// here.
const SecurityKey share{1, "600000"};
const std::vector<TickInfo> trades{{.second = 34200, .nowPrice = 10, .nowVol = 5, .inOutFlag = 1},
                                   {.second = 34203, .nowPrice = 11}};
const std::vector<TrendMinute> minutes{{.minute = 570, .price = 10, .volume = 7}, {.minute = 571, .price = 11}};
// Has all five optional blocks and two levels, so the cuts pass through 96 + 120 + 80 + 3 * 240 +
// 2 * 20 = 1056 bytes and over the borders between the blocks.
const OrderBookAnswer book{.security = share,
                           .quote = Quote{.last = 10},
                           .extended = ExtendedQuote{.upperLimit = 11},
                           .moneyFlow = MoneyFlow(),
                           .finance = Finance{.netProfit = 5},
                           .more = MoreFigures{.strike = 3},
                           .levels = {{.buyp = 10, .sellp = 11}, {.buyp = 9, .sellp = 12}}};

// The first argument is the shortest length that gives an answer. It has to be exact: one too low
// or too high fails at that very length.
TEST(CutAnswers, KeepWhatIsWhole) {
  QuoteRow row;
  row.security = share;
  row.set(QuoteField::last, 10.5);
  cutEverywhere(26, BaseQuoteAnswer{.fields = BaseQuoteRequest::panelFields, .rows = {row, row}});
  cutEverywhere(96, book);
  // The trailer stands or falls as one piece. Of 39 + 2 * 18 + 120 = 195 bytes, a cut at 194
  // leaves 75 to write.
  cutEverywhere(39, TradesAnswer{.security = share, .trades = trades, .trailer = QuoteTrailer{.name = "x"}});
  cutEverywhere(35, SecondTicksAnswer{.ticks = {{.price = 1}, {.price = 2}}});
  cutEverywhere(38, AfterHoursAnswer{.security = share, .trades = trades});
  cutEverywhere(35, TrendDayAnswer{.security = share, .minutes = minutes, .trailer = QuoteTrailer{.name = "x"}});
  cutEverywhere(36, CallAuctionAnswer{.points = {{.second = 1}, {.second = 2}}});
  cutEverywhere(71, TrendDaysAnswer{.minutes = minutes, .trailer = QuoteTrailer{.name = "x"}});
  cutEverywhere(33, BarsAnswer{.bars = {{.date = 20261223}, {.date = 20261224}}, .trailer = QuoteTrailer{.name = "x"}});
  cutEverywhere(50, CapitalChangesAnswer{.changes = {{.date = 1}, {.date = 2}}});
  cutEverywhere(2, CompanySectionsAnswer{.sections = {{.title = "a"}, {.title = "b"}}});
  // The single-byte letter shifts the characters after it by one, so cuts fall inside characters
  // at odd and at even offsets. Half a character must be dropped, not replaced.
  cutEverywhere(12, CompanyTextAnswer{.text = "纸月a银行"});
  cutEverywhere(10, NoticesAnswer{.notices = {{.id = 1}, {.id = 2}}});
  cutEverywhere(8, FilePartAnswer{.bytes = "bytes"});
  cutEverywhere(99, QuotePush{.security = share, .levels = book.levels});
  // Two lists in a row: once a bid is cut, the asks behind it have to be empty as well.
  cutEverywhere(36, PriceLevelsAnswer{.bids = {{.price = 1}, {.price = 2}}, .asks = {{.price = 3}}});
  cutEverywhere(30, OrderQueueAnswer{.volumes = {1, 2, 3}});
  cutEverywhere(28, MarketSignalsAnswer{.signals = {{.type = 1}, {.type = 2}}});
  cutEverywhere(10, NewSharesAnswer{.shares = {{.name = "a"}, {.name = "b"}}});
  cutEverywhere(4, OptionsAnswer{.list = "1,600000"});
  cutEverywhere(6, HotSecuritiesAnswer{.securities = {{.name = "a"}, {.name = "b"}}});
  cutEverywhere(2, TradingDaysAnswer{.dates = {1, 2}});
  cutEverywhere(2, ConditionSearchAnswer{.securities = {share, share}});
  cutEverywhere(27, TipAnswer{.text = "tip"});
  cutEverywhere(27, BlockAnswer{.text = "1|600000"});
  cutEverywhere(8, ShapeMatchAnswer{.matches = {{.name = "a"}, {.name = "b"}}});
  cutEverywhere(4, SymbolSearchAnswer{.symbols = {{share, "a", "b"}, {share, "c", "d"}}});
  // A page puts the parts of other answers one after another behind a single head. A cut in an
  // early part such as the book has to leave the later ones empty, or their bytes would stand in
  // the wrong place when written.
  cutEverywhere(252, PageAnswer{.book = book,
                                .tip = "tip",
                                .minutes = minutes,
                                .auction = {{.second = 1}},
                                .trades = trades,
                                .bars = {{.date = 1}},
                                .pastMinutes = minutes});
}

TEST(CutAnswers, RequestsMustBeWhole) {
  // A request has no partial result: any shorter length is refused. decltype names a const
  // reference here, and remove_cvref_t strips it to the type that read needs.
  const auto refusesParts = [](const auto& request) {
    const std::string whole = write(request).value();
    EXPECT_TRUE(read<std::remove_cvref_t<decltype(request)>>(whole));
    // EXPECT lets the loop go on, so a failure lists all lengths that were wrongly accepted.
    for (std::size_t size = 0; size < whole.size(); ++size)
      EXPECT_FALSE(read<std::remove_cvref_t<decltype(request)>>(std::string(whole, 0, size))) << size;
  };
  // 24 + 2 * 24 = 72 bytes. At 48 the first security is complete, but the count still says two, so
  // that length is refused too.
  refusesParts(BaseQuoteRequest{.securities = {share, share}});
  refusesParts(AlertsRequest{.securities = {share}});
  refusesParts(TradingDaysRequest{.days = {1}});
  refusesParts(ConditionSearchRequest{.conditions = {{.type = 1}}});
  refusesParts(ShapeMatchRequest{.shape = {1, 2}});
  refusesParts(PageRequest{.security = share});
}

}  // namespace
}  // namespace marketdata
