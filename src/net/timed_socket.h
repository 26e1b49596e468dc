// Calls on one socket that wait, but never beyond their deadline. The socket is non-blocking.
#pragma once

#include <chrono>
#include <cstddef>
#include <string_view>

#include "net/socket_engine.h"

namespace net {

using Deadline = std::chrono::steady_clock::time_point;
constexpr Deadline kNoDeadline = Deadline::max();
inline Deadline deadlineIn(std::chrono::milliseconds time) { return std::chrono::steady_clock::now() + time; }

// All of these report `timedOut` when the deadline passes first.
uint32_t connectUntil(int socket, const IPADDR& address, uint16_t port, Deadline deadline);
// Sends everything; on failure `bytes` says how much was sent.
SockCount sendAllUntil(int socket, std::string_view data, Deadline deadline);
// Receives once, at least one byte; 0 bytes with `peerClosed` at the end of the stream.
SockCount receiveUntil(int socket, void* buffer, size_t size, Deadline deadline);

}  // namespace net
