/*
 * Converts addresses between text, the 16-byte IPADDR, the four bytes of IPv4 and the socket
 * structures. The parsers answer bad text with the all-zero value instead of an error, so that
 * value stands both for this and for a written 0.0.0.0. Which form a value has is settled by
 * clibIsIPv4Address from its first 12 bytes; printing, the public test and the choice of a socket
 * family go by it. The functions keep no state between calls.
 */
#include "foundation/address/ip_address.h"

#include <arpa/inet.h>
#include <netinet/in.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>

namespace {

constexpr int kGroups = 8;

std::string withoutSpaces(std::string_view text) {
  std::string result(text);
  std::erase(result, ' ');
  return result;
}

struct Run {
  int begin = 0;
  int length = 0;
};

// The run starts again behind each group that isn't zero. Only a strictly longer run replaces the
// longest, so the first of two equal ones wins: 1:0:0:2:0:0:3:4 gives begin 1, length 2.
Run longestZeroRun(const std::array<unsigned, kGroups>& groups) {
  Run longest, run;
  for (int i = 0; i < kGroups; ++i) {
    run = groups[i] != 0 ? Run{i + 1, 0} : Run{run.begin, run.length + 1};
    if (run.length > longest.length) longest = run;
  }
  return longest;
}

}  // namespace

bool clibIsIPv6Text(std::string_view text) { return text.find(':') != std::string_view::npos; }
bool clibIsIPv4Text(std::string_view text) { return text.find('.') != std::string_view::npos; }

IPv4Address clibParseIPv4(std::string_view text) {
  const std::string dotted = withoutSpaces(text);
  if (std::count(dotted.begin(), dotted.end(), '.') != 3) return {};
  IPv4Address address{};
  const char* at = dotted.c_str();
  const char* const end = at + dotted.size();
  // from_chars takes neither sign nor blank and fails on an empty part, so "1..2.3" gives all
  // zero. A number above 255 is cut, not refused: 300 becomes 44.
  for (std::uint8_t& byte : address) {
    unsigned number = 0;
    const auto [next, error] = std::from_chars(at, end, number);
    if (error != std::errc() || (next != end && *next != '.')) return {};
    byte = static_cast<std::uint8_t>(number);
    at = std::min(next + 1, end);
  }
  return address;
}

std::string clibIPv4ToText(IPv4Address address) {
  char text[16];
  std::snprintf(text, sizeof text, "%d.%d.%d.%d", address[0], address[1], address[2], address[3]);
  return text;
}

IPADDR clibParseIP(std::string_view text) {
  std::string plain = withoutSpaces(text);
  const std::size_t colon = plain.find(':');
  if (colon == std::string::npos || plain.find('.') < colon)
    return clibIPFromIPv4(clibParseIPv4(std::string_view(plain).substr(0, colon)));
  // inet_pton takes no scope, so "fe80::1%eth0" is cut to "fe80::1".
  plain.resize(std::min(plain.find('%'), plain.size()));
  IPADDR address;
  return inet_pton(AF_INET6, plain.c_str(), address.bytes.data()) == 1 ? address : IPADDR{};
}

std::string clibIPToText(const IPADDR& address) {
  return clibIsIPv4Address(address) ? clibIPv4ToText(clibIPToIPv4(address)) : clibIPv6ToText(address);
}

std::string clibIPv6ToText(const IPADDR& address) {
  std::array<unsigned, kGroups> groups;
  for (int i = 0; i < kGroups; ++i) groups[i] = address.bytes[2 * i] * 256u + address.bytes[2 * i + 1];
  const Run zeros = longestZeroRun(groups);

  std::string text;
  for (int i = 0; i < kGroups; ++i) {
    // For 2001:db8::1 the run is begin 2, length 5: i moves to 6 here and to 7 by the loop's own
    // step. The last group then finds a colon at the end of the text and adds none.
    if (zeros.length > 0 && i == zeros.begin) {
      text += "::";
      i += zeros.length - 1;
      continue;
    }
    if (!text.empty() && text.back() != ':') text += ':';
    char group[5];
    text.append(group, std::to_chars(group, group + sizeof group, groups[i], 16).ptr);
  }
  return text;
}

IPADDR clibIPFromIPv4(IPv4Address address) {
  IPADDR result;
  std::copy(address.begin(), address.end(), result.bytes.begin() + 12);
  return result;
}

bool clibIsIPv4Address(const IPADDR& address) {
  return std::all_of(address.bytes.begin(), address.bytes.begin() + 12, [](std::uint8_t byte) { return byte == 0; });
}

IPv4Address clibIPToIPv4(const IPADDR& address) {
  if (!clibIsIPv4Address(address)) return {};
  IPv4Address result;
  std::copy(address.bytes.begin() + 12, address.bytes.end(), result.begin());
  return result == IPv4Address{0, 0, 0, 1} ? IPv4Address{127, 0, 0, 1} : result;
}

bool clibIsPublicIP(const IPADDR& address) {
  if (!clibIsIPv4Address(address)) {
    const int first = address.bytes[0];
    const bool isLocal = first == 0xFE && address.bytes[1] >= 0x80;
    const bool isUnique = first == 0xFC || first == 0xFD;
    return !isLocal && !isUnique;
  }
  const auto [first, second, third, fourth] = clibIPToIPv4(address);
  for (const int reserved : {0, 10, 127, 169, 255})
    if (first == reserved) return false;
  return !(first == 172 && second >= 16 && second <= 31) && !(first == 192 && second == 168);
}

IPADDR clibSockAddrToIP(const sockaddr* address) {
  if (!address) return {};
  if (address->sa_family == AF_INET) {
    sockaddr_in four;
    std::memcpy(&four, address, sizeof four);
    IPv4Address bytes;
    // sin_addr is in network order, which is also the order of IPv4Address, so the bytes are
    // copied unswapped.
    std::memcpy(bytes.data(), &four.sin_addr, bytes.size());
    return clibIPFromIPv4(bytes);
  }
  if (address->sa_family != AF_INET6) return {};
  sockaddr_in6 six;
  std::memcpy(&six, address, sizeof six);
  IPADDR result;
  std::memcpy(result.bytes.data(), &six.sin6_addr, result.bytes.size());
  return result;
}

std::uint16_t clibGetSockAddrPort(const sockaddr* address) {
  if (!address) return 0;
  // The port stands at the same place in both kinds.
  sockaddr_in any;
  std::memcpy(&any, address, sizeof any);
  return ntohs(any.sin_port);
}

socklen_t clibIPToSockAddr(const IPADDR& address, std::uint16_t port, int family, sockaddr_storage& out) {
  // ::1 has the IPv4 form, so AF_UNSPEC turns it into an AF_INET address with 127.0.0.1. Where the
  // caller asks for AF_INET, an IPv6 address becomes 0.0.0.0.
  if (family == AF_UNSPEC) family = clibIsIPv4Address(address) ? AF_INET : AF_INET6;
  if (family == AF_INET) {
    const IPv4Address bytes = clibIPToIPv4(address);
    sockaddr_in four{};
    four.sin_family = AF_INET;
    four.sin_port = htons(port);
    std::memcpy(&four.sin_addr, bytes.data(), bytes.size());
    std::memcpy(&out, &four, sizeof four);
    return sizeof four;
  }
  sockaddr_in6 six{};
  six.sin6_family = static_cast<sa_family_t>(family);
  six.sin6_port = htons(port);
  std::memcpy(&six.sin6_addr, address.bytes.data(), address.bytes.size());
  std::memcpy(&out, &six, sizeof six);
  return sizeof six;
}
