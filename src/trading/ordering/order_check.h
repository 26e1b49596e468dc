// What stands between the order button and the user's consent: the checks of the input, and the text to confirm.
#pragma once

#include "trading/ordering/order_draft.h"
#include "trading/ordering/ticket_services.h"

struct InputFault {
  QString message;
  TicketField field;  // gets the focus
};

// The first fault of the input; nothing when the order may go on. Limits and the maximum only warn.
std::optional<InputFault> PredoBuySell(const OrderDraft& draft);

// "买入", "融资买入", "可转债转股" …
QString operationName(const OrderDraft& draft);
// For a draft without a fault. Its first button agrees.
TicketQuestion confirmationOf(const OrderDraft& draft);
