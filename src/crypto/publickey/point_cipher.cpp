#include "crypto/publickey/point_cipher.h"

#include <algorithm>

#include "crypto/publickey/key_blob.h"

using namespace crypto;

namespace {

constexpr char kFiller = '\x88';

// Message bytes in one coordinate.
std::size_t coordinateSize(const Curve& curve) { return curve.bits() / 32 * 4 - 1; }

BigNumber packed(const Curve& curve, Bytes part) {
  std::string bytes(1, char(part.size()));
  bytes.append(part.begin(), part.end());
  bytes.resize((bytes.size() + 3) / 4 * 4, kFiller);
  BigNumber coordinate = BigNumber::fromLittleEndian(bytes);
  require(coordinate < curve.prime(), "message doesn't fit the curve");
  return coordinate;
}

std::string unpacked(const Curve& curve, const BigNumber& coordinate) {
  const std::string bytes = coordinate.toLittleEndian(curve.fieldBytes());
  const std::size_t length = std::uint8_t(bytes[0]);
  require(length <= coordinateSize(curve), "not a message");
  return bytes.substr(1, length);
}

// The sum of two points that may lie anywhere: the formula doesn't know the curve. Throws for the same x.
Point sum(const Modulo& field, const Point& a, const Point& b) {
  const BigNumber slope = field.multiply(field.subtract(b.y, a.y), field.invert(field.subtract(b.x, a.x)));
  BigNumber x = field.subtract(field.subtract(field.multiply(slope, slope), a.x), b.x);
  BigNumber y = field.subtract(field.multiply(slope, field.subtract(a.x, x)), a.y);
  return {std::move(x), std::move(y)};
}

}  // namespace

std::size_t crypto::pointCipherSize(const Curve& curve, std::size_t length) {
  const std::size_t number = (curve.bits() + 31) / 32 * 4 + 2, piece = 2 * coordinateSize(curve);
  return number * ((length + piece - 1) / piece) * 6;
}

std::string ECCEncrypt(Bytes message, Bytes publicKey) {
  const CurvePublicKey key = readPublicKey(CurveList::standard, publicKey);
  const Modulo field(key.curve.prime());
  std::span<const std::uint8_t> rest = message;
  const auto nextCoordinate = [&] {
    const std::size_t length = std::min(rest.size(), coordinateSize(key.curve));
    BigNumber coordinate = packed(key.curve, rest.first(length));
    rest = rest.subspan(length);
    return coordinate;
  };

  std::string out;
  while (!rest.empty()) {
    BigNumber x = nextCoordinate(), y = nextCoordinate();
    const BigNumber scalar = randomBelow(key.curve.order());
    const Point shared = key.curve.multiply(key.point, scalar);
    out += writtenPoint(key.curve, key.curve.multiplyBase(scalar)) +
           writtenPoint(key.curve, sum(field, shared, {std::move(x), std::move(y)}));
  }
  return out;
}

std::string ECCDecrypt(Bytes cipherText, Bytes privateKey) {
  const CurvePrivateKey key = readPrivateKey(CurveList::standard, privateKey);
  const Modulo field(key.curve.prime());
  std::string message;
  for (BlobReader reader(cipherText); !reader.atEnd();) {
    const Point first = reader.point(key.curve), second = reader.point(key.curve);
    Point shared = key.curve.multiply(first, key.scalar);
    shared.y = field.subtract(0, shared.y);
    const Point packedMessage = sum(field, second, shared);
    message += unpacked(key.curve, packedMessage.x) + unpacked(key.curve, packedMessage.y);
  }
  return message;
}
