#include "market/wire/connection.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>

namespace market {
namespace {

// A client that takes this much without reading has died.
constexpr std::size_t mostWaiting = 64 << 20;

}  // namespace

Connection::Connection(int socket, int id, std::size_t listener)
    : socket_(socket), id_(id), listener_(listener), lastRead_(std::chrono::steady_clock::now()) {
  sockaddr_in peer{};
  socklen_t size = sizeof peer;
  getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size);
  address_.assign(12, '\0').append(reinterpret_cast<const char*>(&peer.sin_addr), 4);
  port_ = ntohs(peer.sin_port);
  const int on = 1;
  setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

Connection::~Connection() { ::close(socket_); }

void Connection::send(Piece piece) {
  waiting_ += piece.bytes.size();
  if (waiting_ > mostWaiting) return close();
  // Pieces go in their order: one that may go at once still waits for a late one before it.
  output_.push_back(std::move(piece));
}

void Connection::read(Time now) {
  input_.erase(0, taken_);
  taken_ = 0;
  std::array<char, 64 * 1024> bytes;
  const ssize_t count = recv(socket_, bytes.data(), bytes.size(), MSG_DONTWAIT);
  if (count > 0) {
    input_.append(bytes.data(), std::size_t(count));
    lastRead_ = now;
  } else if (count == 0) {
    stopReading();  // the client may still wait for answers
    closeWhenSent();
  } else if (errno != EAGAIN && errno != EINTR) {
    close();
  }
}

void Connection::write(Time now) {
  while (wantsToWrite(now)) {
    const Piece& piece = output_.front();
    const std::size_t left = piece.bytes.size() - written_;
    const std::size_t wanted = piece.perWrite ? std::min(piece.perWrite, left) : left;
    if (wanted > 0) {
      const ssize_t count = ::send(socket_, piece.bytes.data() + written_, wanted, MSG_DONTWAIT | MSG_NOSIGNAL);
      if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
      if (count < 0) return close();
      written_ += std::size_t(count);
      waiting_ -= std::size_t(count);
    }
    if (written_ < piece.bytes.size()) {
      if (piece.perWrite) return;  // the next part goes in the loop's next turn
      continue;
    }
    const Then then = piece.then;
    output_.pop_front();
    written_ = 0;
    finish(then);
  }
}

void Connection::finish(Then then) {
  if (then == Then::goOn) return;
  if (then == Then::reset) {
    const linger atOnce{1, 0};
    setsockopt(socket_, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
  }
  close();
}

}  // namespace market
