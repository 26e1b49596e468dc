// Keeps sessions logged in. The core restores a broken connection, but the login on it has to be repeated; that happens
// without a word to the user. A session that the broker refuses or kicks out is ended, and the user is told once.
#pragma once

#include <memory>
#include <vector>

#include "ui/trading/login/centre_login.h"

struct Notice;

class SessionKeeper : public Receiver {
 public:
  // `quitAccount` ends a listed session, by its number, so that the screens hear of it.
  SessionKeeper(VyrJyCoreV2& core, std::function<void(int sessionId)> quitAccount);
  ~SessionKeeper();

  // After the first good login, and until the session ends.
  void keep(std::unique_ptr<CentreLogin> login);

 private:
  struct Kept;

  void OnConnectionEvent(Kept& kept, const QString& failure);
  void logInAgain(Kept& kept);
  void OnLoggedInAgain(Kept& kept, const TradeResult& answer);
  void OnKickedOut(const Notice& notice);
  void endAccount(const ClientInfoPtr& session, const QString& why);

  VyrJyCoreV2& m_core;
  const std::function<void(int)> m_quitAccount;
  std::vector<std::unique_ptr<Kept>> m_kept;
};
