// An access engine without servers: it keeps the jobs that were sent, and the test answers them. Connections are made
// and closed at once, unless the test says otherwise.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "access/engine.h"
#include "foundation/threads/thread_register.h"
#include "support/fakes/fake_session.h"

namespace vyr::test {

// A connection without a network: FakeEngine writes its state directly. The engine reaches that
// state with static_cast, so clients handed to its jobs or to loseConnection must come from
// CreateClient.
class FakeEngineClient : public ulmex::IClient {
 public:
  bool Set(std::string_view key, const Values& arguments) override {
    options[std::string(key)] = arguments;
    return true;
  }
  Values Get(std::string_view key) const override {
    const auto found = options.find(std::string(key));
    return found == options.end() ? Values{} : found->second;
  }
  ulmex::ConnectionState connectionState() const override { return state; }
  // Reads the option that CreateClient stores, so a later Set of ClusterID changes this, too.
  std::int32_t clusterId() const override { return std::int32_t(numberAt(Get("ClusterID"), 0)); }
  std::int32_t hostId() const override { return state == ulmex::ConnectionState::connected ? host : 0; }

  std::map<std::string, Values> options;
  // Atomic because loseConnection swaps it in one step: of two callers at once, only one finds it
  // connected and goes on.
  std::atomic<ulmex::ConnectionState> state = ulmex::ConnectionState::idle;
  std::int32_t host = 1;
};

class FakeEngine : public ulmex::IEngine {
 public:
  class Job : public FakeJob {
   public:
    Job(FakeEngine& engine, std::shared_ptr<ulmex::IClient> client, std::string_view className, std::uint64_t data,
        std::int32_t type)
        : FakeJob(className, data, type), m_engine(engine), m_client(std::move(client)) {}
    // Replaces FakeJob's version, so it has to set the flag itself. The engine needs an owning
    // pointer to keep the job in its waiting list, and `self` supplies it; a job that make()
    // didn't build has none.
    void Execute() override {
      executed = true;
      m_engine.execute(std::static_pointer_cast<Job>(self.lock()));
    }
    std::shared_ptr<ulmex::IClient> client() const override { return m_client; }
    // Weak, because a job that owned itself would never be freed.
    std::weak_ptr<FakeJob> self;

   private:
    // A plain reference: the engine has to outlive each job that may still be executed.
    FakeEngine& m_engine;
    std::shared_ptr<ulmex::IClient> m_client;
  };
  using JobPtr = std::shared_ptr<Job>;

  // --- for the test ---
  enum class Opens { succeed, fail, wait };
  // Read when an opening is executed. With `wait` the request stays in waiting() until the test
  // calls finishOpening.
  std::atomic<Opens> opens = Opens::succeed;
  std::atomic<bool> starts = true;
  // Leaves out openings that were refused because the client was connected already.
  std::atomic<int> openings = 0;
  std::atomic<bool> stopped = false;

  // Requests without an answer, oldest first.
  std::vector<JobPtr> waiting() const {
    // Gives a copy, so loseConnection and ShutDown can loop over it while answer() erases from the
    // original.
    const std::lock_guard held(m_lock);
    return m_waiting;
  }
  void answer(const JobPtr& job, std::string body = {}, ulmex::JobError error = {}) {
    {
      const std::lock_guard held(m_lock);
      // Erasing claims the job: a second answer finds nothing and notifies nobody. The lock ends
      // with this block, before the notification, so a receiver may execute further jobs without a
      // deadlock on m_lock.
      if (std::erase(m_waiting, job) == 0) return;
    }
    job->setBody(std::move(body));
    complete(job, std::move(error));
  }
  // The pushed job never enters m_waiting, so it needs no answer. setJobNotify must have been
  // called before.
  void push(const std::shared_ptr<ulmex::IClient>& client, std::int32_t type, std::string body = {}) {
    const JobPtr job = make(client, "CTAJob_PushingX7ByRoute", 0, 0);
    job->Set("PushType", {type});
    job->Set("PushTQL", {std::move(body)});
    m_notify(job);
  }
  // The connection breaks: its requests end with errors, then the session hears of it.
  void loseConnection(const std::shared_ptr<ulmex::IClient>& client) {
    auto& fake = static_cast<FakeEngineClient&>(*client);
    // The state changes before the requests end, so one that a receiver sends in reply is refused
    // as not connected. A client that wasn't connected gets no closing notice.
    if (fake.state.exchange(ulmex::ConnectionState::idle) != ulmex::ConnectionState::connected) return;
    for (const JobPtr& job : waiting())
      if (job->client() == client) answer(job, {}, {ulmex::kEngineError, ulmex::kNotConnected, "lost"});
    m_notify(make(client, "CTAJob_Closed", 0, 0));
  }
  void finishOpening(const JobPtr& job, bool succeeds) {
    auto& client = static_cast<FakeEngineClient&>(*job->client());
    // Set before the answer, so whoever is notified already sees the new state.
    client.state = succeeds ? ulmex::ConnectionState::connected : ulmex::ConnectionState::idle;
    answer(job, {}, succeeds ? ulmex::JobError{} : ulmex::JobError{ulmex::kEngineError, 10009, "no host"});
  }

