// Key blobs of the elliptic-curve types, and the number form that they share with RSA type 1.
//
//   number        u8 count w of 32-bit words, 1 to 255; u8 sign, 0; 4w bytes, least significant first
//   public blob   u8 0x80 + index of the curve; X, Y and Z of the point as numbers
//   private blob  u8 index of the curve; the private scalar as a number
//
// A point of a prime curve is written in Jacobian coordinates (x = X / Z^2, y = Y / Z^3), each as its Montgomery
// residue v * 2^(32 words of the prime) mod p; a point of a binary curve as x, y and 1.
//
// Every operation throws a KeyError when the bytes don't hold what is asked of them.
#pragma once

#include <string>

#include "crypto/publickey/big_number.h"
#include "crypto/publickey/curves.h"
#include "crypto/publickey/key_pair.h"

namespace crypto {

// Zero and numbers of more than 255 words have no written form.
std::string writtenNumber(const BigNumber& number);
std::string writtenPoint(const Curve& curve, const Point& point);

class BlobReader {
 public:
  explicit BlobReader(Bytes bytes) : rest_(bytes) {}
  bool atEnd() const { return rest_.empty(); }
  Bytes take(std::size_t length);
  BigNumber number();
  Point point(const Curve& curve);  // its affine coordinates, which needn't lie on the curve

 private:
  std::span<const std::uint8_t> rest_;
};

struct CurvePublicKey {
  Curve curve;
  Point point;  // on the curve
};

struct CurvePrivateKey {
  Curve curve;
  BigNumber scalar;
};

CurvePublicKey readPublicKey(CurveList list, Bytes blob);
CurvePrivateKey readPrivateKey(CurveList list, Bytes blob);

// The curve of a blob of either half; `isPublic` tells which half it is.
Curve curveOfBlob(CurveList list, Bytes blob, bool& isPublic);

// Bytes of a blob at most, by the size of its curve.
constexpr std::size_t curveBlobSize(std::size_t bits, bool publicKey) {
  const std::size_t number = (bits + 31) / 32 * 4 + 2;
  return 1 + (publicKey ? 3 : 1) * number;
}

}  // namespace crypto

// A pair on the standard curve of this size, or on the national curve of this index.
crypto::KeyPair ECCGenerateKeys(std::size_t bits);
crypto::KeyPair SM2GenerateKeys(std::size_t index);
