/*
 * Splits an order into parts and keeps the tally of their results. The sender takes
 * nextQuantity(), sends that much and hands the result to count(), until the quantity is 0;
 * outcome() and report() read the tally.
 */
#include "trading/ordering/batch_order.h"

#include "trading/ordering/order_request.h"
#include "trading/ordering/quantity_rules.h"

BatchOrder::BatchOrder(const OrderDraft& draft)
    : m_buys(draft.kind.IsBuyGn()),
      m_total(sentQuantity(draft, draft.quantity)),
      m_part(sentQuantity(draft, draft.partQuantity)),
      m_least(QuantityRules{draft.kind, draft.security}.leastRest()) {
  Q_ASSERT(m_part > 0);
}

// With parts of 1000 and a least of 200, 1100 left becomes 550 and 550. With parts of 200, 300
// left goes out whole, as 150 is too little.
qint64 BatchOrder::partOf(qint64 left) const {
  if (left <= m_part || left - m_part >= m_least) return std::min(left, m_part);
  return left / 2 >= m_least ? left - left / 2 : left;
}

qint64 BatchOrder::partCount() const {
  const qint64 whole = m_total / m_part, rest = m_total % m_part;
  const bool isShared = whole > 0 && rest > 0 && rest < m_least;
  return whole + (isShared ? (m_part + rest) / 2 >= m_least : rest > 0);
}

void BatchOrder::count(const TradeResult& result) {
  if (result.outcome == TradeOutcome::notSent) {
    m_isCutOff = true;
    m_whyCutOff = result.reason;
    return;
  }
  // nextQuantity() still gives the part just sent, as m_sent hasn't moved yet; so count each
  // result once, before asking for the next part. Refused and unknown parts move on too, or they
  // would be sent again.
  m_sent += nextQuantity();
  if (result.isDone()) {
    ++m_accepted;
  } else if (result.outcome == TradeOutcome::refused) {
    ++m_refused;
    m_lastReason = result.reason;
  } else {
    ++m_unknown;
  }
}

TradeOutcome BatchOrder::outcome() const {
  if (m_unknown > 0) return TradeOutcome::unknown;
  if (m_accepted > 0) return TradeOutcome::done;
  return m_refused > 0 ? TradeOutcome::refused : TradeOutcome::notSent;
}

// Whoever reads that a part has failed orders it again, so one that may be booked isn't called so.
QString BatchOrder::report() const {
  const qint64 submitted = m_accepted + m_refused + m_unknown;
  const bool hasFailed = m_accepted + m_unknown == 0;
  QString text = QString("自动分仓%1交易%2,提交%3次,成功%4次")
                     .arg(QString(m_buys ? "买入" : "卖出"), hasFailed ? QString("失败") : QString("已提交"))
                     .arg(submitted)
                     .arg(m_accepted);
  if (m_refused > 0) text += QString(",失败%1次").arg(m_refused);
  if (m_unknown > 0) text += QString(",结果未知%1次").arg(m_unknown);
  text += "。";
  // The reason is appended, not passed through arg(), so a "%1" in it stays as it is.
  if (m_refused > 0) text += "证券系统返回的原因是: " + m_lastReason;
  if (m_unknown > 0) text += QString("\r结果未知的%1次:").arg(m_unknown) + kOutcomeUnknownText.toString();
  if (m_isCutOff) text += QString("\r其余%1次未发送:").arg(partCount() - submitted) + m_whyCutOff;
  return text;
}
