/*
 * Connects, sends and receives with calls that block up to a deadline. Each call runs inside run,
 * which registers it with the model on entry and removes it on return. This lets Cleanup wake the
 * waiting calls and wait until the last one has left. A shutdown is a flag on the connection that
 * stays set until the next Connect.
 */
#include "net/blocking_socket.h"

#include <algorithm>

#include "net/host_address.h"
#include "net/timed_socket.h"

bool CPlexSockModel::Startup() {
  const std::lock_guard guard(lock_);
  started_ = true;
  return true;
}

void CPlexSockModel::Cleanup() {
  std::unique_lock lock(lock_);
  // Cleared first, so that no new call gets in. The wait below releases the lock, which leave
  // needs to take its entry out.
  started_ = false;
  for (CPlexSock* const socket : waiting_) socket->Shutdown();
  left_.wait(lock, [this] { return waiting_.empty(); });
}

bool CPlexSockModel::IsStarted() const {
  const std::lock_guard guard(lock_);
  return started_;
}

bool CPlexSockModel::enter(CPlexSock& socket) {
  const std::lock_guard guard(lock_);
  // Test and entry share one lock, so a call is either refused or seen by Cleanup.
  if (started_) waiting_.insert(&socket);
  return started_;
}

void CPlexSockModel::leave(CPlexSock& socket) {
  const std::lock_guard guard(lock_);
  // Erases by iterator to remove one entry only; erasing by key would also drop a send or receive
  // still running on the same connection.
  waiting_.erase(waiting_.find(&socket));
  left_.notify_all();
}

// Runs a call that may wait, known to the model for as long as it lasts.
template <class Call>
int CPlexSock::run(Call call) {
  if (!model_.enter(*this)) return plex_error::notStarted;
  const int result = shutDown_ ? plex_error::shutDown : call();
  model_.leave(*this);
  return result;
}

int CPlexSock::result(uint32_t error) const {
  // Goes first because a shutdown makes the waiting call fail with some other error.
  if (shutDown_) return plex_error::shutDown;
  return error == sock_error::timedOut ? plex_error::timeout : -int(error);
}

int CPlexSock::Connect(const std::string& host, uint16_t port) {
  Close();
  shutDown_ = false;
  return run([&] {
    const auto address = ResolveHostAddr(host);
    if (!address) return plex_error::failed;
    uint32_t error = 0;
    socket_ = SockCreate(address->family, true, &error);
    if (socket_ == -1) return result(error);
    if (shutDown_) return plex_error::shutDown;  // the shutdown came before the socket existed
    SockSetOpt(socket_, SockOption::resetOnClose, 1);
    SockSetOpt(socket_, SockOption::noDelay, 1);
    // The time starts here, so resolving the host isn't part of it.
    error = net::connectUntil(socket_, address->address, port, net::deadlineIn(std::chrono::seconds(connectTimeout_)));
    return error ? result(error) : 0;
  });
}

int CPlexSock::Send(const void* data, size_t length) {
  return run([&] {
    const auto deadline = net::deadlineIn(std::chrono::seconds(sendTimeout_));
    const SockCount sent = net::sendAllUntil(socket_, {static_cast<const char*>(data), length}, deadline);
    return sent.error ? result(sent.error) : sent.bytes;
  });
}

int CPlexSock::Recv(void* buffer, size_t wanted, size_t capacity) {
  // Without this limit the loop could fill the buffer and still wait for more.
  wanted = std::min(wanted, capacity);
  return run([&] {
    const int seconds = receiveTimeout_;
    // One deadline covers all parts together, not each one.
    const auto deadline = seconds < 0 ? net::kNoDeadline : net::deadlineIn(std::chrono::seconds(seconds));
    size_t received = 0;
    do {
      const SockCount part =
          net::receiveUntil(socket_, static_cast<char*>(buffer) + received, capacity - received, deadline);
      // The other side's close ends the loop with what has arrived, possibly 0. After a shutdown
      // of our own it is reported as an error instead.
      if (part.error == sock_error::peerClosed && !shutDown_) break;
      if (part.error) return result(part.error);
      received += size_t(part.bytes);
    } while (received < wanted);
    return int(received);
  });
}

void CPlexSock::Shutdown() {
  // Set before the socket is shut, so the call that wakes up already finds the reason.
  shutDown_ = true;
  SockShutdown(socket_);
}

// The exchange hands the socket to one caller only, so two closes at once can't close the same
// number twice.
void CPlexSock::Close() { SockClose(socket_.exchange(-1)); }
