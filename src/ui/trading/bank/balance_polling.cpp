/*
 * Asks for a balance by its serial number until the bank has answered or thirty polls are used up.
 * Each answer either ends the polling through m_onEnd or reports the time left and schedules the
 * next poll, so two polls never overlap.
 */
#include "ui/trading/bank/balance_polling.h"

#include "platform/base/timers.h"
#include "platform/base/values.h"
#include "ui/trading/bank/bank_fields.h"

bool BalancePolling::isPending(const TradeResult& result) { return intOf(result.field(BankField::step)) == 1; }

BalancePolling::BalancePolling(const TransferOrder& order, const QString& serialNumber, double pause,
                               Callback<int> onWait, Callback<std::optional<QString>> onEnd)
    : m_order(order), m_stryhlsh(serialNumber), m_pause(pause), m_onWait(std::move(onWait)), m_onEnd(std::move(onEnd)) {
  // Reports 60 seconds from within the constructor; the first pending answer makes it 58.
  m_onWait(kPolls * kSecondsBetween);
  QueryYhye();
}

void BalancePolling::QueryYhye() { m_order.pollBalance(m_stryhlsh, {this, &BalancePolling::OnAnswer}); }

// A failed poll is treated like a pending one.
void BalancePolling::OnAnswer(const TradeResult& result) {
  if (result.isDone() && !isPending(result)) return m_onEnd(result.field(BankField::balance));
  // The thirtieth fruitless answer ends it without another pause.
  if (--m_nyhyecount == 0) return m_onEnd(std::nullopt);
  m_onWait(m_nyhyecount * kSecondsBetween);
  after(m_pause, this, &BalancePolling::QueryYhye);
}
