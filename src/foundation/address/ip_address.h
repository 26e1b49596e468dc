// Addresses of the network in one 16-byte value.
//
//   IPv4    12 zero bytes, then the four bytes of the address
//   IPv6    its 16 bytes; ::1 falls under the first form and means 127.0.0.1 wherever an IPv4 address is wanted
//   none    all zero
#pragma once

#include <sys/socket.h>

#include <array>
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

struct IPADDR {
  std::array<std::uint8_t, 16> bytes{};
  auto operator<=>(const IPADDR&) const = default;
};

// The four bytes in the order in which they are written.
using IPv4Address = std::array<std::uint8_t, 4>;

bool clibIsIPv6Text(std::string_view text);
bool clibIsIPv4Text(std::string_view text);

// Four numbers with dots between them, each cut to 8 bits; all zero for any other text.
IPv4Address clibParseIPv4(std::string_view text);
std::string clibIPv4ToText(IPv4Address address);

// IPv4 with or without a port after it, or IPv6 with or without a scope; all zero for any other text.
IPADDR clibParseIP(std::string_view text);
std::string clibIPToText(const IPADDR& address);
// Lower case, the longest run of zero groups as "::", also when it is a single one.
std::string clibIPv6ToText(const IPADDR& address);

IPADDR clibIPFromIPv4(IPv4Address address);
bool clibIsIPv4Address(const IPADDR& address);
// All zero for an IPv6 address.
IPv4Address clibIPToIPv4(const IPADDR& address);

// Whether the address can be reached from everywhere: not this machine, its network or a reserved range.
bool clibIsPublicIP(const IPADDR& address);

IPADDR clibSockAddrToIP(const sockaddr* address);
std::uint16_t clibGetSockAddrPort(const sockaddr* address);
// Fills `out` and gives its length. Family 0 chooses the one of the address.
socklen_t clibIPToSockAddr(const IPADDR& address, std::uint16_t port, int family, sockaddr_storage& out);
