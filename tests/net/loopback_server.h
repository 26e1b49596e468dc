// A server on 127.0.0.1 that plays a few lines of a conversation with everybody who connects.
#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "tests/support/loopback_listener.h"

// The server's end of one connection. Reads give up after ten seconds.
class Visitor {
 public:
  explicit Visitor(int descriptor) : descriptor_(descriptor) {}

  bool write(std::string_view bytes) {
    return ::send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL) == ssize_t(bytes.size());
  }
  // Exactly `size` bytes, or fewer when the connection ended.
  std::string read(size_t size) {
    while (waiting_.size() < size && more()) {
    }
    return take(std::min(size, waiting_.size()));
  }
  // Everything up to and including `end`.
  std::string readUntil(std::string_view end) {
    size_t found;
    while ((found = waiting_.find(end)) == std::string::npos)
      if (!more()) return take(waiting_.size());
    return take(found + end.size());
  }
  int descriptor() const { return descriptor_; }

 private:
  bool more() {
    pollfd wait = {.fd = descriptor_, .events = POLLIN, .revents = 0};
    char buffer[4096];
    const ssize_t count = ::poll(&wait, 1, 10'000) > 0 ? ::recv(descriptor_, buffer, sizeof buffer, 0) : 0;
    if (count > 0) waiting_.append(buffer, size_t(count));
    return count > 0;
  }
  std::string take(size_t size) {
    std::string result = waiting_.substr(0, size);
    waiting_.erase(0, size);
    return result;
  }

  const int descriptor_;
  std::string waiting_;
};

class LoopbackServer {
 public:
  using Conversation = std::function<void(Visitor&)>;

  // `talk` runs on a thread of its own for each connection, which is closed when it returns.
  explicit LoopbackServer(Conversation talk) : talk_(std::move(talk)), listening_(::socket(AF_INET, SOCK_STREAM, 0)) {
    port_ = listenOnLoopback(listening_);
    accepting_ = std::thread([this] { accept(); });
  }
  ~LoopbackServer() {
    ::shutdown(listening_, SHUT_RDWR);
    accepting_.join();
    {
      const std::lock_guard guard(lock_);
      for (const int descriptor : open_) ::shutdown(descriptor, SHUT_RDWR);
    }
    for (std::thread& thread : talking_) thread.join();
    ::close(listening_);
  }
  uint16_t port() const { return port_; }

 private:
  void accept() {
    for (int descriptor; (descriptor = ::accept(listening_, nullptr, nullptr)) >= 0;) {
      const std::lock_guard guard(lock_);
      open_.push_back(descriptor);
      talking_.emplace_back([this, descriptor] {
        Visitor visitor(descriptor);
        talk_(visitor);
        const std::lock_guard closing(lock_);
        std::erase(open_, descriptor);
        ::close(descriptor);
      });
    }
  }

  const Conversation talk_;
  const int listening_;
  uint16_t port_ = 0;
  std::mutex lock_;
  std::vector<int> open_;
  std::vector<std::thread> talking_;
  std::thread accepting_;
};
