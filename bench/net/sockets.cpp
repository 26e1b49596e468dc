// How many small messages the socket engine carries over loopback, with two working threads.
#include <benchmark/benchmark.h>

#include <atomic>
#include <string>
#include <thread>

#include "net/socket_engine.h"

namespace {

// Measures 100-byte messages over one loopback TCP connection, `Pushes` in one direction and
// `Requests` there and back. Both build a `Pair`, run a thread that uses the server's end with
// plain calls, and receive on the client's end through completions of the engine. Messages are
// counted by dividing bytes, since a stream keeps no borders between them. The server's end is
// shut down before its thread is joined.
constexpr size_t kMessage = 100;

// A connected pair; the client's end is bound to the engine, the server's end is for plain calls.
struct Pair {
  std::unique_ptr<CIocpInst> engine = IocpCreate();
  int client = SockCreate(AF_INET, true), server = -1;

  Pair() {
    const int listening = SockCreate(AF_INET, true);
    const IPADDR loopback = clibParseIP("127.0.0.1");
    SockBind(listening, loopback, 0);
    SockListen(listening);
    IocpBindSocket(listening, *engine, nullptr);
    IocpBindSocket(client, *engine, nullptr);
    // Both records are locals, so neither operation may outlive this constructor; the two
    // completions awaited below see to that, whichever comes first.
    IocpOverlapped accepting, connecting;
    SockAcceptAsync(listening, accepting);
    SockConnectAsync(client, loopback, SockGetAddrs(listening).localPort, connecting);
    for (int i = 0; i < 2; ++i) engine->GetQueuedCompletionStatus(-1);
    server = accepting.accepted;
    SockSetNonBlocking(server, false);
    SockSetOpt(client, SockOption::noDelay, 1);
    SockSetOpt(server, SockOption::noDelay, 1);
    SockClose(listening);
  }
  ~Pair() {
    SockClose(client);
    SockClose(server);
  }
};

// The server sends without a pause; every received message counts.
void Pushes(benchmark::State& state) {
  Pair pair;
  std::atomic<bool> stop = false;
  std::thread server([&] {
    const std::string burst(kMessage * 10, 'x');
    while (!stop && SockSend(pair.server, burst.data(), burst.size()).error == 0) {
    }
  });
  std::string buffer(65536, '\0');
  IocpOverlapped record;
  int64_t bytes = 0;
  for (auto _ : state) {
    SockRecvAsync(pair.client, buffer.data(), uint32_t(buffer.size()), record);
    bytes += pair.engine->GetQueuedCompletionStatus(-1).bytes;
  }
  // The flag alone isn't enough: nobody reads any more, so the server may be blocked in a send,
  // which the shutdown ends.
  stop = true;
  SockShutdown(pair.server);
  server.join();
  state.SetItemsProcessed(bytes / int64_t(kMessage));
}
BENCHMARK(Pushes)->UseRealTime();

// Each request leaves when an answer came, with 64 on their way; two threads take the completions.
void Requests(benchmark::State& state) {
  Pair pair;
  std::thread server([&] {
    char buffer[65536];
    for (SockCount got; (got = SockRecv(pair.server, buffer, sizeof buffer)).error == 0;)
      SockSend(pair.server, buffer, size_t(got.bytes));
  });
  std::string request(kMessage, 'q'), buffer(65536, '\0');
  IocpOverlapped sending, receiving;
  std::atomic<int64_t> answered = 0;
  const auto work = [&] {
    size_t part = 0;
    for (;;) {
      const IocpCompletion done = pair.engine->GetQueuedCompletionStatus(-1);
      if (done.isPacket() || !done.success) return;
      if (done.record != &receiving) continue;
      // A receive may end inside a message, so the rest is carried: 250 bytes count 2 and leave
      // 50, then 150 more make 200, which count 2 and leave 0.
      part += done.bytes;
      answered += int64_t(part / kMessage);
      part %= kMessage;
      answered.notify_one();
      SockRecvAsync(pair.client, buffer.data(), uint32_t(buffer.size()), receiving);
    }
  };
  SockRecvAsync(pair.client, buffer.data(), uint32_t(buffer.size()), receiving);
  std::thread worker(work);
  int64_t sent = 0;
  for (auto _ : state) {
    // With 64 sent and none answered the difference is 64 and this waits; one answer makes it 63.
    // An answer that comes between the load and the wait isn't missed, because `wait` returns at
    // once if `answered` no longer equals `known`.
    for (int64_t known; sent - (known = answered) >= 64;) answered.wait(known);
    SockSend(pair.client, request.data(), request.size());
    ++sent;
  }
  // The worker leaves its loop when it takes a posted packet, so this must come before the join.
  pair.engine->PostCompletionKey(0, nullptr);
  worker.join();
  SockShutdown(pair.server);
  server.join();
  state.SetItemsProcessed(sent);
}
BENCHMARK(Requests)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
