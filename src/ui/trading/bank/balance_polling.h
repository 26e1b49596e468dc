// Some banks tell a balance only after a while: the broker gives a serial number, and is asked for it again every two
// seconds, thirty times at most. It ends with this object.
#pragma once

#include "ui/trading/bank/transfer_order.h"

class BalancePolling : public Receiver {
 public:
  static constexpr int kPolls = 30, kSecondsBetween = 2;

  // Whether this answer only says that the bank is still being asked.
  static bool isPending(const TradeResult& result);

  // `onWait` is told the seconds that are left. `onEnd` comes once, with the balance or, when the time is up, without.
  BalancePolling(const TransferOrder& order, const QString& serialNumber, double pause, Callback<int> onWait,
                 Callback<std::optional<QString>> onEnd);

 private:
  void QueryYhye();
  void OnAnswer(const TradeResult& result);

  const TransferOrder m_order;
  const QString m_stryhlsh;
  const double m_pause;
  const Callback<int> m_onWait;
  const Callback<std::optional<QString>> m_onEnd;
  int m_nyhyecount = kPolls;
};
