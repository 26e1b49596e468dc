// From the values of the form to a session that every screen can use: connect, check the login, ask for the
// shareholder accounts, have the risk assessment done where the broker wants it, hand the session to the trading core.
// One login runs at a time, and nothing is sent again by itself.
#pragma once

#include <memory>

#include "ui/trading/login/session_keeper.h"

struct LoginInput {
  JYQSInfo broker{};
  LoginMode mode{};
  QString branchId{};  // empty: found from the account
  QString account{};
  Password password{}, secondPassword{};
};

// Told from the event loop, except for the first progress.
struct LoginChainDelegate {
  virtual void OnLoginProgress(const QString& text) = 0;
  // The text is empty when the user has been told already.
  virtual void OnLoginFailed(const QString& text) = 0;
  // The session is the active one of this side, and the screens know it.
  virtual void OnLoginSucceeded(HostType side) = 0;

 protected:
  ~LoginChainDelegate() = default;
};

class LoginChain : public Receiver {
 public:
  LoginChain(VyrJyCoreV2& core, SessionKeeper& keeper, LoginChainDelegate& delegate);
  ~LoginChain();

  bool isBusy() const { return m_attempt != nullptr; }
  // Nothing happens while a login runs. It is wanted for `side`; a customer without an account there gets the side of
  // his first one.
  void StartLogin(const LoginInput& input, HostType side);
  // Stops the login that runs; the delegate hears no more of it.
  void logoutsys();

 private:
  struct Attempt;

  void OnConnectionEvent(const QString& failure);
  void OnChecked(const TradeResult& answer);
  void OnShareholders(const TradeResult& answer);
  void StartCp();
  void OnEndedLogin(const ClientInfoPtr& session);
  void enter(const ClientInfoPtr& session);
  void fail(const QString& text);

  VyrJyCoreV2& m_core;
  SessionKeeper& m_keeper;
  LoginChainDelegate& m_delegate;
  std::unique_ptr<Attempt> m_attempt;
};
