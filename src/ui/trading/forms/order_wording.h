// What both tickets call their rows, and the rows of the sub-forms that are alike in both.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"
#include "ui/trading/forms/ticket_form.h"

struct OrderWording {
  QString code{}, price{}, maximum{}, quantity{}, button{};
};

// For an order of the usual rows; a repurchase and a pledge have words of their own. `priceType` is a code.
OrderWording orderWording(const TicketKind& kind, const TicketSecurity& security, int priceType);
TicketTone toneOf(const TicketKind& kind);

// Buying back borrowed securities shows the funds.
bool MqhqHasKyzj(const TicketKind& kind);
bool showsFunds(const TicketKind& kind);
// One broker shows what is owed on the ticket that sells to repay it.
bool showsDebtWhileSelling(const TicketKind& kind);

// The price field, or "市价委托" in its place.
TicketRow priceRow(const TicketKind& kind, const TicketSecurity& security, int priceType, const QString& caption);
TicketRow fundsRow(const TicketKind& kind, const TicketSecurity& security);
// The top of a collateral transfer, down to the code.
TicketRows transferAccountRows(const TicketKind& kind);
// The check boxes and notes below the order button.
TicketRows closingRows(const TicketKind& kind, bool offersContract);

// Each ends with `TicketItem::order`, but for a second column.
TicketRows repaymentRows(const TicketKind& kind);
TicketRows subscriptionRows(const TicketKind& kind, const QString& unit);
TicketRows extensionRows(const TicketKind& kind);
