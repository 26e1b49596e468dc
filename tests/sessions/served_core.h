// A core with all its services over the fake engine, and a quote session that has logged in.
#pragma once

#include <gtest/gtest.h>

#include "marketdata/order_book.h"
#include "sessions/service_jobs.h"
#include "sessions/services/core_services.h"
#include "support/core_fixture.h"
#include "support/fakes/fake_engine.h"

namespace vyr::test {

class ServedCore : public testing::Test {
 protected:
  using Job = mobile::JobPtr;

  struct ShowingAppInfo : TestAppInfo {
    void ShowMessage(std::int32_t, std::string_view text) override { shown.emplace_back(text); }
    std::string GetMachineInfoText() const override { return "1;2;3;4;5;6;7;8;9;10;11;DEVICE;13;1.2"; }
    std::vector<std::string> shown;
  };

  // Starts the core with this content of syscfg.json. A running one is stopped first.
  void start(const std::string& settings = "{}", bool logsIn = true) {
    stop();
    folders.write("data/updates/syscfg.json", settings);
    engine = std::make_shared<FakeEngine>();
    core = std::make_unique<CAppCore>([this](auto...) { return engine; });
    mobile::registerGlobalServices(*core);
    registerOwn();
    ASSERT_EQ(core->Init(appInfo), 0);
    pass(1);  // timers count from the first tick
    client = core->CreateClient(0, "HQSession");
    client->SetUserInfo("guest", "U1", "1", 999);
    session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Open({}, 16, "100");
    session->Connect();
    if (!logsIn) return;
    session->OnLoginOK();
    askedAtLogin = engine->waiting().size();
    if (!keepsRateRequests)
      for (const auto& job : engine->waiting()) engine->answer(job);
    answers();
  }
  virtual void registerOwn() {}  // services that get the test's clock
  void stop() {
    session.reset();
    client.reset();
    core.reset();
  }
  void TearDown() override { stop(); }

  std::shared_ptr<mobile::IDataService> service(std::string_view name) { return core->GetService(nullptr, name); }
  void pass(int seconds) {
    for (int i = 0; i < seconds; ++i) core->OnTimer(++now);
  }

  template <class Request>
  Job ask(const Request& request, int target = 0, const std::string& jobText = {}) {
    const Job job = mobile::makeQuoteJob(*session, write(request).value(), target);
    job->Set("JobDataString", {jobText});
    EXPECT_EQ(session->SubmitJob(job), mobile::SubmitResult::sent);
    return job;
  }
  // The requests that wait for an answer: quote requests by function number, or calls by name.
  std::vector<FakeEngine::JobPtr> sent(int function) const {
    auto jobs = engine->waiting();
    std::erase_if(jobs, [&](const auto& job) { return mobile::functionOf(*job) != function; });
    return jobs;
  }
  std::vector<FakeEngine::JobPtr> sent(std::string_view name) const {
    auto jobs = engine->waiting();
    std::erase_if(jobs, [&](const auto& job) { return job->name() != name; });
    return jobs;
  }
  // The messages of this kind that have reached the session's owner since the last call.
  std::vector<Job> answers(mobile::MessageKind kind = mobile::MessageKind::answer) {
    std::vector<Job> jobs;
    while (const auto message = session->PopMessage())
      if (message->kind == kind) jobs.push_back(message->job);
    return jobs;
  }
  void push(int type, const std::string& body) {
    const auto job = session->CreateJob("CTAJob_PushingX7ByRoute", 0, 5);
    job->Set("PushType", {type});
    job->Set("PushBody", {body});
    session->PostMessage({mobile::MessageKind::push, session, job});
  }

  TestFolders folders;
  ShowingAppInfo appInfo;
  std::shared_ptr<FakeEngine> engine;
  std::unique_ptr<CAppCore> core;
  std::shared_ptr<mobile::IMBClient> client;
  std::shared_ptr<mobile::ISession> session;
  std::int64_t now = 1;
  bool keepsRateRequests = false;
  std::size_t askedAtLogin = 0;
};

}  // namespace vyr::test
