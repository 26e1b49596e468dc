#include "crypto/publickey/public_key.h"

#include <algorithm>
#include <array>
#include <span>

#include "crypto/digest/digest_by_id.h"
#include "crypto/hex.h"
#include "crypto/publickey/chunk_signature.h"
#include "crypto/publickey/key_blob.h"
#include "crypto/publickey/point_cipher.h"
#include "crypto/publickey/rsa_small.h"
#include "crypto/publickey/rsa_zero_padded.h"
#include "crypto/publickey/sm2.h"
#include "crypto/secure_random.h"

using namespace crypto;

namespace {

// --- operations that differ by key type ---

template <CurveList list>
std::string signOnCurve(Bytes data, Bytes key) {
  return signWithMessage(list, data, key);
}

template <CurveList list>
std::string verifyOnCurve(Bytes data, Bytes key) {
  return verifyAndExtract(list, data, key);
}

std::size_t smallOutputSize(Bytes key, std::size_t length) {
  const std::size_t block = smallRsaBlock(key);
  return (length + block - 1) / block * block + 4;
}

// A public blob is for enciphering, a private one for signing.
template <CurveList list>
std::size_t curveOutputSize(Bytes key, std::size_t length) {
  bool isPublic = false;
  const Curve curve = curveOfBlob(list, key, isPublic);
  if (!isPublic) return signedSize(curve, length);
  return list == CurveList::standard ? pointCipherSize(curve, length) : sm2CipherSize(curve, length);
}

using Operation = std::string (*)(Bytes data, Bytes key);

struct KeyType {
  std::span<const int> bits;
  int usualBits;
  Operation publicEncrypt, privateDecrypt, privateEncrypt, publicDecrypt;
  std::size_t (*outputSize)(Bytes key, std::size_t length);
};

constexpr int kSmallBits[] = {128, 256, 512, 768, 1024};
constexpr int kZeroPaddedBits[] = {128, 256, 512, 768, 1024, 2048, 4096};
constexpr int kCurveBits[] = {192, 224, 256, 384, 521};
constexpr int kSm2Bits[] = {192, 193, 256, 256, 257};

constexpr KeyType kSmallRsa = {
    kSmallBits, 512, smallPublicEncrypt, smallPrivateDecrypt, smallPrivateEncrypt, smallPublicDecrypt, smallOutputSize};
constexpr KeyType kZeroPaddedRsa = {
    kZeroPaddedBits,   1024,          RSA2PublicEncrypt, RSA2PrivateDecrypt, RSA2PrivateEncrypt,
    RSA2PublicDecrypt, RSA2OutputSize};
constexpr KeyType kEllipticCurve = {kCurveBits,
                                    224,
                                    ECCEncrypt,
                                    ECCDecrypt,
                                    signOnCurve<CurveList::standard>,
                                    verifyOnCurve<CurveList::standard>,
                                    curveOutputSize<CurveList::standard>};
constexpr KeyType kSm2 = {kSm2Bits,
                          256,
                          SM2Encrypt,
                          SM2Decrypt,
                          signOnCurve<CurveList::national>,
                          verifyOnCurve<CurveList::national>,
                          curveOutputSize<CurveList::national>};

constexpr const KeyType* kTypes[] = {&kSmallRsa, &kZeroPaddedRsa, &kEllipticCurve, &kSm2, &kEllipticCurve};

const KeyType& typeOrSmallRsa(unsigned type) { return *kTypes[type < std::size(kTypes) ? type : 0]; }

// --- shared steps ---

// What `action` gives, or nothing where it can't do its work.
template <class Action>
auto attempt(Action action) -> std::optional<decltype(action())> {
  try {
    return action();
  } catch (const KeyError&) {
    return std::nullopt;
  }
}

std::optional<std::string> run(unsigned type, Operation KeyType::*operation, Bytes data, Bytes key) {
  if (type >= std::size(kTypes) || data.empty()) return std::nullopt;
  return attempt([&] { return (kTypes[type]->*operation)(data, key); });
}

std::optional<std::string> digestText(Bytes data, int digestId, bool hexInput) {
  if (digestId == kNoDigest) return hexInput ? upperHex(data) : std::string(data.begin(), data.end());
  THashRender digest;
  if (digestId < 0 || !digest.SetAlgorithm(unsigned(digestId))) return std::nullopt;
  digest.Update(data);
  return upperHex(digest.Final());
}

}  // namespace

