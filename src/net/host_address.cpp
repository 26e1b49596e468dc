#include "net/host_address.h"

#include <netdb.h>

#include <memory>

std::optional<HostAddress> ResolveHostAddr(const std::string& host, bool namesAllowed) {
  if (const IPADDR address = clibParseIP(host); address != IPADDR{}) {
    const bool loopback6 = clibIsIPv6Text(host) && !clibIsIPv4Text(host);  // ::1 has the form of an IPv4 address
    return HostAddress{address, loopback6 || !clibIsIPv4Address(address) ? AF_INET6 : AF_INET};
  }
  if (!namesAllowed || host.empty()) return std::nullopt;

  addrinfo wanted = {};
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> release(found, freeaddrinfo);
  const HostAddress result = {clibSockAddrToIP(found->ai_addr), found->ai_family};
  if (result.address == IPADDR{}) return std::nullopt;
  return result;
}