  // --- IEngine ---
  bool StartupEx(std::string&) override { return starts; }
  void ShutDown(std::chrono::seconds) override {
    // Ends the requests of all clients, but leaves their connection states alone and sends no
    // closing notice.
    for (const JobPtr& job : waiting()) answer(job, {}, {ulmex::kEngineError, ulmex::kCancelled, "stopped"});
    stopped = true;
  }
  void ClearupEx() override {}
  void setJobNotify(ulmex::JobNotify notify) override { m_notify = std::move(notify); }
  std::shared_ptr<ulmex::IClient> CreateClient(std::string_view kind, std::int32_t clusterId) override {
    if (kind == "CT_CTP") return nullptr;
    auto client = std::make_shared<FakeEngineClient>();
    client->Set("ClusterID", {clusterId});
    return client;
  }
  std::shared_ptr<ulmex::IClient> QueryClient(std::string_view) override { return nullptr; }
  std::shared_ptr<ulmex::IJob> CreateJob(const std::shared_ptr<ulmex::IClient>& client, std::string_view className,
                                         std::int32_t jobType, std::uint64_t jobData,
                                         const std::shared_ptr<ulmex::IJobQueue>&) override {
    // Null without a client or for a class name that jobKindOf doesn't know. make() takes the data
    // before the type, the reverse of this signature.
    return client && ulmex::jobKindOf(className) ? make(client, className, jobData, jobType) : nullptr;
  }
  std::shared_ptr<ulmex::IJobQueue> CreateJobQueue(std::string_view) override { return nullptr; }
  std::shared_ptr<ulmex::IJobQueue> QueryJobQueue(std::string_view) override { return nullptr; }
  bool Set(std::string_view key, const Values& arguments) override {
    options[std::string(key)] = arguments;
    return true;
  }
  Values Get(std::string_view) const override { return {}; }
  CSysRSManager& resourceManager() override { return m_resources; }

  std::map<std::string, Values> options;

 private:
  JobPtr make(const std::shared_ptr<ulmex::IClient>& client, std::string_view className, std::uint64_t data,
              std::int32_t type) {
    const auto job = std::make_shared<Job>(*this, client, className, data, type);
    // The constructor can't do this: no shared pointer to the job exists until make_shared
    // returns.
    job->self = job;
    return job;
  }
  // Ends a job whether or not it was ever waiting; execute() calls it directly for requests that
  // it refuses.
  void complete(const JobPtr& job, ulmex::JobError error) {
    job->setError(std::move(error));
    m_notify(job);
  }
  void execute(const JobPtr& job) {
    using enum ulmex::JobKind;
    auto& client = static_cast<FakeEngineClient&>(*job->client());
    const bool isOpening = job->kind() == open || job->kind() == openEx;
    if (isOpening && client.state == ulmex::ConnectionState::connected)
      return complete(job, {ulmex::kEngineError, ulmex::kAlreadyConnected, "connected"});
    // Stands before the connection check, so closing an idle client succeeds as well. The closing
    // job ends first, then the client's other requests, then comes the closing notice.
    if (job->kind() == closeEx) {
      complete(job, {});
      return loseConnection(job->client());
    }
    if (!isOpening && client.state != ulmex::ConnectionState::connected)
      return complete(job, {ulmex::kEngineError, ulmex::kNotConnected, "not connected"});
    {
      const std::lock_guard held(m_lock);
      // An opening is queued, too, even if it ends at once: finishOpening goes through answer(),
      // which ignores jobs that aren't in this list.
      m_waiting.push_back(job);
    }
    if (!isOpening) return;
    ++openings;
    if (opens != Opens::wait) finishOpening(job, opens == Opens::succeed);
  }

  ulmex::JobNotify m_notify;
  CSysRSManager m_resources;
  // Guards m_waiting alone. It is mutable because waiting() is const.
  mutable std::mutex m_lock;
  std::vector<JobPtr> m_waiting;
};

}  // namespace vyr::test
