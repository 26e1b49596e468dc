/*
 * Decides whether the answer to one order book request can serve another, and cuts answers down by
 * decoding them, dropping what wasn't asked for and encoding the rest. What can't be decoded or
 * encoded comes out as an empty string.
 */
#include "sessions/quotes/fitted_answers.h"

#include <algorithm>

#include "securities/security_kinds.h"

namespace vyr::mobile {

// Ten levels cover five. Money flow counts only with the same parameter, as it can't be cut to
// another.
bool covers(const marketdata::OrderBookRequest& wider, const marketdata::OrderBookRequest& request) {
  return wider.levels >= request.levels && wider.extended >= request.extended && wider.finance >= request.finance &&
         (!request.moneyFlow || (wider.moneyFlow && wider.flowParameter == request.flowParameter));
}

bool baseQuoteFollowsBook(const marketdata::SecurityKey& security) {
  using enum securities::Kind;
  const securities::Kind kind = securities::kindOf(security.market, security.code);
  return kind != JYSZS && kind != BKZS && kind != HYBKZS;
}

std::string fittedBook(const marketdata::OrderBookRequest& request, std::string_view bytes) {
  auto book = marketdata::read<marketdata::OrderBookAnswer>(bytes);
  if (!book) return {};
  if (!request.extended) book->extended.reset();
  if (!request.finance) book->finance.reset();
  if (!request.moneyFlow) {
    book->moneyFlow.reset();
    book->more.reset();
  }
  // A negative number counts as 0; cast to size_t it would become huge and keep every level.
  book->levels.resize(std::min(book->levels.size(), std::size_t(std::max(request.levels, 0))));
  return write(*book).value_or("");
}

std::string fittedTrades(const marketdata::TradesRequest& request, marketdata::TradesAnswer answer) {
  // With 100 trades and 30 wanted, the first 70 go and the last 30 stay. The difference is signed,
  // so a short list is left alone.
  const auto surplus = std::ssize(answer.trades) - request.wanted;
  if (surplus > 0) answer.trades.erase(answer.trades.begin(), answer.trades.begin() + surplus);
  if (!request.trailer) answer.trailer.reset();
  return write(answer).value_or("");
}

}  // namespace vyr::mobile
