// The one loop that takes the messages of all sessions to their receivers, in their order, on the main thread.
//
// A receiver may do anything: quit the session whose message it gets, log in again, open a dialog. A flood of messages
// doesn't freeze the window: after a few milliseconds the pump yields to the event loop and continues later.
#pragma once

#include <chrono>
#include <functional>

#include "bridge/answer.h"
#include "bridge/notices/notice_targets.h"
#include "platform/weak.h"

class SessionMgr;
struct DispatchRules;

namespace vyr::mobile {
class ISession;
struct SessionMessage;
}  // namespace vyr::mobile
namespace vyr::ulmex {
class IJob;
}

class MessagePump : public Receiver {
 public:
  using Clock = std::function<std::chrono::steady_clock::time_point()>;

  // `clock` measures how long the pump has run without yielding.
  MessagePump(SessionMgr& sessions, NoticeTargets& targets, Clock clock);

  void drain(int sessionType);

 private:
  void handle(int sessionType, const vyr::mobile::SessionMessage& message);
  void connected(int sessionType, const DispatchRules& rules);
  void tell(int sessionType, const QString& text);
  void answer(int sessionType, const DispatchRules& rules, const vyr::mobile::SessionMessage& message);
  void push(int sessionType, const DispatchRules& rules, const vyr::ulmex::IJob& job);

  SessionMgr& m_sessions;
  NoticeTargets& m_targets;
  Clock m_clock;
};
