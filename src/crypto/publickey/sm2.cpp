#include "crypto/publickey/sm2.h"

#include <openssl/crypto.h>

#include "crypto/cipher/words.h"
#include "crypto/digest/sm3.h"
#include "crypto/publickey/key_blob.h"

using namespace crypto;

namespace {

constexpr std::size_t kCheckSize = 32;
constexpr char kUncompressed = 4;

// A shared point, x and y in a row, and what follows from it.
struct SharedSecret {
  std::string coordinates;

  SharedSecret(const Curve& curve, const Point& point)
      : coordinates(point.x.toBigEndian(curve.fieldBytes()) + point.y.toBigEndian(curve.fieldBytes())) {}
  ~SharedSecret() { wipe(coordinates); }

  std::string checkValue(Bytes message) const {
    const Bytes both(coordinates);
    SM3Context context;
    SM3Update(context, both.first(both.size() / 2));
    SM3Update(context, message);
    SM3Update(context, both.last(both.size() / 2));
    const auto digest = SM3FinalBytes(context);
    return {digest.begin(), digest.end()};
  }
};

std::string combined(Bytes message, const std::string& keyStream) {
  std::string result(message.begin(), message.end());
  for (std::size_t i = 0; i < result.size(); ++i) result[i] ^= keyStream[i];
  return result;
}

}  // namespace

std::size_t crypto::sm2CipherSize(const Curve& curve, std::size_t length) {
  return 1 + 2 * curve.fieldBytes() + length + kCheckSize;
}

std::string crypto::sm2Kdf(Bytes secret, std::size_t length) {
  std::string stream;
  SM3Context context;
  for (std::uint32_t counter = 1; stream.size() < length; ++counter) {
    std::uint8_t number[4];
    storeBig(number, counter);
    SM3Update(context, secret);
    SM3Update(context, number);
    const auto digest = SM3FinalBytes(context);
    stream.append(digest.begin(), digest.end());
  }
  stream.resize(length);
  return stream;
}

std::string SM2Encrypt(Bytes message, Bytes publicKey) {
  const CurvePublicKey key = readPublicKey(CurveList::national, publicKey);
  while (true) {
    const BigNumber scalar = randomBelow(key.curve.order());
    const SharedSecret secret(key.curve, key.curve.multiply(key.point, scalar));
    const std::string keyStream = sm2Kdf(secret.coordinates, message.size());
    // A key stream of zeros would send the message in the clear.
    if (!message.empty() && keyStream.find_first_not_of('\0') == std::string::npos) continue;
    const Point start = key.curve.multiplyBase(scalar);
    const std::size_t width = key.curve.fieldBytes();
    return kUncompressed + start.x.toBigEndian(width) + start.y.toBigEndian(width) + combined(message, keyStream) +
           secret.checkValue(message);
  }
}

std::string SM2Decrypt(Bytes cipherText, Bytes privateKey) {
  const CurvePrivateKey key = readPrivateKey(CurveList::national, privateKey);
  const std::size_t width = key.curve.fieldBytes(), overhead = sm2CipherSize(key.curve, 0);
  require(cipherText.size() >= overhead && cipherText[0] == kUncompressed, "not an SM2 cipher text");

  BlobReader reader(cipherText.subspan(1));
  BigNumber x = BigNumber::fromBigEndian(reader.take(width)), y = BigNumber::fromBigEndian(reader.take(width));
  const SharedSecret secret(key.curve, key.curve.multiply({std::move(x), std::move(y)}, key.scalar));
  const std::size_t length = cipherText.size() - overhead;
  std::string message = combined(reader.take(length), sm2Kdf(secret.coordinates, length));
  require(CRYPTO_memcmp(secret.checkValue(message).data(), reader.take(kCheckSize).data(), kCheckSize) == 0,
          "cipher text was changed");
  return message;
}
