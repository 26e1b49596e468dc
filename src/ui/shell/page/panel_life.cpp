/*
 * Decides when a panel asks for data and which answers reach it. Coming on screen, a new quote
 * connection and the timer all end in `askNow`, whose callback is expected to come back through
 * `send`. Each request gets a number and is noted under its kind until it is answered, forgotten
 * or too old.
 */
#include "ui/shell/page/panel_life.h"

#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"

// At least 1, because an interval of 0 would mean no timer at all.
static double stockPageInterval() { return std::max(1, VyrCore::sharedInstance().GetCustomSetting().nGGReflushTime); }

PanelLife::PanelLife(Callback<> ask, Interval interval)
    : m_ask(std::move(ask)), m_interval(interval ? std::move(interval) : stockPageInterval) {
  NotificationCenter::shared().observe(this, notice::kQuotesConnected, &PanelLife::askNow);
}

bool PanelLife::take(const SecurityInfo& security) {
  const bool isOther = !security.isSame(m_security);
  // The same security may come again without its name and then keeps the known one; another
  // security must not inherit it.
  const QString knownName = isOther ? QString() : m_security.name;
  m_security = security;
  if (m_security.name.isEmpty()) m_security.name = knownName;
  if (isOther) forgetRequests();
  return isOther;
}

void PanelLife::setOnScreen(bool isOnScreen) {
  if (isOnScreen == m_isOnScreen) return;
  m_isOnScreen = isOnScreen;
  followInterval();
  askNow();
}

void PanelLife::askNow() {
  if (m_isOnScreen && !m_security.isEmpty()) m_ask();
}

void PanelLife::OnTime(Clock::time_point now) {
  // This comes before asking, so that the same round can replace a request that has waited 15
  // seconds.
  std::erase_if(m_underWay, [&](const auto& request) { return now - request.second.time >= kPatience; });
  followInterval();
  if (VyrCore::sharedInstance().GetCustomSetting().bautoRefHq) askNow();
}

// The user may change the interval while the panel is shown.
void PanelLife::followInterval() {
  const double seconds = m_isOnScreen ? m_interval() : 0;
  // Each round comes through here; an unchanged interval must leave the running timer alone.
  if (seconds == m_seconds) return;
  m_seconds = seconds;
  m_timer = seconds > 0 ? every(seconds, this, &PanelLife::OnTimer) : Timer();
}

QByteArray PanelLife::bytesOf(const std::optional<std::string>& record) {
  return record ? QByteArray::fromStdString(*record) : QByteArray();
}

bool PanelLife::send(int function, const QByteArray& record, int target, SessionCallParam receiver, int kind) {
  SessionMgrBridge* bridge = VyrCore::sharedInstance().GetSessionMgr();
  if (!bridge || record.isEmpty() || isWaiting(kind)) return false;
  const quint64 number = ++m_requests;
  const SessionCallParam answer(this, &PanelLife::OnAnswer, kind, number, std::move(receiver));
  if (!bridge->CallRedirectJob(function, target, 0, record, HQCacheReqParam{}, false, SessionType::quotes, answer))
    return false;
  m_underWay[kind] = {number, Clock::now()};
  return true;
}

void PanelLife::OnAnswer(const Answer& answer, int kind, quint64 number, const SessionCallParam& receiver) {
  const auto wanted = m_underWay.find(kind);
  // If request 7 was forgotten and 8 sent for the same kind, answer 7 finds number 8 here and is
  // dropped. The entry goes before the receiver is called, so that the receiver can send this kind
  // again at once.
  if (wanted == m_underWay.end() || wanted->second.number != number) return;
  m_underWay.erase(wanted);
  receiver(answer);
}
