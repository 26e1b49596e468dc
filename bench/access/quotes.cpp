// Quotes over loopback: how long after its start the engine has the first one, how many requests a second it carries,
// and what a push costs from the socket to the engine's job callback.
#include <benchmark/benchmark.h>

#include <condition_variable>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <thread>

#include "access/engine/access_engine.h"
#include "bench/support/pushing_server.h"
#include "foundation/system/directories.h"
#include "market/market.h"
#include "marketdata/kline_bars.h"

using namespace vyr::ulmex;

namespace {

// Times the engine from outside, through the callback that reports each ended job. QuoteClient
// counts those ends under a lock and wait() takes its share from the count, so a benchmark starts
// work and then waits for as many ends. FirstQuote makes a client in each iteration, while
// Requests and Pushes connect once, before the timed loop. The end of the opening job has to be
// waited for first, or it would be taken for that of a request or push.
constexpr std::int32_t kQuotes = 100;

// An engine whose finished jobs are counted.
class QuoteClient {
 public:
  explicit QuoteClient(const std::string& serverList) {
    engine = CTAEngine::CreateInstance(serverList, "", "");
    // The callback sets failed under the lock, and the benchmarks read it after a wait() that took
    // the same lock. From here on one failed job marks the whole client, as the flag is only added
    // to.
    engine->setJobNotify([this](const std::shared_ptr<IJob>& job) {
      const std::lock_guard guard(lock_);
      ++heard_;
      failed |= job->error().failed();
      came_.notify_one();
    });
    std::string reason;
    failed = !engine->StartupEx(reason);
    client = engine->CreateClient("CT_INET", kQuotes);
    client->Set("EncryptLv", {std::int64_t(0)});
  }
  void ask() {
    const auto job = engine->CreateJob(client, "CTAJob_Redirect", 5, 0);
    job->Set("ReqNo", {std::int64_t(marketdata::BarsRequest::function)});
    job->setBody(write(marketdata::BarsRequest{.security = {1, "600000"}, .wanted = 1}).value());
    job->Execute();
  }
  // Waits until this many more jobs have ended.
  void wait(std::size_t count) {
    std::unique_lock lock(lock_);
    came_.wait(lock, [&] { return heard_ >= count; });
    // Subtracted, not set to zero, so ends that came early count for the next wait: after 103 ends
    // a wait for 100 leaves 3.
    heard_ -= count;
  }
  void open() {
    engine->CreateJob(client, "CTAJob_OpenEx", 2, 0)->Execute();
    wait(1);
  }

  std::shared_ptr<IEngine> engine;
  std::shared_ptr<IClient> client;
  bool failed = false;

 private:
  std::mutex lock_;
  std::condition_variable came_;
  std::size_t heard_ = 0;
};

void FirstQuote(benchmark::State& state) {
  const market::Market market;
  for (auto _ : state) {
    // Made and destroyed within the iteration, so the time includes the start of the engine and
    // its end, but not the start of the market.
    QuoteClient quotes(market.serverList());
    quotes.open();
    quotes.ask();
    quotes.wait(1);
    if (quotes.failed) state.SkipWithError("no quote");
  }
}
BENCHMARK(FirstQuote)->Unit(benchmark::kMillisecond)->UseRealTime();

void Requests(benchmark::State& state) {
  const market::Market market;
  QuoteClient quotes(market.serverList());
  quotes.open();
  const std::size_t together = std::size_t(state.range(0));
  for (auto _ : state) {
    // With 100, all requests are on their way before the first wait. With 1, each one waits for
    // the answer to the last.
    for (std::size_t i = 0; i < together; ++i) quotes.ask();
    quotes.wait(together);
  }
  if (quotes.failed) state.SkipWithError("a request failed");
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Requests)->Arg(1)->Arg(100)->UseRealTime();

void Pushes(benchmark::State& state) {
  PushingServer server;
  QuoteClient quotes(server.serverList());
  quotes.client->Set("HaveBalance", {std::int64_t(0)});
  // open() can't be used here: it waits at once, but accept() has to run on this same thread
  // between the start of the job and the wait.
  quotes.engine->CreateJob(quotes.client, "CTAJob_Open", 2, 0)->Execute();
  server.accept();
  quotes.wait(1);
  // Built once, so that the loop times the sending and the receipt alone. wait() then expects one
  // ended job for each packet.
  const std::string packets = PushingServer::packets(state.range(0));
  for (auto _ : state) {
    server.push(packets);
    quotes.wait(std::size_t(state.range(0)));
  }
  if (quotes.failed) state.SkipWithError("a push failed");
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Pushes)->Arg(1)->Arg(1000)->UseRealTime();

}  // namespace

int main(int argc, char** argv) {
  // mkdtemp() writes the final name over the six X, so the string has to be writable and names the
  // new directory afterwards.
  std::string root = std::filesystem::temp_directory_path() / "vyr-bench-XXXXXX";
  if (!mkdtemp(root.data())) return 1;
  foundation::setAppDirectories(foundation::AppDirectories::below(root));
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
  std::filesystem::remove_all(root);
}
