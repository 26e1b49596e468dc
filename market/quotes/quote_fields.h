// What the market tells of one security at this moment, worked out once for all answers that carry it.
#pragma once

#include <cstdint>
#include <vector>

#include "market/world/world.h"
#include "marketdata/base_quote.h"
#include "marketdata/pushes.h"
#include "marketdata/quote_blocks.h"

namespace market {

marketdata::Quote quoteOf(World& world, const Security& security);
marketdata::ExtendedQuote extendedOf(World& world, const Security& security);
marketdata::MoneyFlow moneyFlowOf(World& world, const Security& security);
marketdata::Finance financeOf(const Security& security);
marketdata::MoreFigures moreOf(World& world, const Security& security);
marketdata::QuoteTrailer trailerOf(World& world, const Security& security);
marketdata::QuotePush pushOf(World& world, const Security& security, int levels);
// The best `count` levels of the book; fewer when it is thin, none for an index.
std::vector<MmpInfo> levelsOf(World& world, const Security& security, int count);

double fieldOf(World& world, const Security& security, marketdata::QuoteField field);

// Futures and options.
bool hasOpenInterest(const Security& security);
std::int64_t previousOpenInterest(const Security& security);
// How much open interest has grown when so many more were bought at the ask than sold at the bid.
constexpr std::int64_t openedBy(std::int64_t netBought) { return netBought / 10; }

// Whole lots of what was traded up to some moment: differences of it add up to the quote's volume.
inline std::int64_t lotsOf(const Security& security, std::int64_t shares) { return shares / security.unit; }
// What the minutes of a chart count: lots, of an index hundreds of its money.
std::int64_t minuteVolumeOf(const Security& security, const Totals& totals);
// The average price of what was traded.
double averageOf(const Security& security, const Totals& totals);

}  // namespace market
