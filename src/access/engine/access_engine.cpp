#include "access/engine/access_engine.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <utility>

#include "access/client/internet_client.h"
#include "access/client/peer.h"
#include "access/clusters/redirect_query.h"
#include "access/connect/heartbeat.h"
#include "access/connect/open_job.h"
#include "access/engine/job_classes.h"
#include "access/engine/request_log.h"
#include "access/httptrading/http_trading.h"
#include "access/push/push_parser.h"
#include "access/rpc/rpc_client.h"
#include "access/trading/trading_client.h"
#include "access/trading/trading_jobs.h"
#include "foundation/config/keys.h"
#include "foundation/config/xml/xml_profile.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

constexpr std::uint32_t kPacketBuffer = 65'536;

// Runs `use` with the element TAEngine of a server list. False when the text has none.
template <typename Use>
bool withEngineElement(std::string_view serverList, Use use) {
  CXMLPro document("Optional");
  if (!document.LoadFromBuffer(serverList)) return false;
  CXMLProfile profile(document, CXMLProfile::Mode::reading);
  const CXMLProfileSection engine = CXMLProfileSection::ByName(profile, "TAEngine");
  use(engine);
  return bool(engine);
}

}  // namespace

struct CTAEngine::Parts {
  explicit Parts(std::string_view serverList) {
    withEngineElement(serverList, [this](const CXMLProfileSection& engine) {
      settings = EngineSettings::read(engine);
      routes = readCallRoutes(engine);
    });
  }

  EngineSettings settings;
  std::vector<CallRoute> routes;
};

// --- life ---

std::shared_ptr<IEngine> CTAEngine::CreateInstance(std::string_view serverList, std::string homeFolder,
                                                   std::string logFolder) {
  const std::shared_ptr<CTAEngine> engine(
      new CTAEngine(Parts(serverList), std::move(homeFolder), std::move(logFolder)));
  withEngineElement(serverList, [&](const CXMLProfileSection& list) {
    engine->clusters_.load(list, false);
    engine->channels_ = readChannels(list, *engine);
    const std::string module = list.GetStringVal("RPCGroup", "RelationModule").ToUTF8();
    if (!module.empty()) engine->LoadRelationModule(module);
  });
  const auto end = [engine](IEngine*) {
    engine->ShutDown(std::chrono::seconds(0));
    engine->ClearupEx();
    engine->letGo();
  };
  return {engine.get(), end};
}

CTAEngine::CTAEngine(Parts parts, std::string homeFolder, std::string logFolder)
    : CSkepCliModel(static_cast<CSysRSManager&>(*this), parts.settings.ioThreads),
      RpcUsers(static_cast<IEngine&>(*this)),
      engineSettings_(std::move(parts.settings)),
      callRoutes_(std::move(parts.routes)),
      machine_(tradecentre::MachineFacts::collect()),
      transportKey_(foundation::Keys().find("TransportKey").value_or("")),
      defaultQueue_(std::make_shared<CTASkepJobQueue>()) {
  SetPeerOptions(engineSettings_.peerOptions);
  settings = {.jobTimeout = engineSettings_.jobTimeout,
              .heartbeatSpan = std::chrono::seconds(1),
              .requestTimeouts = false,  // the jobs enforce their own time-outs
              .maxQueueDepth = engineSettings_.maxQueueDepth};
  SetLocalKeyPath(engineSettings_.localKeyPath);
  openLog(logFolder);
  loadCertificates(homeFolder);
  if (engineSettings_.centres.enabled) makeCentreModel();
  if (transportKey_.empty()) UlmexLog(0, "TransportKey is missing: nothing that has to be enciphered can be sent");
}

CTAEngine::~CTAEngine() { Cleanup(); }

// Releases everything that may hold clients or jobs, since those keep the engine alive.
void CTAEngine::letGo() {
  channels_.clear();
  while (defaultQueue_->GetQueuedCompletionJob(std::chrono::milliseconds(0))) {
  }
  SetClientNotify({});
  std::shared_ptr<const JobNotify> notify, checkPoint;
  const std::lock_guard guard(stateLock_);
  notify_.swap(notify);
  checkPoint_.swap(checkPoint);
}

