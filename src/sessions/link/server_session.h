// `CVYRSession`: one connection to a cluster of servers, from `Open` to `Close`.
//
//   server_session.cpp    what owners, hooks and the engine call
//   session_steps.cpp     the steps of the state machine (session_states.h)
//   session_options.cpp   `Set` and `Get`
//
// Every event is decided as a whole under the session's lock. What follows from it (jobs to send, messages, calls of
// hooks) is noted meanwhile and done by the same thread when the lock is left. Below the session's lock only those of
// the manager's network, clock and remembered hosts are taken.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <mutex>

#include "sessions/core.h"
#include "sessions/link/connect_policy.h"
#include "sessions/link/hook_list.h"
#include "sessions/link/state_machine.h"

class CVYRSSManager;

class CVYRSession final : public vyr::mobile::ISession,
                          public std::enable_shared_from_this<CVYRSession>,
                          private CSStateMachine {
 public:
  using Job = CSStateMachine::Job;

  // Both outlive the session.
  CVYRSession(CVYRSSManager& manager, vyr::mobile::IAppCore& core, std::string_view name);

  void Set(std::string_view key, const vyr::Values& arguments = {}) override;
  std::optional<std::string> Get(std::string_view key) const override;

  bool Open(std::weak_ptr<vyr::mobile::IMsgNotify> notifier, std::int32_t connectionOptions,
            std::string_view clusterId) override;
  void Connect() override;
  void Reconnect() override;
  // `final`: closes permanently. The session leaves its manager, and pending requests are failed through a hook.
  void Close(bool final) override;
  void Exit() override;
  void ExitDone() override;
  void OnLoginOK() override;
  void OnLoginFail() override;

  Job CreateJob(std::string_view className, std::uint64_t jobData, std::int32_t jobType) override;
  vyr::mobile::SubmitResult SubmitJob(const Job& job) override;

  std::optional<vyr::mobile::SessionMessage> PopMessage() override;
  void PostMessage(vyr::mobile::SessionMessage message) override;

  void AddEventHook(const std::shared_ptr<vyr::mobile::IEventHook>& hook) override { hooks_.add(hook); }
  void RemoveEventHook(const vyr::mobile::IEventHook* hook) override { hooks_.remove(hook); }
  void ClearEventHooks() override { hooks_.clear(); }

  State GetState() const override;
  std::string GetName() const override;
  std::string GetEthernetIp() const override;
  std::string GetInternetIp() const override;
  bool IsLoggedIn() const override;
  bool HasLoggedIn() const override;
  bool IsConnected() const override;
  bool WasConnected() const override;
  bool IsClosed() const override;

  vyr::mobile::ISessionManager& GetSessionManager() override;
  vyr::ulmex::IEngine& GetEngine() override;
  std::shared_ptr<vyr::ulmex::IClient> GetClient() override;

  // --- for the manager ---
  // A job of the session's client has ended, a push came, or the connection is gone.
  void OnJobDone(const Job& job);
  // Once a second.
  void OnTimer();

 private:
  enum ConnectionOption : std::int32_t { kIdleDisconnect = 0x40, kBackground = 0x80 };

  struct Connection {
    std::string ethernetIp, internetIp;
    std::int32_t hostId = 0;
    std::int64_t serverNow = 0;  // seconds since 1970; 0: not told
  };
  struct WaitingAttempt {
    vyr::mobile::ConnectAttempt attempt;
    std::int64_t since;
  };
  struct KeptJob {
    Job job;
    std::int64_t until;
  };
  struct QueuedMessage {
    vyr::mobile::MessageKind kind;
    Job job;
  };
  using Setter = void (*)(CVYRSession&, const vyr::Values&);
  static const std::map<std::string_view, Setter>& setters();

  // Runs `change` under the lock and then does what it left to `later`.
  template <typename Change>
  void decide(Change change);
  void later(std::function<void()> action) { later_.push_back(std::move(action)); }
  void fire(Event event, const Job& job = {});
  template <typename Member>
  Member read(Member CVYRSession::*member) const {
    const std::lock_guard held(lock_);
    return this->*member;
  }

  // Steps and their parts, under the lock.
  int RunStep(Step step, Event event, State state, const Job& job) override;
  int reset(Event event, const Job& job);
  int closeConnection(Event event, const Job& job);
  int connect(Event event, const Job& job);
  int openAnswer(const Job& job);
  int exitComplete();
  void connectFailed(const Job& job);
  void keep(const Job& job);
  void refuseKeptJobs(std::int64_t now);  // those whose time is over by then
  void noteLostConnection();
  bool needsPause() const;
  void callHooks(void (vyr::mobile::IEventHook::*notification)(vyr::mobile::ISession&));
  vyr::mobile::ConnectSituation situation() const;
  bool isReconnecting(const vyr::ulmex::IJob& job) const;

  // Called without the lock.
  void openConnection(const vyr::mobile::ConnectAttempt& attempt);
  void closeClient();
  void switchCluster();
  void refuse(const Job& job);
  void postNotice(vyr::mobile::MessageKind kind, vyr::ulmex::JobError error);
  Job makeNotice(vyr::ulmex::JobError error);
  void notifyOwner();
  Connection readConnection(const vyr::ulmex::IJob& openJob) const;
  void startBackground();
  std::shared_ptr<vyr::mobile::ISession> background() const;

  CVYRSSManager& manager_;
  vyr::mobile::IAppCore& core_;
  vyr::mobile::HookList hooks_;

  mutable std::mutex lock_;  // guards all below
  std::vector<std::function<void()>> later_;
  std::shared_ptr<vyr::ulmex::IClient> client_;
  std::weak_ptr<vyr::mobile::IMsgNotify> notifier_;
  std::deque<QueuedMessage> messages_;

  // As it was set up.
  std::string name_, clusterId_, wantedClusterId_, hostText_;
  std::string openJobName_ = "CTAJob_OpenEx", clientKind_ = "CT_INET", separator_;
  vyr::Values identity_;  // the client's "IdentityInfo"
  std::map<std::string, std::string, std::less<>> texts_;
  std::int32_t connectionOptions_ = 0;
  std::int32_t idleLimit_ = 600, reconnectPause_ = 30;  // seconds
  std::int32_t jobTimeOut_ = -1;                        // milliseconds; -1: the engine's
  std::int32_t mostTimeOuts_ = 8;
  bool timedReconnect_ = true, keepsJobs_ = false, hasOwnQueue_ = false;
  vyr::mobile::ConnectSettings connectSettings_;

  // As it is.
  bool connected_ = false, wasConnected_ = false, loggedIn_ = false, hasLoggedIn_ = false;
  bool closed_ = true, left_ = false;  // `left_`: the manager no longer knows the session
  bool opening_ = false, closing_ = false;
  std::int32_t openingHost_ = 0;  // that the connection under way was asked for
  vyr::mobile::ConnectProgress progress_;
  std::optional<WaitingAttempt> waitingAttempt_;
  std::vector<KeptJob> keptJobs_;  // wait in the state machine for the login
  Connection connection_;
  std::int64_t connectedAt_ = 0, lostAt_ = 0;
  std::int32_t shortLives_ = 0;  // connections in a row that were lost soon after they were made
  std::int64_t serverTimeDifference_ = 0;
  std::int32_t timeOuts_ = 0;                       // in a row
  std::int64_t lastActivity_ = 0, lastChange_ = 0;  // by the manager's clock
};

template <typename Change>
void CVYRSession::decide(Change change) {
  std::vector<std::function<void()>> actions;
  {
    const std::lock_guard held(lock_);
    change();
    actions.swap(later_);
  }
  for (const auto& action : actions) action();
}
