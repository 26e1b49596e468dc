// A ticket without a window, and a user whom the test plays.
//
//   FakeTicket ticket;
//   ticket.order(draft);
//   EXPECT_THAT(ticket.user->answer(0), ...);    // the oldest open question, and its first button
#pragma once

#include <deque>

#include "trading/ordering/order_in_flight.h"

struct FakeUser : TicketServices {
  std::deque<std::pair<QString, Callback<int>>> open;  // a risk notice stands as "title[buttons]content"
  QStringList watched;

  void ask(const TicketQuestion& question, Callback<int> answer) override {
    open.emplace_back(question.text.plain(), answer);
  }
  void showRiskNotice(const RiskNotice& notice, Callback<int> answer) override {
    open.emplace_back(notice.title + '[' + notice.buttons.join('|') + ']' + notice.content, answer);
  }
  void report(TradeReport outcome) override {
    open.emplace_back(AlertText(outcomeOfAccount(outcome.text, outcome.fundsAccount)).plain(), Callback<int>());
  }
  void addToWatchList(const TicketSecurity& security) override { watched << security.code; }

  // Presses a button of the oldest open question and gives its text; null when none is open.
  QString answer(int button = 0) {
    if (open.empty()) return {};
    const auto [text, reply] = open.front();
    open.pop_front();
    reply(button);
    return text;
  }
};

struct FakeTicket : OrderForm, Receiver {
  virtual ~FakeTicket() { user->open.clear(); }  // they hold their orders, which hold the user

  void order(const OrderDraft& draft) {
    code = draft.security.code;
    flow.start(draft);
  }

  QString shownCode() const override { return code; }
  std::optional<qint64> maximum() const override { return most; }
  void focusField(TicketField field) override { focus = field; }
  void cleanscreen() override { code.clear(); }
  void OnOrderSent(const OrderDraft&) override { code.clear(); }
  void OnAgreementSigned() override { ++agreements; }

  const std::shared_ptr<FakeUser> user = std::make_shared<FakeUser>();
  OrderFlow flow{user, this};
  QString code;
  std::optional<qint64> most;
  std::optional<TicketField> focus;
  int agreements = 0;
};
