#include "trading/trading_core.h"

#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "settings/home_paths.h"
#include "settings/user_settings.h"
#include "trading/login_notices.h"
#include "trading/request_fields.h"

namespace {

constexpr double kIdleCheckSeconds = 5;

VyrJyCoreV2* theTradingCore = nullptr;

template <class Test>
ClientInfoPtr firstSession(const QList<ClientInfoPtr>& sessions, Test fits) {
  const auto found = std::ranges::find_if(sessions, [&](const ClientInfoPtr& session) { return fits(*session); });
  return found == sessions.end() ? nullptr : *found;
}

std::optional<ZHInfo> accountOfEntry(const VyrTC50ClientInfo& session, const QString& entry, const QString& broker) {
  for (const ZHInfo& account : session.fundsAccounts())
    if (session.GetFormatComboZjzh(broker, account) == entry) return account;
  return std::nullopt;
}

}  // namespace

VyrJyCoreV2& VyrJyCoreV2::sharedInstance() {
  Q_ASSERT(theTradingCore);
  return *theTradingCore;
}

bool VyrJyCoreV2::exists() { return theTradingCore != nullptr; }

VyrJyCoreV2::VyrJyCoreV2(CustomSetting& settings, SessionMgrBridge& bridge)
    : m_settings(settings),
      m_bridge(bridge),
      m_idleTimer(every(kIdleCheckSeconds, this, [this] { OnTimer(activityClock()); })) {
  theTradingCore = this;
  LoadSCinfo();
  LoadTradeXML();
  LoadHistAccountInfo();
  for (const QLatin1String name : {notice::kTradeUnlocked, notice::kUnlockQuit})
    NotificationCenter::shared().observe(this, name, &VyrJyCoreV2::OnUnlock);
}

VyrJyCoreV2::~VyrJyCoreV2() {
  QuitAllClient();
  if (theTradingCore == this) theTradingCore = nullptr;
}

void VyrJyCoreV2::LoadTradeXML() { m_brokers = readBrokerList(homeFile("jycfg/eTrade.xml")); }

// --- sessions ---

ClientInfoPtr VyrJyCoreV2::GetActiveClientInfo(HostType side) const {
  return firstSession(m_sessions, [&](const VyrTC50ClientInfo& session) {
    return side == HostType::both || session.firstFundsAccount(side);
  });
}

ClientInfoPtr VyrJyCoreV2::GetClientInfo(int sessionId) const {
  return firstSession(m_sessions, [&](const VyrTC50ClientInfo& session) { return session.sessionid == sessionId; });
}

ClientInfoPtr VyrJyCoreV2::GetClientInfo2(const QString& entry, const QString& brokerCode) const {
  return firstSession(m_sessions, [&](const VyrTC50ClientInfo& session) {
    return accountOfEntry(session, entry, brokerCode).has_value();
  });
}

void VyrJyCoreV2::ResetClientInfo_Curzjzh(const QString& entry, const QString& brokerCode) {
  const ClientInfoPtr session = GetClientInfo2(entry, brokerCode);
  if (!session) return;
  const ZHInfo account = *accountOfEntry(*session, entry, brokerCode);
  if (account.isFor(HostType::ordinary)) session->curptzjzh = account.account;
  if (account.isFor(HostType::credit)) session->curxyzjzh = account.account;
}

bool VyrJyCoreV2::SetActiveClientInfo(const HistoryAccount& login) {
  const ClientInfoPtr found = firstSession(m_sessions, [&](const VyrTC50ClientInfo& session) {
    const JYInputSave& input = session.inputsave;
    const bool servesBoth = login.hosttype == HostType::both || input.hostType == HostType::both;
    return session.qsid == login.qsid && input.account == login.account && input.accoutType == login.accounttype &&
           input.virtualbranchId == login.branchid &&
           (servesBoth || (input.hostType == login.hosttype && session.mainzjzh.isFor(login.hosttype)));
  });
  if (found) AddClientInfo(found);
  return found != nullptr;
}

void VyrJyCoreV2::AddClientInfo(ClientInfoPtr session) {
  if (!session || session->hasEnded) return;
  m_sessions.removeAll(session);
  m_sessions.prepend(std::move(session));
}

void VyrJyCoreV2::QuitClient(ClientInfoPtr session) {
  if (!session || std::exchange(session->hasEnded, true)) return;
  m_sessions.removeAll(session);
  session->m_bconlogflag = false;
  m_bridge.TCJYSessionQuit(session->sessionid);
  session->inputsave.password.clear();
  session->inputsave.txpassword.clear();
}

void VyrJyCoreV2::QuitAllClient() {
  while (!m_sessions.isEmpty()) QuitClient(m_sessions.first());
  OnUnlock();
}

// --- the lock ---

bool VyrJyCoreV2::isLocked() const { return m_settings.m_bjylockflag; }

void VyrJyCoreV2::LockTrade() {
  m_settings.m_bjylockflag = true;
  NotificationCenter::shared().post(notice::kTradeLocked);
}

bool VyrJyCoreV2::tryUnlock(const Password& typed) {
  if (m_unlockTriesLeft == 0) return false;
  --m_unlockTriesLeft;
  if (!firstSession(m_sessions, [&](const VyrTC50ClientInfo& session) { return session.inputsave.password == typed; }))
    return false;
  NotificationCenter::shared().post(notice::kTradeUnlocked);
  return true;
}

void VyrJyCoreV2::OnUnlock() {
  m_unlockTriesLeft = kUnlockTries;
  m_settings.m_bjylockflag = false;
  UpdateOperTime();
}

// A long gap between two ticks means that the machine slept. It counts as idle time, even when the key that woke the
// machine came before this tick.
void VyrJyCoreV2::OnTimer(std::chrono::seconds now) {
  const std::chrono::minutes limit(std::max(m_settings.nJYLockTime, 1));
  const std::chrono::seconds idleSince = std::min(lastUserActivity(), std::exchange(m_lastTick, now));
  if (!m_sessions.isEmpty() && now - idleSince >= limit) LockTrade();
}

// --- requests ---

std::optional<TradeRequest> VyrJyCoreV2::Create5XCommon(int sessionId, HostType side) {
  const ClientInfoPtr session = GetClientInfo(sessionId);
  if (!session) return std::nullopt;
  return TradeRequest(*this, session, firstShareholderFields(*session, side));
}

std::optional<TradeRequest> VyrJyCoreV2::Create5XCommon2(int sessionId, HostType) {
  const ClientInfoPtr session = GetClientInfo(sessionId);
  if (!session) return std::nullopt;
  return TradeRequest(*this, session, {});
}

std::optional<TradeRequest> VyrJyCoreV2::Create5XCommon5(int sessionId, HostType side, const QString& shareholder,
                                                         int category) {
  const ClientInfoPtr session = GetClientInfo(sessionId);
  if (!session) return std::nullopt;
  return TradeRequest(*this, session, shareholderFields(*session, side, shareholder, category));
}

std::optional<TradeRequest> VyrJyCoreV2::Create5XCommon6(int sessionId, HostType side, int category) {
  return Create5XCommon7(sessionId, side, category, false);
}

std::optional<TradeRequest> VyrJyCoreV2::Create5XCommon7(int sessionId, HostType side, int category,
                                                         bool prefersBeijing) {
  const ClientInfoPtr session = GetClientInfo(sessionId);
  if (!session) return std::nullopt;
  return TradeRequest(*this, session, categoryFields(*session, side, category, prefersBeijing));
}
