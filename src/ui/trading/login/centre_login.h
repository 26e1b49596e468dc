// A session's connection to its broker and the login on it: what the first login and every later one have in common.
#pragma once

#include "trading/trading_core.h"

class CentreLogin : public Receiver {
 public:
  // `session` has its `inputsave` and its broker's id.
  CentreLogin(VyrJyCoreV2& core, const JYQSInfo& broker, ClientInfoPtr session);

  const ClientInfoPtr& session() const { return m_session; }

  // Gives the session its number. False when no connection can be started.
  [[nodiscard]] bool connect();
  // Called for every connection event: with a null text when connected, else with the reason for the failure.
  Callback<const QString&> m_connectionEvent;

  // Sends the login with the session's present passwords. The receiver hears once, from the event loop.
  void check(const TradeReply& receiver);
  // After a good answer: the session may ask everything from now on.
  void confirm(const TradeResult& answer);

 private:
  void sendLogin(const TradeReply& receiver);
  void OnTouched(const Answer& answer, const TradeReply& receiver);

  VyrJyCoreV2& m_core;
  const JYQSInfo m_broker;
  const ClientInfoPtr m_session;
};
