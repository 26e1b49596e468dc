/*
 * Asks the server for one order book and turns the binary answer into texts. `FetchHqInfo` chooses
 * the route and sends the request together with the asked code and the decision on how much of the
 * book to show. Both are settled when asking, so a later change of the entitlements doesn't affect
 * an answer under way. The handler reads the record, and `fetchedQuoteOf` formats it.
 */
#include "ui/shell/core/order_book_fetch.h"

#include "bridge/answer_record.h"
#include "bridge/session_bridge.h"
#include "marketdata/order_book.h"
#include "securities/price_limits.h"
#include "ui/shell/core/core_object.h"

namespace {

FetchedQuote fetchedQuoteOf(const marketdata::OrderBookAnswer& book, const QString& askedCode, bool showsWholeBook) {
  using securities::Limit;
  // An answer may come without a code; then the asked one stands in, for the price limits as well.
  const std::string code = book.security.code.empty() ? askedCode.toStdString() : book.security.code;
  const marketdata::Quote quote = book.quote.value_or(marketdata::Quote());
  const auto text = [&](float price) { return QString::number(price, 'f', book.decimals); };
  const auto limit = [&](Limit side) {
    // The limits are worked out from the previous close, not from the last price.
    return text(
        securities::priceLimit(side, book.name, book.security.market, code, quote.previousClose, book.decimals));
  };
  FetchedQuote fetched{.setcode = book.security.market,
                       .code = QString::fromStdString(code),
                       .name = QString::fromStdString(book.name),
                       .decimals = book.decimals,
                       .close = text(quote.previousClose),
                       .now = text(quote.last),
                       .top = limit(Limit::upper),
                       .low = limit(Limit::lower),
                       .levels = book.levels};
  // The size is tested first because `resize(1)` would add a blank level to an empty book.
  if (!showsWholeBook && fetched.levels.size() > 1) fetched.levels.resize(1);
  return fetched;
}

void OnHQMmpRecive1(const Answer& answer, const FetchedQuoteCallback& destination, const QString& askedCode,
                    bool showsWholeBook) {
  if (!answer.usable()) return;
  const auto book = recordOf<marketdata::OrderBookAnswer>(answer);
  // A usable answer that can't be read as an order book still reaches the caller, as a quote with
  // an empty code.
  destination(book ? fetchedQuoteOf(*book, askedCode, showsWholeBook) : FetchedQuote());
}

}  // namespace

void VyrCore::FetchHqInfo(int setcode, const QString& code, int levels, const FetchedQuoteCallback& destination) const {
  using marketdata::OrderBookRequest;
  constexpr auto kRequester = securities::QuoteRequester::pages;
  SessionMgrBridge* bridge = GetSessionMgr();
  // On each early return here the destination is never called, so a page can't count on an answer.
  if (!bridge || !destination || code.isEmpty()) return;

  const std::string plainCode = code.toStdString();
  const securities::QuoteRoute route = quoteRoute(kRequester, setcode, code);
  const auto record = marketdata::write(OrderBookRequest{.security = {route.market, plainCode}, .levels = levels});
  if (!record) return;
  // A copy, changed for this request only. The route above was chosen with the entitlements as
  // they are; the change counts just for how much of the book is shown.
  securities::QuoteEntitlements entitled = entitlements();
  entitled.unitedStatesLevel2 = GetL2Hqflag();  // for web pages this flag decides how many levels US securities get
  bridge->CallRedirectJob(OrderBookRequest::function, quint64(route.target), 0, QByteArray::fromStdString(*record),
                          SessionType::quotes,
                          SessionCallParam(this, OnHQMmpRecive1, destination, code,
                                           showsWholeBook(kRequester, route.market, plainCode, entitled)));
}
