/*
 * Plays the market's side of the handshake: it answers a touch with the public key and session
 * parameters, then opens the client's proof and hands back a sealed session key. Both steps use
 * the same cached key pair, so changing the key type or index between them makes a new pair, and a
 * proof made for the old one no longer fits. A second, root pair serves only to sign the public
 * key.
 */
#include "market/wire/key_exchange.h"

#include "crypto/digest/digest_by_id.h"
#include "crypto/hex.h"
#include "crypto/publickey/public_key.h"
#include "crypto/secure_random.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

namespace market {
namespace {

constexpr std::size_t touchSize = 82;
constexpr unsigned rootKeyType = 0;
constexpr int rootKeyIndex = 4;

void section(foundation::ByteWriter& out, std::string_view bytes) {
  out.u16(std::uint16_t(bytes.size()));
  out.append(bytes);
}

// Both sides must spell the digest alike, since it is compared as text: 64 bytes give 128
// upper-case hex digits.
std::string sha512Text(std::string_view bytes) {
  THashRender digest;
  digest.SetAlgorithm(7);
  digest.Update(bytes);
  return crypto::upperHex(digest.Final());
}

}  // namespace

std::optional<Touch> readTouch(std::string_view body) {
  if (body.size() < touchSize) return std::nullopt;
  foundation::ByteReader in(body);
  in.seek(63);
  Touch touch;
  touch.transportKey = in.text(17);
  touch.encryptionLevel = in.u8();
  return touch;
}

std::string KeyExchange::sign() {
  // Each call replaces the root pair, so a certificate handed out earlier doesn't match later
  // signatures.
  root_ = pkGenerateKeyPair(rootKeyType, rootKeyIndex).value_or(crypto::KeyPair());
  return root_->publicBlob;
}

std::string KeyExchange::signature() {
  if (!root_) return {};
  return pkPrivateEncrypt(rootKeyType, sha512Text(publicKey()), root_->privateBlob).value_or("");
}

std::string KeyExchange::touchAnswer(const Touch& touch, std::string_view address, std::uint32_t serverNow) {
  foundation::ByteWriter security;
  // Below level 2 nothing is added, and the section goes out with length 0.
  if (touch.encryptionLevel >= 2) {
    for (const std::uint8_t value : {params.keyType, params.keyIndex, params.algorithm, params.parameter,
                                     params.plainDigest, params.cipherDigest, params.hash})
      security.u8(value);
    section(security, publicKey());
    section(security, signature());
    if (!addressServer.empty()) {
      constexpr std::uint8_t lookUp = 2;
      security.u8(lookUp);
      security.append(addressServer);
      security.zeros(1 + 2);
    }
  }
  foundation::ByteWriter out;
  out.append(address);
  // Fills offsets 16 to 35, so that the time lands at 36.
  out.zeros(20);
  out.u32(serverNow);
  section(out, security.bytes());
  return out.take();
}

std::optional<std::string> KeyExchange::exchange(std::string_view body, BodyCipher& cipher) {
  foundation::ByteReader in(body);
  in.skip(1);
  foundation::ByteReader part = in.part(in.u16());
  const unsigned keyType = part.u8();
  std::string clientKey(part.bytes(part.u16()));
  const std::string_view proof = part.bytes(part.u16());
  // One check after the reads covers them all, before any of the values is used.
  if (!part.ok() || keyType != params.keyType) return std::nullopt;
  // The client's digest is of the plain key, so this has to come before the comparison; a wrong
  // transport key shows up there as a mismatch.
  cipher.decipherBlocks(clientKey);

  const auto digest = pkPrivateDecrypt(keyType, proof, ownKeys().privateBlob);
  if (!digest || *digest != sha512Text(clientKey)) return std::nullopt;
  const auto sealed = newSessionKey(clientKey, cipher);
  if (!sealed) return std::nullopt;

  foundation::ByteWriter out;
  out.u8(0);
  // Counts the section's own length field too: a sealed key of 128 bytes gives 130 here and 128 in
  // the section.
  out.u16(std::uint16_t(sealed->size() + 2));
  section(out, *sealed);
  return out.take();
}

std::optional<std::string> KeyExchange::newSessionKey(std::string_view clientKey, BodyCipher& cipher) const {
  const std::string sessionKey = crypto::secureRandomText(16);
  const auto sealed = pkPublicEncrypt(params.keyType, sessionKey, clientKey);
  // Sealing comes first: if it fails, `cipher` isn't touched and keeps the key it had.
  return sealed && cipher.setSessionKey(params, sessionKey) ? sealed : std::nullopt;
}

const crypto::KeyPair& KeyExchange::ownKeys() {
  // Only type and index decide whether the pair still fits; other parameters can change without a
  // new one.
  const bool fits = keys_ && keysFor_.keyType == params.keyType && keysFor_.keyIndex == params.keyIndex;
  if (!fits) keys_ = pkGenerateKeyPair(params.keyType, params.keyIndex).value_or(crypto::KeyPair());
  keysFor_ = params;
  return *keys_;
}

}  // namespace market
