// What a session costs: its start up to the first quote, requests through its hooks, and pushes from the socket into
// its queue; and what the services add to that in time and memory.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <condition_variable>
#include <deque>
#include <mutex>

#include "bench/support/pushing_server.h"
#include "market/market.h"
#include "market/world/securities.h"
#include "marketdata/kline_bars.h"
#include "marketdata/order_book.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"
#include "sessions/service_jobs.h"
#include "sessions/services/core_services.h"
#include "support/core_fixture.h"

using namespace vyr;
using mobile::MessageKind;

namespace {

class Notifier : public mobile::IMsgNotify {
 public:
  void Notify() override {
    {
      const std::lock_guard held(lock_);
      hasMessage_ = true;
    }
    came_.notify_one();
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

// A quote session with the services of the program, or with as many hooks that do nothing.
class QuoteSession {
 public:
  // `asks`: the server answers requests; a PushingServer does not.
  explicit QuoteSession(std::string serverList, bool asks = true, bool hasServices = false) {
    fixture_.appInfo.serverList = std::move(serverList);
    if (hasServices) mobile::registerGlobalServices(fixture_.core);
    fixture_.core.Init(fixture_.appInfo);
    if (!hasServices)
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
      while (const auto message = session->PopMessage()) count -= message->kind == kind && message->job->name().empty();
      if (count > 0) notifier_->wait();
    }
  }
  void ask(const auto& request) { session->SubmitJob(mobile::makeQuoteJob(*session, write(request).value(), 0)); }
  // Different `variant`s are different requests, which the answer cache doesn't merge.
  void ask(int variant = 0) {
    ask(marketdata::BarsRequest{.security = {1, "600000"}, .multiple = 1 + variant, .wanted = 1});
  }
  CAppCore& core() { return fixture_.core; }

  std::shared_ptr<mobile::ISession> session;

 private:
  std::shared_ptr<Notifier> notifier_ = std::make_shared<Notifier>();
  std::vector<std::shared_ptr<Passes>> hooks_;
  test::CoreFixture fixture_;
};

// The market in a child process. Make it while this process has no threads.
class RemoteMarket {
 public:
  RemoteMarket() {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0 || (child_ = fork()) < 0) std::abort();
    line_ = ends[child_ == 0];
    close(ends[child_ != 0]);
    if (child_ != 0) return;
    market::Market market;
    tell(market.serverList());
    for (std::string command; !(command = hear()).empty();) tell(market.run(command));
    _exit(0);
  }
  ~RemoteMarket() {
    close(line_);
    waitpid(child_, nullptr, 0);
  }
  std::string serverList() { return hear(); }
  void advance(int seconds) { tell("advance " + std::to_string(seconds)), hear(); }

 private:
  void tell(const std::string& text) { send(line_, text.data(), text.size(), 0); }
  std::string hear() {
    std::string text(1 << 16, '\0');
    text.resize(std::size_t(std::max<ssize_t>(recv(line_, text.data(), text.size(), 0), 0)));
    return text;
  }

