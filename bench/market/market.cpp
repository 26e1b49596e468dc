// What the market costs: starting it, playing a day, answering requests, and pushing to many clients.
#include <benchmark/benchmark.h>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <memory>
#include <thread>

#include "market/market.h"
#include "market/quotes/request_table.h"
#include "market/wire/packet.h"
#include "market/world/world.h"
#include "marketdata/base_quote.h"
#include "marketdata/kline_bars.h"

namespace {

// Runs a simulated market inside the process and times its parts. The first benchmarks drive
// Market's start or a World directly; the last puts a Crowd of real socket clients on a Market and
// moves its clock by hand. Times are seconds of the day: morning is 09:24:30 or 33,870, afternoon
// is 14:00 or 50,400.
constexpr int date = 20260302, morning = 9 * 3600 + 24 * 60 + 30, afternoon = 14 * 3600;

// Each pass builds a whole Market and tears it down again; the two start times show what a longer
// past costs.
void start(benchmark::State& state) {
  for (auto _ : state) {
    market::Market market({.at = int(state.range(0)), .speed = 1});
    benchmark::DoNotOptimize(market.ports());
  }
}
BENCHMARK(start)->Arg(morning)->Arg(afternoon)->Unit(benchmark::kMillisecond);

// One second of all securities.
void followOneSecond(benchmark::State& state) {
  market::World world(1, date);
  int second = morning;
  world.setTime(second);
  // Catches up to the starting second before the loop, or the first pass would also pay for that.
  world.followAll();
  for (auto _ : state) {
    // The clock moves on with each pass, so the mean depends on the number of passes: 10,000 of
    // them reach 12:11:10.
    world.setTime(++second);
    world.followAll();
  }
}
BENCHMARK(followOneSecond)->Unit(benchmark::kMicrosecond);

// The world's time stands still during the loop, so the passes repeat one request against the same
// state.
void answer(benchmark::State& state, std::uint16_t function, const std::string& request) {
  market::World world(1, date);
  world.setTime(afternoon);
  market::answerQuote(world, function, request);  // the past is made up once
  for (auto _ : state) benchmark::DoNotOptimize(market::answerQuote(world, function, request));
}
BENCHMARK_CAPTURE(answer, thousandBars, marketdata::BarsRequest::function,
                  *write(marketdata::BarsRequest{.security = {1, "600000"}, .wanted = 1000}))
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(answer, thousandMinuteBars, marketdata::BarsRequest::function,
                  *write(marketdata::BarsRequest{
                      .security = {1, "600000"}, .period = marketdata::BarPeriod::minute, .wanted = 1000}))
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(
    answer, pageOfAList, marketdata::QuoteListRequest::function,
    *write(marketdata::QuoteListRequest{
        .domain = 6, .sortColumn = 14, .wanted = 80, .order = 1, .fields = marketdata::BaseQuoteRequest::panelFields}))
    ->Unit(benchmark::kMicrosecond);

// Clients that subscribed 50 securities each, and read what comes.
class Crowd {
 public:
  Crowd(std::uint16_t port, int clients) {
    for (int i = 0; i < clients; ++i) sockets_.push_back(subscribed(port));
    // Starts after the last socket is in place: the reader walks sockets_ without a lock, so the
    // vector must not change from here on.
    reader_ = std::thread([this] { readAll(); });
  }
  ~Crowd() {
    // The order matters: flag, join, then close. Closing earlier would let the reader use a
    // descriptor that is gone or already belongs to something else.
    ended_ = true;
    reader_.join();
    for (const int socket : sockets_) close(socket);
  }
  std::int64_t bytes() const { return bytes_; }

 private:
  static int subscribed(std::uint16_t port) {
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(port);
    if (connect(client, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) std::abort();
    std::string record = "IX,SPEC=2834,STRUCT=FastHQ.Subscribe\r\n1,CODE|2,SC|5,OperType|6,PushType|\r\n";
    // Writes two lines a round, 50 in all. At i = 24 the second code is 688001 again, so the lines
    // name 49 different codes.
    for (int i = 0; i < 25; ++i)
      record += std::to_string(600000 + i) + "|1|1|1|\r\n" + std::to_string(688001 + i % 24) + "|1|1|1|\r\n";
    const std::string name = std::string("FastHQ.Subscribe") + std::string(2, '\0');
    std::string packet =
        market::packetOf(market::Family::quotes, 1, {.command = 9803}, {}, record.size(), name + record);
    // The name's length with its two zero bytes, 18. The record's length follows in two bytes, low
    // one first: 824 becomes 56 and 3.
    packet[5] = char(name.size());
    packet[6] = char(record.size());
    packet[7] = char(record.size() >> 8);
    // The packet has to go out in one call; a partial send ends the process instead of leaving a
    // client half subscribed.
    if (send(client, packet.data(), packet.size(), 0) != ssize_t(packet.size())) std::abort();
    return client;
  }
  void readAll() {
    std::vector<char> buffer(1 << 20);
    // Empties one socket after the other. MSG_DONTWAIT returns at once when nothing is there, so a
    // quiet client does not hold up the rest; in exchange this thread keeps a processor busy.
    while (!ended_)
      for (const int socket : sockets_)
        for (ssize_t count; (count = recv(socket, buffer.data(), buffer.size(), MSG_DONTWAIT)) > 0;) bytes_ += count;
  }

  std::vector<int> sockets_;
  std::atomic<bool> ended_ = false;
  // The reader adds while the benchmark's thread reads, hence atomic.
  std::atomic<std::int64_t> bytes_ = 0;
  std::thread reader_;
};

// One second of the market for 100 clients: the time has to stay far below a second.
void pushASecond(benchmark::State& state) {
  market::Market market({.at = morning + 600});
  const Crowd crowd(market.ports().quotes, 100);
  // Waits on the command the clients sent, with their number, so that the loop does not start
  // while subscriptions are still coming in.
  market.waitFor({.command = 9803, .from = 100});
  for (auto _ : state) market.advance(std::chrono::seconds(1));
  // Divided by passes, so it is bytes per second of market time, not of real time.
  state.counters["bytes/s"] = benchmark::Counter(double(crowd.bytes()) / double(state.iterations()));
}
// A fixed 300 passes cover the market from 09:34:30 to 09:39:30 in every run, so results stay
// comparable.
BENCHMARK(pushASecond)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(300);

}  // namespace

BENCHMARK_MAIN();
