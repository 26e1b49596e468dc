// The steppers of prices and amounts. Texts go in and come out.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"

enum class Step { down = -1, up = 1 };

// With the security's decimals.
QString priceText(const TicketSecurity& security, double price);
// "元", "港元" or "美元". The funds are in the same, but on Hong Kong connect, which is paid in yuan.
QString priceCurrency(const TicketKind& kind, const TicketSecurity& security);
// Behind a price: that of a repurchase is a rate in per cent, all others are in `priceCurrency`.
QString priceUnit(const TicketKind& kind, const TicketSecurity& security);
// The tick of Hong Kong connect at this price.
double GetUnitPrice(const TicketSecurity& security, double price);
// Never below 0; what is no number counts as 0.
QString steppedPrice(const TicketKind& kind, const TicketSecurity& security, const QString& price, Step step);
// The amount of a repayment moves by a fen.
QString steppedAmount(const TicketKind& kind, const QString& amount, Step step);
