// A session that records requests and plays answers, for services and screens without a server.
#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "sessions/event_hook.h"
#include "sessions/session.h"

namespace vyr::test {

// A job that keeps what was set and ends when the test says so.
class FakeJob : public ulmex::IJob {
 public:
  // A class name that jobKindOf doesn't know gives a job of kind null instead of an error.
  FakeJob(std::string_view className, std::uint64_t jobData, std::int32_t jobType)
      : m_kind(ulmex::jobKindOf(className).value_or(ulmex::JobKind::null)), m_jobData(jobData), m_jobType(jobType) {
    // One counter for all jobs, those of FakeEngine included; the first gets 1. A copied job keeps
    // the number of its original, as this constructor doesn't run for it.
    static std::atomic<std::uint64_t> last = 0;
    m_number = ++last;
  }

  bool Set(std::string_view key, const Values& arguments) override {
    // Keeps the last values of each key. setBody and setError don't write here, so Get("Body")
    // gives what was Set and not the answer's body.
    parameters[std::string(key)] = arguments;
    // This key comes once per field, and the map would keep only the last: after {140, "600000"}
    // and {146, "17"} the map holds the second, `fields` both in order.
    if (key == "ParamString") fields.push_back(arguments);
    if (key == "Name") m_name = textAt(arguments, 0);
    if (key == "Option") m_option = textAt(arguments, 0);
    if (key == "Body") m_body = textAt(arguments, 0);
    if (key == "ErrType") m_error.type = std::int32_t(numberAt(arguments, 0));
    if (key == "ErrCode") m_error.code = std::int32_t(numberAt(arguments, 0));
    if (key == "ErrInfo") m_error.info = textAt(arguments, 0);
    return true;
  }
  Values Get(std::string_view key) const override {
    const auto found = parameters.find(std::string(key));
    return found == parameters.end() ? Values{} : found->second;
  }
  // Only leaves a mark; nothing is answered until the test does it.
  void Execute() override { executed = true; }
  void Cancel() override { cancelled = true; }
  ulmex::JobKind kind() const override { return m_kind; }
  std::uint64_t number() const override { return m_number; }
  std::shared_ptr<ulmex::IClient> client() const override { return {}; }
  std::uint64_t jobData() const override { return m_jobData; }
  std::int32_t jobType() const override { return m_jobType; }
  void setJobType(std::int32_t type) override { m_jobType = type; }
  const ulmex::JobError& error() const override { return m_error; }
  void setError(ulmex::JobError error) override { m_error = std::move(error); }
  std::string_view name() const override { return m_name; }
  std::string_view option() const override { return m_option; }
  std::string_view body() const override { return m_body; }
  void setBody(std::string body) override { m_body = std::move(body); }

  std::map<std::string, Values> parameters;
  std::vector<Values> fields;  // of a trading request
  bool executed = false;
  bool cancelled = false;

 private:
  ulmex::JobKind m_kind;
  std::uint64_t m_number = 0;
  std::uint64_t m_jobData;
  std::int32_t m_jobType;
  ulmex::JobError m_error;
  std::string m_name, m_option, m_body;
};

// A submitted job passes the hooks into `submitted`; its answer passes them in reverse into
// m_messages, where PopMessage fetches it. The session must be owned by a shared_ptr, since its
// messages carry shared_from_this().
class FakeSession : public mobile::ISession, public std::enable_shared_from_this<FakeSession> {
 public:
  explicit FakeSession(std::string name = "HQSession") : m_name(std::move(name)) {}

  // --- for the test ---
  std::vector<std::shared_ptr<FakeJob>> submitted;
  // With any other value, SubmitJob returns it and doesn't record the job, though the hooks have
  // seen it.
  mobile::SubmitResult submitResult = mobile::SubmitResult::sent;
  std::map<std::string, Values> options;
  bool loggedIn = true;
  // Counts Connect and Reconnect alike; Open doesn't count.
  int connects = 0;

  std::shared_ptr<FakeJob> oldestOpen() const {
    // Answered jobs stay in `submitted`, and only the index moves: after two requests and one
    // answer this gives submitted[1].
    return m_answered < submitted.size() ? submitted[m_answered] : nullptr;
  }
  // Answers the oldest open request: the answer passes the hooks and enters the queue.
  void answer(std::string body, ulmex::JobError error = {}) {
    // Throws std::out_of_range when no request is open. The index moves on before the message is
    // posted, so a hook that asks for oldestOpen() meanwhile gets the next request.
    const auto job = submitted.at(m_answered++);
    job->setBody(std::move(body));
    job->setError(std::move(error));
    PostMessage({mobile::MessageKind::answer, shared_from_this(), job});
  }
  // Takes the same way as an answer, through hooks and queue, but leaves the count of answered
  // requests alone.
  void push(std::int32_t type, std::string body) {
    const auto job = std::make_shared<FakeJob>("CTAJob_PushingX7ByRoute", 0, 5);
    job->Set("PushType", {type});
    job->Set("PushTQL", {body});
    PostMessage({mobile::MessageKind::push, shared_from_this(), job});
  }

