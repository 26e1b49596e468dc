#include "ui/trading/login/session_keeper.h"

#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "ui/trading/trade_alerts.h"

struct SessionKeeper::Kept : Receiver {
  std::unique_ptr<CentreLogin> login;
  bool isConnected = true;
  bool isAsking = false;
  bool asksOnOldConnection = false;
  bool isRefused = false;

  VyrTC50ClientInfo& session() const { return *login->session(); }
};

SessionKeeper::SessionKeeper(VyrJyCoreV2& core, std::function<void(int)> quitAccount)
    : m_core(core), m_quitAccount(std::move(quitAccount)) {
  NotificationCenter::shared().observe(this, notice::kTradeKickedOut, &SessionKeeper::OnKickedOut);
}

SessionKeeper::~SessionKeeper() = default;

void SessionKeeper::keep(std::unique_ptr<CentreLogin> login) {
  std::erase_if(m_kept, [](const auto& kept) { return kept->session().hasEnded; });
  Kept* kept = m_kept.emplace_back(std::make_unique<Kept>()).get();
  kept->login = std::move(login);
  kept->login->m_connectionEvent = {kept, [this, kept](const QString& failure) { OnConnectionEvent(*kept, failure); }};
  m_core.bridge().TCJYSetCheckAnsIXErrorType(true);
}

void SessionKeeper::OnConnectionEvent(Kept& kept, const QString& failure) {
  kept.session().m_bconlogflag = false;
  kept.isConnected = failure.isNull();
  kept.asksOnOldConnection = kept.isAsking;
  logInAgain(kept);
}

void SessionKeeper::logInAgain(Kept& kept) {
  if (!kept.isConnected || kept.isAsking || kept.isRefused) return;
  kept.isAsking = true;
  kept.login->check({&kept, [this, &kept](const TradeResult& answer) { OnLoggedInAgain(kept, answer); }});
}

// After any other failure the core reconnects, and that event triggers the next attempt.
void SessionKeeper::OnLoggedInAgain(Kept& kept, const TradeResult& answer) {
  kept.isAsking = false;
  const bool isOutdated = std::exchange(kept.asksOnOldConnection, false);
  if (kept.session().hasEnded) return;
  if (answer.outcome == TradeOutcome::refused || answer.isUnverified) {
    kept.isRefused = true;  // a repeated wrong password locks the account, and a false server stays one
    after(0, this, &SessionKeeper::endAccount, kept.login->session(),
          QString("账户%1重新登录失败:%2").arg(kept.session().inputsave.account, answer.reason));
  } else if (isOutdated) {
    logInAgain(kept);
  } else if (answer.isDone()) {
    kept.login->confirm(answer);
    NotificationCenter::shared().post(notice::kTradeReconnected);
  }
}

void SessionKeeper::OnKickedOut(const Notice& notice) {
  const int sessionId = notice.userInfo.value(notice::kKickedOutSessionKey).toInt();
  const QString why = notice.userInfo.value("ERR_INFO", "您的账户已在别处登录,交易连接已断开!").toString();
  for (const auto& kept : m_kept) {
    if (kept->session().sessionid != sessionId || kept->session().hasEnded) continue;
    kept->isRefused = true;
    const bool isOneOfSeveral = m_core.GetAllClientInfo().size() > 1;
    after(0, this, &SessionKeeper::endAccount, kept->login->session(),
          isOneOfSeveral ? QString("账户%1:%2").arg(kept->session().inputsave.account, why) : why);
  }
}

void SessionKeeper::endAccount(const ClientInfoPtr& session, const QString& why) {
  if (session->hasEnded) return;
  AlertText told = why;
  nameNextAccounts(session, told);
  if (m_core.GetAllClientInfo().contains(session)) m_quitAccount(session->sessionid);
  m_core.QuitClient(session);  // a session whose login isn't complete is shown on no screen
  showAlert(tradeFault(told));
}
