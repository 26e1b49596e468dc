// An order as the user entered it, frozen when the button is pressed. The checks, the confirmation and the request are
// all made from this one value, and nothing is read from the ticket afterwards: what is confirmed is what is sent.
#pragma once

#include <optional>

#include "trading/ordering/ticket_kind.h"
#include "trading/ordering/ticket_security.h"
#include "trading/trading_session.h"

// The other side of a block trade.
struct Counterparty {
  QString shareholder{}, seat{}, agreement{};
};

// The credit contract that a repayment is meant for.
struct ChosenContract {
  QString openedOn{}, number{};
};

// The ordinary side of a collateral transfer.
struct TransferAccount {
  bool isOutward = false;  // out of the credit account
  QString shareholder{}, seat{}, category{}, fundsAccount{};
  Password password{};
};

struct Repayment {
  QString amount{}, amountDue{};
  int currency = 0;  // its place in the form's list

  QString unit() const { return QStringList{"元", "美元", "港元"}.value(currency); }
};

struct OrderDraft {
  TicketKind kind{};
  ClientInfoPtr session{};
  TicketSecurity security{};
  QString typedCode{};  // the field's text, which must be the code of `security`

  std::optional<GDInfo> shareholder{};
  QString shareholderText{};  // as the ticket shows it; empty: `GDInfo::GetGdDescribe`
  QString seat{};             // where the holding lies; empty: that of the shareholder account

  PriceType priceType{};  // the limit order where the form offers no choice
  QString price{};        // texts as typed; a subscription has the issue's price here unless the user names one
  double lastPrice = 0;   // of the security; 0 isn't known
  QString quantity{};
  QString partQuantity{};           // of each order of a batch
  std::optional<qint64> maximum{};  // as shown
  // The units that the ticket showed when the user began to type the two quantities: an answer may have brought
  // another.
  std::optional<QuantityUnit> quantityTypedIn{}, partQuantityTypedIn{};

  bool isCommitted = false;      // `TicketKind::needsCommitment`
  bool isUnlistedIssue = false;  // a subscription of a code that the list of issues doesn't have
  Counterparty counterparty{};
  std::optional<ChosenContract> contract{};
  TransferAccount transfer{};
  Repayment repayment{};
};