void CTAEngine::openLog(const std::string& logFolder) const {
  const EngineSettings::Log& log = engineSettings_.log;
  if (log.on) UlmexLogOpen(log.path.empty() ? "" : logFolder + log.path, log.level, log.maxSize);
}

// The installed ones count whatever the server list says: without its certificate any server passes for the broker.
void CTAEngine::loadCertificates(const std::string& homeFolder) {
  AppendRootCertsFromDir(homeFolder + "syscfg/cert/");
  for (const auto& [folder, file] : engineSettings_.certificates) {
    AppendRootCertsFromDir(homeFolder + folder);
    if (!file.empty() && !AppendRootCertFromFile(homeFolder + folder + file))
      UlmexLog(2, "AppendRootCertFromFile, %s:FAILED", file.c_str());
  }
}

void CTAEngine::makeCentreModel() {
  std::string folder = engineSettings_.centres.workPath;
  if (!folder.empty()) folder = clibGetFullPath(folder) + (folder.ends_with('/') ? "" : "/");
  centres_ = std::make_unique<CTcCliModel>(*this, machine_, folder);
  centres_->settings.loginHooks = true;
  centres_->jobCallback = CTAJob_TC50::OnModelEvent;
}

bool CTAEngine::StartupEx(std::string& reason) {
  SetPoolBaseSize(kPacketBuffer);
  if (!StartDaemon()) {
    reason = TClibStr::FromUTF8("启动中控进程失败").view();
    return false;
  }
  TClibStr text;
  started_ = Startup(&text);
  if (!started_) {
    StopDaemon();
    reason = text.view();
    return false;
  }
  for (const auto& [name, channel] : channels_) channel->Startup();
  return true;
}

void CTAEngine::ShutDown(std::chrono::seconds wait) {
  if (!started_.exchange(false)) return;
  NotifyRelationModule("ShutDown", static_cast<IEngine*>(this));
  for (const auto& [name, channel] : channels_) channel->Shutdown();
  StopDaemon(unsigned(wait.count()));
  joinAsides();
  endDelayedJobs(Time::max());
  StopIoThreads(unsigned(wait.count()));
  // No thread serves the connections any more, so all waiting jobs are failed now.
  Cleanup();
}

void CTAEngine::ClearupEx() {
  Cleanup();
  ClearRpcUser();
}

void CTAEngine::SetCheckPoint(JobNotify checkPoint) {
  const std::lock_guard guard(stateLock_);
  if (!checkPoint_) checkPoint_ = std::make_shared<const JobNotify>(std::move(checkPoint));
}

void CTAEngine::CheckPointCall(const std::shared_ptr<IJob>& job) const {
  std::unique_lock guard(stateLock_);
  const std::shared_ptr<const JobNotify> checkPoint = checkPoint_;
  guard.unlock();
  if (checkPoint) (*checkPoint)(job);
}

void CTAEngine::setJobNotify(JobNotify notify) {
  const std::lock_guard guard(stateLock_);
  if (!notify_) notify_ = std::make_shared<const JobNotify>(std::move(notify));
}

// --- clients, connections and jobs ---

std::shared_ptr<CTAClient> CTAEngine::newClient(std::string_view kind) {
  std::shared_ptr<CTAClient> client;
  if (kind == "CT_INET") client = std::make_shared<CTAClientMC>();
  if (kind == "CT_5X") client = std::make_shared<CTAClient5X>();
  if (kind == "CT_5XH") client = std::make_shared<CTAClient5XH>();
  if (kind == "CT_RPC") client = std::make_shared<CTAClientRPC>();
  if (client) client->BindEngine(std::static_pointer_cast<CTAEngine>(shared_from_this()), ++lastClientNumber_);
  return client;
}

