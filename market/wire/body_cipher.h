// The keys of one connection, and what they do to a body: it is compressed first and enciphered then.
//
//   cipher   what                                                 length on the wire
//   0        nothing                                              as it is
//   1        session cipher, with the digests that both agreed    grows
//   2        Blowfish with the transport key                      whole blocks of 8
//   3        wide 3DES with the transport key                     whole blocks of 48
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "crypto/cipher/blowfish.h"
#include "crypto/cipher/session_cipher.h"
#include "crypto/cipher/text_keyed_des.h"
#include "market/wire/packet.h"

namespace market {

// What the market offers to a client that wants a session key.
struct SessionParams {
  std::uint8_t keyType = 1;     // RSA with zero-padded blocks
  std::uint8_t keyIndex = 4;    // 1024 bits
  std::uint8_t algorithm = 10;  // SM4
  std::uint8_t parameter = 3;
  std::uint8_t plainDigest = 1, cipherDigest = 0;
  std::uint8_t hash = 5;  // SHA-256
};

class BodyCipher {
 public:
  explicit BodyCipher(std::string_view transportKey) { setTransportKey(transportKey); }

  void setTransportKey(std::string_view key);
  bool setSessionKey(const SessionParams& params, std::string_view key);

  // The plain body; nothing for one that can't be decoded, or has another length than its header says.
  std::optional<std::string> decode(std::string_view body, Coding coding, std::size_t plainLength);
  // Large bodies are compressed when that makes them shorter, unless a test wants it otherwise.
  enum class Packing { usual, never, always };
  struct Encoded {
    Coding coding{};
    std::string body{};
  };
  // Nothing without the key for this cipher.
  std::optional<Encoded> encode(std::string_view body, std::uint8_t cipher, Packing packing = Packing::usual);

  // Whole blocks of cipher 2, in place; what is left of the last one stays as it is.
  void decipherBlocks(std::string& bytes) const;
  // The bytes, filled up to whole blocks, under cipher 2.
  std::string encipheredBlocks(std::string bytes) const;

 private:
  bool decipher(std::string& body, std::uint8_t cipher);
  bool encipher(std::string& body, std::uint8_t cipher);

  CBlowfish blowfish_;
  CDes3 des_;
  SessionParams params_;
  TSessionRender session_;
  bool hasSession_ = false;
};

}  // namespace market
