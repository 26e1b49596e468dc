#include "trading/trading_core.h"

#include "bridge/session_bridge.h"
#include "platform/base/alert_text.h"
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
  watchUserActivity();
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

void VyrJyCoreV2::LoadTradeXML() {
  m_brokers = readBrokerList(homeFile("jycfg/eTrade.xml"));
  // The settings may name one that has left the list: its rules must not apply to another.
  if (const JYQSInfo* current = GetCurrentQSInfo(); current && !current->qsjc.isEmpty())
    m_settings.m_qsjc = current->qsjc;
}

// --- sessions ---

ClientInfoPtr VyrJyCoreV2::GetActiveClientInfo(HostType side) const {
  return firstSession(GetAllClientInfo(side), [&](const VyrTC50ClientInfo& session) {
    return side == HostType::both || session.firstFundsAccount(side);
  });
}

ClientInfoPtr VyrJyCoreV2::GetClientInfo(int sessionId) const {
  return firstSession(GetAllClientInfo(),
                      [&](const VyrTC50ClientInfo& session) { return session.sessionid == sessionId; });
}

void VyrJyCoreV2::AddClientInfo(const ClientInfoPtr& session, HostType side) {
  if (!session || session->hasEnded) return;
  session->chosenFor = side;
  for (const HostType each : {HostType::ordinary, HostType::credit, HostType::both}) {
    QList<ClientInfoPtr>& sessions = m_sessions[each];
    const bool isChosen = fitsHostType(each, side);
    if (isChosen) sessions.removeAll(session);
    if (!sessions.contains(session)) sessions.insert(isChosen ? 0 : sessions.size(), session);
  }
}

void VyrJyCoreV2::QuitClient(ClientInfoPtr session) {
  if (!session || std::exchange(session->hasEnded, true)) return;
  for (QList<ClientInfoPtr>& sessions : m_sessions) sessions.removeAll(session);
  session->m_bconlogflag = false;
  m_bridge.TCJYSessionQuit(session->sessionid);
  session->inputsave.password.clear();
  session->inputsave.txpassword.clear();
}

void VyrJyCoreV2::QuitAllClient() {
  for (const ClientInfoPtr& session : GetAllClientInfo()) QuitClient(session);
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
  if (!firstSession(GetAllClientInfo(),
                    [&](const VyrTC50ClientInfo& session) { return session.inputsave.password == typed; }))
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
  if (!GetAllClientInfo().isEmpty() && now - idleSince >= limit) LockTrade();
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

void nameNextAccounts(const ClientInfoPtr& leaving, AlertText& told) {
  const VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  for (const auto& [side, word] :
       {std::pair(HostType::ordinary, QString("普通")), std::pair(HostType::credit, QString("信用"))}) {
    if (core.GetActiveClientInfo(side) != leaving) continue;
    const ClientInfoPtr next = firstSession(core.GetAllClientInfo(side), [&](const VyrTC50ClientInfo& session) {
      return &session != leaving.get() && session.firstFundsAccount(side);
    });
    if (next) told.remind(QString("之后的%1委托属于资金账号%2!").arg(word, next->GetCurZjzh(side)));
  }
}

QString outcomeOfAccount(const QString& text, const QString& fundsAccount) {
  QStringList accounts;
  if (VyrJyCoreV2::exists())
    for (const ClientInfoPtr& session : VyrJyCoreV2::sharedInstance().GetAllClientInfo())
      for (const ZHInfo& each : session->fundsAccounts()) accounts << each.account;
  return fundsAccount.isEmpty() || accounts == QStringList{fundsAccount} ? text
                                                                         : "资金账号" + fundsAccount + ":\n" + text;
}
