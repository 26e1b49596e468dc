/*
 * Runs the event thread and hands finished work to the working threads. `run` waits for the
 * system's events and passes each to its socket's context, which may queue itself through `ready`.
 * In `next`, working threads take packets first, then finished records, and otherwise let a ready
 * context do its socket calls, whose results land in the same queues. One lock guards these queues
 * and is never held while a context is called. `start` must succeed before the engine is used, and
 * `stop` ends only the event thread.
 */
#include "net/socket_engine.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <system_error>
#include <utility>

#include "net/socket_context.h"

namespace {

constexpr int kAcceptPause = 50;  // before the next try, when the system had no descriptor left

}  // namespace

std::unique_ptr<CIocpInst> IocpCreate(uint32_t* error) {
  auto events = std::make_shared<SocketEvents>();
  const bool started = events->start();
  if (error) *error = started ? 0 : sock_error::noEngine;
  // When starting failed, the last reference goes here, and the destructor closes whatever
  // descriptors were made.
  return started ? std::unique_ptr<CIocpInst>(new CIocpInst(std::move(events))) : nullptr;
}

CIocpInst::CIocpInst(std::shared_ptr<SocketEvents> events) : events_(std::move(events)) {}

// Bound sockets share the queues and can outlive the engine; `stopped` then makes their posts
// fail.
CIocpInst::~CIocpInst() { events_->stop(); }

IocpCompletion CIocpInst::GetQueuedCompletionStatus(int ms) { return events_->next(ms); }

void CIocpInst::PostCompletionKey(uint32_t value, void* key) { events_->postPacket(value, key); }

void CIocpInst::PostOverlapped(IocpOverlapped& record, uint32_t value, void* key) {
  record.key = key;
  record.success = true;
  record.bytes = value;
  record.error = 0;
  events_->completed(record);
}

uint32_t IocpBindSocket(int socket, CIocpInst& engine, void* key) {
  const auto context = CSockCntxsMapper::instance().GetCntxRef(socket);
  return context ? context->bind(engine.events_, key) : sock_error::invalidSocket;
}

SocketEvents::~SocketEvents() {
  // The thread must have ended before the descriptors it waits on are closed.
  stop();
  if (epoll_ >= 0) close(epoll_);
  if (wake_ >= 0) close(wake_);
}

bool SocketEvents::start() {
  epoll_ = epoll_create1(EPOLL_CLOEXEC);
  wake_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  // The zeroed data marks the wake-up, as no socket has number 0.
  epoll_event event = {};
  event.events = EPOLLIN;
  if (epoll_ < 0 || wake_ < 0 || epoll_ctl(epoll_, EPOLL_CTL_ADD, wake_, &event) != 0) return false;
  try {
    thread_ = std::thread([this] { run(); });
  } catch (const std::system_error&) {
    return false;
  }
  return true;
}

void SocketEvents::stop() {
  // Set before the wake-up, so that the thread sees it when it checks its loop. Later calls find
  // no thread to join and return.
  stopped_ = true;
  if (!thread_.joinable()) return;
  wakeEventThread();
  thread_.join();
}

void SocketEvents::wakeEventThread() {
  const uint64_t one = 1;
  [[maybe_unused]] const auto written = write(wake_, &one, sizeof one);  // fails only when it's signalled already
}

// Event data is the socket's number; 0 is the wake-up.
void SocketEvents::run() {
  std::array<epoll_event, 256> events;
  bool retry = false;
  while (!stopped_) {
    // After a wake-up for accepts, this wait is the pause: at most 50 ms, less when another event
    // comes. If it fails, `count` is -1 and no event is read.
    const int count = epoll_wait(epoll_, events.data(), int(events.size()), retry ? kAcceptPause : -1);
    if (retry) retryAccepts();
    retry = false;
    for (int i = 0; i < count; ++i) {
      if (events[i].data.u64 == 0) {
        uint64_t signals;
        // Reading sets the counter back to 0; otherwise the next wait would return at once, again
        // and again.
        retry = read(wake_, &signals, sizeof signals) > 0;
      } else if (const auto context = CSockCntxsMapper::instance().GetCntxRef(int(events[i].data.u64))) {
        context->onEvents(events[i].events);
      }
    }
  }
}

bool SocketEvents::watch(int descriptor, int socket) {
  epoll_event event = {};
  // One registration serves both directions for good. EPOLLET reports changes only, beginning with
  // the state at the time of adding.
  event.events = EPOLLIN | EPOLLOUT | EPOLLRDHUP | EPOLLET;
  event.data.u64 = uint64_t(socket);
  return !stopped_ && epoll_ctl(epoll_, EPOLL_CTL_ADD, descriptor, &event) == 0;
}

void SocketEvents::retryAccept(int socket) {
  {
    const std::lock_guard guard(lock_);
    acceptsToRetry_.push_back(socket);
  }
  wakeEventThread();
}

void SocketEvents::retryAccepts() {
  std::vector<int> sockets;
  {
    const std::lock_guard guard(lock_);
    sockets.swap(acceptsToRetry_);
  }
  // The list was swapped out so that the lock is free here: `onEvents` takes the context's lock,
  // under which `retryAccept` takes this one. The made-up EPOLLIN sends the context back to a
  // working thread.
  for (const int socket : sockets)
    if (const auto context = CSockCntxsMapper::instance().GetCntxRef(socket)) context->onEvents(EPOLLIN);
}

void SocketEvents::postPacket(uint32_t value, void* key) {
  {
    const std::lock_guard guard(lock_);
    packets_.push_back({value, key});
  }
  filled_.notify_one();
}

void SocketEvents::completed(IocpOverlapped& record, bool wake) {
  {
    const std::lock_guard guard(lock_);
    done_.push_back(&record);
  }
  if (wake) filled_.notify_one();
}

void SocketEvents::ready(std::weak_ptr<SockCntx> context) {
  {
    const std::lock_guard guard(lock_);
    ready_.push_back(std::move(context));
  }
  filled_.notify_one();
}

IocpCompletion SocketEvents::next(int ms) {
  // Fixed once, so that serving ready sockets that finish nothing doesn't lengthen the wait. A
  // negative `ms` never uses it.
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(std::max(ms, 0));
  const auto filled = [this] { return !packets_.empty() || !done_.empty() || !ready_.empty(); };
  std::unique_lock lock(lock_);
  for (;;) {
    if (!packets_.empty()) {
      const Packet packet = packets_.front();
      packets_.pop_front();
      return {.success = true, .bytes = packet.value, .key = packet.key};
    }
    if (!done_.empty()) {
      IocpOverlapped& record = *done_.front();
      done_.pop_front();
      // `onReady` adds records without waking anyone. If it finished three, this thread takes one
      // and wakes a second, which in turn wakes a third.
      if (!done_.empty()) filled_.notify_one();
      return {&record, record.success, record.bytes, record.key, record.error};
    }
    if (!ready_.empty()) {
      const std::weak_ptr<SockCntx> next = std::move(ready_.front());
      ready_.pop_front();
      // `onReady` takes the context's lock and then, in `completed`, this one; holding it here
      // would deadlock.
      lock.unlock();
      if (const auto context = next.lock()) context->onReady();
      lock.lock();
      // Starts over, since the record may be in `done_` now, or another thread may have taken it.
      continue;
    }
    if (ms < 0)
      filled_.wait(lock, filled);
    else if (!filled_.wait_until(lock, deadline, filled))
      return {.error = sock_error::timeout};
  }
}
