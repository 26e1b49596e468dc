// The inside of the socket engine: one context for every open socket, the table that finds it by its number,
// and the queues of an engine.
//
// Locks: under a context's lock its engine's or the table's may be taken, never the other way round.
// A context's lock is held during its non-blocking socket calls, so that "not ready any more" and a new event
// from the system can't overtake each other.
#pragma once

#include <sys/socket.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "net/socket_engine.h"

class SockCntx;

// The queues of one engine and the thread that waits for the system's events.
class SocketEvents {
 public:
  SocketEvents() = default;
  ~SocketEvents();
  bool start();
  void stop();
  bool stopped() const { return stopped_; }

  IocpCompletion next(int ms);
  void postPacket(uint32_t value, void* key);
  // With `wake`, a waiting thread is told; without, the caller takes the record itself.
  void completed(IocpOverlapped& record, bool wake = true);
  void ready(std::weak_ptr<SockCntx> context);

  bool watch(int descriptor, int socket);
  void retryAccept(int socket);

 private:
  struct Packet {
    uint32_t value;
    void* key;
  };

  void run();
  void wakeEventThread();
  void retryAccepts();

  int epoll_ = -1;
  int wake_ = -1;
  std::atomic<bool> stopped_ = false;
  std::thread thread_;

  std::mutex lock_;  // guards what follows
  std::condition_variable filled_;
  std::deque<Packet> packets_;
  std::deque<IocpOverlapped*> done_;
  std::deque<std::weak_ptr<SockCntx>> ready_;
  std::vector<int> acceptsToRetry_;
};

// One open socket. The descriptor is closed with the last reference, never while a call still uses it.
class SockCntx : public std::enable_shared_from_this<SockCntx> {
 public:
  SockCntx(int descriptor, int family, bool stream, bool connected)
      : descriptor(descriptor), family(family), stream_(stream), open_(connected) {}
  ~SockCntx();

  const int descriptor;
  const int family;

  void setNumber(int number) { number_ = number; }  // before others can see it
  uint32_t bind(std::shared_ptr<SocketEvents> events, void* key);
  void opened();  // connected or listening by a plain call
  void close();

  uint32_t connect(const sockaddr* address, socklen_t length, IocpOverlapped& record);
  uint32_t accept(IocpOverlapped& record);
  uint32_t send(const void* data, uint32_t length, IocpOverlapped& record);
  uint32_t receive(void* buffer, uint32_t size, IocpOverlapped& record);
  bool cancel(IocpOverlapped& record);

  void onEvents(uint32_t events);  // on the event thread
  void onReady();                  // on a working thread

 private:
  using Operation = IocpOverlapped::Operation;

  uint32_t post(Operation operation, void* data, uint32_t length, IocpOverlapped& record);
  void progress(bool wake);
  bool perform(IocpOverlapped& record);  // false when it has to wait for the next event
  bool finishConnect(IocpOverlapped& record);
  bool finishAccept(IocpOverlapped& record);
  bool finishSend(IocpOverlapped& record);
  bool finishReceive(IocpOverlapped& record);

  const bool stream_;
  int number_ = -1;
  std::mutex lock_;  // guards what follows
  std::shared_ptr<SocketEvents> events_;
  void* key_ = nullptr;
  bool open_;  // connected, connecting or listening; until then the system reports every socket as ready
  bool watched_ = false;
  bool closed_ = false;
  bool queued_ = false;  // waits for a working thread
  bool readable_ = false, writable_ = false;
  bool peerClosed_ = false;
  std::deque<IocpOverlapped*> incoming_;  // accepts and receives
  std::deque<IocpOverlapped*> outgoing_;  // the connect, then sends
};

// Every open socket of the process by its number.
class CSockCntxsMapper {
 public:
  static CSockCntxsMapper& instance();

  int AddSocket(std::shared_ptr<SockCntx> context);
  std::shared_ptr<SockCntx> GetCntxRef(int socket);
  std::shared_ptr<SockCntx> RemoveSocket(int socket);

 private:
  std::mutex lock_;
  std::unordered_map<int, std::shared_ptr<SockCntx>> contexts_;
  int last_ = 0;
};