int pkGetKeyBits(unsigned type, int index) {
  const KeyType& rules = typeOrSmallRsa(type);
  return index >= 0 && std::size_t(index) < rules.bits.size() ? rules.bits[std::size_t(index)] : rules.usualBits;
}

int pkGetKeyBitsIndex(unsigned type, int bits) {
  const std::span<const int> sizes = typeOrSmallRsa(type).bits;
  const auto found = std::ranges::find(sizes, bits);
  if (found != sizes.end()) return int(found - sizes.begin());
  return bits >= 0 && std::size_t(bits) < sizes.size() ? bits : -1;
}

std::size_t pkGetKeySize(unsigned type, int index, bool publicKey) {
  std::size_t bits = std::size_t(pkGetKeyBits(type, index));
  if (type == 1) return publicKey ? RSA2KeySizes(bits).publicBlob : RSA2KeySizes(bits).privateBlob;
  if (type == 0 || type > 4) return publicKey ? kSmallPublicBlob : kSmallPrivateBlob;
  if (type == 3) {
    if (index < 0 || std::size_t(index) >= kCurvesInList) return 0;
    bits = curveBits(CurveList::national, std::size_t(index));
  }
  return curveBlobSize(bits, publicKey);
}

std::optional<std::size_t> pkGetOutputSize(unsigned type, Bytes key, std::size_t length) {
  if (type >= std::size(kTypes)) return std::nullopt;
  return attempt([&] { return kTypes[type]->outputSize(key, length); });
}

std::optional<KeyPair> pkGenerateKeyPair(unsigned type, int index, bool largeExponent) {
  return attempt([&]() -> KeyPair {
    const std::size_t bits = std::size_t(pkGetKeyBits(type, index));
    KeyPair pair;
    switch (type) {
      case 1: pair = RSA2GenerateKeys(bits); break;
      case 2:
      case 4: pair = ECCGenerateKeys(bits); break;
      case 3: pair = SM2GenerateKeys(std::size_t(index)); break;
      default: pair = RSA1GenerateKeys(bits, largeExponent); break;
    }
    pair.publicBlob.resize(pkGetKeySize(type, index, true));
    pair.privateBlob.resize(pkGetKeySize(type, index, false));
    return pair;
  });
}

std::optional<std::string> pkPublicEncrypt(unsigned type, Bytes data, Bytes publicKey) {
  return run(type, &KeyType::publicEncrypt, data, publicKey);
}

std::optional<std::string> pkPrivateDecrypt(unsigned type, Bytes data, Bytes privateKey) {
  return run(type, &KeyType::privateDecrypt, data, privateKey);
}

std::optional<std::string> pkPrivateEncrypt(unsigned type, Bytes data, Bytes privateKey) {
  return run(type, &KeyType::privateEncrypt, data, privateKey);
}

std::optional<std::string> pkPublicDecrypt(unsigned type, Bytes data, Bytes publicKey) {
  return run(type, &KeyType::publicDecrypt, data, publicKey);
}

bool pkCheckKeyPair(unsigned type, Bytes publicKey, Bytes privateKey) {
  const std::string text = secureRandomText(128);
  const std::optional<std::string> enciphered = pkPublicEncrypt(type, text, publicKey);
  if (!enciphered || pkPrivateDecrypt(type, *enciphered, privateKey) != text) return false;
  const std::optional<std::string> attested = pkPrivateEncrypt(type, text, privateKey);
  return attested && pkPublicDecrypt(type, *attested, publicKey) == text;
}

bool pkVerifyDigest(Bytes data, Bytes signature, unsigned type, Bytes publicKey, int digestId, bool hexInput) {
  const std::optional<std::string> text = digestText(data, digestId, hexInput);
  return text && pkPublicDecrypt(type, signature, publicKey) == text;
}

std::optional<std::string> pkSignDigest(Bytes data, unsigned type, Bytes publicKey, int digestId, bool hexInput) {
  const std::optional<std::string> text = digestText(data, digestId, hexInput);
  return text ? pkPublicEncrypt(type, *text, publicKey) : std::nullopt;
}
