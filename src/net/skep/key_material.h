// The keys of one connection, and what they encipher. A key pair goes to the server enciphered, the session key
// comes back enciphered under it.
//
//   cipher 1   session cipher: a digest of the plain data after it, enciphered, a digest of that after it
//   cipher 2   Blowfish under a text that both sides know, blocks of 8
//   cipher 3   3DES under such a text, blocks of 48
//
// The key-pair file:
//   offset   width   content (numbers u32, little-endian)
//   0        4       "PKI" and a zero byte
//   4        4       public-key type
//   8        4       size in bits
//   12       4       length P of the public key, 1 to 1024
//   16       4       length Q of the private key, 1 to 3072
//   20       P       public key
//   20 + P   Q       private key; the file ends here
//
// Any thread may call. The lock inside is the last in every order: nothing is called under it.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "crypto/cipher/blowfish.h"
#include "crypto/cipher/session_cipher.h"
#include "crypto/cipher/text_keyed_des.h"
#include "crypto/digest/digest_by_id.h"
#include "crypto/digest/md5.h"
#include "crypto/publickey/key_pair.h"

namespace net {

// What both sides of a connection agree on. The numbers are those of crypto/.
struct SessionParams {
  uint32_t publicKeyType = 0;
  uint8_t keyIndex = 2;  // size of the key, within its type
  uint8_t sessionAlgorithm = 0;
  uint8_t sessionParam = 3;  // kept for the protocols above
  bool macPlain = true;      // a digest of the plain data
  bool macCipher = false;    // a digest of the enciphered data
  uint8_t hashType = 0;

  bool operator==(const SessionParams&) const = default;
};

// What a client shows to get a session key.
struct KeyExchange {
  std::string publicKey;  // enciphered with cipher 2, without the bytes past its last whole block
  std::string signature;  // its SHA-512, which only the server can read
};

class KeyMaterial {
 public:
  KeyMaterial() = default;
  virtual ~KeyMaterial() = default;

  // Forgets the session key. With a file, the key pair is read from it, or made and written to it; false when
  // neither works. Making one may take a second.
  virtual bool SetSessionParams(const SessionParams& params, const std::string& keyPairFile = {});
  virtual SessionParams GetSessionParams() const;
  uint32_t GetPublicKeyType() const { return GetSessionParams().publicKeyType; }
  uint8_t GetKeyIndex() const { return GetSessionParams().keyIndex; }

  virtual void SetType2Key(std::string_view keyText);
  virtual void SetType3Key(std::string_view keyText, int mode = 3);
  virtual bool HasType2Key() const;
  virtual bool HasSessionKey() const;

  // A key of 1 to 1024 bytes; any other length clears it.
  virtual void SetServerPublicKey(std::string_view key);
  // The MD5 of the key as it was given; all zero without one.
  virtual MD5Digest GetServerKeyDigest() const;

  // Own keys; each half may be filled up with zero bytes.
  virtual void SetPeerKeyBlocks(std::optional<crypto::KeyPair> pair);
  virtual std::optional<crypto::KeyPair> GetKeyPairBlock() const;
  bool GenerateKeyPair();
  // Only a pair of the present type and size that belongs together is taken.
  bool LoadKeyPairFile(const std::string& path);
  bool SaveKeyPairFile(const std::string& path) const;

  // Needs the key of cipher 2, the own pair and the server's key.
  virtual std::optional<KeyExchange> GetKeyExchangeBlock() const;
  // The server's answer to it. Empty: forgets the session key. False, with the old key kept, for one that can't be
  // deciphered or isn't 1 to 255 bytes long.
  virtual bool SetSessionKey(std::string_view enciphered);

  // Nothing without the key, or when the data can't be.
  virtual std::optional<std::string> ServerKeyEncrypt(std::string_view data) const;
  virtual std::optional<std::string> PublicKeyEncrypt(std::string_view data) const;
  virtual std::optional<std::string> PrivateKeyDecrypt(std::string_view data) const;

  // In place; false without the key, for a digest that doesn't match, or for a length that isn't whole blocks. The
  // data is then undefined.
  virtual bool SessionEncrypt(std::string& data);
  virtual bool SessionDecrypt(std::string& data);
  virtual bool Type2Encrypt(std::string& data) const;
  virtual bool Type2Decrypt(std::string& data) const;
  virtual bool Type3Encrypt(std::string& data) const;
  virtual bool Type3Decrypt(std::string& data) const;

 private:
  bool appendDigest(std::string& data) const;
  bool removeDigest(std::string& data) const;

  mutable std::mutex lock_;  // guards what follows
  SessionParams params_;
  std::optional<crypto::KeyPair> pair_;
  std::string serverKey_;  // 1024 bytes when there is one
  MD5Digest serverKeyDigest_ = {};
  TSessionRender session_;
  bool sessionKeyed_ = false;
  std::optional<CBlowfish> type2_;
  std::optional<CDes3> type3_;
};

}  // namespace net
