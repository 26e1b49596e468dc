// `ETradeWTView_New`: the newer order ticket. All that it does is its base's; here are its rows and their places.
#pragma once

#include "ui/trading/forms/ticket_base.h"

class ETradeWTView_New : public OrderTicketBase {
 public:
  ETradeWTView_New(const TicketKind& kind, const QSizeF& size);

  QSizeF neededSize() override;

 private:
  TicketRows rows() override;
  TicketArrangement layOut(const TicketRows& rows) override;
};
