// The price that a ticket proposes, and the limits that it warns of. They come from the quote server's base quote
// (function 4651) or, where that has none, from the broker's short quote (function 102).
#pragma once

#include "marketdata/base_quote.h"
#include "trading/market_structures.h"
#include "trading/ordering/lookup/known_security.h"
#include "trading/ordering/lookup/lookup_fields.h"
#include "trading/ordering/ticket_kind.h"

inline constexpr marketdata::QuoteFields kTicketQuoteFields = [] {
  using enum marketdata::QuoteField;
  return marketdata::QuoteFields{previousClose, open,     high,       low,        last,     bid,
                                 ask,           decimals, upperLimit, lowerLimit, interest, indicativeFundValue,
                                 phase};
}();

// Whether a price, or its text, is a usable price.
inline bool isRealPrice(double price) { return price > 0.00001; }
bool isRealPrice(const QString& price);

// Under which market the quote server is asked for a code whose market isn't known: -1 lets the server look for it on
// the mainland, -2 in Hong Kong.
int marketToAskQuoteIn(const TicketKind& kind, const MarketStructures& structures, const QString& code);

// Prices, limits and cage; the security has its board, its decimals and the phase of the day by now.
void takeTicketQuote(KnownSecurity& security, const TicketKind& kind, const marketdata::QuoteRow& row);
// The broker names no limits: those that aren't known yet are computed.
void takeShortQuote(KnownSecurity& security, const LookupRow& row);
void setPriceCage(KnownSecurity& security, const TicketKind& kind, std::optional<securities::ProtectivePrices> cage);

// The other side's best price, else the last one, else the previous close; 0 when there is none, and for the issues
// whose price the user names. Only the broker's quote falls back on the own side's best price. One broker protects
// market orders with the day's limit. Who puts back a bond gets its face value.
enum class QuoteOrigin { quoteServer, broker };
double proposedPrice(const KnownSecurity& security, const TicketKind& kind, int priceType, QuoteOrigin origin);

// From the close on STAR and ChiNext shares trade at the closing price, though the first orders wait for some minutes.
bool tradesAfterHours(const KnownSecurity& security);

// The texts of the page message "MMP_ZDX", for the order book beside the ticket.
QVariantMap orderBookLimits(const KnownSecurity& security, const TicketKind& kind);
