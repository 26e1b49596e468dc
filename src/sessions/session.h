// The interface of a session: the core's connection to one cluster of servers, with its login, its reconnecting and
// its queue of messages for the owner.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "access/client.h"
#include "access/engine.h"
#include "access/job.h"
#include "access/values.h"

namespace vyr::mobile {

class IEventHook;
class ISession;
class ISessionManager;

enum class SessionState { idle = 1, connected = 2, connecting = 3, working = 5, waiting = 6, closed = 7 };

enum class MessageKind {
  submit = 6,  // only for hooks: a job that is about to be sent
  exitStart = 8,
  exitComplete = 9,
  answer = 16,  // the job has completed, with or without success
  kickedOut = 17,
  connected = 18,
  connectedAgain = 19,  // the session had logged in before
  connectionLost = 20,  // or it could not be opened: the job tells why
  push = 23,
};

struct SessionMessage {
  MessageKind kind = MessageKind::answer;
  std::shared_ptr<ISession> session;
  std::shared_ptr<ulmex::IJob> job;
};

// What became of a job handed to a session. `sent` covers jobs that a hook answers or that wait for the
// connection: in every one of these cases exactly one answer follows.
enum class SubmitResult {
  sent = 0,
  refused = 1,
  notLoggedIn = 19,
  connecting = 20,  // the session was idle: it connects now, and the job is not kept
};

// Told, on an engine thread, that the session has a message. Must return at once.
class IMsgNotify {
 public:
  virtual ~IMsgNotify() = default;
  virtual void Notify() = 0;
};

// Any thread may call these. Hooks and the notifier are called without a lock held.
class ISession {
 public:
  virtual ~ISession() = default;

  // Options such as "ClientInfo", "HostID", "LazyTimeOut", "JobTimeOut"; every other key is a text that the
  // session keeps for its owner.
  virtual void Set(std::string_view key, const Values& arguments = {}) = 0;
  virtual std::optional<std::string> Get(std::string_view key) const = 0;

  // Prepares the session and its client. False when the engine can't make such a client.
  virtual bool Open(std::weak_ptr<IMsgNotify> notifier, std::int32_t connectionOptions, std::string_view clusterId) = 0;
  virtual void Connect() = 0;
  virtual void Reconnect() = 0;
  virtual void Close(bool final) = 0;
  virtual void Exit() = 0;
  virtual void ExitDone() = 0;

  // The owner declares the outcome of its login; until then only jobs of type 2 pass.
  virtual void OnLoginOK() = 0;
  virtual void OnLoginFail() = 0;

  virtual std::shared_ptr<ulmex::IJob> CreateJob(std::string_view className, std::uint64_t jobData,
                                                 std::int32_t jobType) = 0;
  virtual SubmitResult SubmitJob(const std::shared_ptr<ulmex::IJob>& job) = 0;

  // Messages for the owner, oldest first; each comes once.
  virtual std::optional<SessionMessage> PopMessage() = 0;
  virtual void PostMessage(SessionMessage message) = 0;

  // Hooks are kept weakly: one that is destroyed leaves by itself.
  virtual void AddEventHook(const std::shared_ptr<IEventHook>& hook) = 0;
  virtual void RemoveEventHook(const IEventHook* hook) = 0;
  virtual void ClearEventHooks() = 0;

  virtual SessionState GetState() const = 0;
  virtual std::string GetName() const = 0;
  virtual std::string GetEthernetIp() const = 0;
  virtual std::string GetInternetIp() const = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual bool HasLoggedIn() const = 0;  // at any time since it was made
  virtual bool IsConnected() const = 0;
  virtual bool WasConnected() const = 0;
  virtual bool IsClosed() const = 0;

  virtual ISessionManager& GetSessionManager() = 0;
  virtual ulmex::IEngine& GetEngine() = 0;
  virtual std::shared_ptr<ulmex::IClient> GetClient() = 0;
};

class ISessionManager {
 public:
  virtual ~ISessionManager() = default;

  virtual std::shared_ptr<ISession> CreateSession(std::string_view name, bool attachHooks) = 0;
  virtual std::shared_ptr<ISession> FindSession(std::string_view name) const = 0;
  virtual void CloseSession(std::string_view name) = 0;

  // For the sessions that exist and those to come.
  virtual void AddEventHook(const std::shared_ptr<IEventHook>& hook) = 0;
  virtual void RemoveEventHook(const IEventHook* hook) = 0;

  // Messages of the sessions that have no queue of their own ("PushQueueTag" 0), oldest first.
  virtual std::optional<SessionMessage> PopMessage() = 0;
  // The host of a cluster that served best of late; 0 when none is known.
  virtual std::int32_t GetBestHostID(std::int32_t cluster) const = 0;

  // Once set, nothing is delivered any more.
  virtual void SetExiting() = 0;
  virtual bool IsExiting() const = 0;
};

}  // namespace vyr::mobile
