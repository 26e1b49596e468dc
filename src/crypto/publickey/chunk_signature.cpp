#include "crypto/publickey/chunk_signature.h"

#include <algorithm>

#include "crypto/cipher/words.h"
#include "crypto/publickey/key_blob.h"

namespace crypto {
namespace {

std::size_t chunkSize(const Curve& curve) { return curve.bits() / 32 * 4; }

// The chunk as a number, cut to its leading bits where it is longer than the order.
BigNumber valueOf(const Curve& curve, Bytes chunk) {
  const std::size_t bits = chunk.size() * 8, orderBits = curve.order().bits();
  BigNumber value = BigNumber::fromBigEndian(chunk);
  return bits > orderBits ? value >> (bits - orderBits) : std::move(value);
}

template <class Action>
void forEachChunk(const Curve& curve, Bytes message, Action action) {
  for (std::span<const std::uint8_t> rest = message; !rest.empty();) {
    const std::size_t length = std::min(rest.size(), chunkSize(curve));
    action(rest.first(length));
    rest = rest.subspan(length);
  }
}

}  // namespace

ChunkSignature signChunk(const Curve& curve, const BigNumber& privateScalar, Bytes chunk) {
  const Modulo order(curve.order());
  while (true) {
    const BigNumber secret = randomBelow(curve.order());
    BigNumber r = order.reduce(curve.multiplyBase(secret).x);
    const BigNumber sum = order.add(order.reduce(valueOf(curve, chunk)), order.multiply(r, privateScalar));
    BigNumber s = order.multiply(order.invert(secret), sum);
    if (!r.isZero() && !s.isZero()) return {std::move(r), std::move(s)};
  }
}

bool verifyChunk(const Curve& curve, const Point& publicPoint, Bytes chunk, const ChunkSignature& signature) {
  const auto inRange = [&](const BigNumber& number) { return !number.isZero() && number < curve.order(); };
  if (!inRange(signature.r) || !inRange(signature.s)) return false;
  const Modulo order(curve.order());
  const BigNumber inverse = order.invert(signature.s);
  const std::optional<Point> point =
      curve.combine(order.multiply(valueOf(curve, chunk), inverse), publicPoint, order.multiply(signature.r, inverse));
  return point && order.reduce(point->x) == signature.r;
}

std::size_t signedSize(const Curve& curve, std::size_t length) {
  const std::size_t number = (curve.bits() + 31) / 32 * 4 + 2,
                    chunks = (length + chunkSize(curve) - 1) / chunkSize(curve);
  return number * chunks * 2 + length + 4;
}

std::string signWithMessage(CurveList list, Bytes message, Bytes privateKey) {
  const CurvePrivateKey key = readPrivateKey(list, privateKey);
  std::string out(4, '\0');
  storeLittle(WritableBytes(out).data(), std::uint32_t(message.size()));
  out.append(message.begin(), message.end());
  forEachChunk(key.curve, message, [&](Bytes chunk) {
    const ChunkSignature signature = signChunk(key.curve, key.scalar, chunk);
    out += writtenNumber(signature.s) + writtenNumber(signature.r);
  });
  return out;
}

std::string verifyAndExtract(CurveList list, Bytes signedMessage, Bytes publicKey) {
  const CurvePublicKey key = readPublicKey(list, publicKey);
  BlobReader reader(signedMessage);
  const Bytes message = reader.take(loadLittle<std::uint32_t>(reader.take(4).data()));
  forEachChunk(key.curve, message, [&](Bytes chunk) {
    BigNumber s = reader.number(), r = reader.number();
    require(verifyChunk(key.curve, key.point, chunk, {std::move(r), std::move(s)}), "wrong signature");
  });
  return {message.begin(), message.end()};
}

}  // namespace crypto