  // --- ISession ---
  void Set(std::string_view key, const Values& arguments) override { options[std::string(key)] = arguments; }
  std::optional<std::string> Get(std::string_view key) const override {
    const auto found = options.find(std::string(key));
    // Only a key that was never set gives nullopt.
    if (found == options.end()) return std::nullopt;
    return textAt(found->second, 0, std::to_string(numberAt(found->second, 0)));
  }
  bool Open(std::weak_ptr<mobile::IMsgNotify> notifier, std::int32_t, std::string_view clusterId) override {
    // Held weakly: the session doesn't keep its listener alive, and PostMessage skips one that is
    // gone.
    m_notifier = std::move(notifier);
    options["ClusterID"] = {std::string(clusterId)};
    return true;
  }
  void Connect() override { ++connects; }
  void Reconnect() override { ++connects; }
  // Nothing resets this flag, so a later Reconnect is counted but the state stays closed.
  void Close(bool) override { m_closed = true; }
  void Exit() override { m_closed = true; }
  void ExitDone() override {}
  void OnLoginOK() override { loggedIn = true; }
  void OnLoginFail() override { loggedIn = false; }
  std::shared_ptr<ulmex::IJob> CreateJob(std::string_view className, std::uint64_t jobData,
                                         std::int32_t jobType) override {
    return std::make_shared<FakeJob>(className, jobData, jobType);
  }
  mobile::SubmitResult SubmitJob(const std::shared_ptr<ulmex::IJob>& job) override {
    // Hooks are asked in the order they were added. One that takes the job ends the round: the
    // caller hears `sent`, but the job isn't in `submitted`.
    for (const auto& hook : liveHooks())
      if (hook->OnBeforeSubmit(*this, {mobile::MessageKind::submit, shared_from_this(), job}) ==
          mobile::HookResult::taken)
        return mobile::SubmitResult::sent;
    // The job must derive from FakeJob, as those from CreateJob do; for another type the cast
    // would record a null pointer.
    if (submitResult == mobile::SubmitResult::sent) submitted.push_back(std::dynamic_pointer_cast<FakeJob>(job));
    return submitResult;
  }
  std::optional<mobile::SessionMessage> PopMessage() override {
    if (m_messages.empty()) return std::nullopt;
    // Puts back the session pointer that PostMessage removed.
    mobile::SessionMessage message{m_messages.front().kind, shared_from_this(), m_messages.front().job};
    m_messages.pop_front();
    return message;
  }
  void PostMessage(mobile::SessionMessage message) override {
    // A copy with owning pointers, so a hook may add or remove hooks, even itself, during the
    // round.
    const auto hooks = liveHooks();
    // Last added, first asked: with hooks A and B, a request passes A then B, its answer B then A.
    // A message that a hook takes reaches neither the queue nor the notifier.
    for (auto hook = hooks.rbegin(); hook != hooks.rend(); ++hook)
      if ((*hook)->OnJobAnswer(*this, message) == mobile::HookResult::taken) return;
    message.session = nullptr;  // the queue would keep its own session alive
    m_messages.push_back(std::move(message));
    // Comes after queueing, so the notifier can call PopMessage straight from Notify.
    if (const auto notifier = m_notifier.lock()) notifier->Notify();
  }
  void AddEventHook(const std::shared_ptr<mobile::IEventHook>& hook) override { m_hooks.push_back(hook); }
  void RemoveEventHook(const mobile::IEventHook* hook) override {
    // Also sweeps out expired hooks. A hook that is removed from its own destructor has expired by
    // then, and comparing pointers wouldn't find it.
    std::erase_if(m_hooks, [hook](const auto& kept) { return kept.expired() || kept.lock().get() == hook; });
  }
  void ClearEventHooks() override { m_hooks.clear(); }
  mobile::SessionState GetState() const override {
    // Being closed outweighs `loggedIn`, which Close leaves as it was; IsLoggedIn can thus still
    // be true.
    if (m_closed) return mobile::SessionState::closed;
    return loggedIn ? mobile::SessionState::working : mobile::SessionState::connected;
  }
  std::string GetName() const override { return m_name; }
  std::string GetEthernetIp() const override { return "127.0.0.1"; }
  std::string GetInternetIp() const override { return "127.0.0.1,0"; }
  bool IsLoggedIn() const override { return loggedIn; }
  bool HasLoggedIn() const override { return loggedIn; }
  bool IsConnected() const override { return !m_closed; }
  bool WasConnected() const override { return true; }
  bool IsClosed() const override { return m_closed; }
  mobile::ISessionManager& GetSessionManager() override { std::abort(); }  // a fake session has no manager
  ulmex::IEngine& GetEngine() override { std::abort(); }                   // and no engine
  std::shared_ptr<ulmex::IClient> GetClient() override { return {}; }

 private:
  // Keeps the order of adding and skips expired hooks without erasing them.
  std::vector<std::shared_ptr<mobile::IEventHook>> liveHooks() const {
    std::vector<std::shared_ptr<mobile::IEventHook>> live;
    for (const auto& hook : m_hooks)
      if (auto kept = hook.lock()) live.push_back(std::move(kept));
    return live;
  }

  std::string m_name;
  std::weak_ptr<mobile::IMsgNotify> m_notifier;
  std::vector<std::weak_ptr<mobile::IEventHook>> m_hooks;
  std::deque<mobile::SessionMessage> m_messages;
  // Index of the oldest request without an answer. FakeCentre keeps a count of its own, and its
  // answers don't move this one.
  std::size_t m_answered = 0;
  bool m_closed = false;
};

}  // namespace vyr::test
