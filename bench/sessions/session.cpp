// What a session costs: its start up to the first quote, requests through its hooks, and pushes from the socket into
// its queue.
#include <benchmark/benchmark.h>

#include <condition_variable>
#include <mutex>

#include "bench/support/pushing_server.h"
#include "market/market.h"
#include "marketdata/kline_bars.h"
#include "support/core_fixture.h"

using namespace vyr;
using mobile::MessageKind;

namespace {

class Notifier : public mobile::IMsgNotify {
 public:
  void Notify() override {
    const std::lock_guard held(lock_);
    came_.notify_one();
    hasMessage_ = true;
  }
  void wait() {
    std::unique_lock held(lock_);
    came_.wait(held, [this] { return hasMessage_; });
    hasMessage_ = false;
  }

 private:
  std::mutex lock_;
  std::condition_variable came_;
  bool hasMessage_ = false;
};

class Passes : public mobile::CEventHookBase {
 public:
  explicit Passes(int kind) : CEventHookBase("hook", kind) {}
};

// A quote session with the hooks that it has in the program.
class QuoteSession {
 public:
  // `asks`: the server is one that answers.
  explicit QuoteSession(std::string serverList, bool asks = true) {
    fixture_.appInfo.serverList = std::move(serverList);
    fixture_.core.Init(fixture_.appInfo);
    for (const int kind : {1, 1, 2, 2, 2}) hooks_.push_back(std::make_shared<Passes>(kind));
    for (const auto& hook : hooks_) fixture_.core.AddEventHook(hook);
    const auto client = fixture_.core.CreateClient(0, "HQSession");
    client->SetUserInfo("1", "A", "1", 999);
    session = client->GetSession();
    session->Set("PushQueueTag", {1});
    session->Set("ClientInfo", {"vyr", "vyr", 39, "1.0", 0, "HQ", "", "", 0});
    if (!asks) session->Set("OpenJobName", {"CTAJob_Open"});
    session->Open(notifier_, 16, "100");
    session->GetClient()->Set("HaveBalance", {asks});
    session->Connect();
    wait(MessageKind::connected, 1);
    session->OnLoginOK();
  }
  void wait(MessageKind kind, std::int64_t count) {
    while (count > 0) {
      while (const auto message = session->PopMessage()) count -= message->kind == kind;
      if (count > 0) notifier_->wait();
    }
  }
  void ask() {
    const auto job = session->CreateJob("CTAJob_Redirect", 0, 5);
    job->Set("ReqNo", {marketdata::BarsRequest::function});
    job->setBody(write(marketdata::BarsRequest{.security = {1, "600000"}, .wanted = 1}).value());
    session->SubmitJob(job);
  }

  std::shared_ptr<mobile::ISession> session;

 private:
  std::shared_ptr<Notifier> notifier_ = std::make_shared<Notifier>();
  std::vector<std::shared_ptr<Passes>> hooks_;
  test::CoreFixture fixture_;
};

void FirstQuote(benchmark::State& state) {
  const market::Market market;
  for (auto _ : state) {
    auto quotes = std::make_unique<QuoteSession>(market.serverList());
    quotes->ask();
    quotes->wait(MessageKind::answer, 1);
    state.PauseTiming();
    quotes.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(FirstQuote)->Unit(benchmark::kMillisecond)->UseRealTime();

void Requests(benchmark::State& state) {
  const market::Market market;
  QuoteSession quotes(market.serverList());
  const std::int64_t together = state.range(0);
  for (auto _ : state) {
    for (std::int64_t i = 0; i < together; ++i) quotes.ask();
    quotes.wait(MessageKind::answer, together);
  }
  state.SetItemsProcessed(state.iterations() * together);
}
BENCHMARK(Requests)->Arg(1)->Arg(100)->UseRealTime();

void Pushes(benchmark::State& state) {
  PushingServer server;
  QuoteSession quotes(server.serverList(), false);
  server.accept();
  const std::string packets = PushingServer::packets(state.range(0));
  for (auto _ : state) {
    server.push(packets);
    quotes.wait(MessageKind::push, state.range(0));
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Pushes)->Arg(1)->Arg(1000)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
