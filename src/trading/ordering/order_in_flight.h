// The whole way of an order, for both tickets and for flash orders:
//
//   draft -> checks -> suitability -> confirmation -> risk notice -> sent once -> reported outcome
//
//   OrderFlow m_orders{m_services, this};
//   void Ticket::doneButtonClick() { m_orders.start(draft()); }
//
// What has become of an order that was sent is told also when the ticket has gone. Nothing is sent while trading is
// locked or for a session that isn't the active one, and nothing is ever sent again by itself.
#pragma once

#include <memory>

#include "trading/ordering/order_draft.h"
#include "trading/ordering/ticket_services.h"

class OrderInFlight;

class OrderFlow {
 public:
  OrderFlow(std::shared_ptr<TicketServices> services, Weak<OrderForm> form);

  // Does nothing while an order is under way. Extensions of contracts are no orders: their list sends them.
  void start(OrderDraft draft);
  // From `start` until the order was given up or its outcome is known.
  bool isBusy() const;
  // Of any ticket: an order is being checked, and its question will open by itself.
  static bool awaitsQuestion();
  // The user has typed on: an order whose question isn't open yet ends, and nobody is asked about it any more. False
  // when there is none.
  bool withdraw();
  // Its question comes, whatever the user types meanwhile. False when it is too late or has been said before.
  bool insist();

 private:
  std::shared_ptr<TicketServices> m_services;
  Weak<OrderForm> m_form;
  std::weak_ptr<OrderInFlight> m_order;
};
