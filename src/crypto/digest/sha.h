// SHA-1 and SHA-2 (FIPS 180-4).
#pragma once

#include <array>

#include "crypto/digest/hash_module.h"

struct TSHA1 : crypto::WholeMessageDigest {
  TSHA1() : WholeMessageDigest(crypto::DigestKind::sha1) {}
};

struct TSHA2 : crypto::WholeMessageDigest {
  explicit TSHA2(bool sha224) : WholeMessageDigest(sha224 ? crypto::DigestKind::sha224 : crypto::DigestKind::sha256) {}
};

struct TSHA4 : crypto::WholeMessageDigest {
  explicit TSHA4(bool sha384) : WholeMessageDigest(sha384 ? crypto::DigestKind::sha384 : crypto::DigestKind::sha512) {}
};

inline std::array<std::uint8_t, 20> SHA1OfBuffer(crypto::Bytes data) {
  std::array<std::uint8_t, 20> digest;
  TSHA1().CalculateDigest(digest.data(), data);
  return digest;
}
