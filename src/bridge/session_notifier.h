// `CMsgNotify`: from an engine's thread to the main thread, with one event for many messages.
#pragma once

#include <atomic>

#include "platform/base/callback.h"
#include "sessions/session.h"

class CMsgNotify : public vyr::mobile::IMsgNotify {
 public:
  // `drain` is called from the event loop, with the type of the session that has messages.
  CMsgNotify(Callback<int> drain, int sessionType) : m_drain(std::move(drain)), m_sessionType(sessionType) {}

  // Any thread; returns at once. No second event is posted while one is pending.
  void Notify() override;

  // Called before the queue is drained: messages that arrive from now on post a new event.
  void drainBegins() { m_underWay = false; }

 private:
  const Callback<int> m_drain;
  const int m_sessionType;
  std::atomic<bool> m_underWay = false;
};
