// What a kind of order adds to the usual ticket: a transfer's ordinary account, a repayment's debt, an issue's limits.
// A sub-form has no view of its own; it fills controls of its ticket, wherever that puts them.
#pragma once

#include "bridge/trading/trade_outcome.h"
#include "platform/weak.h"
#include "ui/trading/forms/ticket_delegates.h"

class OrderTicketBase;
struct EnteredSecurity;
struct OrderDraft;

class SubForm : public Receiver {
 public:
  explicit SubForm(OrderTicketBase& ticket) : m_ticket(ticket) {}
  virtual ~SubForm() = default;

  // The ticket has come on screen, or is there and its account is logged in again: ask for what it shows.
  virtual void OnAppear() {}
  virtual void OnDisappear() {}  // what was entered stays, as in the ticket
  // The active accounts have changed or logged out: clear everything that belongs to the former ones.
  virtual void OnAccountsChanged() {}

  // A new code is about to be looked up. `row` is what a list knows of it, with its texts; empty when none has it, as
  // is `security` while there is only a part of a code.
  virtual void takeRow(const DateSave& /*row*/, EnteredSecurity& /*security*/) {}
  virtual void OnCleared() {}  // the whole ticket is
  // The lookup's state has changed.
  virtual void showState() {}

  // Its own window is open. What that asks is part of the order, and no interruption.
  virtual bool asksInWindow() const { return false; }
  // True when it answers the order button itself, and no order is to be made.
  virtual bool takesOrderButton() { return false; }
  virtual void addTo(OrderDraft& /*order*/) {}
  virtual void OnOrderReported(TradeOutcome) {}

 protected:
  OrderTicketBase& m_ticket;
};
