/*
 * Answers single requests out of a page that has already been received, without asking again. The
 * function number at the start of the request picks the part of the page, which is then written in
 * the form that the function's own answer would have. The order book is copied as bytes, and the
 * base quote is made from that copy; most other answers are built from the parsed page, with a
 * trailer from its book. An empty string means that the page can't answer.
 */
#include "marketdata/page_answers.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "marketdata/base_quote.h"
#include "marketdata/list_answers.h"
#include "marketdata/page_request.h"
#include "marketdata/stored_answers.h"

namespace marketdata {
namespace {

constexpr std::size_t pageHeadSize = 252, pageLevelSize = 20;

// The bytes of an order book stand in a page in the same order.
std::string orderBookFrom(std::string_view page) {
  // In the order of the book's flags: quote, extended, money flow, finance, more.
  constexpr std::int64_t sizes[] = {120, 80, 240, 240, 240};
  foundation::ByteReader head(page.substr(0, pageHeadSize));
  // The first 88 bytes are the security, name and further fields that the book has from byte 8 on;
  // the block sizes follow them.
  head.seek(88);
  foundation::ByteWriter book;
  std::int64_t length = 0;
  for (const std::int64_t size : sizes) {
    const std::int64_t count = head.i32();
    // The page gives a size where the book has a flag. Only 0 or the exact size can be turned into
    // one; anything else would shift all blocks behind it.
    if (count != 0 && count != size) return {};
    book.u8(count != 0);
    length += count;
  }
  const std::int64_t levels = head.i32();
  // The book holds the number of levels in a signed byte, so 127 is the most it can say.
  if (levels < 0 || levels > 127) return {};
  length += levels * static_cast<std::int64_t>(pageLevelSize);
  book.u8(static_cast<std::uint8_t>(levels));
  // 5 flags, the levels and these 2 zeros make 8 bytes, and with the 88 from the page the book's
  // head of 96 is complete.
  book.zeros(2);
  book.append(page.substr(0, 88));
  const std::string_view blocks = page.substr(pageHeadSize, static_cast<std::size_t>(length));
  // substr gives fewer bytes without complaint when the page ends early, so the length is compared
  // here. A quote and 5 levels need 120 + 100 = 220.
  if (static_cast<std::int64_t>(blocks.size()) < length) return {};
  book.append(blocks);
  return book.take();
}

QuoteTrailer trailerOf(const OrderBookAnswer& book) {
  // Starts from the quote's trailer, or that of a default quote when there is none, and then sets
  // what the book knows itself.
  QuoteTrailer trailer = trailerOf(book.quote.value_or(Quote()));
  trailer.name = book.name;
  trailer.decimals = book.decimals;
  trailer.index = book.index;
  trailer.industry = book.extended ? book.extended->industry : 0;
  return trailer;
}

}  // namespace

std::string answerFromPage(std::string_view bytes, std::string_view request) {
  const std::uint16_t function = foundation::ByteReader(request).u16();
  std::optional<PageAnswer> page = read<PageAnswer>(bytes);
  // A page that was cut short is not used at all, not even for the parts that did arrive.
  if (!page || page->cut) return {};
  // A reference into the page. The moves below take other members and leave the book whole, so it
  // and the trailers stay good.
  const SecurityKey& security = page->book.security;
  const Quote quote = page->book.quote.value_or(Quote());

  switch (function) {
    case OrderBookRequest::function: return orderBookFrom(bytes);
    case BaseQuoteRequest::function: {
      const auto wanted = read<BaseQuoteRequest>(request);
      return wanted ? baseQuoteFrom(orderBookFrom(bytes), wanted->fields) : std::string();
    }
    case TrendDayRequest::function:
      return write(TrendDayAnswer{.security = security,
                                  .date = quote.date,
                                  .previousClose = quote.previousClose,
                                  .minutes = std::move(page->minutes),
                                  .trailer = trailerOf(page->book)})
          .value_or("");
    case BarsRequest::function: {
      const auto wanted = read<BarsRequest>(request);
      if (!wanted) return {};
      // The period comes from the request, which is why the request has to be readable here.
      return write(BarsAnswer{.security = security,
                              .period = wanted->period,
                              .bars = std::move(page->bars),
                              .trailer = trailerOf(page->book)})
          .value_or("");
    }
    case TradesRequest::function:
      return write(TradesAnswer{.security = security,
                                .date = quote.date,
                                .trades = std::move(page->trades),
                                .trailer = trailerOf(page->book)})
          .value_or("");
    // The tip is handed on as the page holds it, without being written anew.
    case TipRequest::function: return page->tip;
    case CallAuctionRequest::function:
      return write(CallAuctionAnswer{.security = security, .points = std::move(page->auction)}).value_or("");
    case TrendDaysRequest::function:
      return write(TrendDaysAnswer{.security = security,
                                   .days = page->days,
                                   .dayCount = page->dayCount,
                                   .minutesADay = page->minutesADay,
                                   .minutes = std::move(page->pastMinutes),
                                   .trailer = trailerOf(page->book)})
          .value_or("");
    default: return {};
  }
}

}  // namespace marketdata
