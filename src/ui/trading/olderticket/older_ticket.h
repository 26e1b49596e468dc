// `ETradeWTView`: the older order ticket, which serves flash orders, batch orders and the screens of the generations 2
// and 3. All that it does is its base's. Its own are its rows (older_rows.h) and its bolder look: price and quantity
// between a minus and a plus in the colour of the side, a lit quick quantity, a filled order button, and "重置".
#pragma once

#include "ui/trading/forms/ticket_base.h"

class ETradeWTView : public OrderTicketBase {
 public:
  ETradeWTView(const TicketKind& kind, const QSizeF& size);

  QSizeF neededSize() override;

 private:
  TicketRows rows() override;
  TicketArrangement layOut(const TicketRows& rows) override;
  void UpdateNumButColor(int divisor) override;
  void OnResetFace();
};
