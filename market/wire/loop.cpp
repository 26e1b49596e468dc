/*
 * Drives all sockets from one thread around `poll`. A turn collects what to watch, sleeps until
 * something is ready or due, then runs posted tasks, serves connections, accepts new ones, ticks
 * the handler and drops what has closed. Connections are freed only in that last step or with the
 * loop itself, so the pointers gathered at the start of a turn hold to its end. Other threads hand
 * in work through a locked task list and an eventfd that wakes the poll.
 */
#include "market/wire/loop.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <utility>

namespace market {
namespace {

constexpr auto longestSilence = std::chrono::seconds(120);
constexpr int mostUnaccepted = 128;

// A socket bound to a port of 127.0.0.1; -1 when somebody listens there.
int boundSocket(std::uint16_t port) {
  const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int on = 1;
  // Lets `listen` bind a number that its first socket still holds, and a restarted market bind one
  // whose old connections linger in TIME_WAIT.
  setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  address.sin_port = htons(port);
  if (bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return socket;
  ::close(socket);
  return -1;
}

std::uint16_t portOf(int socket) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  return ntohs(address.sin_port);
}

int millisecondsUntil(Loop::Time time, Loop::Time now) {
  if (time <= now) return 0;
  // The cap comes before the conversion, because Time::max() in milliseconds wouldn't fit an int.
  const auto left = std::min<Loop::Time::duration>(time - now, std::chrono::seconds(10));
  // Rounds up: 0.3 ms left gives 1, where 0 would make the loop spin until the time has come.
  return int(std::chrono::ceil<std::chrono::milliseconds>(left).count());
}

}  // namespace

Loop::Loop(Handler& handler) : handler_(handler), wake_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {}

Loop::~Loop() {
  // Closes the sockets without calling the handler's `closed`.
  connections_.clear();
  for (const Listener& listener : listeners_) ::close(listener.socket);
  ::close(wake_);
}

std::uint16_t Loop::listen(std::uint16_t port) {
  // A port that the system chose is released as soon as nobody listens, but one that was bound by number stays ours. So
  // let the system choose, then bind that number.
  const int chosen = port ? -1 : boundSocket(0);
  if (chosen >= 0) port = portOf(chosen);
  const int socket = boundSocket(port);
  // The first socket goes only now, so that it holds the number until the second has been bound.
  if (chosen >= 0) ::close(chosen);
  if (socket < 0 || ::listen(socket, mostUnaccepted) != 0) {
    if (socket >= 0) ::close(socket);
    throw PortTaken(port);
  }
  // The position is the listener's index for `refuse` and Connection::listener(), so entries must
  // keep their order.
  listeners_.push_back({socket, false});
  return port;
}

void Loop::refuse(std::size_t index, bool refused) {
  Listener& listener = listeners_.at(index);
  if (std::exchange(listener.refused, refused) == refused) return;
  // On Linux a shutdown ends listening but keeps the port bound, so clients are refused and a
  // later `listen` on the same socket takes up again.
  if (refused)
    shutdown(listener.socket, SHUT_RD);
  else
    ::listen(listener.socket, mostUnaccepted);
}

void Loop::run() {
  while (!stopped_) turn();
}

void Loop::post(std::function<void()> task) {
  {
    const std::lock_guard guard(lock_);
    tasks_.push_back(std::move(task));
  }
  // The task is already in the list, so the woken thread finds it. The counter adds up, and
  // several posts may cost only one wake.
  const std::uint64_t one = 1;
  while (write(wake_, &one, sizeof one) < 0 && errno == EINTR) {
  }
}

void Loop::stop() {
  // Going through a task keeps `stopped_` on the loop's thread, where it needs no lock, and wakes
  // a sleeping poll. The current turn still runs to its end.
  post([this] { stopped_ = true; });
}

void Loop::turn() {
  std::vector<pollfd> sockets{{wake_, POLLIN, 0}};
  // A refused listener keeps its place with -1, which `poll` skips, because results are found by
  // position: the wake first, then listeners, then connections. With two listeners the first
  // connection is at 3.
  for (const Listener& listener : listeners_) sockets.push_back({listener.refused ? -1 : listener.socket, POLLIN, 0});
  std::vector<Connection*> served;
  const Time before = std::chrono::steady_clock::now();
  for (const auto& [id, connection] : connections_) {
    const int events = (connection->wantsToRead() ? POLLIN : 0) | (connection->wantsToWrite(before) ? POLLOUT : 0);
    sockets.push_back({connection->socket(), short(events), 0});
    served.push_back(connection.get());
  }
  waitFor(sockets);

  const Time now = std::chrono::steady_clock::now();
  if (sockets[0].revents) runTasks();
  for (std::size_t i = 0; i < served.size(); ++i) serve(*served[i], sockets[1 + listeners_.size() + i].revents, now);
  for (std::size_t i = 0; i < listeners_.size(); ++i)
    if (sockets[1 + i].revents & POLLIN) accept(i);
  if (handler_.nextTick() <= now) handler_.tick(now);
  dropClosed(now);
}

void Loop::waitFor(std::vector<pollfd>& sockets) {
  Time next = handler_.nextTick();
  const Time now = std::chrono::steady_clock::now();
  // A connection whose piece is already due sets no deadline: the timeout would be 0, and the loop
  // would spin while the client's socket is full. The others count with the time of their next
  // piece.
  for (const auto& [id, connection] : connections_)
    if (!connection->wantsToWrite(now)) next = std::min(next, connection->nextWrite());
  poll(sockets.data(), sockets.size(), millisecondsUntil(next, now));
}

void Loop::runTasks() {
  // Reading sets the counter back to zero; otherwise each poll would return at once.
  std::uint64_t count = 0;
  while (read(wake_, &count, sizeof count) < 0 && errno == EINTR) {
  }
  std::vector<std::function<void()>> tasks;
  {
    const std::lock_guard guard(lock_);
    // Tasks are taken under the lock but run without it, so a task may itself post; that one runs
    // in the next turn.
    tasks.swap(tasks_);
  }
  for (const auto& task : tasks) task();
}

void Loop::accept(std::size_t index) {
  // Empties the queue: the listener doesn't block, so the call fails once nobody is left.
  while (true) {
    const int socket = accept4(listeners_[index].socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (socket < 0) return;
    const int id = ++lastId_;
    connections_.emplace(id, std::make_unique<Connection>(socket, id, index));
  }
}

void Loop::serve(Connection& connection, short events, Time now) {
  if (events & (POLLIN | POLLHUP | POLLERR) && connection.wantsToRead()) {
    connection.read(now);
    // Requests that arrived before the client closed are still answered, even if nobody reads the answers.
    if (!connection.input().empty()) handler_.received(connection);
  } else if (events & (POLLHUP | POLLERR)) {
    // `poll` reports a hang-up even when no events were asked for, so a connection that no longer
    // reads would wake every turn if it stayed open.
    connection.close();
  }
  // Tried without waiting for POLLOUT, so answers queued just now can leave in this turn.
  connection.write(now);
}

void Loop::dropClosed(Time now) {
  for (auto at = connections_.begin(); at != connections_.end();) {
    Connection& connection = *at->second;
    // Only arriving bytes count as life: a client silent for over 120 seconds is dropped even if
    // answers still wait.
    if (now - connection.lastRead() > longestSilence) connection.close();
    if (connection.isOpen()) {
      ++at;
      continue;
    }
    // Told before the erase, while the connection and its socket still exist.
    handler_.closed(connection);
    at = connections_.erase(at);
  }
}

}  // namespace market
