/*
 * Carries out posted socket operations as far as the system allows without waiting. `post` puts a
 * record into the queue of its direction and tries it at once; what can't finish stays there until
 * `onEvents` notes that the socket is ready and passes the context to the engine, where a working
 * thread calls `onReady`. Finished records go to the engine's queue. The ready flags are
 * remembered between events, because the system announces only changes. A socket must be bound to
 * an engine and opened, by a plain call or by `connect`, before anything else can be posted.
 */
#include "net/socket_context.h"

#include <sys/epoll.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <utility>

CSockCntxsMapper& CSockCntxsMapper::instance() {
  // Never destroyed: a thread that hangs in the system's resolver may still ask it while the program ends.
  static CSockCntxsMapper& table = *new CSockCntxsMapper;
  return table;
}

int CSockCntxsMapper::AddSocket(std::shared_ptr<SockCntx> context) {
  const std::lock_guard guard(lock_);
  // Counts from 1, so 0 stays free for the event thread's wake-up. After INT_MAX it starts at 1
  // again and passes over numbers still in use.
  do last_ = last_ == INT_MAX ? 1 : last_ + 1;
  while (contexts_.contains(last_));
  // Set without the context's lock, so it has to be done before the table shows the context to
  // others.
  context->setNumber(last_);
  contexts_.emplace(last_, std::move(context));
  return last_;
}

std::shared_ptr<SockCntx> CSockCntxsMapper::GetCntxRef(int socket) {
  const std::lock_guard guard(lock_);
  const auto found = contexts_.find(socket);
  return found == contexts_.end() ? nullptr : found->second;
}

std::shared_ptr<SockCntx> CSockCntxsMapper::RemoveSocket(int socket) {
  const std::lock_guard guard(lock_);
  const auto node = contexts_.extract(socket);
  return node ? node.mapped() : nullptr;
}

SockCntx::~SockCntx() { ::close(descriptor); }

uint32_t SockCntx::bind(std::shared_ptr<SocketEvents> events, void* key) {
  const std::lock_guard guard(lock_);
  // The engine can't be changed once it is set, which lets `onEvents` use `events_` after it has
  // let go of the lock.
  if (events_ || closed_) return sock_error::invalidSocket;
  events_ = std::move(events);
  key_ = key;
  return 0;
}

void SockCntx::opened() {
  const std::lock_guard guard(lock_);
  open_ = true;
}

void SockCntx::close() {
  const std::lock_guard guard(lock_);
  closed_ = true;
  ::shutdown(descriptor, SHUT_RDWR);
  for (auto* const list : {&outgoing_, &incoming_}) {
    for (IocpOverlapped* const record : *list) {
      // `success` is still false from `post`, so the error is all that is missing.
      record->error = sock_error::socketClosed;
      events_->completed(*record);
    }
    list->clear();
  }
}

uint32_t SockCntx::connect(const sockaddr* address, socklen_t length, IocpOverlapped& record) {
  {
    const std::lock_guard guard(lock_);
    if (!events_ || closed_ || open_) return sock_error::invalidSocket;
    if (::connect(descriptor, address, length) != 0 && errno != EINPROGRESS) return uint32_t(errno);
    open_ = true;
  }
  // Outside the block above, because `post` takes the same lock, which isn't recursive. A connect
  // that succeeded at once also goes this way and is reported when the socket is found writable.
  return post(Operation::connect, nullptr, 0, record);
}

uint32_t SockCntx::accept(IocpOverlapped& record) { return post(Operation::accept, nullptr, 0, record); }

uint32_t SockCntx::send(const void* data, uint32_t length, IocpOverlapped& record) {
  return post(Operation::send, const_cast<void*>(data), length, record);
}

uint32_t SockCntx::receive(void* buffer, uint32_t size, IocpOverlapped& record) {
  return post(Operation::receive, buffer, size, record);
}

uint32_t SockCntx::post(Operation operation, void* data, uint32_t length, IocpOverlapped& record) {
  const std::lock_guard guard(lock_);
  // Every refusal comes before the record is touched or queued, so a record with an error returned
  // never comes back.
  if (!events_ || events_->stopped() || closed_ || !open_) return sock_error::invalidSocket;
  if (!watched_ && !events_->watch(descriptor, number_)) return sock_error::invalidSocket;
  watched_ = true;

  record.key = key_;
  record.success = false;
  record.bytes = 0;
  record.error = 0;
  record.accepted = -1;
  record.operation_ = operation;
  record.data_ = data;
  record.length_ = length;
  const bool comesIn = operation == Operation::accept || operation == Operation::receive;
  (comesIn ? incoming_ : outgoing_).push_back(&record);
  // Needed even without a new event: the socket may have been found ready earlier, and that isn't
  // announced again. The record can therefore reach a working thread before `post` returns.
  progress(true);
  return 0;
}

