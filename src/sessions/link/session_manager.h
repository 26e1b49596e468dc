// `CVYRSSManager`: owns the access engine and knows all sessions.
//
// Each finished job of the engine goes to the session whose client it belongs to, on the thread that finished it.
// No lock is held while a session, a hook or the engine is called. A session that was closed for good is kept for a
// minute, so that the answers it still waits for reach the services that asked.
#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <mutex>
#include <unordered_map>

#include "sessions/link/best_hosts.h"
#include "sessions/link/hook_list.h"
#include "sessions/link/ipv6_network.h"
#include "sessions/link/server_session.h"

namespace vyr::mobile {

// Makes the engine from the text of the server list; null when it can't.
using EngineFactory = std::function<std::shared_ptr<ulmex::IEngine>(std::string_view serverList, std::string homeFolder,
                                                                    std::string logFolder)>;

}  // namespace vyr::mobile

class CVYRSSManager final : public vyr::mobile::ISessionManager {
 public:
  static constexpr const char* kBackgroundSuffix = "_BG";
  enum StartResult : int { started = 0, noEngine = 10, engineFailed = 11 };

  // Both outlive the manager, and the manager outlives every session.
  CVYRSSManager(vyr::mobile::IAppCore& core, vyr::mobile::EngineFactory makeEngine);
  ~CVYRSSManager() override;

  StartResult Start(std::string_view serverList);
  // Closes every session and ends the engine: nothing runs afterwards. Never call it from a hook or a job's completion.
  void Stop();
  // Once a second; `now` in seconds.
  void OnTimer(std::int64_t now);

  std::shared_ptr<vyr::mobile::ISession> CreateSession(std::string_view name, bool attachHooks) override;
  std::shared_ptr<vyr::mobile::ISession> FindSession(std::string_view name) const override;
  void CloseSession(std::string_view name) override;
  void AddEventHook(const std::shared_ptr<vyr::mobile::IEventHook>& hook) override;
  void RemoveEventHook(const vyr::mobile::IEventHook* hook) override;
  void SetExiting() override { exiting_ = true; }
  bool IsExiting() const override { return exiting_; }
  std::optional<vyr::mobile::SessionMessage> PopMessage() override;
  std::int32_t GetBestHostID(std::int32_t cluster) const override { return GetBestHost(cluster, false).hostId; }

  vyr::ulmex::IEngine& GetEngine() { return *engine_; }
  bool isRunning() const { return running_; }

  void SetNetwork(vyr::mobile::Network network);
  vyr::mobile::Network network() const;
  vyr::mobile::BestHost GetBestHost(std::int32_t cluster, bool wantAlternative) const;
  void SetBestHost(std::int32_t cluster, std::int32_t hostId);

  // --- for sessions ---
  std::optional<std::string> ipv6Prefix() { return ipv6Network_.prefix(clock_); }
  void AddClient(const std::shared_ptr<vyr::ulmex::IClient>& client, const std::shared_ptr<CVYRSession>& session);
  void RemoveSession(const CVYRSession& session);
  void PushMessage(vyr::mobile::SessionMessage message);
  // Seconds since the start, as the ticks count them.
  std::int64_t clock() const { return clock_; }

 private:
  struct Leaving {
    std::shared_ptr<CVYRSession> session;
    std::int64_t since;
  };

  void OnJobNotify(const std::shared_ptr<vyr::ulmex::IJob>& job);
  std::vector<std::shared_ptr<CVYRSession>> sessions() const;

  vyr::mobile::IAppCore& core_;
  const vyr::mobile::EngineFactory makeEngine_;
  std::shared_ptr<vyr::ulmex::IEngine> engine_;
  std::atomic<bool> running_ = false, exiting_ = false;
  std::atomic<std::int64_t> clock_ = 0;
  std::int64_t lastTick_ = 0;
  vyr::mobile::HookList hooks_;
  vyr::mobile::BestHosts bestHosts_;
  vyr::mobile::Ipv6Network ipv6Network_;

  mutable std::mutex networkLock_;
  vyr::mobile::Network network_;

  mutable std::mutex lock_;  // guards all below
  std::map<std::string, std::shared_ptr<CVYRSession>, std::less<>> sessions_;
  std::unordered_map<const vyr::ulmex::IClient*, std::weak_ptr<CVYRSession>> sessionOfClient_;
  std::vector<Leaving> leaving_;
  std::deque<vyr::mobile::SessionMessage> messages_;
};
