#include "bridge/session_notifier.h"

#include "platform/base/timers.h"

void CMsgNotify::Notify() {
  if (!m_underWay.exchange(true)) onMainThread(m_drain, m_sessionType);
}