  pid_t child_ = 0;
  int line_ = -1;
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
  QuoteSession quotes(market.serverList(), true, state.range(1));
  const std::int64_t together = state.range(0);
  for (auto _ : state) {
    for (std::int64_t i = 0; i < together; ++i) quotes.ask(int(i));
    quotes.wait(MessageKind::answer, together);
  }
  state.SetItemsProcessed(state.iterations() * together);
}
BENCHMARK(Requests)->ArgNames({"together", "services"})->ArgsProduct({{1, 100}, {0, 1}})->UseRealTime();

// What the thread that asks has to do with the disk, over two of the cache's writes: the blocks that it read or wrote
// itself beside those of the whole process, and its longest call, in which a wait for the writer's lock would show.
void AskingThreadAndDisk(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  const market::Market market;
  QuoteSession quotes(market.serverList(), true, true);
  const auto cache = quotes.core().GetService(nullptr, "DataCache");
  const auto blocks = [](int who) {
    rusage usage{};
    getrusage(who, &usage);
    return double(usage.ru_inblock + usage.ru_oublock);
  };
  for (auto _ : state) {
    const double own = blocks(RUSAGE_THREAD), all = blocks(RUSAGE_SELF);
    const Clock::time_point start = Clock::now();
    Clock::duration longest{};
    for (int i = 0; Clock::now() - start < std::chrono::seconds(12); ++i) {
      const Clock::time_point before = Clock::now();
      quotes.ask(i % 1000);
      cache->Get("GetKeyDataCache", {"key", "1"});
      longest = std::max(longest, Clock::now() - before);
      quotes.wait(MessageKind::answer, 1);
    }
    state.counters["own blocks"] = blocks(RUSAGE_THREAD) - own;
    state.counters["all blocks"] = blocks(RUSAGE_SELF) - all;
    state.counters["longest call, ms"] = std::chrono::duration<double, std::milli>(longest).count();
  }
}
BENCHMARK(AskingThreadAndDisk)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

// The market's shares of Shanghai and Shenzhen.
std::vector<marketdata::SecurityKey> listedShares() {
  std::vector<marketdata::SecurityKey> shares;
  for (const market::Security& security : market::listedSecurities(market::Options().seed, market::Options().day))
    if (security.market < 2 && market::isShare(security.kind)) shares.push_back({security.market, security.code});
  return shares;
}

// 500 securities from ten o'clock to the close, looked at every five minutes. The market lists fewer, so several
// cores share them. It runs in a process of its own, so that the heap is the client's alone.
void MaintainedDay(benchmark::State& state) {
  constexpr std::size_t kSubscribed = 500, kMinutesToCome = 210;
  RemoteMarket market;
  const std::string servers = market.serverList();
  const std::vector<marketdata::SecurityKey> shares = listedShares();
  std::deque<QuoteSession> sessions;
  for (std::size_t i = 0; i < kSubscribed; ++i) {
    if (i % shares.size() == 0) sessions.emplace_back(servers, true, true);
    const marketdata::SecurityKey& share = shares[i % shares.size()];
    sessions.back()
        .core()
        .GetService(nullptr, "HQDataMaintainSvr")
        ->Set("SubscribeStock", {share.code, share.market, 0});
  }
  // SQLite keeps pages of the cache's file, up to a limit of its own.
  const auto heapMB = [] { return double(std::int64_t(mallinfo2().uordblks) - sqlite3_memory_used()) / (1 << 20); };
  std::int64_t now = 0;
  const auto poll = [&] {
    ++now;
    for (QuoteSession& quotes : sessions) quotes.core().OnTimer(now);
    for (std::size_t i = 0; i < kSubscribed; ++i) {
      QuoteSession& quotes = sessions[i / shares.size()];
      const marketdata::SecurityKey& share = shares[i % shares.size()];
      quotes.ask(marketdata::OrderBookRequest{.security = share});
      quotes.ask(marketdata::TrendDayRequest{.security = share});
      quotes.ask(marketdata::TradesRequest{.security = share, .trailer = true});
      quotes.wait(MessageKind::answer, 3);
    }
  };
  for (auto _ : state) {
    for (int i = 0; i < 3; ++i) poll();
    state.counters["MB at 10:00"] = heapMB();
    for (int step = 0; step < 60; ++step) market.advance(300), poll(), poll();
    state.counters["MB at 15:00"] = heapMB();
  }
  // Each minute is held by the quote maintenance, and once more in 18 bytes of a cached answer.
  state.counters["MB of minutes"] =
      double(kSubscribed * kMinutesToCome * (sizeof(marketdata::TrendMinute) + 18)) / (1 << 20);
  while (!sessions.empty()) sessions.pop_back();
}
BENCHMARK(MaintainedDay)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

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
