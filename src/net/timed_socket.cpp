#include "net/timed_socket.h"

#include <algorithm>

namespace net {
namespace {

constexpr int kLongestWait = 60'000;

uint32_t waitUntil(int socket, SockReady what, Deadline deadline) {
  for (;;) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - std::chrono::steady_clock::now()).count();
    if (left <= 0) return sock_error::timedOut;
    const uint32_t error = SockWait(socket, what, int(std::min<long long>(left, kLongestWait)));
    if (error != sock_error::wouldBlock) return error;
  }
}

}  // namespace

uint32_t connectUntil(int socket, const IPADDR& address, uint16_t port, Deadline deadline) {
  if (const uint32_t error = SockSetNonBlocking(socket, true)) return error;
  const uint32_t started = SockConnect(socket, address, port);
  if (started != sock_error::wouldBlock) return started;
  const uint32_t waited = waitUntil(socket, SockReady::write, deadline);
  return waited ? waited : SockConnectResult(socket);
}

SockCount sendAllUntil(int socket, std::string_view data, Deadline deadline) {
  size_t sent = 0;
  uint32_t error = 0;
  while (sent < data.size() && error == 0) {
    const SockCount part = SockSend(socket, data.data() + sent, data.size() - sent);
    if (part.error == 0) sent += size_t(part.bytes);
    error = part.error == sock_error::wouldBlock ? waitUntil(socket, SockReady::write, deadline) : part.error;
  }
  return {int(sent), error};
}

SockCount receiveUntil(int socket, void* buffer, size_t size, Deadline deadline) {
  for (;;) {
    const SockCount part = SockRecv(socket, buffer, size);
    if (part.error != sock_error::wouldBlock) return part;
    if (const uint32_t error = waitUntil(socket, SockReady::read, deadline)) return {-1, error};
  }
}

}  // namespace net