bool SockCntx::cancel(IocpOverlapped& record) {
  const std::lock_guard guard(lock_);
  // `progress` takes a record out under this same lock before it reports it, so none is both
  // cancelled and completed.
  return std::erase(incoming_, &record) + std::erase(outgoing_, &record) > 0;
}

void SockCntx::onEvents(uint32_t events) {
  std::unique_lock guard(lock_);
  const bool broken = events & (EPOLLERR | EPOLLHUP);
  peerClosed_ = peerClosed_ || broken || (events & EPOLLRDHUP);
  readable_ = readable_ || broken || (events & (EPOLLIN | EPOLLRDHUP));
  writable_ = writable_ || broken || (events & EPOLLOUT);
  const bool canWork = (readable_ && !incoming_.empty()) || (writable_ && !outgoing_.empty());
  // One entry in the engine's queue is enough: if EPOLLOUT follows EPOLLIN before a thread came,
  // `onReady` finds both flags set and serves both directions.
  if (queued_ || !canWork) return;
  queued_ = true;
  guard.unlock();  // or the thread that this wakes would sleep again at once
  events_->ready(weak_from_this());
}

void SockCntx::onReady() {
  const std::lock_guard guard(lock_);
  // Cleared under the lock, so an event that arrives during the work queues the context anew
  // afterwards.
  queued_ = false;
  progress(false);
}

void SockCntx::progress(bool wake) {
  for (auto* const list : {&outgoing_, &incoming_}) {
    while (!list->empty() && perform(*list->front())) {
      IocpOverlapped& record = *list->front();
      // Taken out before it is reported, since its owner may reuse or free it from then on. A
      // record that can't finish stops its queue, which keeps the order.
      list->pop_front();
      events_->completed(record, wake);
    }
  }
}

bool SockCntx::perform(IocpOverlapped& record) {
  switch (record.operation_) {
    case Operation::connect: return writable_ && finishConnect(record);
    case Operation::send: return writable_ && finishSend(record);
    case Operation::accept: return readable_ && finishAccept(record);
    case Operation::receive: return readable_ && finishReceive(record);
  }
  return false;
}

bool SockCntx::finishConnect(IocpOverlapped& record) {
  int error = 0;
  socklen_t length = sizeof error;
  if (getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &length) != 0) error = errno;
  record.error = uint32_t(error);
  record.success = error == 0;
  return true;
}

bool SockCntx::finishSend(IocpOverlapped& record) {
  const ssize_t sent = ::send(descriptor, record.data_, record.length_, MSG_NOSIGNAL | MSG_DONTWAIT);
  if (sent < 0 && (errno == EAGAIN || errno == EINTR)) {
    // Only EAGAIN clears the flag, as only then will the system announce the socket again; after
    // EINTR it's tried once more. A partial send is finished: 600 of 1000 bytes gives success with
    // `bytes` 600.
    writable_ = errno == EINTR;
    return writable_ && finishSend(record);
  }
  record.success = sent >= 0;
  record.bytes = uint32_t(std::max<ssize_t>(sent, 0));
  record.error = sent < 0 ? uint32_t(errno) : 0;
  return true;
}

bool SockCntx::finishReceive(IocpOverlapped& record) {
  const ssize_t received = ::recv(descriptor, record.data_, record.length_, MSG_DONTWAIT);
  if (received < 0 && (errno == EAGAIN || errno == EINTR)) {
    readable_ = errno == EINTR;
    return readable_ && finishReceive(record);
  }
  record.success = received >= 0;
  record.bytes = uint32_t(std::max<ssize_t>(received, 0));
  // The flag survives a short read in two cases: a datagram says nothing about the next one, and
  // after the peer closed no new event might come to let a receive find the end.
  record.error = received < 0 ? uint32_t(errno) : 0;
  // A read that doesn't fill the buffer has drained the socket; further bytes are announced by a new event.
  if (stream_ && record.bytes < record.length_ && !peerClosed_) readable_ = false;
  return true;
}

bool SockCntx::finishAccept(IocpOverlapped& record) {
  for (;;) {
    const int accepted = accept4(descriptor, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (accepted >= 0) {
      auto context = std::make_shared<SockCntx>(accepted, family, true, true);
      record.accepted = CSockCntxsMapper::instance().AddSocket(std::move(context));
      record.success = true;
      return true;
    }
    if (errno == EINTR || errno == ECONNABORTED) continue;
    readable_ = false;
    if (errno == EAGAIN) return false;
    // The connection still waits in the system's queue and brings no new event, so the engine has
    // to try again later. The record keeps its place.
    if (errno == EMFILE || errno == ENFILE || errno == ENOBUFS || errno == ENOMEM) {
      events_->retryAccept(number_);
      return false;
    }
    record.error = uint32_t(errno);
    return true;
  }
}
