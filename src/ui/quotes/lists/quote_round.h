// One refresh of a list: several requests for quotes that end together, and exactly once.
//
//   m_round.start(requests, {this, &List::OnQuotes}, {this, &List::OnRoundEnded});
#pragma once

#include <QByteArray>
#include <QList>
#include <vector>

#include "marketdata/base_quote.h"
#include "platform/base/timers.h"
#include "ui/quotes/lists/stock_row.h"

class QuoteRound : public Receiver {
 public:
  struct Request {
    int function = 0;
    int target = 0;
    QByteArray record{};  // empty when it can't be written: then it is never sent
  };
  // Quotes as they came, and the place of their request in the round. That is `kLate` for an answer to an earlier
  // round.
  using Quotes = Callback<const marketdata::BaseQuoteAnswer&, int>;
  static constexpr int kLate = -1;

  // One request for each target and `atOnce` securities of it.
  static std::vector<Request> requestsFor(const QList<StockKey>& stocks, marketdata::QuoteFields fields, int atOnce);
  static Request requestFor(const marketdata::QuoteListRequest& page, int target);

  explicit QuoteRound(double patience = 10) : m_patience(patience) {}

  // `ended` comes when all answers are there, with or without an error, and after `patience` seconds at the latest; at
  // once when there is nothing to ask or a request can't be sent. It is told whether all quotes came. A round that
  // still runs is given up, and its `ended` never comes.
  void start(const std::vector<Request>& requests, Quotes quotes, Callback<bool> ended);
  void cancel();
  bool isRunning() const { return m_waiting > 0; }

 private:
  void OnAnswer(const Answer& answer, int round, int place, const Quotes& quotes);
  void end();

  const double m_patience;
  int m_round = 0;
  int m_waiting = 0;
  bool m_isWhole = true;
  Callback<bool> m_ended;
  Timer m_deadline;
};
