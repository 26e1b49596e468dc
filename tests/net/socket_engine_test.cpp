#include <gtest/gtest.h>

#include <sys/resource.h>

#include <atomic>
#include <filesystem>
#include <functional>
#include <numeric>
#include <thread>

#include "foundation/threads/events.h"
#include "net/socket_engine.h"

namespace {

const IPADDR kLoopback = clibParseIP("127.0.0.1");

int openDescriptors() {
  const auto folder = std::filesystem::directory_iterator("/proc/self/fd");
  return int(std::distance(begin(folder), end(folder)));
}

struct Record : IocpOverlapped {
  std::function<void(Record&)> then;
};

// Two working threads that call what a record asks for when it comes back.
class Engine {
 public:
  Engine() {
    for (std::thread& thread : threads_) thread = std::thread([this] { work(); });
  }
  ~Engine() {
    for (size_t i = 0; i < threads_.size(); ++i) engine->PostCompletionKey(0, nullptr);
    for (std::thread& thread : threads_) thread.join();
  }
  const std::unique_ptr<CIocpInst> engine = IocpCreate();

 private:
  void work() {
    for (;;) {
      const IocpCompletion done = engine->GetQueuedCompletionStatus(-1);
      if (done.isPacket()) return;
      auto& record = static_cast<Record&>(*done.record);
      record.then(record);
    }
  }
  std::array<std::thread, 2> threads_;
};

class SocketEngine : public ::testing::Test {
 protected:
  SocketEngine() {
    listening = SockCreate(AF_INET, true);
    EXPECT_EQ(SockBind(listening, kLoopback, 0), 0u);
    EXPECT_EQ(SockListen(listening), 0u);
    port = SockGetAddrs(listening).localPort;
  }
  ~SocketEngine() override { SockClose(listening); }

