// A message that travels in the clear with a signature for each chunk of it, for all curves.
//
//   offset   width   content
//   0        4       length L of the message, u32 little-endian
//   4        L       the message
//   4 + L            for each chunk: s, then r, as numbers (key_blob.h)
//
// A chunk has bits / 32 * 4 bytes of the curve's size, the last one what is left. The signature is ECDSA with the
// chunk itself in the place of a digest.
//
// What can't be done, and a signature that isn't right, throws a KeyError.
#pragma once

#include <string>

#include "crypto/publickey/curves.h"

namespace crypto {

struct ChunkSignature {
  BigNumber r, s;
};

ChunkSignature signChunk(const Curve& curve, const BigNumber& privateScalar, Bytes chunk);
bool verifyChunk(const Curve& curve, const Point& publicPoint, Bytes chunk, const ChunkSignature& signature);

// The most bytes that a signed message of `length` bytes takes.
std::size_t signedSize(const Curve& curve, std::size_t length);

std::string signWithMessage(CurveList list, Bytes message, Bytes privateKey);
std::string verifyAndExtract(CurveList list, Bytes signedMessage, Bytes publicKey);

}  // namespace crypto
