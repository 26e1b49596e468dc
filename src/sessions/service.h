// Services of the core: objects made by name, one for each client context or one for all.
//
// `IDataService` is their interface, `CDataServiceBase` the base of all of them.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "access/values.h"
#include "sessions/core/pending_jobs.h"
#include "sessions/event_hook.h"

struct clibJsonValue;

namespace vyr::mobile {

class IAppCore;
class IMBClient;

// Services are ordinary typed classes; a caller that knows the class calls its operations. These keyed ones are the
// thin interface for callers that know a service by name only.
class IDataService {
 public:
  virtual ~IDataService() = default;

  virtual std::int32_t Set(std::string_view key, const Values& arguments = {}) = 0;  // 1: not a key of this service
  virtual Values Get(std::string_view key, const Values& arguments = {}) = 0;
  virtual std::int32_t Execute(std::int32_t number, std::string_view text, std::int32_t option) = 0;

  // The context for which a global service works from now on; null: for none.
  virtual void SetCurClient(const std::shared_ptr<IMBClient>&) {}

  // Once, when the service can be found by its name: the place to set timers and to add hooks.
  virtual void OnRegistered() {}
  virtual void Shutdown() {}  // before the sessions' threads have ended: give up what is under way
};

// How the registry makes a service. Both names lead to it, each to an object of its own.
struct ServiceClass {
  std::string className;    // "CDataCache"
  std::string serviceName;  // "DataCache"
  // `client` is null for a global service.
  std::function<std::shared_ptr<IDataService>(const std::shared_ptr<IMBClient>& client, IAppCore& core)> make;
};

// The entry of a service whose constructor takes (client, core).
template <typename Service>
ServiceClass serviceClass(std::string className, std::string serviceName) {
  return {std::move(className), std::move(serviceName), [](const std::shared_ptr<IMBClient>& client, IAppCore& core) {
            return std::make_shared<Service>(client, core);
          }};
}

}  // namespace vyr::mobile

// What every service has: a name, the client context and session that it works for, requests that find their way
// back, and answers of its own that look like those of a server.
//
// A service doesn't keep its context alive. Answers come on engine threads, commands from anywhere.
class CDataServiceBase : public vyr::mobile::IDataService,
                         public vyr::mobile::CEventHookBase,
                         public std::enable_shared_from_this<CDataServiceBase> {
 public:
  CDataServiceBase(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core,
                   std::string_view name, std::int32_t kind);

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view, const vyr::Values& = {}) override { return {}; }
  std::int32_t Execute(std::int32_t, std::string_view, std::int32_t) override { return 0; }

  // The service's hook moves from the old context's session to the new one's. Jobs that are under way there still
  // end in `OnJobSuccess` or `OnJobError`.
  void SetCurClient(const std::shared_ptr<vyr::mobile::IMBClient>& client) override;

  // The service begins to hear its session.
  void OnRegistered() override;

  int publicSetting(std::string_view key) const;  // a number of the system's settings; 0 when it is missing

  // Answers of jobs that this service submitted end here, all others pass. A service that hears all sessions
  // and has no context takes that of the first message that it sees.
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession& session,
                                      const vyr::mobile::SessionMessage& message) override;

 protected:
  using Job = std::shared_ptr<vyr::ulmex::IJob>;

  vyr::mobile::IAppCore& core() const { return core_; }
  std::shared_ptr<vyr::mobile::IMBClient> client() const;  // null: none
  std::shared_ptr<vyr::mobile::ISession> session() const;  // null: none
  std::int32_t NextSequence();                             // of the whole process

  // For `OnRegistered` of services that want to see the requests and answers of every session.
  void HearAllSessions();

  // Sends a job through the session. `OnJobSuccess` or `OnJobError` follows exactly when the result is `sent`.
  vyr::mobile::SubmitResult SubmitJob(const Job& job, std::uint64_t context = 0);
  vyr::mobile::SubmitResult SubmitJob(vyr::mobile::ISession& through, const Job& job, std::uint64_t context = 0);
  // `OnJobAnswer` for services that choose their context themselves.
  vyr::mobile::HookResult takeOwnAnswer(const vyr::mobile::SessionMessage& message);
  virtual void OnJobSuccess(const vyr::ulmex::IJob&, std::uint64_t /*context*/) {}
  // False: the error goes to the owner of the session as a local answer.
  virtual bool OnJobError(const vyr::ulmex::IJob&, std::uint64_t /*context*/) { return false; }

  struct LocalAnswer {
    std::shared_ptr<clibJsonValue> content{};  // null: an empty object
    std::string contentType = "0";
    vyr::ulmex::JobError error{};           // with type 0 the job succeeds, and only its body tells the code
    std::string name{};                     // empty: the service's
    std::optional<std::uint64_t> caller{};  // the job data of one of several callers; nothing: `jobData`
  };
  // Posts an answer called "Local:NAME" to the session. Without a session it does nothing.
  void PostLocalNotify(const LocalAnswer& answer);
  void PostLocalNotify(const std::shared_ptr<vyr::mobile::ISession>& through, const LocalAnswer& answer);

  // This service as one of its other bases, for timers, notifiers and configuration hooks.
  template <typename Base>
  std::shared_ptr<Base> sharedAs() {
    return std::dynamic_pointer_cast<Base>(shared_from_this());
  }

  // Local answers carry a record of the fields Content and ContentType, or else an object in JSON, which has no content
  // beside an error.
  bool answersAsRecord = true;
  // Given to local answers, for the owner who waits for them.
  std::uint64_t jobData = 0;

 private:
  class LateAnswers;
  void endJob(const vyr::ulmex::IJob& job, std::uint64_t context);

  vyr::mobile::IAppCore& core_;
  mutable std::mutex lock_;
  std::weak_ptr<vyr::mobile::IMBClient> client_;
  bool hearsAll_ = false;
  std::shared_ptr<LateAnswers> lateAnswers_;
  vyr::mobile::PendingJobs<std::uint64_t> pendingJobs_;
};
