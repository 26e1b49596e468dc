#include <gtest/gtest.h>

#include <atomic>

#include "tests/net/skep/echo_protocol.h"

#include "tests/support/loopback_listener.h"

namespace {

// Sends back whatever comes, on one thread for all connections.
class EchoServer {
 public:
  EchoServer() : listening_(::socket(AF_INET, SOCK_STREAM, 0)) {
    port_ = listenOnLoopback(listening_);
    thread_ = std::thread([this] { run(); });
  }
  ~EchoServer() {
    ::shutdown(listening_, SHUT_RDWR);
    thread_.join();
  }
  uint16_t port() const { return port_; }

 private:
  void run() {
    std::vector<pollfd> open = {{.fd = listening_, .events = POLLIN, .revents = 0}};
    while (::poll(open.data(), open.size(), -1) > 0) {
      for (size_t i = open.size(); i-- > 1;) {
        if (!open[i].revents) continue;
        char buffer[4096];
        const ssize_t count = ::recv(open[i].fd, buffer, sizeof buffer, 0);
        if (count > 0 && ::send(open[i].fd, buffer, size_t(count), MSG_NOSIGNAL) == count) continue;
        ::close(open[i].fd);
        open.erase(open.begin() + ptrdiff_t(i));
      }
      if (!open[0].revents) continue;
      const int descriptor = ::accept(listening_, nullptr, nullptr);
      if (descriptor < 0) break;
      open.push_back({.fd = descriptor, .events = POLLIN, .revents = 0});
    }
    for (const pollfd& each : open) ::close(each.fd);
  }

  const int listening_;
  uint16_t port_ = 0;
  std::thread thread_;
};

}  // namespace

TEST(Skep, AThousandConnectionsFromFourThreads) {
  EchoServer server;
  SkepSurroundings surroundings;
  std::atomic<int> answers = 0;
  std::vector<std::thread> threads;
  for (uint32_t number = 0; number < 4; ++number) {
    threads.emplace_back([&, number] {
      const auto client = std::make_shared<CSkepClient>(surroundings.model, number);
      for (int i = 0; i < 250; ++i) {
        const auto peer = surroundings.peer(number);
        const auto listener = std::make_shared<Listener>();
        peer->ConnectEx(SkepSurroundings::target(server.port()), 0, listener);
        client->AttachPeer(peer);
        if (!listener->next().failed()) {
          peer->SendTransaction(peer->request("hello"), listener);
          if (i % 2) surroundings.model->OnHeartBeatTimer(std::chrono::steady_clock::now());
          if (i % 3) answers += bodyOf(listener->next()) == "hello";
        }
        client->DetachPeer();
        peer->Abort(skepError(skep_error::closedByUser));
        if (i % 3 == 0) answers += listener->next().transaction != nullptr;
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(answers, 1000);
  EXPECT_TRUE(surroundings.model->CollectPeers(false).empty());
}