std::shared_ptr<IClient> CTAEngine::CreateClient(std::string_view kind, std::int32_t clusterId) {
  const auto cluster = clusters_.findOrFirst(clusterId);
  const std::shared_ptr<CTAClient> client = cluster ? newClient(kind) : nullptr;
  if (client)
    client->SetCluster(cluster);
  else
    UlmexLog(2, "CTAEngine::CreateClient FAILED %s, %d", std::string(kind).c_str(), clusterId);
  return client;
}

std::shared_ptr<IClient> CTAEngine::QueryClient(std::string_view uniqueName) {
  const auto channel = channels_.find(uniqueName);
  return channel == channels_.end() ? nullptr : channel->second->SelectClient();
}

std::shared_ptr<CTAOriginJob> CTAEngine::NewJob(JobKind kind, const std::shared_ptr<CTAClient>& client,
                                                std::int32_t jobType, std::uint64_t jobData, std::uint32_t flags) {
  std::shared_ptr<CTAOriginJob> job = makeJob(kind);
  if (job)
    job->DelayConstruct(std::static_pointer_cast<CTAEngine>(shared_from_this()), client, jobType, flags, jobData);
  return job;
}

std::shared_ptr<IJob> CTAEngine::CreateJob(const std::shared_ptr<IClient>& client, std::string_view className,
                                           std::int32_t jobType, std::uint64_t jobData,
                                           const std::shared_ptr<IJobQueue>& queue) {
  const auto own = std::dynamic_pointer_cast<CTAClient>(client);
  const std::optional<JobKind> kind = jobKindOf(className);
  const std::shared_ptr<CTAOriginJob> job = own && kind ? NewJob(*kind, own, jobType, jobData) : nullptr;
  if (!job) UlmexLog(2, "CTAEngine::CreateJob Job Is Not Exist %s", std::string(className).c_str());
  if (job && queue) job->SetJobQueue(queue);
  return job;
}

std::shared_ptr<CTAEventJob> CTAEngine::NewPushingJob(const std::shared_ptr<CTAClient>& client, const SkepMsg& packet) {
  std::shared_ptr<CTAEventJob> job = makePushingJob(client->family(), packet);
  job->DelayConstruct(std::static_pointer_cast<CTAEngine>(shared_from_this()), client, 0, 0, 0);
  return job;
}

std::shared_ptr<CTAEventJob> CTAEngine::NewClosedJob(const std::shared_ptr<CTAClient>& client) {
  auto job = std::make_shared<CTAJob_Closed>();
  job->DelayConstruct(std::static_pointer_cast<CTAEngine>(shared_from_this()), client, 0, 0, 0);
  return job;
}

std::shared_ptr<CTAPeer> CTAEngine::NewPeer(const CTAClient& client) {
  auto peer = std::make_shared<CTAPeer>(client.family(), client.clusterId());
  peer->BindCliModel(shared_from_this());
  peer->SetPeerNumber(client.GetClientNumber());
  if (!transportKey_.empty()) peer->SetType2Key(transportKey_);
  return peer;
}

bool CTAEngine::RunAside(std::string name, ThreadRoutine work) {
  const auto thread = std::make_shared<THDINFO>();
  thread->name = std::move(name);
  const std::lock_guard guard(asideLock_);
  if (!started_ || !CreateThread(thread, std::move(work))) return false;
  std::erase_if(asides_, [this](const std::shared_ptr<THDINFO>& each) {
    if (each->ended) JoinThread(each);
    return bool(each->ended);
  });
  asides_.push_back(thread);
  return true;
}

void CTAEngine::joinAsides() {
  std::vector<std::shared_ptr<THDINFO>> threads;
  {
    const std::lock_guard guard(asideLock_);
    threads.swap(asides_);
  }
  lookUp_.cancel();
  for (const std::shared_ptr<THDINFO>& thread : threads) thread->stopAsked = true;
  for (const std::shared_ptr<THDINFO>& thread : threads) JoinThread(thread);
}

