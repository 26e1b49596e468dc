// Bytes as hexadecimal text, two characters a byte, and back.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "crypto/bytes.h"

namespace crypto {

inline std::string hexWithDigits(Bytes data, std::string_view digits) {
  std::string text;
  text.reserve(data.size() * 2);
  for (const std::uint8_t byte : data) {
    text += digits[byte >> 4];
    text += digits[byte & 15];
  }
  return text;
}

inline std::string lowerHex(Bytes data) { return hexWithDigits(data, "0123456789abcdef"); }
inline std::string upperHex(Bytes data) { return hexWithDigits(data, "0123456789ABCDEF"); }

// The bytes that `text` spells in either case; nothing when it has an odd length or another character.
inline std::optional<std::string> bytesFromHex(std::string_view text) {
  const auto valueOf = [](char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    return -1;
  };
  if (text.size() % 2 != 0) return std::nullopt;
  std::string bytes;
  bytes.reserve(text.size() / 2);
  for (std::size_t i = 0; i < text.size(); i += 2) {
    const int high = valueOf(text[i]), low = valueOf(text[i + 1]);
    if (high < 0 || low < 0) return std::nullopt;
    bytes += char(high * 16 + low);
  }
  return bytes;
}

}  // namespace crypto
