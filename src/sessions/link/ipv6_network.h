// Networks that carry IPv6 only and reach IPv4 servers through addresses that their resolver makes up.
#pragma once

#include <optional>
#include <string>

namespace vyr::mobile {

// Nothing on any other network. Else what stands before the four bytes of an IPv4 address, such as "64:ff9b::", or an
// empty text when the network makes up no addresses. Asks the resolver on such a network, and may wait for it.
std::optional<std::string> ipv4PrefixOfIpv6Network();

}  // namespace vyr::mobile
