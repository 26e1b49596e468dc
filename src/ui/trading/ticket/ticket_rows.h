// Which rows the newer ticket has for a kind of order, and what they are called for its security.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"
#include "ui/trading/ticket/ticket_layout.h"

// From the top; `priceType` is the code of the chosen one. The caption of `TicketItem::order` is the button's title.
TicketRows ticketRows(const TicketKind& kind, const TicketSecurity& security, int priceType, bool offersContract);

TicketShape ticketShape(const TicketKind& kind, double width);
