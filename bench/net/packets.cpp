// Packet connections over loopback: how many small requests one connection answers, how many pushes it receives, and
// what ten idle connections cost.
#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <cstring>
#include <ctime>
#include <mutex>
#include <thread>

#include "net/skep/client_model.h"
#include "net/skep/peer.h"
#include "tests/support/loopback_listener.h"

namespace {

// A packet: u32 length of the whole, u32 serial, body.
constexpr size_t kHeader = 8;
constexpr size_t kPacket = 64;

// Three numbers fill the first 12 bytes and the letter p the rest. They are in the machine's own
// byte order, which works because both ends run in this process.
std::string packetOf(uint32_t serial, uint32_t content = 0) {
  std::string packet(kPacket, 'p');
  const uint32_t head[] = {uint32_t(kPacket), serial, content};
  std::memcpy(packet.data(), head, sizeof head);
  return packet;
}

uint32_t numberAt(std::string_view packet, size_t place) {
  uint32_t number;
  // Copied instead of read through a cast pointer, since the place in the packet need not be
  // aligned. The caller makes sure that four bytes are there.
  std::memcpy(&number, packet.data() + place, sizeof number);
  return number;
}

class BenchPeer : public CSkepPeer {
 public:
  bool EncodeRequestPacket(SkepTransaction& transaction) override {
    // The serial travels in bytes 4 to 7. The echo sends it back unchanged, and RouteAnswerPacket
    // reads it there to name the request that is answered.
    transaction.request.packet = packetOf(transaction.serial);
    return true;
  }
  bool DecodeAnswerPacket(SkepMsg&) override { return true; }
  size_t MeasurePacket(std::string_view received) const override {
    // With fewer than 8 bytes it asks for a header; after that the first number gives the whole
    // length, 64. This finds the packets again however TCP has cut the stream.
    return received.size() < kHeader ? kHeader : numberAt(received, 0);
  }
  std::optional<SkepRoute> RouteAnswerPacket(std::string_view packet) const override {
    return SkepRoute{.serial = numberAt(packet, 4)};
  }
};

// Counts what it hears, and answers each answer with a new request.
class Counter : public CSkepCaller {
 public:
  void OnTransaction(CSkepPeer& peer, SkepReport& report) override {
    // The kind is tested first, so the connect and the pushes do not use up toSend. One new
    // request for each answer keeps the number under way constant until toSend runs out.
    if (report.transaction->kind == SkepKind::request && toSend-- > 0)
      peer.SendTransaction(peer.AllocRequest(0), shared_from_this());
    // heard is still the count before this report. The connect made it 1, so push number n has to
    // find n here; a lost or swapped push breaks the match.
    if (report.transaction->kind == SkepKind::unsolicited && numberAt(report.answer->packet, kHeader) != heard)
      disorder = true;
    const std::lock_guard guard(lock_);
    // Counting and comparing happen under the lock under which waitFor sets wanted, so the wake-up
    // cannot fall between its check and its sleep. heard rises by one, so it meets wanted exactly
    // once.
    if (++heard == wanted) reached_.notify_one();
  }
  // Returns at once if the count was reached before the call.
  void waitFor(uint32_t count) {
    std::unique_lock lock(lock_);
    wanted = count;
    reached_.wait(lock, [&] { return heard >= count; });
  }
  std::atomic<int64_t> toSend = 0;
  std::atomic<uint32_t> heard = 0;
  std::atomic<bool> disorder = false;
  uint32_t wanted = 0;

 private:
  std::mutex lock_;
  std::condition_variable reached_;
};

// One connection after the other, served by `serve`.
class Server {
 public:
  explicit Server(void (*serve)(int)) : listening_(::socket(AF_INET, SOCK_STREAM, 0)) {
    // The port is known before the thread starts, so callers can connect as soon as the
    // constructor returns.
    port = listenOnLoopback(listening_);
    thread_ = std::thread([this, serve] {
      // The socket is closed here when `serve` returns, and only then is the next connection
      // accepted.
      for (int socket; (socket = ::accept(listening_, nullptr, nullptr)) >= 0; ::close(socket)) serve(socket);
    });
  }
  ~Server() {
    ::shutdown(listening_, SHUT_RDWR);
    // The shutdown wakes the blocked accept with an error, which ends the loop. The listening
    // socket is closed after the join, so the thread never holds a stale descriptor.
    thread_.join();
    ::close(listening_);
  }
  uint16_t port = 0;

