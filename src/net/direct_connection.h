// Connections that wait for their answers, made directly or through up to two proxies.
//
//   CDirectIo io;
//   io.proxies = settings.proxies;
//   DirectConnection connection;
//   if (const auto failure = io.ConnectTo(connection, "10.0.0.1", 7709)) log(failure->text);
//
// No call waits longer than its time-out, its deadline, or 30 seconds.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "net/proxy_handshake.h"
#include "net/timed_socket.h"

namespace direct_error {
constexpr uint32_t unfinished = 21000;  // the search for a server ended before the connection stood
constexpr uint32_t unknownProxyType = 21001;
constexpr uint32_t tooLong = 21002;
constexpr uint32_t refused = 21004;     // by a proxy
constexpr uint32_t unresolved = 21005;  // SOCKS4: the next host has no address
constexpr uint32_t methodUnknown = 21006;
constexpr uint32_t loginWanted = 21007;
constexpr uint32_t loginRefused = 21008;
constexpr uint32_t answerTooLong = 21019;  // or damaged
constexpr uint32_t cancelled = 18004;
}  // namespace direct_error

// One connection. It belongs to one thread; only `cancel` may come from another.
class DirectConnection {
 public:
  DirectConnection() = default;
  ~DirectConnection() { close(); }
  DirectConnection(const DirectConnection&) = delete;
  DirectConnection& operator=(const DirectConnection&) = delete;

  bool isOpen() const { return socket_ != -1; }
  int socket() const { return socket_; }
  void close();
  // Ends the call that waits here, and every later one.
  void cancel();

  // 0 when everything was sent.
  uint32_t send(std::string_view data, net::Deadline deadline = net::kNoDeadline);
  // Appends what comes until `received` holds `wanted` bytes, or, when it does already, nothing. `wait` is the
  // longest silence. Some kB may come beyond what was wanted.
  uint32_t receive(std::string& received, size_t wanted, std::chrono::milliseconds wait,
                   net::Deadline deadline = net::kNoDeadline);

 private:
  friend class CDirectIo;
  std::atomic<int> socket_ = -1;
  std::atomic<bool> cancelled_ = false;
  std::string early_;  // the server's first bytes, when they came together with a proxy's last answer
};

class CDirectIo {
 public:
  struct Failure {
    uint32_t error = 0;  // of the system, of the socket engine or of `direct_error`
    std::string text;    // for the user
  };

  net::ProxyChain proxies;
  std::chrono::milliseconds connectTimeout{7000};
  std::chrono::milliseconds receiveTimeout{7000};  // for each wait on a proxy
  net::Deadline deadline = net::kNoDeadline;       // for everything together

  // Opens a new connection. Nothing when it stands, end to end; otherwise it is closed again.
  std::optional<Failure> ConnectTo(DirectConnection& connection, const std::string& host, uint16_t port) const;

 private:
  uint32_t connectFirst(DirectConnection& connection, const std::string& host, uint16_t port) const;
  uint32_t negotiate(DirectConnection& connection, const net::Proxy& proxy, const std::string& host,
                     uint16_t port) const;
};
