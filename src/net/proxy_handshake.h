// What is said to a proxy until the connection through it stands: bytes out, bytes in, no socket.
//
//   HTTP      CONNECT host:port HTTP/1.1            -> a head with a 2xx status line
//   SOCKS4    4 1 port address user 0               -> 0 90 and 6 more bytes
//   SOCKS4a   4 1 port 0.0.0.1 user 0 host 0        -> the same
//   SOCKS5    5 n methods                           -> 5 method
//             1 length user length password         -> 1 0           (method 2 only)
//             5 1 0 type address port               -> 5 0 0 type address port
//   relay     CONNECT or PROXYTO host:port          -> a head, and maybe a second one that names the address
//                                                      under which the relay sees us
//
// Whoever holds the connection sends `proxyRequest` of the first step, gives what comes back to
// `readProxyReply`, removes the consumed bytes, and goes on with the next step until there is none. What then
// is left over belongs to the other end.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/address/ip_address.h"

namespace net {

enum class ProxyType { none, http, socks4, socks4a, socks5, relay, relayTo };

struct Proxy {
  ProxyType type = ProxyType::none;
  std::string host = {};
  uint16_t port = 0;
  bool authorize = false;  // it wants `user`, and where there is one the password
  std::string user = {}, password = {};
  std::string domain = {};  // when not empty, an HTTP proxy is offered the ways of logging in to it
};

// The way to a server: directly, through the first proxy that has a type, or through both.
struct ProxyChain {
  std::array<Proxy, 2> hops;
  bool proxyResolves = false;  // SOCKS5 proxies get names, not addresses looked up here
};

// Where the proxy shall connect to.
struct ProxyTarget {
  std::string host = {};
  uint16_t port = 0;
  std::optional<IPADDR> address = {};  // of the host, when it was looked up here
};

// In the order in which a connection's step numbers count them.
enum class ProxyStep { httpConnect, socks4, socks4a, socks5Greeting, socks5Login, socks5Connect, relay };

enum class ProxyError {
  none,
  unknownType,
  badRequest,  // the request is too long, or a name holds what would break out of it
  unresolved,  // SOCKS4 needs the target's IPv4 address
  headTooLong,
  refused,
  connectRefused,  // SOCKS5: the proxy couldn't reach the target
  methodUnknown,   // SOCKS5: it wants a way of logging in that wasn't offered
  loginWanted,     // SOCKS5: it wants a user, and there is none
  loginRefused,
};

// Nothing for a type that isn't one.
std::optional<ProxyStep> firstProxyStep(ProxyType type);

// Whether the target has to be looked up here before the proxy is asked. SOCKS5 proxies do it themselves when
// `proxyResolves`.
bool needsTargetAddress(ProxyType type, bool proxyResolves);

struct ProxyRequest {
  std::string bytes = {};
  ProxyError error = ProxyError::none;
};
ProxyRequest proxyRequest(ProxyStep step, const Proxy& proxy, const ProxyTarget& target);

struct ProxyReply {
  enum class State { incomplete, done, failed };  // incomplete: nothing is consumed, more has to come
  State state = State::incomplete;
  size_t consumed = 0;
  std::optional<ProxyStep> next = {};  // when done: the step that follows; without one, the connection stands
  ProxyError error = ProxyError::none;
  IPADDR seenAddress = {};  // ours, as a relay sees it
  uint16_t seenPort = 0;
};
ProxyReply readProxyReply(ProxyStep step, const Proxy& proxy, std::string_view received);

}  // namespace net
