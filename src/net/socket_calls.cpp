// The socket operations over the contexts of the engine: each finds its socket by number and keeps it open
// for as long as the call lasts.
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <cerrno>

#include "net/socket_context.h"

namespace {

// These three codes mean "try again" and not a broken socket, so callers test for one value.
// Others keep the system's number, as ECONNREFUSED does, and 0 stays 0.
uint32_t errorOf(int systemError) {
  const bool later = systemError == EAGAIN || systemError == EINPROGRESS || systemError == EINTR;
  return later ? sock_error::wouldBlock : uint32_t(systemError);
}

uint32_t resultOf(int call) { return call == 0 ? 0 : errorOf(errno); }

// What `call` gives for the socket's context, or `invalidSocket`.
template <class Call>
uint32_t with(int socket, Call call) {
  // This reference outlives `call`: when another thread closes the socket meanwhile, the table
  // forgets it, but the descriptor stays open until the call is done. The context's lock isn't
  // taken here, so a call that waits doesn't block `close`.
  const auto context = CSockCntxsMapper::instance().GetCntxRef(socket);
  return context ? call(*context) : sock_error::invalidSocket;
}

}  // namespace

int SockCreate(int family, bool stream, uint32_t* error) {
  if (error) *error = 0;
  if (family == 0) family = AF_INET;
  const int descriptor = ::socket(family, (stream ? SOCK_STREAM : SOCK_DGRAM) | SOCK_CLOEXEC, 0);
  if (descriptor < 0) {
    if (error) *error = errorOf(errno);
    return -1;
  }
  // The caller gets the table's number, not the descriptor, which now belongs to the context. A
  // datagram socket counts as open at once, since it needs no connect.
  return CSockCntxsMapper::instance().AddSocket(std::make_shared<SockCntx>(descriptor, family, stream, !stream));
}

void SockClose(int socket) {
  // It leaves the table first, so no later call finds it; then `close` hands back what is pending.
  // A second close of the same number does nothing.
  if (const auto context = CSockCntxsMapper::instance().RemoveSocket(socket)) context->close();
}

void SockShutdown(int socket) {
  with(socket, [](SockCntx& context) { return resultOf(::shutdown(context.descriptor, SHUT_RDWR)); });
}

uint32_t SockSetOpt(int socket, SockOption option, int value) {
  return with(socket, [&](SockCntx& context) -> uint32_t {
    // Linger that is on with zero seconds makes closing drop unsent data and reset the connection;
    // a `value` of 0 turns it off.
    const linger reset = {.l_onoff = value != 0, .l_linger = 0};
    switch (option) {
      case SockOption::reuseAddress:
        return resultOf(setsockopt(context.descriptor, SOL_SOCKET, SO_REUSEADDR, &value, sizeof value));
      case SockOption::noDelay:
        return resultOf(setsockopt(context.descriptor, IPPROTO_TCP, TCP_NODELAY, &value, sizeof value));
      case SockOption::resetOnClose:
        return resultOf(setsockopt(context.descriptor, SOL_SOCKET, SO_LINGER, &reset, sizeof reset));
      case SockOption::sendBuffer:
      case SockOption::receiveBuffer: return 0;
    }
    return EINVAL;
  });
}

uint32_t SockSetNonBlocking(int socket, bool on) {
  return with(socket, [&](SockCntx& context) {
    int value = on;
    return resultOf(ioctl(context.descriptor, FIONBIO, &value));
  });
}

uint32_t SockBind(int socket, const IPADDR& address, uint16_t port) {
  return with(socket, [&](SockCntx& context) {
    sockaddr_storage system;
    const socklen_t length = clibIPToSockAddr(address, port, context.family, system);
    return resultOf(::bind(context.descriptor, reinterpret_cast<const sockaddr*>(&system), length));
  });
}

uint32_t SockListen(int socket) {
  return with(socket, [&](SockCntx& context) {
    int on = 1;  // accepting must not wait under the context's lock
    if (ioctl(context.descriptor, FIONBIO, &on) != 0 || ::listen(context.descriptor, 128) != 0) return errorOf(errno);
    // Only now may accepts be posted: `post` refuses a socket that isn't open.
    context.opened();
    return 0u;
  });
}

