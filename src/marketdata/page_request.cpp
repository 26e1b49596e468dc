/*
 * Lays out both sides of the page exchange, once for writing and reading alike: `write` and `read`
 * run the same `layout`, so an offset changed here changes for both. The request is one flat
 * record. The answer is a fixed head whose table of twelve sizes tells how far the sections behind
 * it reach, so the head comes first and the sections follow in the order of the table.
 */
#include "marketdata/page_request.h"

#include "marketdata/layouts/bar_layout.h"
#include "marketdata/layouts/quote_blocks_layout.h"
#include "marketdata/layouts/trade_layout.h"
#include "marketdata/layouts/trend_layout.h"

namespace marketdata {
void layout(auto& body, Like<PageRequest> auto& request) {
  const auto record = body.record(184);
  record.function(request.function);
  record.security(2, request.security);
  // The blocks and the tip have no member in PageRequest, so each request asks for them.
  for (const std::size_t block : {26, 27, 29, 30, 32}) record.always(block, std::uint8_t{1});
  record.u8(31, request.levels);
  record.u8(33, request.trades);
  record.u8(34, request.auction);
  record.u8(35, request.minutes);
  record.u8(36, request.bars);
  record.u8(37, request.days);
  record.u8(89, request.untilHalfPastThree);
  record.u8(90, request.closingAuction);
  record.u16(91, request.wantedTrades);
  record.u16(93, request.period);
  record.u16(95, request.multiple);
  record.u16(97, request.wantedBars);
  record.u16(99, request.adjustment);
  record.u8(101, request.floatVolumes);
  record.u8(102, request.adjustVolumes);
  record.u8(103, request.floatCapital);
  record.u16(104, request.wantedDays);
}

void layout(auto& body, Like<PageAnswer> auto& page) {
  auto& book = page.book;
  auto tip = body.tail(TailKind::raw, page.tip);
  const auto bytesOf = [&](const auto& block, std::size_t size) {
    return body.has(block) ? static_cast<std::int64_t>(size) : std::int64_t{0};
  };
  // In the order of the sections. The five blocks and the tip are counted in bytes, the other six
  // in entries. When reading, the head below replaces these values.
  std::int64_t counts[] = {
      bytesOf(book.quote, quoteSize),
      bytesOf(book.extended, extendedSize),
      bytesOf(book.moneyFlow, moneyFlowSize),
      bytesOf(book.finance, financeSize),
      bytesOf(book.more, moreSize),
      body.count(book.levels),
      static_cast<std::int64_t>(tip.length),
      body.count(page.minutes),
      body.count(page.auction),
      body.count(page.trades),
      body.count(page.bars),
      body.count(page.pastMinutes),
  };
  const auto head = body.record(252);
  head.security(0, book.security);
  head.text(24, 44, book.name);
  decimals(head, 68, book.decimals);
  head.u8(78, book.index);
  head.i32(81, book.delayMinutes);
  head.u8(86, book.phase);
  // Entry 6, the tip, is at 88 + 24 = 112; the last one ends at 136, where the day count begins.
  for (std::size_t section = 0; section < std::size(counts); ++section) head.i32(88 + 4 * section, counts[section]);
  head.u16(136, page.dayCount);
  head.u16(138, page.minutesADay);
  // All five places travel whatever `dayCount` says; the last has its date at 156 and its close at
  // 176.
  for (std::size_t i = 0; i < page.days.size(); ++i) {
    head.i32(140 + 4 * i, page.days[i].date);
    head.f32(160 + 4 * i, page.days[i].previousClose);
  }

  const auto block = [&](std::int64_t size, auto& value) {
    body.block(size > 0, value, static_cast<std::size_t>(size));
  };
  block(counts[0], book.quote);
  block(counts[1], book.extended);
  block(counts[2], book.moneyFlow);
  block(counts[3], book.finance);
  block(counts[4], book.more);
  body.list(counts[5], book.levels, levelSize);
  // A negative size from the bytes would turn into a huge std::size_t, so it becomes 0.
  tip.length = static_cast<std::size_t>(std::max<std::int64_t>(counts[6], 0));
  body.text(tip, page.tip);
  // When reading, known only once the head is done; the fields of minutes and trades depend on it.
  const int market = book.security.market;
  const bool hongKong = securities::isHongKong(market);
  body.list(counts[7], page.minutes, minuteSize,
            [&](const auto& record, auto& minute) { minuteFields(record, minute, market); });
  body.list(counts[8], page.auction, auctionPointSize);
  body.list(counts[9], page.trades, tradeSize,
            [&](const auto& record, auto& trade) { tradeFields(record, trade, hongKong); });
  body.list(counts[10], page.bars, barSize);
  body.list(counts[11], page.pastMinutes, pastMinuteSize,
            [](const auto& record, auto& minute) { pastMinuteFields(record, minute); });
}

template std::optional<std::string> write(const PageRequest&);
template std::optional<PageRequest> read(std::string_view);
template std::optional<std::string> write(const PageAnswer&);
template std::optional<PageAnswer> read(std::string_view);

}  // namespace marketdata
