// The broker's security information (function 1124, on Hong Kong connect 1452): funds, unit, tips and the risk flag.
#pragma once

#include "bridge/records/request_field.h"
#include "trading/ordering/lookup/known_security.h"
#include "trading/ordering/lookup/lookup_fields.h"
#include "trading/ordering/ticket_kind.h"
#include "trading/trading_session.h"

RequestFields informationQuestion(const TicketKind& kind, const TicketSecurity& security, int priceType);
// The same function of Hong Kong connect, asked for the largest quantity at a price.
RequestFields connectMaximumQuestion(const TicketKind& kind, const TicketSecurity& security, int priceType,
                                     const QString& price);

// What the answer says of the security itself.
void takeInformation(KnownSecurity& security, const TicketKind& kind, const BranchProfile& profile,
                     const LookupRow& row);
// Also for an answer without a row; empty when nothing is to be shown.
QString daysOfUseTip(const KnownSecurity& security, const TicketKind& kind, const LookupRow& row);

// "0.01,0.25,0.001@0.25,0.5,0.005@": only whole groups that are closed by "@" count.
QList<PriceTier> parsePriceTiers(const QString& text);
