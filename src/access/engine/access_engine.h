// The access engine: it owns the threads, the server list and what all connections share, makes clients and jobs, and
// hands finished jobs to whoever waits for them.
//
//   auto engine = CTAEngine::CreateInstance(serverList, homeFolder, logFolder);
//   engine->StartupEx(reason);
//   auto client = engine->CreateClient("CT_INET", 100);
//   auto job = engine->CreateJob(client, "CTAJob_OpenEx", 2, 0);
//   job->Execute();   // ends in the function that was given to `setJobNotify`, or in the job's own queue
#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "access/client/route_information.h"
#include "access/clusters/channel.h"
#include "access/clusters/cluster.h"
#include "access/engine.h"
#include "access/engine/engine_settings.h"
#include "access/engine/job_queue.h"
#include "access/rpc/rpc_users.h"
#include "foundation/threads/thread_register.h"
#include "net/direct_connection.h"
#include "net/skep/client_model.h"
#include "net/skep/peer.h"
#include "tradecentre/terminal_information.h"

class CTAClient;
class CTAEventJob;
class CTAFamily;
class CTAJob_Open;
class CTAOriginJob;
class CTAPeer;
class CTcCliModel;

class CTAEngine final : public CSysRSManager,
                        public CSkepCliModel,
                        public vyr::ulmex::IEngine,
                        public vyr::ulmex::RpcUsers {
 public:
  static constexpr std::int64_t kVersion = 10100010;

  // `serverList` is the document of ulmex.xml; folders are UTF-8. When the last user releases the engine, everything in
  // it has ended, whoever still holds a client or a job.
  static std::shared_ptr<vyr::ulmex::IEngine> CreateInstance(std::string_view serverList, std::string homeFolder,
                                                             std::string logFolder);
  ~CTAEngine() override;

  // --- IEngine. Keys of `Set`: "ConfigXml" text, "ProXY" type, server, port, authorization, user, password, DNS,
  // exclude; "ProXYEx" the same with the domain after the password; "VYRProXY" type, server, port; "LogLv" level;
  // "ClusterPKIKey" type and size of a key pair, of which every cluster gets a file unless it has one.
  // Keys of `Get`: "Version", "Status", "ReqBufSize", "AnsBufSize", "BytesSend", "BytesRecv", "ObjClsName". ---
  bool StartupEx(std::string& reason) override;
  void ShutDown(std::chrono::seconds wait) override;
  void ClearupEx() override;
  void setJobNotify(vyr::ulmex::JobNotify notify) override;
  std::shared_ptr<vyr::ulmex::IClient> CreateClient(std::string_view kind, std::int32_t clusterId) override;
  std::shared_ptr<vyr::ulmex::IClient> QueryClient(std::string_view uniqueName) override;
  std::shared_ptr<vyr::ulmex::IJob> CreateJob(const std::shared_ptr<vyr::ulmex::IClient>& client,
                                              std::string_view className, std::int32_t jobType, std::uint64_t jobData,
                                              const std::shared_ptr<vyr::ulmex::IJobQueue>& queue = {}) override;
  std::shared_ptr<vyr::ulmex::IJobQueue> CreateJobQueue(std::string_view name) override;
  std::shared_ptr<vyr::ulmex::IJobQueue> QueryJobQueue(std::string_view name) override;
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;
  CSysRSManager& resourceManager() override { return *this; }

  // Sees the lost connections of the channels' clients, which nobody else hears of. The first function stays.
  void SetCheckPoint(vyr::ulmex::JobNotify checkPoint);
  void CheckPointCall(const std::shared_ptr<vyr::ulmex::IJob>& job) const;

  // --- what stays as it was at the start ---
  const vyr::ulmex::EngineSettings& engineSettings() const { return engineSettings_; }
  const std::vector<vyr::ulmex::CallRoute>& callRoutes() const { return callRoutes_; }
  const tradecentre::MachineFacts& machine() const { return machine_; }
  CTcCliModel* GetTcCliModel() const { return centres_.get(); }  // null when PELNO is switched off
  vyr::ulmex::Clusters& clusters() { return clusters_; }

  // --- for clients, connections and jobs ---
  // Null for a class that the engine doesn't have.
  std::shared_ptr<CTAOriginJob> NewJob(vyr::ulmex::JobKind kind, const std::shared_ptr<CTAClient>& client,
                                       std::int32_t jobType = 0, std::uint64_t jobData = 0, std::uint32_t flags = 0);
  std::shared_ptr<CTAEventJob> NewPushingJob(const std::shared_ptr<CTAClient>& client, const SkepMsg& packet);
  std::shared_ptr<CTAEventJob> NewClosedJob(const std::shared_ptr<CTAClient>& client);
  // A connection for a client, with its family and thread and with the engine's options.
  std::shared_ptr<CTAPeer> NewPeer(const CTAClient& client);
  // Calls `job` ten times a second until it has chosen its host.
  void AddChoice(std::weak_ptr<CTAJob_Open> job);
  // Completes the job at the first tick at or after `due`. False when the engine isn't running.
  bool AddDelayedJob(std::shared_ptr<CTAOriginJob> job, Time due);
  // Runs work that would block a connection's thread on a thread of its own. The shutdown waits for it, so long work
  // must check for a stop request. False when the engine isn't running.
  bool RunAside(std::string name, ThreadRoutine work);

  // Gives the connection the address under which that server ("host,port") sees this machine. It is asked once.
  void LookUpInternetAddress(const std::shared_ptr<CTAPeer>& peer, const std::string& server);
  // Calls `next` at once, or on the look-up's thread when one is under way and has ended.
  void AfterAddressLookUp(std::function<void()> next);

  // Whether an answer fits those before from its server ("host:port") and from its cluster (the number): where one was
  // enciphered, all are ever after.
  bool KeepsItsCipher(const std::array<std::string, 2>& origin, bool isEnciphered);

  // --- CSkepCliModel ---
  void OnJobDone(const std::shared_ptr<CSkepJob>& job) override;
  void OnHeartBeatTimer(Time now) override;
  void OnTimerTick(Time now) override;
  bool NeedsTicks() const override;

 private:
  struct Parts;  // what the server list says
  CTAEngine(Parts parts, std::string homeFolder, std::string logFolder);

  void openLog(const std::string& logFolder) const;
  void loadCertificates(const std::string& homeFolder);
  bool makeClusterKeys(std::uint32_t keyType, std::uint8_t keyIndex) const;
  void makeCentreModel();
  void joinAsides();
  void endAddressLookUp(const std::optional<SkepInetAddr>& seen);
  void letGo();
  void endDelayedJobs(Time now);
  std::shared_ptr<CTAClient> newClient(std::string_view kind);

  const vyr::ulmex::EngineSettings engineSettings_;
  const std::vector<vyr::ulmex::CallRoute> callRoutes_;
  const tradecentre::MachineFacts machine_;
  std::unique_ptr<CTcCliModel> centres_;
  const std::string transportKey_;
  vyr::ulmex::Clusters clusters_;
  const std::shared_ptr<vyr::ulmex::CTASkepJobQueue> defaultQueue_;
  std::atomic<std::uint32_t> lastClientNumber_ = 0;
  std::atomic<bool> started_ = false;

  std::mutex asideLock_;  // guards what follows
  std::vector<std::shared_ptr<THDINFO>> asides_;
  DirectConnection lookUp_;

  vyr::ulmex::Channels channels_;  // filled before the engine starts

  mutable std::mutex stateLock_;  // guards what follows; nothing is called under it
  std::shared_ptr<const vyr::ulmex::JobNotify> notify_, checkPoint_;
  std::map<std::string, std::weak_ptr<vyr::ulmex::CTASkepJobQueue>, std::less<>> queues_;
  std::set<std::string> enciphering_;  // servers and clusters
  std::vector<std::weak_ptr<CTAJob_Open>> choices_;
  struct DelayedJob {
    std::shared_ptr<CTAOriginJob> job;
    Time due;
  };
  std::vector<DelayedJob> delayed_;
  std::optional<SkepInetAddr> internetAddress_;  // unset while nobody was asked, or no answer has come
  bool isAskingAddress_ = false;
  std::vector<std::weak_ptr<CTAPeer>> addressWaiters_;
  std::vector<std::function<void()>> afterAddress_;
};
