// One order in equal parts, which are sent one after the other: how far it has got, and how that is told. Where the
// last part would fall below the least order of its board, the last two share what is left; if that is too little for
// two, one takes it.
#pragma once

#include "trading/ordering/order_draft.h"
#include "trading/trade_request.h"

class BatchOrder {
 public:
  // A checked draft of a batch ticket.
  explicit BatchOrder(const OrderDraft& draft);

  qint64 partCount() const;
  // As it is sent; 0 at the end.
  qint64 nextQuantity() const { return m_isCutOff ? 0 : partOf(m_total - m_sent); }
  // Records the result of the part just sent. The batch goes on after a refusal or a time-out, but stops when a part
  // couldn't be sent.
  void count(const TradeResult& result);

  // `done` when any part was accepted, unless the outcome of one is unknown.
  TradeOutcome outcome() const;
  bool hasAcceptedParts() const { return m_accepted > 0; }
  bool lacksParts() const { return m_isCutOff || m_refused + m_unknown > 0; }
  QString report() const;

 private:
  qint64 partOf(qint64 left) const;

  bool m_buys;
  qint64 m_total, m_part, m_least, m_sent = 0;
  qint64 m_accepted = 0, m_refused = 0, m_unknown = 0;
  bool m_isCutOff = false;
  QString m_lastReason, m_whyCutOff;
};
