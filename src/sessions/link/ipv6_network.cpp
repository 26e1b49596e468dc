#include "sessions/link/ipv6_network.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>

#include <memory>

namespace vyr::mobile {
namespace {

constexpr const char* kProbeName = "ipv4only.arpa";  // has IPv4 addresses alone

bool hasOnlyIpv6() {
  ifaddrs* list = nullptr;
  if (getifaddrs(&list) != 0) return false;
  const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(list, freeifaddrs);
  bool hasIpv6 = false;
  for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
    if (!entry->ifa_addr || !(entry->ifa_flags & IFF_UP) || (entry->ifa_flags & IFF_LOOPBACK)) continue;
    if (entry->ifa_addr->sa_family == AF_INET) return false;
    if (entry->ifa_addr->sa_family == AF_INET6)
      hasIpv6 |= !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(entry->ifa_addr)->sin6_addr);
  }
  return hasIpv6;
}

}  // namespace

std::optional<std::string> ipv4PrefixOfIpv6Network() {
  if (!hasOnlyIpv6()) return std::nullopt;
  addrinfo wanted{};
  wanted.ai_family = AF_INET6;
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (getaddrinfo(kProbeName, nullptr, &wanted, &found) != 0) return "";
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
  char text[INET6_ADDRSTRLEN] = "";
  inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6*>(found->ai_addr)->sin6_addr, text, sizeof text);
  // The last two groups are the IPv4 address.
  const std::string address = text;
  return address.substr(0, address.rfind(':', address.rfind(':') - 1) + 1);
}

}  // namespace vyr::mobile
