// DES as FIPS 46 describes it, the two wide blocks that chain several DES blocks, and single DES over texts.
//
// A wide block consists of two (16 bytes) or three (24 bytes) DES blocks A, B, C of two 32-bit halves
// each. It passes DES three times; between the passes the neighbours exchange halves:
//
//   pass:      first key     second key, other direction     third key
//   between:        A.right <-> B.left, B.right <-> C.left
#pragma once

#include <array>
#include <optional>
#include <string>

#include "crypto/bytes.h"

namespace crypto {

enum class Direction { encrypt, decrypt };

constexpr Direction reverse(Direction direction) {
  return direction == Direction::encrypt ? Direction::decrypt : Direction::encrypt;
}

// The 16 round keys. Each is 48 bits in eight groups of six, the odd groups in one word, the even in the other.
struct DesSchedule {
  struct RoundKey {
    std::uint32_t oddGroups = 0;
    std::uint32_t evenGroups = 0;
  };
  std::array<RoundKey, 16> rounds;
};

// The schedule of an 8-byte key; for deciphering it stands in reverse order.
DesSchedule desSchedule(const std::uint8_t* key8, Direction direction);

// One 8-byte block in place.
void desBlock(std::uint8_t* block, const DesSchedule& schedule);

struct WideDesSchedule {
  DesSchedule first, second, third;
};

// Three keys of 8 bytes; two keys serve as (a, b, a).
WideDesSchedule wideDesSchedule(const std::uint8_t* first, const std::uint8_t* second, const std::uint8_t* third,
                                Direction direction);

// One wide block of `parts` DES blocks (1, 2 or 3) in place.
void wideDesBlock(std::uint8_t* block, std::size_t parts, const WideDesSchedule& schedule);

}  // namespace crypto

// Single DES over a text, block by block. The key is the first 8 bytes of `key`, zero-padded; the last
// block of the text is zero-padded. Nothing for an empty key or text.
std::optional<std::string> DESEncryptECB(crypto::Bytes key, crypto::Bytes data);

// The reverse; the padding stays. Nothing for an empty key, an empty text or one with a broken block.
std::optional<std::string> DESDecryptECB(crypto::Bytes key, crypto::Bytes data);
