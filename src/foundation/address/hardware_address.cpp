/*
 * Turns text, IPv4 addresses or random bytes into 6-byte hardware addresses, and such addresses
 * back into text, with the hexadecimal and random work left to the crypto helpers.
 */
#include "foundation/address/hardware_address.h"

#include <algorithm>
#include <span>

#include "crypto/hex.h"
#include "crypto/secure_random.h"

HardwareAddress clibParseMac(std::string_view text) {
  constexpr std::size_t kPairs = 6, kPlain = 2 * kPairs, kSeparated = 3 * kPairs - 1;
  if (text.size() != kPlain && text.size() != kSeparated) return {};
  std::string digits;
  // Steps over the separators unread: in "01-23-45-67-89-AB" i goes 0, 3 and so on to 15, which
  // leaves 12 digits for bytesFromHex.
  for (std::size_t i = 0; i < text.size(); i += text.size() == kPlain ? 2 : 3) digits += text.substr(i, 2);
  HardwareAddress address;
  if (const auto bytes = crypto::bytesFromHex(digits)) std::copy(bytes->begin(), bytes->end(), address.bytes.begin());
  return address;
}

std::string clibMacToText(const HardwareAddress& address) { return crypto::upperHex(address.bytes); }

HardwareAddress clibMacFromIPv4(IPv4Address address, std::uint8_t second) {
  return {{0xFF, second, address[0], address[1], address[2], address[3]}};
}

HardwareAddress clibRandomMac() {
  HardwareAddress address{{0xFF, 0xE0}};
  crypto::secureRandomBytes(std::span(address.bytes).subspan(2));
  return address;
}