SockAddrs SockGetAddrs(int socket) {
  SockAddrs result;
  const auto read = [](auto call, int descriptor, IPADDR& address, uint16_t& port) {
    sockaddr_storage system = {};
    socklen_t length = sizeof system;
    auto* const plain = reinterpret_cast<sockaddr*>(&system);
    // A failed call leaves the address and port as they were, so a socket that isn't connected
    // gives its local side and peer port 0.
    if (call(descriptor, plain, &length) != 0) return;
    address = clibSockAddrToIP(plain);
    port = clibGetSockAddrPort(plain);
  };
  with(socket, [&](SockCntx& context) {
    read(getsockname, context.descriptor, result.local, result.localPort);
    read(getpeername, context.descriptor, result.peer, result.peerPort);
    return 0u;
  });
  return result;
}

uint32_t SockConnect(int socket, const IPADDR& address, uint16_t port) {
  return with(socket, [&](SockCntx& context) {
    sockaddr_storage system;
    const socklen_t length = clibIPToSockAddr(address, port, context.family, system);
    const uint32_t error = resultOf(::connect(context.descriptor, reinterpret_cast<const sockaddr*>(&system), length));
    // A connect in progress counts as open too, so that receives and sends can be posted before it
    // is done.
    if (error == 0 || error == sock_error::wouldBlock) context.opened();
    return error;
  });
}

uint32_t SockConnectResult(int socket) {
  return with(socket, [](SockCntx& context) {
    int error = 0;
    socklen_t length = sizeof error;
    // The system clears this error when it is read, so a second call gives 0. It is also 0 while
    // the connect is still under way: wait with `SockWait` for writing first.
    if (getsockopt(context.descriptor, SOL_SOCKET, SO_ERROR, &error, &length) != 0) error = errno;
    return errorOf(error);
  });
}

uint32_t SockWait(int socket, SockReady what, int ms) {
  return with(socket, [&](SockCntx& context) {
    pollfd wait = {.fd = context.descriptor, .events = short(what == SockReady::read ? POLLIN : POLLOUT), .revents = 0};
    const int ready = ::poll(&wait, 1, ms);
    if (ready < 0) return errorOf(errno);
    // `poll` counts an error or a hang-up as ready too. A signal also gives `wouldBlock`, through
    // `errorOf`, so that result can come before the time has passed.
    return ready > 0 ? 0 : sock_error::wouldBlock;
  });
}

SockCount SockSend(int socket, const void* data, size_t length) {
  SockCount result;
  result.error = with(socket, [&](SockCntx& context) {
    // Without the flag, sending on a broken connection would raise SIGPIPE, which by default ends
    // the process.
    result.bytes = int(::send(context.descriptor, data, length, MSG_NOSIGNAL));
    return result.bytes < 0 ? errorOf(errno) : 0;
  });
  return result;
}

SockCount SockRecv(int socket, void* buffer, size_t size) {
  SockCount result;
  result.error = with(socket, [&](SockCntx& context) {
    result.bytes = int(::recv(context.descriptor, buffer, size, 0));
    if (result.bytes < 0) return errorOf(errno);
    // A read of size 0 gives 0 bytes on a live connection too, so only a larger one reports the
    // end. `bytes` is then 0, not -1.
    return result.bytes == 0 && size > 0 ? sock_error::peerClosed : 0;
  });
  return result;
}

uint32_t SockConnectAsync(int socket, const IPADDR& address, uint16_t port, IocpOverlapped& record) {
  return with(socket, [&](SockCntx& context) {
    sockaddr_storage system;
    const socklen_t length = clibIPToSockAddr(address, port, context.family, system);
    int on = 1;
    // `connect` runs under the context's lock. A blocking one would keep that lock until the
    // connection stood or failed, and `SockClose` would have to wait for it.
    if (ioctl(context.descriptor, FIONBIO, &on) != 0) return errorOf(errno);
    return context.connect(reinterpret_cast<const sockaddr*>(&system), length, record);
  });
}

uint32_t SockAcceptAsync(int listening, IocpOverlapped& record) {
  return with(listening, [&](SockCntx& context) { return context.accept(record); });
}

uint32_t SockSendAsync(int socket, const void* data, uint32_t length, IocpOverlapped& record) {
  // Only the pointer is kept, so the data must stay in place until the record comes back.
  return with(socket, [&](SockCntx& context) { return context.send(data, length, record); });
}

uint32_t SockRecvAsync(int socket, void* buffer, uint32_t size, IocpOverlapped& record) {
  return with(socket, [&](SockCntx& context) { return context.receive(buffer, size, record); });
}

bool SockCancelAsync(int socket, IocpOverlapped& record) {
  const auto context = CSockCntxsMapper::instance().GetCntxRef(socket);
  // Also false for a number that has left the table: `close` gives its pending records back
  // through the engine, so the caller still has to wait for this one.
  return context && context->cancel(record);
}
