#include "ui/trading/ticket/order_ticket.h"

#include "ui/trading/ticket/ticket_rows.h"

ETradeWTView_New::ETradeWTView_New(const TicketKind& kind, const QSizeF& size) : OrderTicketBase(kind, size) {
  build();
}

TicketRows ETradeWTView_New::rows() {
  return ticketRows(kind(), lookup().security(), lookup().priceType().code, offersContract());
}

TicketArrangement ETradeWTView_New::layOut(const TicketRows& rows) {
  TicketShape shape = ticketShape(kind(), frame().width());
  if (priceCurrency(kind(), lookup().security()).size() > 1) shape.hasWideUnits = true;
  return layOutTicket(rows, shape, noteHeights());
}

// With room for the lines that come later: the collateral ratio, a chosen contract.
QSizeF ETradeWTView_New::neededSize() {
  constexpr double kLine = 18, kMargin = 4;
  double bottom = 0;
  for (const TicketArrangement::Control& control : arrangement().controls)
    bottom = std::max(bottom, control.frame.bottom());
  return {frame().width(), bottom + kMargin + kLine * (offersContract() ? 2 : 1)};
}
