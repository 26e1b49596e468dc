/*
 * Turns message bodies into their wire form and back with the keys of one connection. Encoding
 * compresses, then enciphers; decoding undoes these steps in reverse and holds the result against
 * the plain length that its caller names. The two private switches mirror each other, so a change
 * to padding or to the order of digests in one needs its counterpart in the other. Cipher 1 fails
 * until a session key has been accepted.
 */
#include "market/wire/body_cipher.h"

#include <zlib.h>

#include "crypto/digest/digest_by_id.h"
#include "foundation/bytes/compressed.h"

namespace market {
namespace {

constexpr std::size_t largestPlain = 65'535;
constexpr std::uint8_t zlib = 3;

std::string packed(std::string_view bytes) {
  // The bound covers the worst case, so the output always has room; compress2 then puts the real
  // length into `size`, to which the text is cut.
  uLongf size = compressBound(bytes.size());
  std::string result(size, '\0');
  compress2(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size(),
            Z_BEST_SPEED);
  result.resize(size);
  return result;
}

std::string digestOf(std::uint8_t hash, std::string_view bytes) {
  THashRender digest;
  return digest.SetAlgorithm(hash) && digest.Update(bytes) ? digest.Final() : std::string();
}

bool removeDigest(std::uint8_t hash, std::string& body) {
  THashRender digest;
  // The size is checked before the subtraction below, which would wrap around for a body shorter
  // than its digest.
  if (!digest.SetAlgorithm(hash) || body.size() < digest.DigestSize()) return false;
  const std::size_t length = body.size() - digest.DigestSize();
  if (digestOf(hash, std::string_view(body).substr(0, length)) != std::string_view(body).substr(length)) return false;
  body.resize(length);
  return true;
}

// Rounds up with zero bytes: for blocks of 8, 13 bytes become (13 + 7) / 8 * 8 = 16, while 16 stay
// 16 and none stay none.
void fillBlocks(std::string& body, std::size_t block) { body.resize((body.size() + block - 1) / block * block); }

}  // namespace

void BodyCipher::setTransportKey(std::string_view key) {
  blowfish_.SetKey(key);
  des_.SetKeyText(key, 3);
}

bool BodyCipher::setSessionKey(const SessionParams& params, std::string_view key) {
  params_ = params;
  session_.SetAlgorithm(params.algorithm);
  // A key that is turned down also ends an earlier session: cipher 1 then fails both ways.
  return hasSession_ = session_.SetKey(key);
}

std::optional<std::string> BodyCipher::decode(std::string_view body, Coding coding, std::size_t plainLength) {
  std::string plain(body);
  // An empty body skips the cipher here as it does in `encode`, so it needs no key.
  if (!plain.empty() && !decipher(plain, coding.cipher)) return std::nullopt;
  if (coding.compression == zlib && !plain.empty()) {
    std::optional<std::string> unpacked = foundation::uncompressed(plain, largestPlain);
    if (!unpacked) return std::nullopt;
    plain = std::move(*unpacked);
  } else if (coding.compression != 0 && coding.compression != zlib) {
    return std::nullopt;
  } else if (coding.cipher >= 2 && plain.size() > plainLength) {
    // The sender's zeros go: 13 bytes that came as 16 are cut to 13. A compressed body doesn't get
    // here; its padding goes to `uncompressed` with the stream.
    plain.resize(plainLength);  // without the padding
  }
  if (plain.size() != plainLength) return std::nullopt;
  return plain;
}

std::optional<BodyCipher::Encoded> BodyCipher::encode(std::string_view body, std::uint8_t cipher, Packing packing) {
  constexpr std::size_t leastPacked = 1024;
  Encoded encoded{{0, cipher}, std::string(body)};
  // Usually 1023 bytes stay plain, and 1024 are replaced only by a shorter result. `always` keeps
  // the result even when it grew, as it does for an empty body.
  if (packing == Packing::always || (packing == Packing::usual && body.size() >= leastPacked)) {
    std::string shorter = packed(body);
    if (packing == Packing::always || shorter.size() < body.size()) encoded = {{zlib, cipher}, std::move(shorter)};
  }
  if (!encoded.body.empty() && !encipher(encoded.body, cipher)) return std::nullopt;
  return encoded;
}

// Rounds down to whole blocks: of 20 bytes, 16 are deciphered and 4 stay.
void BodyCipher::decipherBlocks(std::string& bytes) const { blowfish_.Decrypt({bytes.data(), bytes.size() / 8 * 8}); }

std::string BodyCipher::encipheredBlocks(std::string bytes) const {
  fillBlocks(bytes, 8);
  blowfish_.Encrypt(bytes);
  return bytes;
}

bool BodyCipher::decipher(std::string& body, std::uint8_t cipher) {
  switch (cipher) {
    case 0: return true;
    case 1:
      // The outer digest covers the enciphered bytes, so it must be checked and cut off before
      // they are deciphered; the inner one appears only afterwards.
      return hasSession_ && (!params_.cipherDigest || removeDigest(params_.hash, body)) && session_.Decrypt(body) &&
             (!params_.plainDigest || removeDigest(params_.hash, body));
    case 2: return blowfish_.Decrypt(body);
    case 3: return body.size() % 48 == 0 && des_.Decrypt(body);
    default: return false;
  }
}

bool BodyCipher::encipher(std::string& body, std::uint8_t cipher) {
  switch (cipher) {
    case 0: return true;
    case 1:
      if (!hasSession_) return false;
      if (params_.plainDigest) body += digestOf(params_.hash, body);
      if (!session_.Encrypt(body)) return false;
      if (params_.cipherDigest) body += digestOf(params_.hash, body);
      return true;
    case 2: fillBlocks(body, 8); return blowfish_.Encrypt(body);
    case 3: fillBlocks(body, 48); return des_.Encrypt(body);
    default: return false;
  }
}

}  // namespace market
