// A draft as function and fields, for every board and kind of order.
#pragma once

#include "bridge/records/request_field.h"
#include "trading/ordering/order_draft.h"

struct OrderRequest {
  int function = 0;
  RequestFields fields{};  // they follow the common ones, and replace those of the same number
};

// The draft with every value filled in that the request would otherwise change without the user seeing it: the nominal
// price, the limit order for kinds that allow no other, the account that some brokers prescribe. Call it before the
// confirmation.
OrderDraft settled(OrderDraft draft);

// In shares or 张: a quantity in 手 is multiplied by ten.
qint64 sentQuantity(const OrderDraft& draft, const QString& typed);
// Field 130.
int orderFlagOf(const OrderDraft& draft);
// For a settled draft. `quantity` is what is sent: all of it, or one part of a batch.
OrderRequest orderRequestOf(const OrderDraft& draft, qint64 quantity);
// The broker's risk notices (risk_notices.h) apply to this order.
bool needsRiskNotices(const OrderDraft& draft);
