// RSA itself: what both RSA key types share.
#pragma once

#include <algorithm>
#include <string>

#include "crypto/publickey/big_number.h"

namespace crypto {

struct RsaPublicKey {
  BigNumber modulus, exponent;

  // message ^ exponent; throws for a message that isn't below the modulus.
  BigNumber apply(const BigNumber& message) const;
};

struct RsaPrivateKey {
  BigNumber modulus, publicExponent, exponent;
  BigNumber prime1, prime2;        // prime1 is the larger
  BigNumber exponent1, exponent2;  // exponent modulo each prime less one
  BigNumber coefficient;           // inverse of prime2 modulo prime1

  // The reverse of RsaPublicKey::apply; throws for a message that isn't below the modulus.
  BigNumber apply(const BigNumber& message) const;
};

// A key whose modulus has exactly `bits` bits.
RsaPrivateKey generateRsaKey(std::size_t bits, std::uint32_t publicExponent);

// The data block by block through either half of a key; zeros fill up the last block.
template <class Key>
std::string applyToBlocks(const Key& key, Bytes data, std::size_t block) {
  std::string out;
  for (std::span<const std::uint8_t> rest = data; !rest.empty();) {
    const std::size_t length = std::min(rest.size(), block);
    const BigNumber message = BigNumber::fromBigEndian(rest.first(length)) << (block - length) * 8;
    out += key.apply(message).toBigEndian(block);
    rest = rest.subspan(length);
  }
  return out;
}

}  // namespace crypto
