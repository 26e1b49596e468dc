/*
 * Lays out the request for one security's order book and the answer, a head of 96 bytes followed
 * by optional blocks and the price levels. Flags in the head say which blocks follow, so the head
 * is handled first and the blocks after it in a fixed order.
 */
#include "marketdata/order_book.h"

#include "marketdata/layouts/quote_blocks_layout.h"

namespace marketdata {

void layout(auto& body, Like<OrderBookRequest> auto& request) {
  const auto record = body.record(42);
  record.function(request.function);
  record.security(2, request.security);
  record.u8(26, request.quote);
  record.u8(27, request.extended);
  record.u8(28, request.moneyFlow);
  record.u8(29, request.finance);
  record.u8(31, request.levels);
  record.i32(34, request.flowParameter);
}

void layout(auto& body, Like<OrderBookAnswer> auto& answer) {
  // Taken from the answer for writing; while reading, the head below replaces them with the flags
  // received.
  bool quote = body.has(answer.quote), extended = body.has(answer.extended), moneyFlow = body.has(answer.moneyFlow),
       finance = body.has(answer.finance), more = body.has(answer.more);
  auto levels = body.count(answer.levels);

  const auto head = body.record(96);
  head.u8(0, quote);
  head.u8(1, extended);
  head.u8(2, moneyFlow);
  head.u8(3, finance);
  head.u8(4, more);
  head.i8(5, levels);
  head.security(8, answer.security);
  head.text(32, 44, answer.name);
  decimals(head, 76, answer.decimals);
  head.u8(86, answer.index);
  head.i32(89, answer.delayMinutes);
  head.u8(94, answer.phase);

  // The order matters, as a block that is absent takes no room and those after it move up. Quote,
  // finance and 5 levels give 96 + 120 + 240 + 100 = 556 bytes.
  body.block(quote, answer.quote, quoteSize);
  body.block(extended, answer.extended, extendedSize);
  body.block(moneyFlow, answer.moneyFlow, moneyFlowSize);
  body.block(finance, answer.finance, financeSize);
  body.block(more, answer.more, moreSize);
  body.list(levels, answer.levels, levelSize);
}

template std::optional<std::string> write(const OrderBookRequest&);
template std::optional<OrderBookRequest> read(std::string_view);
template std::optional<std::string> write(const OrderBookAnswer&);
template std::optional<OrderBookAnswer> read(std::string_view);

}  // namespace marketdata
