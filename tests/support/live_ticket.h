// A ticket without a form in the running program: it looks its codes up at the broker on loopback and orders there, and
// its questions are real alerts.
#pragma once

#include "support/alerts.h"
#include "support/login_typing.h"
#include "support/program_fixture.h"
#include "trading/ordering/lookup/security_lookup.h"
#include "trading/ordering/order_in_flight.h"
#include "ui/trading/suitability/ticket_prompts.h"

// Logs in through the login window, opening it if `launch` has not just done so.
[[nodiscard]] inline bool logInAtBroker(ProgramFixture& program, const QString& account,
                                        const QString& way = "普通资金账号") {
  if (program.application->menuBar()) program.application->PopTradeLoginWindow2();
  VyrTradeLoginWindowController& login = program.application->tradeLogin();
  LoginTyping{login}.logIn(account, "123456", way);
  return program.reaches([&] { return !login.window().isVisible(); });
}

struct LiveTicket final : OrderForm, LookupDelegate, Receiver {
  explicit LiveTicket(const TicketKind& kind) : lookup(kind, *this) {}

  // Looks the code up and waits until the broker has answered; false when it doesn't.
  [[nodiscard]] bool lookUp(const QString& code) {
    return lookup.start({.code = code}) && ProgramFixture::reaches([&] { return !lookup.funds().isEmpty(); });
  }
  OrderDraft draft(const QString& quantity) const {
    OrderDraft order = lookup.draft();
    order.typedCode = order.security.code;
    order.quantity = quantity;
    return order;
  }
  // Sends the order, pressing 确定 in every alert. Gives the last alert's text.
  QString order(const OrderDraft& draft) {
    flow.start(draft);
    QString told;
    while (flow.isBusy() || VyrJyCoreV2::sharedInstance().awaitsOutcome() || QApplication::activeModalWidget())
      if (const QString text = nextAlert(); !text.isEmpty()) told = text.section('|', 1);
    return told;
  }

  QString shownCode() const override { return lookup.security().code; }
  void OnLookupChanged() override {}

  SecurityLookup lookup;
  OrderFlow flow{makeTicketServices(nullptr), this};
};
