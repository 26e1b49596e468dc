/*
 * Ends trading sessions, with or without a question first. The asking methods only show an alert,
 * whose button 0 leads to `OnQuitJy` for all accounts or `OnQuitJy2` for one. Those two do the
 * work: both post `kTradeLoggedOut` and call their part of the aftermath last, when the other
 * notices are out.
 */
#include "app/trading_logout.h"

#include "platform/base/notifications.h"
#include "settings/user_settings.h"
#include "trading/login_notices.h"
#include "ui/trading/login/login_alert.h"

TradingLogout::TradingLogout(VyrJyCoreV2& core, Aftermath aftermath) : m_core(core), m_aftermath(std::move(aftermath)) {
  NotificationCenter::shared().observe(this, notice::kUnlockQuit, &TradingLogout::OnQuitJy);
}

QString TradingLogout::entryOf(const VyrTC50ClientInfo& session) const {
  return session.GetFormatComboZjzh(m_core.settings().m_qsjc, session.mainzjzh);
}

void TradingLogout::askQuitAll() {
  showAlert(loginQuestion("你确定要退出交易系统吗？"), this, [this](int button) {
    if (button == 0) OnQuitJy();
  });
}

void TradingLogout::OnQuitJyZh(int sessionId) {
  const ClientInfoPtr session = m_core.GetClientInfo(sessionId);
  if (!session) return;
  AlertText question = "你确定要退出账户 " + entryOf(*session) + " 吗?";
  nameNextAccounts(session, question);
  // The callback carries the session, since a number alone couldn't tell whether this very login
  // has ended.
  showAlert(loginQuestion(question), this, [this, session](int button) {
    if (button == 0 && !session->hasEnded) OnQuitJy2(session->sessionid);
  });
}

void TradingLogout::OnQuitJy() {
  m_core.QuitAllClient();
  NotificationCenter::shared().post(notice::kTradeLoggedOut, notice::kAllAccountsQuit.toString());
  m_aftermath.allLeft();
}

void TradingLogout::OnQuitJy2(int sessionId) {
  const ClientInfoPtr session = m_core.GetClientInfo(sessionId);
  if (!session) return;
  // Asked before `QuitClient`, while the session can still be the active one. A login whose own
  // side is ordinary, but which is active for credit only, gives CURFLAG 0 and still a
  // `kTradeLoggedIn` below.
  const bool isActive = session == m_core.GetActiveClientInfo(HostType(session->mainzjzh.xyjyflag));
  // A login that serves both sides may be the active one for its second side only.
  const bool isTraded = session == m_core.GetActiveClientInfo(HostType::ordinary) ||
                        session == m_core.GetActiveClientInfo(HostType::credit);
  NotificationCenter& notices = NotificationCenter::shared();
  // Posted before the session quits, unlike in `OnQuitJy`, where the notice follows the logout.
  notices.post(notice::kTradeLoggedOut, entryOf(*session),
               {{"CURFLAG", QString::number(isActive)}, {"SessionID", QString::number(sessionId)}});
  m_core.QuitClient(session);
  if (isTraded) notices.post(notice::kTradeLoggedIn);
  // Nobody's password could end the lock any more, and the next login would lead to it.
  if (m_core.GetAllClientInfo().isEmpty() && m_core.isLocked()) notices.post(notice::kTradeUnlocked);
  m_aftermath.oneLeft();
}