  IocpCompletion next(int ms = 10'000) { return engine->GetQueuedCompletionStatus(ms); }

  // A connected pair, both bound to the engine.
  std::pair<int, int> connect() {
    const int client = SockCreate(AF_INET, true);
    EXPECT_EQ(IocpBindSocket(client, *engine, nullptr), 0u);
    if (!listeningBound) EXPECT_EQ(IocpBindSocket(listening, *engine, this), 0u);
    listeningBound = true;
    IocpOverlapped connecting, accepting;
    EXPECT_EQ(SockAcceptAsync(listening, accepting), 0u);
    EXPECT_EQ(SockConnectAsync(client, kLoopback, port, connecting), 0u);
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(next().success);
    EXPECT_EQ(IocpBindSocket(accepting.accepted, *engine, nullptr), 0u);
    return {client, accepting.accepted};
  }

  const std::unique_ptr<CIocpInst> engine = IocpCreate();
  int listening = -1;
  bool listeningBound = false;
  uint16_t port = 0;
};

}  // namespace

TEST_F(SocketEngine, DeliversAllThatCameBeforeTheClose) {
  const auto [client, server] = connect();
  std::string sent(100'000, '\0'), got(200'000, '\0');
  std::iota(sent.begin(), sent.end(), 0);
  IocpOverlapped record;
  for (size_t done = 0; done < sent.size();) {
    ASSERT_EQ(SockSendAsync(server, &sent[done], uint32_t(sent.size() - done), record), 0u);
    const IocpCompletion part = next();
    ASSERT_TRUE(part.success);
    done += part.bytes;
  }
  SockClose(server);
  size_t received = 0;
  for (;;) {
    ASSERT_EQ(SockRecvAsync(client, &got[received], 7000, record), 0u);
    const IocpCompletion part = next();
    ASSERT_TRUE(part.success) << part.error;
    ASSERT_EQ(part.record, &record);
    if (part.bytes == 0) break;
    received += part.bytes;
  }
  EXPECT_EQ(got.substr(0, received), sent);
  ASSERT_EQ(SockRecvAsync(client, got.data(), 1, record), 0u);
  EXPECT_EQ(next().bytes, 0u) << "the end stays the end";
  SockClose(client);
}

TEST_F(SocketEngine, GivesEveryRecordBackOnce) {
  const auto [client, server] = connect();
  char buffer[4];
  IocpOverlapped waiting, taken, refused;
  ASSERT_EQ(SockRecvAsync(client, buffer, 4, waiting), 0u);
  ASSERT_EQ(SockRecvAsync(client, buffer, 4, taken), 0u);
  EXPECT_TRUE(SockCancelAsync(client, taken));
  EXPECT_FALSE(SockCancelAsync(client, taken));
  engine->PostCompletionKey(7, this);
  SockClose(client);
  const IocpCompletion packet = next();
  EXPECT_TRUE(packet.isPacket());
  EXPECT_EQ(packet.bytes, 7u);
  const IocpCompletion closed = next();
  EXPECT_EQ(closed.record, &waiting);
  EXPECT_FALSE(closed.success);
  EXPECT_EQ(closed.error, sock_error::socketClosed);
  EXPECT_EQ(next(0).error, sock_error::timeout);
  EXPECT_EQ(SockSendAsync(client, "late", 4, refused), sock_error::invalidSocket);
  EXPECT_EQ(SockSend(client, "late", 4).error, sock_error::invalidSocket);
  SockClose(server);

  SockClose(std::exchange(listening, -1));
  const int lonely = SockCreate(AF_INET, true);
  ASSERT_EQ(IocpBindSocket(lonely, *engine, nullptr), 0u);
  EXPECT_EQ(SockRecvAsync(lonely, buffer, 4, refused), sock_error::invalidSocket) << "not connected";
  ASSERT_EQ(SockConnectAsync(lonely, kLoopback, port, refused), 0u);
  EXPECT_EQ(next().error, uint32_t(ECONNREFUSED));
  SockClose(lonely);
}

TEST_F(SocketEngine, TakesOneDatagramAfterTheOther) {
  const int receiver = SockCreate(AF_INET, false), sender = SockCreate(AF_INET, false);
  ASSERT_EQ(SockBind(receiver, kLoopback, 0), 0u);
  ASSERT_EQ(IocpBindSocket(receiver, *engine, nullptr), 0u);
  ASSERT_EQ(SockConnect(sender, kLoopback, SockGetAddrs(receiver).localPort), 0u);
  for (const std::string_view datagram : {"1", "22"}) SockSend(sender, datagram.data(), datagram.size());
  for (const uint32_t size : {1u, 2u}) {
    char buffer[8];
    IocpOverlapped record;
    ASSERT_EQ(SockRecvAsync(receiver, buffer, sizeof buffer, record), 0u);
    EXPECT_EQ(next().bytes, size);
  }
  SockClose(receiver);
  SockClose(sender);
}

TEST_F(SocketEngine, AcceptsAgainWhenDescriptorsAreFree) {
  ASSERT_EQ(IocpBindSocket(listening, *engine, nullptr), 0u);
  const int client = SockCreate(AF_INET, true);
  ASSERT_EQ(SockConnect(client, kLoopback, port), 0u);
  rlimit limit;
  getrlimit(RLIMIT_NOFILE, &limit);
  const rlimit none = {0, limit.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  IocpOverlapped record;
  EXPECT_EQ(SockAcceptAsync(listening, record), 0u);
  EXPECT_EQ(next(120).error, sock_error::timeout);
  setrlimit(RLIMIT_NOFILE, &limit);
  EXPECT_TRUE(next().success);
  SockClose(record.accepted);
  SockClose(client);
}

TEST(SocketEngineStress, AThousandConnectionsFromFourThreads) {
  const int before = openDescriptors();
  {
    Engine engine;
    const int listening = SockCreate(AF_INET, true);
    ASSERT_EQ(SockBind(listening, kLoopback, 0), 0u);
    ASSERT_EQ(SockListen(listening), 0u);
    ASSERT_EQ(IocpBindSocket(listening, *engine.engine, nullptr), 0u);
    const uint16_t port = SockGetAddrs(listening).localPort;

    // The server answers every connection with one byte and closes it.
    CSingleEvent closed;
    Record accepting;
    accepting.then = [&](Record& record) {
      if (record.success) {
        const int server = record.accepted;
        SockSend(server, "!", 1);
        SockClose(server);
      }
      if (!record.success || SockAcceptAsync(listening, record) != 0) closed.SetEvent();
    };
    ASSERT_EQ(SockAcceptAsync(listening, accepting), 0u);

    std::atomic<int> answered = 0, cut = 0;
    const auto connectOften = [&](int thread) {
      for (int i = 0; i < 250; ++i) {
        const int client = SockCreate(AF_INET, true);
        IocpBindSocket(client, *engine.engine, nullptr);
        char answer = 0;
        CSingleEvent finished;
        Record record;
        record.then = [&](Record& done) {
          if (!done.success)
            ++cut;
          else if (answer == '!')
            ++answered;
          else if (SockRecvAsync(client, &answer, 1, record) == 0)
            return;
          else
            ++cut;
          finished.SetEvent();
        };
        ASSERT_EQ(SockConnectAsync(client, kLoopback, port, record), 0u);
        if ((i + thread) % 5 == 0) SockClose(client);  // in whatever phase it is
        ASSERT_TRUE(finished.Wait(10'000));
        SockClose(client);
      }
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) threads.emplace_back(connectOften, i);
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(answered + cut, 1000);
    EXPECT_GE(answered, 800);
    SockClose(listening);
    EXPECT_TRUE(closed.Wait(10'000));
  }
  EXPECT_EQ(openDescriptors(), before);
}
