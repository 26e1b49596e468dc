// How a ticket learns the largest quantity that can be bought or sold: which question fits its function, board and
// price, and where the answer has the number.
#pragma once

#include "bridge/records/request_field.h"
#include "trading/ordering/lookup/known_security.h"
#include "trading/ordering/lookup/lookup_fields.h"
#include "trading/ordering/order_draft.h"

// A value, so that the same question isn't asked twice.
struct MaximumQuery {
  enum Form {
    none,        // the shown maximum stays
    unknowable,  // a price or an account is missing: none is shown
    usual,
    transfer,
    star,
    connect,
    positions,
  };

  Form form = none;
  int flag = 0, priceType = 0;
  QString price{}, funds{};
  QString shareholder{};
  int market = 0;

  int function() const;
  bool operator==(const MaximumQuery&) const = default;
};

struct MaximumWish {
  const TicketKind& kind;
  const KnownSecurity& security;
  const std::optional<GDInfo>& account;
  int priceType = PriceType::kLimit;
  QString price{}, funds{};  // as shown; a subscription at a fixed price has the issue's

  MaximumQuery query() const;
  // `ordinary` and `counterpart` (`ZHInfo::dffzcode`) count for a collateral transfer only.
  RequestFields fields(const MaximumQuery& query, const TransferAccount& ordinary, const QString& counterpart) const;
  // From the answer of any form but `positions`.
  qint64 answered(const MaximumQuery& query, const LookupRow& row) const;
};

// Whether a new price calls for a new maximum; a plain sale's is the holding.
bool maximumFollowsPrice(const TicketKind& kind, const TicketSecurity& security);
// It comes with the security information, and isn't asked for apart.
inline bool informationHasMaximum(const TicketKind& kind) {
  return kind.is(TradeType::returnSecurities) && kind.atBroker(edition::VETU);
}
