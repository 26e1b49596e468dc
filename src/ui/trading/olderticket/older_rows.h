// Which rows the older ticket has for a kind of order, and where they stand: 36 points apart in one column, the
// quantity above the figures that limit it.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"
#include "ui/trading/forms/ticket_form.h"

// From the top; `priceType` is the code of the chosen one. `TicketItem::half` stands for the four quick quantities.
TicketRows olderTicketRows(const TicketKind& kind, const TicketSecurity& security, int priceType, bool offersContract);

TicketArrangement layOutOlderTicket(const TicketRows& rows, double width, const NoteHeight& noteHeight);
