// Leaving trading, with one account or with all: the question, the logout, and the notices for the screens.
#pragma once

#include "trading/trading_core.h"

class TradingLogout : public Receiver {
 public:
  struct Aftermath {
    Callback<> oneLeft, allLeft;  // when the screens have been told
  };

  // Also quits all accounts when the lock screen asks for it.
  TradingLogout(VyrJyCoreV2& core, Aftermath aftermath);

  // These ask the user first. An account that ends while the question is open isn't confused with a later one that has
  // its number.
  void askQuitAll();
  void OnQuitJyZh(int sessionId);

  void OnQuitJy();
  // Nothing happens when no session has the number.
  void OnQuitJy2(int sessionId);

 private:
  QString entryOf(const VyrTC50ClientInfo& session) const;

  VyrJyCoreV2& m_core;
  const Aftermath m_aftermath;
};
