#include "crypto/publickey/rsa_small.h"

#include "crypto/cipher/words.h"
#include "crypto/publickey/rsa_key.h"

namespace crypto {
namespace {

constexpr std::size_t kMostBits = 1024;
constexpr std::size_t kLengthField = 4;
constexpr std::size_t kModulus = 4, kPublicExponent = 132, kPrivateExponent = 260, kPrime1 = 388, kPrime2 = 452,
                      kExponent1 = 516, kExponent2 = 580, kCoefficient = 644;
constexpr std::size_t kWide = 128, kNarrow = 64;

RsaPublicKey readPublic(Bytes blob) {
  require(blob.size() >= kSmallPublicBlob, "key blob too short");
  const auto number = [&](std::size_t offset) { return BigNumber::fromBigEndian(blob.subspan(offset, kWide)); };
  return {number(kModulus), number(kPublicExponent)};
}

RsaPrivateKey readPrivate(Bytes blob) {
  require(blob.size() >= kSmallPrivateBlob, "key blob too short");
  const auto number = [&](std::size_t offset, std::size_t width) {
    return BigNumber::fromBigEndian(blob.subspan(offset, width));
  };
  return {number(kModulus, kWide),     number(kPublicExponent, kWide), number(kPrivateExponent, kWide),
          number(kPrime1, kNarrow),    number(kPrime2, kNarrow),       number(kExponent1, kNarrow),
          number(kExponent2, kNarrow), number(kCoefficient, kNarrow)};
}

std::string lengthField(std::size_t length) {
  std::string field(kLengthField, '\0');
  storeLittle(WritableBytes(field).data(), std::uint32_t(length));
  return field;
}

template <class Key>
std::string encrypt(Bytes data, std::size_t block, const Key& key) {
  return applyToBlocks(key, data, block) + lengthField(data.size());
}

template <class Key>
std::string decrypt(Bytes data, std::size_t block, const Key& key) {
  require(data.size() >= kLengthField, "message too short");
  const std::size_t enciphered = data.size() - kLengthField;
  const std::size_t length = loadLittle<std::uint32_t>(data.data() + enciphered);
  require((length + block - 1) / block * block == enciphered, "lengths contradict one another");
  std::string out = applyToBlocks(key, data.first(enciphered), block);
  out.resize(length);
  return out;
}

}  // namespace

std::size_t smallRsaBlock(Bytes key) {
  require(key.size() >= kSmallPublicBlob, "key blob too short");
  const std::uint32_t bits = loadLittle<std::uint32_t>(key.data());
  require(bits >= 1 && bits <= kMostBits, "no such key length");
  return (bits + 7) / 8;
}

std::string smallPublicEncrypt(Bytes data, Bytes key) { return encrypt(data, smallRsaBlock(key), readPublic(key)); }
std::string smallPrivateDecrypt(Bytes data, Bytes key) { return decrypt(data, smallRsaBlock(key), readPrivate(key)); }
std::string smallPrivateEncrypt(Bytes data, Bytes key) { return encrypt(data, smallRsaBlock(key), readPrivate(key)); }
std::string smallPublicDecrypt(Bytes data, Bytes key) { return decrypt(data, smallRsaBlock(key), readPublic(key)); }

}  // namespace crypto

using namespace crypto;

KeyPair RSA1GenerateKeys(std::size_t bits, bool largeExponent) {
  require(bits >= 1 && bits <= kMostBits, "no such key length");
  const RsaPrivateKey key = generateRsaKey(bits, largeExponent ? 65537 : 3);
  std::string blob = lengthField(bits) + key.modulus.toBigEndian(kWide) + key.publicExponent.toBigEndian(kWide);
  std::string publicBlob = blob;
  blob += key.exponent.toBigEndian(kWide);
  for (const BigNumber* number : {&key.prime1, &key.prime2, &key.exponent1, &key.exponent2, &key.coefficient})
    blob += number->toBigEndian(kNarrow);
  return {std::move(publicBlob), std::move(blob)};
}

std::string RSA1PublicBlock(Bytes block, Bytes publicKey) {
  return readPublic(publicKey).apply(BigNumber::fromBigEndian(block)).toBigEndian(smallRsaBlock(publicKey));
}

std::string RSA1PrivateBlock(Bytes block, Bytes privateKey) {
  return readPrivate(privateKey).apply(BigNumber::fromBigEndian(block)).toBigEndian(smallRsaBlock(privateKey));
}
