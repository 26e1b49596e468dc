// The price types that a ticket offers for its security, and what a chosen one means for the price.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"

// The broker's own list where it gave one, else the usual one of market, board and function. Never empty; a cleared
// ticket begins with the first.
QList<PriceType> priceTypesOf(const TicketKind& kind, const TicketSecurity& security);
PriceType afterHoursPriceType();

// The Shenzhen list applies, not that of Shanghai.
bool IsSzBjfsflag(const TicketKind& kind, const TicketSecurity& security);
// The after-hours type may be offered.
bool IsPhBjShowFlag(const TicketKind& kind, const TicketSecurity& security);

// `priceType` is a code. Hong Kong connect has no market orders.
inline bool isMarketOrder(const TicketKind& kind, int priceType) {
  return !kind.isConnect() && priceType > PriceType::kLimit && priceType != PriceType::kAfterHours;
}
// Market orders of this security carry a protective limit price.
inline bool IsBhxjflag2(const TicketSecurity& security) {
  return security.isStar || security.isBeijing || (security.isRegistered && security.market == securities::kShanghai);
}
// A market order with a protective limit, and one without any price.
inline bool IsBhxjflag(const TicketKind& kind, const TicketSecurity& security, int priceType) {
  return isMarketOrder(kind, priceType) && IsBhxjflag2(security);
}
inline bool IsSj1Priceflag(const TicketKind& kind, const TicketSecurity& security, int priceType) {
  return isMarketOrder(kind, priceType) && !IsBhxjflag2(security);
}
// Stands in requests where there is no price.
inline constexpr QLatin1String kNominalPrice("1.000");
