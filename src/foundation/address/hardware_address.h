// The 6-byte addresses of network adapters, and the made-up ones that stand in where there is none.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/address/ip_address.h"

struct HardwareAddress {
  std::array<std::uint8_t, 6> bytes{};
  bool isNone() const { return *this == HardwareAddress{}; }
  auto operator<=>(const HardwareAddress&) const = default;
};

// 12 hexadecimal digits, or six pairs with any one character between them; all zero for any other text.
HardwareAddress clibParseMac(std::string_view text);
// 12 digits in upper case.
std::string clibMacToText(const HardwareAddress& address);

// FF, `second`, then the IPv4 address.
HardwareAddress clibMacFromIPv4(IPv4Address address, std::uint8_t second = 0xF0);
// FF, E0, then four random bytes.
HardwareAddress clibRandomMac();
