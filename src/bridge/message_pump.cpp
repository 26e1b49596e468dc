/*
 * Takes waiting messages out of a session and turns them into calls of receivers. The constructor
 * registers `drain` with the session manager; `drain` pops one message at a time, and `handle`
 * sorts it by its kind under the rules of the session's kind. Answers go to the receiver stored
 * under their job's data, pushes to the registered targets, and changes of the connection to the
 * session's `connected` callback.
 */
#include "bridge/message_pump.h"

#include "bridge/answer_reader.h"
#include "bridge/core_text.h"
#include "bridge/dispatch_rules.h"
#include "bridge/notices/local_notices.h"
#include "bridge/session_manager.h"
#include "bridge/session_notifier.h"
#include "sessions/core.h"

using vyr::mobile::MessageKind;
using vyr::mobile::SessionMessage;

// Checked only between messages, so a slow receiver can exceed it. With receivers that take 3 ms
// each, a turn handles two messages: after 3 ms it goes on, after 6 ms it stops.
static constexpr std::chrono::milliseconds kLongestTurn(4);

MessagePump::MessagePump(SessionMgr& sessions, NoticeTargets& targets, Clock clock)
    : m_sessions(sessions), m_targets(targets), m_clock(std::move(clock)) {
  m_sessions.setMessageHandler(Callback<int>(this, &MessagePump::drain));
}

void MessagePump::drain(int sessionType) {
  if (const auto notifier = m_sessions.connection(sessionType).notifier) notifier->drainBegins();
  const auto end = m_clock() + kLongestTurn;
  do {
    // Looked up for every message: its receiver may quit the session, or open another one under its number.
    const SessionMgr::Connection connection = m_sessions.connection(sessionType);
    const auto message = connection.session ? connection.session->PopMessage() : std::nullopt;
    // A message that was popped while the program exits is dropped here, undelivered.
    if (!message || m_sessions.isExiting()) return;
    // The rest is delivered in the next turn of the event loop, or while the receiver shows a dialog.
    connection.notifier->Notify();
    handle(sessionType, *message);
  } while (m_clock() < end);
}

void MessagePump::handle(int sessionType, const SessionMessage& message) {
  // The branches below dereference the job without another check.
  if (!message.job) return;
  const DispatchRules& rules = dispatchRules(sessionSetup(sessionType)->kind);
  switch (message.kind) {
    case MessageKind::connected:
    // A reconnection takes the same path, so a guest session gets its identity again.
    case MessageKind::connectedAgain: return connected(sessionType, rules);
    case MessageKind::connectionLost: return tell(sessionType, errorText(*message.job, "连接失败"));
    case MessageKind::kickedOut:
      if (rules.tellsKickOut) tell(sessionType, "E_PKickout");
      return;
    case MessageKind::push: return push(sessionType, rules, *message.job);
    case MessageKind::answer: return answer(sessionType, rules, message);
    default: return;
  }
}

void MessagePump::connected(int sessionType, const DispatchRules& rules) {
  // Identity and service come before the callback, because its receiver may send requests at once.
  if (rules.becomesGuest) m_sessions.SetLoginIdentity(sessionName(sessionType), "guest", "guest", "Branch", 0);
  if (rules.feedsCloud && m_targets.cloudFeed) m_sessions.service("ProtocolSZSDK2VYRSrc");
  tell(sessionType, QString());
}

// One callback serves success and failure: an empty text means connected, any other text tells why
// the connection is gone.
void MessagePump::tell(int sessionType, const QString& text) { m_sessions.connection(sessionType).connected(text); }

void MessagePump::answer(int sessionType, const DispatchRules& rules, const SessionMessage& message) {
  const vyr::ulmex::IJob& job = *message.job;
  // The session learns of the failure before the receiver does, which may log in again from its
  // callback.
  if (rules.failedLoginResets && job.jobType() == JobRequest::login && job.error().failed())
    message.session->OnLoginFail();

  Answer answer = readAnswer(job);
  // Tried before the lookup of a receiver, since nobody made the call that a notice seems to
  // answer.
  if (job.kind() == vyr::ulmex::JobKind::inetTql &&
      deliverLocalNotice(m_targets, rules.notices, job.name(), sessionType, answer))
    return;
  const SessionCallParam receiver = m_sessions.replies().take(job.jobData());
  const bool isWatched = receiver && job.kind() == vyr::ulmex::JobKind::inetTql;
  // Fetched before the receiver runs, because that may quit the session and change its connection.
  const SessionCallParam watcher = isWatched ? m_sessions.connection(sessionType).watcher : SessionCallParam();
  receiver(answer);
  watcher(answer);
}

void MessagePump::push(int sessionType, const DispatchRules& rules, const vyr::ulmex::IJob& job) {
  if (rules.pushes == PushSource::none) return;
  const auto [source, push] = readPush(job, rules.pushes, sessionType);
  if (!push) return;
  // The slot follows the source that `readPush` returns, not the one in the rules. The copy stays
  // valid if the receiver registers another target meanwhile.
  const PushNotifyParam target = m_targets.pushes[std::size_t(source)];
  send(target.notify, &PushNotifyProtocol::OnPushNotify, *push, target.Param);
}
