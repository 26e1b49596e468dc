#include "crypto/publickey/key_blob.h"

#include <algorithm>

namespace crypto {
namespace {

constexpr std::uint8_t kPublicMark = 0x80;

std::size_t wordsOf(const BigNumber& number) { return (number.bits() + 31) / 32; }

// The factor of the Montgomery residues of a prime curve.
BigNumber montgomeryFactor(const Curve& curve) {
  BigNumber factor;
  require(BN_set_bit(factor.get(), int(32 * wordsOf(curve.prime()))) == 1, "no memory");
  return Modulo(curve.prime()).reduce(factor);
}

KeyPair generateKeys(CurveList list, std::size_t index) {
  const Curve curve(list, index);
  const BigNumber scalar = randomBelow(curve.order());
  return {std::string(1, char(kPublicMark + index)) + writtenPoint(curve, curve.multiplyBase(scalar)),
          std::string(1, char(index)) + writtenNumber(scalar)};
}

}  // namespace

std::string writtenNumber(const BigNumber& number) {
  const std::size_t words = wordsOf(number);
  require(words >= 1 && words <= 255, "number has no written form");
  return std::string{char(words), '\0'} + number.toLittleEndian(words * 4);
}

std::string writtenPoint(const Curve& curve, const Point& point) {
  if (curve.isBinary()) return writtenNumber(point.x) + writtenNumber(point.y) + writtenNumber(1);
  const Modulo field(curve.prime());
  const BigNumber factor = montgomeryFactor(curve);
  return writtenNumber(field.multiply(point.x, factor)) + writtenNumber(field.multiply(point.y, factor)) +
         writtenNumber(factor);
}

Bytes BlobReader::take(std::size_t length) {
  require(length <= rest_.size(), "blob too short");
  const Bytes taken = rest_.first(length);
  rest_ = rest_.subspan(length);
  return taken;
}

BigNumber BlobReader::number() {
  const Bytes head = take(2);
  require(head[0] != 0 && head[1] == 0, "not a written number");
  BigNumber number = BigNumber::fromLittleEndian(take(head[0] * std::size_t(4)));
  require(!number.isZero(), "written number is zero");
  return number;
}

Point BlobReader::point(const Curve& curve) {
  BigNumber x = number(), y = number(), z = number();
  if (curve.isBinary()) {
    require(z == 1, "point isn't affine");
    return {std::move(x), std::move(y)};
  }
  // Each coordinate carries the Montgomery factor once, so X / Z^2 needs it once more, Y / Z^3 twice.
  const Modulo field(curve.prime());
  const BigNumber factor = montgomeryFactor(curve), inverse = field.invert(z),
                  square = field.multiply(inverse, inverse);
  return {field.multiply(field.multiply(x, square), factor),
          field.multiply(field.multiply(field.multiply(y, square), inverse), field.multiply(factor, factor))};
}

Curve curveOfBlob(CurveList list, Bytes blob, bool& isPublic) {
  const std::uint8_t first = BlobReader(blob).take(1)[0];
  isPublic = first & kPublicMark;
  return Curve(list, first & ~kPublicMark);
}

CurvePublicKey readPublicKey(CurveList list, Bytes blob) {
  bool isPublic = false;
  CurvePublicKey key{curveOfBlob(list, blob, isPublic), {}};
  require(isPublic, "not a public key");
  BlobReader reader(blob.subspan(1));
  key.point = reader.point(key.curve);
  key.curve.check(key.point);
  return key;
}

CurvePrivateKey readPrivateKey(CurveList list, Bytes blob) {
  bool isPublic = false;
  CurvePrivateKey key{curveOfBlob(list, blob, isPublic), {}};
  require(!isPublic, "not a private key");
  key.scalar = BlobReader(blob.subspan(1)).number();
  require(key.scalar < key.curve.order(), "scalar out of range");
  return key;
}

}  // namespace crypto

crypto::KeyPair ECCGenerateKeys(std::size_t bits) {
  for (std::size_t index = 0; index < crypto::kCurvesInList; ++index)
    if (crypto::curveBits(crypto::CurveList::standard, index) == bits)
      return crypto::generateKeys(crypto::CurveList::standard, index);
  throw crypto::KeyError("no curve of this size");
}

crypto::KeyPair SM2GenerateKeys(std::size_t index) { return crypto::generateKeys(crypto::CurveList::national, index); }
