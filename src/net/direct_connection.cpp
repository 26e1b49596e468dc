#include "net/direct_connection.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "foundation/language/message_texts.h"
#include "net/host_address.h"

using net::Proxy;
using net::ProxyError;
using net::ProxyType;

namespace {

constexpr std::chrono::seconds kLongestCall{30};
constexpr size_t kMostBeyond = 16384;

// Numbers of the texts that tell the user where a connection failed.
constexpr int kNoConnection = 20091, kNoConnectionToRelay = 20092, kNoConnectionToProxy = 20093;

int failureText(ProxyType type) {
  switch (type) {
    case ProxyType::none: break;
    case ProxyType::http: return 20095;
    case ProxyType::socks4: return 20096;
    case ProxyType::socks4a: return 20097;
    case ProxyType::socks5: return 20098;
    case ProxyType::relay:
    case ProxyType::relayTo: return 20099;
  }
  return 20094;
}

uint32_t errorNumber(ProxyError error) {
  switch (error) {
    case ProxyError::none: return 0;
    case ProxyError::unknownType: return direct_error::unknownProxyType;
    case ProxyError::badRequest:
    case ProxyError::headTooLong: return direct_error::tooLong;
    case ProxyError::unresolved: return direct_error::unresolved;
    case ProxyError::refused:
    case ProxyError::connectRefused: return direct_error::refused;
    case ProxyError::methodUnknown: return direct_error::methodUnknown;
    case ProxyError::loginWanted: return direct_error::loginWanted;
    case ProxyError::loginRefused: return direct_error::loginRefused;
  }
  return direct_error::refused;
}

bool isRelay(ProxyType type) { return type == ProxyType::relay || type == ProxyType::relayTo; }

}  // namespace

void DirectConnection::close() {
  SockClose(socket_.exchange(-1));
  early_.clear();
}

void DirectConnection::cancel() {
  cancelled_ = true;
  SockShutdown(socket_);
}

uint32_t DirectConnection::send(std::string_view data, net::Deadline deadline) {
  if (cancelled_) return direct_error::cancelled;
  return net::sendAllUntil(socket_, data, std::min(deadline, net::deadlineIn(kLongestCall))).error;
}

uint32_t DirectConnection::receive(std::string& received, size_t wanted, std::chrono::milliseconds wait,
                                   net::Deadline deadline) {
  received += std::exchange(early_, {});
  deadline = std::min(deadline, net::deadlineIn(kLongestCall));
  while (received.size() < wanted) {
    if (cancelled_) return direct_error::cancelled;
    const size_t before = received.size();
    received.resize(std::min(wanted, before + kMostBeyond) + kMostBeyond);
    const SockCount part = net::receiveUntil(socket_, received.data() + before, received.size() - before,
                                             std::min(deadline, net::deadlineIn(wait)));
    received.resize(before + size_t(std::max(part.bytes, 0)));
    if (cancelled_) return direct_error::cancelled;
    if (part.error) return part.error == sock_error::peerClosed ? sock_error::connectionLost : part.error;
  }
  return 0;
}

std::optional<CDirectIo::Failure> CDirectIo::ConnectTo(DirectConnection& connection, const std::string& host,
                                                       uint16_t port) const {
  const auto fail = [&](uint32_t error, int text) {
    connection.close();
    return Failure{error, error == direct_error::cancelled ? "" : CMLangMngr::LoadString(text).ToUTF8()};
  };
  std::vector<const Proxy*> hops;
  for (const Proxy& proxy : proxies.hops)
    if (proxy.type != ProxyType::none) hops.push_back(&proxy);

  connection.close();
  const Proxy* const entry = hops.empty() ? nullptr : hops.front();
  if (const uint32_t error = connectFirst(connection, entry ? entry->host : host, entry ? entry->port : port))
    return fail(error, !entry ? kNoConnection : isRelay(entry->type) ? kNoConnectionToRelay : kNoConnectionToProxy);

  for (size_t i = 0; i < hops.size(); ++i) {
    const Proxy* const next = i + 1 < hops.size() ? hops[i + 1] : nullptr;
    if (const uint32_t error = negotiate(connection, *hops[i], next ? next->host : host, next ? next->port : port))
      return fail(error, failureText(hops[i]->type));
  }
  return std::nullopt;
}

uint32_t CDirectIo::connectFirst(DirectConnection& connection, const std::string& host, uint16_t port) const {
  const auto address = ResolveHostAddr(host);
  if (connection.cancelled_) return direct_error::cancelled;
  if (!address) return sock_error::unresolved;
  uint32_t error = 0;
  connection.socket_ = SockCreate(address->family, true, &error);
  if (error) return error;
  if (connection.cancelled_) return direct_error::cancelled;
  SockSetOpt(connection.socket_, SockOption::noDelay, 1);
  return net::connectUntil(connection.socket_, address->address, port,
                           std::min(deadline, net::deadlineIn(connectTimeout)));
}

uint32_t CDirectIo::negotiate(DirectConnection& connection, const Proxy& proxy, const std::string& host,
                              uint16_t port) const {
  net::ProxyTarget target = {.host = host, .port = port};
  if (net::needsTargetAddress(proxy.type, proxies.proxyResolves))
    if (const auto address = ResolveHostAddr(host)) target.address = address->address;

  std::string received;
  auto step = net::firstProxyStep(proxy.type);
  if (!step) return direct_error::unknownProxyType;
  while (step) {
    const net::ProxyRequest request = net::proxyRequest(*step, proxy, target);
    if (request.error != ProxyError::none) return errorNumber(request.error);
    if (const uint32_t error = connection.send(request.bytes, deadline)) return error;

    net::ProxyReply reply = net::readProxyReply(*step, proxy, received);
    while (reply.state == net::ProxyReply::State::incomplete) {
      if (const uint32_t error = connection.receive(received, received.size() + 1, receiveTimeout, deadline))
        return error;
      reply = net::readProxyReply(*step, proxy, received);
    }
    if (reply.state == net::ProxyReply::State::failed) return errorNumber(reply.error);
    received.erase(0, reply.consumed);
    step = reply.next;
  }
  connection.early_ = std::move(received);
  return 0;
}
