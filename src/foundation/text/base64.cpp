/*
 * Converts between bytes and base64 by passing bits through a small store: `bits` takes them in at
 * the low end, and `count` tells how many are still waiting. Older bits are simply shifted out at
 * the top.
 */
#include "foundation/text/base64.h"

#include <array>
#include <cstdint>

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<int8_t, 256> kValues = [] {
  std::array<int8_t, 256> values{};
  values.fill(-1);
  for (size_t i = 0; i < kAlphabet.size(); ++i) values[static_cast<unsigned char>(kAlphabet[i])] = int8_t(i);
  return values;
}();

}  // namespace

std::string clibBase64Encode(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  uint32_t bits = 0;
  int count = 0;
  for (const char byte : bytes) {
    bits = bits << 8 | static_cast<unsigned char>(byte);
    // For "Ma", the first byte gives 19 (T) and leaves 2 bits; the second gives 22 (W) and leaves
    // 4.
    for (count += 8; count >= 6; count -= 6) text += kAlphabet[bits >> (count - 6) & 0x3F];
  }
  // The rest is filled up with zero bits: the 4 bits 0001 of "Ma" become 000100, an E, and one "="
  // completes "TWE=".
  if (count > 0) text += kAlphabet[bits << (6 - count) & 0x3F];
  text.append((4 - text.size() % 4) % 4, '=');
  return text;
}

std::string clibBase64Decode(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3 + 3);
  uint32_t bits = 0;
  int count = 0;
  for (const char character : text) {
    const int value = kValues[static_cast<unsigned char>(character)];
    if (value < 0) continue;
    bits = bits << 6 | uint32_t(value);
    count += 6;
    if (count < 8) continue;
    // Fewer than 8 bits left at the end are only filling and are dropped: "TWE" carries 18 bits,
    // of which 16 make "Ma".
    count -= 8;
    bytes += char(bits >> count);
  }
  return bytes;
}
