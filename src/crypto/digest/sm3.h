// SM3 (GB/T 32905).
#pragma once

#include <array>

#include "crypto/digest/hash_module.h"

struct TSM3 : crypto::WholeMessageDigest {
  TSM3() : WholeMessageDigest(crypto::DigestKind::sm3) {}
};

// A digest that is computed piece by piece: any number of SM3Update, then SM3FinalBytes. A new context, and
// one that has given its digest, is ready for a message.
struct SM3Context {
  crypto::OpenSslDigest digest{crypto::DigestKind::sm3};
};

inline void SM3Init(SM3Context& context) { context.digest.restart(); }
inline void SM3Update(SM3Context& context, crypto::Bytes data) { context.digest.update(data); }
inline std::array<std::uint8_t, 32> SM3FinalBytes(SM3Context& context) {
  std::array<std::uint8_t, 32> digest;
  context.digest.finish(digest.data());
  return digest;
}
