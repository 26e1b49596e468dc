#include "crypto/publickey/rsa_zero_padded.h"

#include <algorithm>
#include <iterator>

#include "crypto/publickey/key_blob.h"
#include "crypto/publickey/rsa_key.h"

using namespace crypto;

namespace {

constexpr std::size_t kBits[] = {128, 256, 512, 768, 1024, 2048, 4096};
constexpr std::uint32_t kPaddedExponent = 65537;

std::size_t blockOf(Bytes key) {
  const std::size_t index = BlobReader(key).take(1)[0];
  require(index < std::size(kBits), "no such key size");
  return kBits[index] / 8;
}

// Keys come from peers: a huge exponent would keep the processor busy for long.
void checkPublic(const BigNumber& modulus, const BigNumber& exponent) {
  require(exponent < modulus, "exponent isn't below the modulus");
  require(modulus.bits() <= 3072 || exponent.bits() <= 64, "exponent too large");
}

RsaPublicKey readPaddedPublic(Bytes blob) {
  BlobReader reader(blob);
  reader.take(1);
  BigNumber modulus = reader.number(), exponent = reader.number();
  checkPublic(modulus, exponent);
  return {std::move(modulus), std::move(exponent)};
}

RsaPrivateKey readPaddedPrivate(Bytes blob) {
  BlobReader reader(blob);
  reader.take(1);
  RsaPrivateKey key;
  for (BigNumber* number : {&key.modulus, &key.exponent, &key.publicExponent, &key.prime1, &key.prime2, &key.exponent1,
                            &key.exponent2, &key.coefficient})
    *number = reader.number();
  return key;
}

template <class Key>
std::string decryptPadded(Bytes data, std::size_t block, const Key& key) {
  require(data.size() % block == 0, "broken block");
  const std::string padded = applyToBlocks(key, data, block);
  std::string out;
  for (std::size_t i = 0; i < padded.size(); i += block) {
    const std::size_t length = std::min(padded.find('\0', i) - i, block);
    require(length > 0, "empty block");
    out.append(padded, i, length);
  }
  return out;
}

}  // namespace

RSA2Sizes RSA2KeySizes(std::size_t bits) {
  const std::size_t whole = bits / 32 * 4 + 2, half = bits / 64 * 4 + 2, exponent = 6;
  return {.publicBlob = 1 + whole + exponent, .privateBlob = 1 + 2 * whole + exponent + 5 * half};
}

std::size_t RSA2OutputSize(Bytes key, std::size_t length) {
  const std::size_t block = blockOf(key);
  return (length + block - 1) / block * block;
}

KeyPair RSA2GenerateKeys(std::size_t bits) {
  const auto size = std::ranges::find(kBits, bits);
  require(size != std::end(kBits), "no such key size");
  const RsaPrivateKey key = generateRsaKey(bits, kPaddedExponent);
  const std::string start = std::string(1, char(size - kBits)) + writtenNumber(key.modulus);
  std::string privateBlob = start;
  for (const BigNumber* number :
       {&key.exponent, &key.publicExponent, &key.prime1, &key.prime2, &key.exponent1, &key.exponent2, &key.coefficient})
    privateBlob += writtenNumber(*number);
  return {start + writtenNumber(key.publicExponent), std::move(privateBlob)};
}

std::string RSA2PublicEncrypt(Bytes data, Bytes key) {
  return applyToBlocks(readPaddedPublic(key), data, blockOf(key));
}
std::string RSA2PrivateDecrypt(Bytes data, Bytes key) {
  return decryptPadded(data, blockOf(key), readPaddedPrivate(key));
}
std::string RSA2PrivateEncrypt(Bytes data, Bytes key) {
  return applyToBlocks(readPaddedPrivate(key), data, blockOf(key));
}
std::string RSA2PublicDecrypt(Bytes data, Bytes key) {
  return decryptPadded(data, blockOf(key), readPaddedPublic(key));
}