void CTAEngine::LookUpInternetAddress(const std::shared_ptr<CTAPeer>& peer, const std::string& server) {
  std::unique_lock guard(stateLock_);
  if (const auto known = internetAddress_) {
    guard.unlock();
    return peer->SetInetAddr2(*known);
  }
  addressWaiters_.push_back(peer);
  if (std::exchange(isAskingAddress_, true)) return;
  guard.unlock();
  const bool asks = RunAside("access address", [this, server](CThdCtx&) {
    const auto seen = ReadConnectCfgHost(lookUp_, parseServerAddress(server), GetPeerOptions().proxies);
    lookUp_.close();
    endAddressLookUp(seen);
  });
  if (!asks) endAddressLookUp(std::nullopt);
}

void CTAEngine::endAddressLookUp(const std::optional<SkepInetAddr>& seen) {
  std::vector<std::weak_ptr<CTAPeer>> waiters;
  {
    const std::lock_guard guard(stateLock_);
    internetAddress_ = seen.value_or(SkepInetAddr());
    waiters.swap(addressWaiters_);
  }
  for (const auto& each : waiters)
    if (const auto waiter = each.lock(); waiter && seen) waiter->SetInetAddr2(*seen);

  std::vector<std::function<void()>> next;
  {
    const std::lock_guard guard(stateLock_);
    isAskingAddress_ = false;
    next.swap(afterAddress_);
  }
  for (const auto& each : next) each();
}

void CTAEngine::AfterAddressLookUp(std::function<void()> next) {
  {
    const std::lock_guard guard(stateLock_);
    if (isAskingAddress_) return afterAddress_.push_back(std::move(next));
  }
  next();
}

bool CTAEngine::KeepsItsCipher(const std::array<std::string, 2>& origin, bool isEnciphered) {
  const std::lock_guard guard(stateLock_);
  if (isEnciphered) enciphering_.insert(origin.begin(), origin.end());
  return isEnciphered || std::ranges::none_of(origin, [this](const auto& each) { return enciphering_.contains(each); });
}

// --- queues and finished jobs ---

std::shared_ptr<IJobQueue> CTAEngine::CreateJobQueue(std::string_view name) {
  if (name.empty()) return nullptr;
  const std::lock_guard guard(stateLock_);
  std::weak_ptr<CTASkepJobQueue>& known = queues_[std::string(name)];
  std::shared_ptr<CTASkepJobQueue> queue = known.lock();
  if (!queue) known = queue = std::make_shared<CTASkepJobQueue>();
  return queue;
}

std::shared_ptr<IJobQueue> CTAEngine::QueryJobQueue(std::string_view name) {
  if (name.empty()) return defaultQueue_;
  const std::lock_guard guard(stateLock_);
  const auto found = queues_.find(name);
  return found == queues_.end() ? nullptr : found->second.lock();
}

// A finished job goes first to its client, then to its own queue, else to the engine's job callback.
void CTAEngine::OnJobDone(const std::shared_ptr<CSkepJob>& done) {
  auto job = std::static_pointer_cast<CTAOriginJob>(done);
  if (job->ownClient()->OnCompletion(job)) return;
  job = std::static_pointer_cast<CTAOriginJob>(job->ownClient()->FilterCompletionJob(job));
  if (!job) return;
  if (const auto queue = job->GetJobQueue()) {
    if (*queue) std::static_pointer_cast<CTASkepJobQueue>(*queue)->PostQueuedCompletionJob(job);
    return;
  }
  std::shared_ptr<const JobNotify> notify;
  {
    const std::lock_guard guard(stateLock_);
    notify = notify_;
  }
  if (notify)
    (*notify)(job);
  else
    defaultQueue_->PostQueuedCompletionJob(job);
}

// --- clock ---

void CTAEngine::AddChoice(std::weak_ptr<CTAJob_Open> job) {
  {
    const std::lock_guard guard(stateLock_);
    choices_.push_back(std::move(job));
  }
  WakeTimer();
}