 private:
  const int listening_;
  std::thread thread_;
};

// Sends back whatever piece arrived, without regard to packet borders; recv returns 0 when the
// client closes.
void echo(int socket) {
  char buffer[64 * 1024];
  for (ssize_t count; (count = ::recv(socket, buffer, sizeof buffer, 0)) > 0;)
    ::send(socket, buffer, size_t(count), MSG_NOSIGNAL);
}

constexpr uint32_t kPushes = 200'000;

void push(int socket) {
  // Put together before sending, 200,000 packets of 64 bytes or 12.8 MB.
  std::string bytes;
  for (uint32_t i = 0; i < kPushes; ++i) bytes += packetOf(0, i + 1);  // the connect was heard before them
  for (size_t sent = 0; sent < bytes.size();) {
    const ssize_t count = ::send(socket, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
    if (count <= 0) return;
    // send may take only a part, so the next call goes on where this one stopped.
    sent += size_t(count);
  }
  char last;
  // Holds the connection until the client ends it. Returning right after the last send would make
  // Server close the socket.
  while (::recv(socket, &last, 1, 0) > 0) {
  }
}

struct Surroundings {
  Surroundings() { model->Startup(); }
  ~Surroundings() { model->Cleanup(); }
  template <class Peer = BenchPeer>
  std::shared_ptr<Peer> connect(uint16_t port, const std::shared_ptr<Counter>& counter) {
    const auto peer = std::make_shared<Peer>();
    peer->BindCliModel(model);
    peer->ConnectEx({.name = {}, .host = "127.0.0.1", .port = port}, 0, counter);
    return peer;
  }
  // Declared before the model, which is built from it and therefore has to be destroyed first.
  CSysRSManager manager;
  const std::shared_ptr<CSkepCliModel> model = std::make_shared<CSkepCliModel>(manager);
};

void requests(benchmark::State& state) {
  constexpr uint32_t kRequests = 50'000, kInFlight = 64;
  Server server(echo);
  for (auto _ : state) {
    Surroundings surroundings;
    const auto counter = std::make_shared<Counter>();
    const auto peer = surroundings.connect(server.port, counter);
    counter->waitFor(1);
    // Set before the first request goes out: an early answer that found 0 here would send no
    // successor. The 64 below plus these 49,936 make 50,000.
    counter->toSend = kRequests - kInFlight;
    for (uint32_t i = 0; i < kInFlight; ++i) peer->SendTransaction(peer->AllocRequest(0), counter);
    // The extra one is the connect, which the counter has heard as well.
    counter->waitFor(1 + kRequests);
  }
  state.SetItemsProcessed(int64_t(state.iterations()) * kRequests);
}
BENCHMARK(requests)->UseRealTime()->Unit(benchmark::kMillisecond);

// Hears the pushes itself.
class PushedPeer : public BenchPeer {
 public:
  std::shared_ptr<Counter> counter;
  void OnTransaction(CSkepPeer& peer, SkepReport& report) override { counter->OnTransaction(peer, report); }
};

void pushes(benchmark::State& state) {
  Server server(push);
  for (auto _ : state) {
    Surroundings surroundings;
    const auto counter = std::make_shared<Counter>();
    const auto peer = std::make_shared<PushedPeer>();
    // Set before connecting, since OnTransaction uses it without a check.
    peer->counter = counter;
    peer->BindCliModel(surroundings.model);
    peer->ConnectEx({.name = {}, .host = "127.0.0.1", .port = server.port}, 0, counter);
    counter->waitFor(1 + kPushes);
    if (counter->disorder) state.SkipWithError("lost or reordered pushes");
  }
  state.SetItemsProcessed(int64_t(state.iterations()) * kPushes);
}
BENCHMARK(pushes)->UseRealTime()->Unit(benchmark::kMillisecond);

// `CPU` of ten seconds in which nothing happens: of the whole process, in percent of one processor.
void idle(benchmark::State& state) {
  // Server handles one connection at a time and closes its socket when this returns. A thread with
  // its own duplicate lets ten connections stay open together.
  Server server([](int socket) { std::thread(echo, dup(socket)).detach(); });
  Surroundings surroundings;
  const auto counter = std::make_shared<Counter>();
  for (int i = 0; i < 10; ++i) surroundings.connect(server.port, counter);
  counter->waitFor(10);
  for (auto _ : state) {
    // clock adds up the processor time of the whole process, so the sleep itself costs nothing. If
    // 0.05 s are used during the ten, the result is 0.5 percent.
    const std::clock_t before = std::clock();
    std::this_thread::sleep_for(std::chrono::seconds(10));
    state.counters["processor_percent"] = double(std::clock() - before) / CLOCKS_PER_SEC / 10 * 100;
  }
}
BENCHMARK(idle)->UseRealTime()->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

BENCHMARK_MAIN();
