// The address behind the name of a host.
#pragma once

#include <optional>
#include <string>

#include "foundation/address/ip_address.h"

struct HostAddress {
  IPADDR address;
  int family = 0;  // AF_INET or AF_INET6: what a socket to it is created with
};

// Reads an address text, or asks the system's resolver, which may take seconds. Nothing when the name doesn't lead
// to an address, and for a name when `namesAllowed` is off.
std::optional<HostAddress> ResolveHostAddr(const std::string& host, bool namesAllowed = true);
