// Keeps the bytes of answers current without asking again. Everything that isn't renewed stays as the server sent it.
#pragma once

#include <string>
#include <string_view>

#include "marketdata/quote_fields.h"

namespace marketdata {

// Takes the values of a pushed quote into an order book with a quote block. Nothing happens to other books, nor when
// one of the two is damaged.
void applyPush(std::string& orderBook, std::string_view push);

// Takes what moves during the day from an order book into the first row of a quote list's answer.
void refreshBaseQuote(std::string& baseQuote, std::string_view orderBook);

// The answer of a quote list for the one security of an order book. Fields without a source are 0; empty when the
// order book is damaged.
std::string baseQuoteFrom(std::string_view orderBook, QuoteFields fields);

}  // namespace marketdata