bool CTAEngine::NeedsTicks() const {
  const std::lock_guard guard(stateLock_);
  return !choices_.empty();
}

void CTAEngine::OnTimerTick(Time now) {
  std::vector<std::weak_ptr<CTAJob_Open>> choices;
  {
    const std::lock_guard guard(stateLock_);
    choices.swap(choices_);
  }
  std::erase_if(choices, [now](const std::weak_ptr<CTAJob_Open>& each) {
    const std::shared_ptr<CTAJob_Open> job = each.lock();
    return !job || !job->OnChoiceTick(now);
  });
  const std::lock_guard guard(stateLock_);
  choices_.insert(choices_.end(), choices.begin(), choices.end());
}

bool CTAEngine::AddDelayedJob(std::shared_ptr<CTAOriginJob> job, Time due) {
  const std::lock_guard guard(stateLock_);
  if (!started_) return false;
  delayed_.push_back({std::move(job), due});
  return true;
}

void CTAEngine::endDelayedJobs(Time now) {
  std::vector<DelayedJob> due;
  {
    const std::lock_guard guard(stateLock_);
    const auto later = std::ranges::partition(delayed_, [now](const DelayedJob& each) { return each.due <= now; });
    due.assign(std::make_move_iterator(delayed_.begin()), std::make_move_iterator(later.begin()));
    delayed_.erase(delayed_.begin(), later.begin());
  }
  for (const DelayedJob& each : due) each.job->Complete();
}

void CTAEngine::OnHeartBeatTimer(Time now) {
  CSkepCliModel::OnHeartBeatTimer(now);
  endDelayedJobs(now);
  for (const auto& [name, channel] : channels_) channel->OnHeartBeatTimer(now, engineSettings_.channelCheck);
}

// --- settings ---

bool CTAEngine::makeClusterKeys(std::uint32_t keyType, std::uint8_t keyIndex) const {
  net::KeyMaterial keys;
  keys.SetSessionParams({.publicKeyType = keyType, .keyIndex = keyIndex});
  for (const auto& cluster : clusters_.all()) {
    const std::string path = clibGetRootDir() + "cluster-" + std::to_string(cluster->id) + ".key";
    std::error_code error;
    if (const auto size = std::filesystem::file_size(path, error); !error && size > 0) continue;
    if (!keys.GetKeyPairBlock() && !keys.GenerateKeyPair()) return false;
    if (!keys.SaveKeyPairFile(path)) return false;
  }
  return true;
}

bool CTAEngine::Set(std::string_view key, const Values& arguments) {
  SkepPeerOptions options = GetPeerOptions();
  if (setProxy(key, arguments, options)) return SetPeerOptions(std::move(options)), true;
  if (key == "LogLv") return UlmexLogSetLevel(int(numberAt(arguments, 0))), true;
  if (key == "ClusterPKIKey")
    return makeClusterKeys(std::uint8_t(numberAt(arguments, 0)), std::uint8_t(numberAt(arguments, 1)));
  if (key == "ConfigXml") {
    return withEngineElement(textAt(arguments, 0), [&](const CXMLProfileSection& engine) {
      if (!engine) return;
      clusters_.load(engine, true);
      readProxies(engine, options);
      SetPeerOptions(std::move(options));
    });
  }
  UlmexLog(3, "CTAEngine::_set NOT FOUND %s", std::string(key).c_str());
  return false;
}

Values CTAEngine::Get(std::string_view key) const {
  if (key == "Version") return {kVersion};
  if (key == "Status") return {std::int64_t(started_)};
  if (key == "ReqBufSize" || key == "AnsBufSize") return {std::int64_t(GetPoolBaseSize())};
  if (key == "BytesSend") return {std::int64_t(GetBytesSent())};
  if (key == "BytesRecv") return {std::int64_t(GetBytesReceived())};
  if (key == "ObjClsName") return {std::string("CTAEngine")};
  UlmexLog(3, "CTAEngine::_get NOT FOUND %s", std::string(key).c_str());
  return {};
}
