// Sockets, and the engine that completes their operations.
//
// An operation (connect, accept, send, receive) is posted with a record that belongs to the caller. The
// engine's event thread only notes which sockets became ready; the owner's working threads wait in
// `GetQueuedCompletionStatus`, carry out there what became possible, and get one finished record at a time:
//
//   auto engine = IocpCreate();
//   const int socket = SockCreate(AF_INET, true);
//   IocpBindSocket(socket, *engine, key);
//   SockConnectAsync(socket, address, port, record);     // any thread
//   IocpCompletion done = engine->GetQueuedCompletionStatus(-1);  // working threads; done.record == &record
//
// Every posted record comes back exactly once: finished, failed, or with `socketClosed` when the socket was
// closed; only `SockCancelAsync` takes one back before. Records of one direction of a socket come back in the
// order in which they were posted.
//
// A socket's number is never given to another socket, so a late call on a closed one fails and can't reach a
// stranger's connection. All operations may be called from any thread.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "foundation/address/ip_address.h"

// Errors are 0 for none, one of these, or the system's error number.
namespace sock_error {
constexpr uint32_t timeout = 17001;         // nothing completed in time
constexpr uint32_t invalidSocket = 17002;   // closed, unknown, not bound to an engine, or not connected yet
constexpr uint32_t wouldBlock = 17004;      // would block, is in progress or was interrupted
constexpr uint32_t peerClosed = 17005;      // a plain receive found the end of the stream
constexpr uint32_t connectionLost = 17007;  // the other side closed while an answer was awaited
constexpr uint32_t socketClosed = 17008;    // the socket was closed with the operation pending
constexpr uint32_t unresolved = 17009;      // a host name that leads to no address
constexpr uint32_t timedOut = 17010;        // a connection, a send or an answer took too long
constexpr uint32_t noEngine = 17013;        // the system has no descriptor or thread left for an engine
}  // namespace sock_error

// One posted operation. Derive from it to keep more with it, and keep it where it is until it came back.
struct IocpOverlapped {
  void* key = nullptr;  // of the socket, or of the posted record
  bool success = false;
  uint32_t bytes = 0;  // transferred; a receive with success and 0 bytes is the end of the stream
  uint32_t error = 0;
  int accepted = -1;  // the new socket of an accept; whoever takes the record closes it

 private:
  friend class SockCntx;
  enum class Operation { connect, accept, send, receive };
  Operation operation_ = Operation::connect;
  void* data_ = nullptr;
  uint32_t length_ = 0;
};

// What a working thread gets.
struct IocpCompletion {
  IocpOverlapped* record = nullptr;  // null for a packet, or when nothing came
  bool success = false;
  uint32_t bytes = 0;  // of the record, or the value of a packet
  void* key = nullptr;
  uint32_t error = 0;  // `timeout` when nothing came

  bool isPacket() const { return success && !record; }
};

class CIocpInst {
 public:
  // Waits up to `ms` milliseconds (-1: no limit). Packets come before finished records.
  IocpCompletion GetQueuedCompletionStatus(int ms);

  // A packet without a record. By custom, value 0 and no key tell one working thread to leave.
  void PostCompletionKey(uint32_t value, void* key);
  // A record that comes back as finished, with these values.
  void PostOverlapped(IocpOverlapped& record, uint32_t value, void* key);

  // The working threads have left before. Sockets that are still bound fail their next operation.
  ~CIocpInst();
  CIocpInst(const CIocpInst&) = delete;
  CIocpInst& operator=(const CIocpInst&) = delete;

 private:
  friend std::unique_ptr<CIocpInst> IocpCreate(uint32_t* error);
  friend uint32_t IocpBindSocket(int socket, CIocpInst& engine, void* key);
  explicit CIocpInst(std::shared_ptr<class SocketEvents> events);

  const std::shared_ptr<SocketEvents> events_;
};

// An engine with its event thread; null with `noEngine`.
std::unique_ptr<CIocpInst> IocpCreate(uint32_t* error = nullptr);
// To be done once, before the first operation is posted; `key` comes back with every completion.
uint32_t IocpBindSocket(int socket, CIocpInst& engine, void* key);

// --- sockets ---

// A TCP (or UDP) socket; -1 with the error.
int SockCreate(int family, bool stream, uint32_t* error = nullptr);
// Ends everything that is pending on the socket, also blocked calls of other threads.
void SockClose(int socket);
// Ends the connection in both directions; the socket stays open.
void SockShutdown(int socket);

enum class SockOption {
  reuseAddress,
  noDelay,
  resetOnClose,  // closing doesn't wait for unsent data
  sendBuffer,    // both sizes are left to the system, which tunes them by itself
  receiveBuffer,
};
uint32_t SockSetOpt(int socket, SockOption option, int value);
uint32_t SockSetNonBlocking(int socket, bool on);
uint32_t SockBind(int socket, const IPADDR& address, uint16_t port);
uint32_t SockListen(int socket);

struct SockAddrs {
  IPADDR local, peer;
  uint16_t localPort = 0, peerPort = 0;
};
SockAddrs SockGetAddrs(int socket);

// --- plain calls: they wait when the socket isn't non-blocking ---

struct SockCount {
  int bytes = -1;  // -1 with an error
  uint32_t error = 0;
};
uint32_t SockConnect(int socket, const IPADDR& address, uint16_t port);
SockCount SockSend(int socket, const void* data, size_t length);
SockCount SockRecv(int socket, void* buffer, size_t size);
// The outcome of a connect that was in progress.
uint32_t SockConnectResult(int socket);
// Waits until the socket can be read, or written, for at most `ms` milliseconds (-1: no limit): 0, `wouldBlock`
// when the time passed, or an error.
enum class SockReady { read, write };
uint32_t SockWait(int socket, SockReady what, int ms);

// --- operations that complete later: 0 when the record is posted, otherwise it won't come back ---

uint32_t SockConnectAsync(int socket, const IPADDR& address, uint16_t port, IocpOverlapped& record);
// Takes one connection of a listening socket. It is non-blocking and not bound to an engine yet.
uint32_t SockAcceptAsync(int listening, IocpOverlapped& record);
// May send less than the whole; the caller posts the rest.
uint32_t SockSendAsync(int socket, const void* data, uint32_t length, IocpOverlapped& record);
uint32_t SockRecvAsync(int socket, void* buffer, uint32_t size, IocpOverlapped& record);
// True when the record was still pending and is the caller's again; false when it comes back, or came.
bool SockCancelAsync(int socket, IocpOverlapped& record);
