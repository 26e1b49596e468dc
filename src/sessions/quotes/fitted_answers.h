// Answers that hold more than a request asks for, cut down to what the server would have sent.
#pragma once

#include <string>

#include "marketdata/order_book.h"
#include "marketdata/trades.h"

namespace vyr::mobile {

// Whether the answer to `wider` holds all that `request` asks for.
bool covers(const marketdata::OrderBookRequest& wider, const marketdata::OrderBookRequest& request);

// Not that of an index: it also counts rising and falling members and the day's new issues.
bool baseQuoteFollowsBook(const marketdata::SecurityKey& security);

// Empty when `book` can't be read.
std::string fittedBook(const marketdata::OrderBookRequest& request, std::string_view book);
std::string fittedTrades(const marketdata::TradesRequest& request, marketdata::TradesAnswer trades);

}  // namespace vyr::mobile
