// The handshake between a client and the market: the touch names the market's public key, the key exchange gives
// the client a session key that nobody else can read.
//
//   touch 9901                                           answer
//    0  [16] device, [16] local address                   0  [16] the client's address
//   32  [6]  hardware address, [16] build name           36  u32  seconds since 1970
//   54  u16  client type, u32 version, u16 entry point   40  u16 n, [n]: nothing below encryption level 2, else
//   63  [17] text, empty or 16 characters                    u8 x 7 session parameters, u16 + public key,
//   80  u8   encryption level, u8 wished key type            u16 + signature; perhaps u8 2, address server NUL, u16 0
//
//   exchange 9902                                        answer
//    0  u8 0, u16 L                                       0  u8 0, u16 n
//    3  u8 key type, u16 k + the client's public key      3  u16 e + session key under the client's public key
//       under the transport key, u16 d + its SHA-512
//       as text under the market's public key
//       u16 16, [16] address
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "crypto/publickey/key_pair.h"
#include "market/wire/body_cipher.h"

namespace market {

struct Touch {
  std::string transportKey{};  // the client's own text; empty: the shared one stays
  int encryptionLevel = 0;
};
// Nothing for a damaged request.
std::optional<Touch> readTouch(std::string_view body);

class KeyExchange {
 public:
  SessionParams params{};
  std::string addressServer{};  // "host,port": where the touch tells clients to ask for their address; may be empty

  // From now on the public key is signed. Gives the root certificate against which a client can check that.
  std::string sign();
  void signNoMore() { root_.reset(); }

  // `address` is the client's in 16 bytes.
  std::string touchAnswer(const Touch& touch, std::string_view address, std::uint32_t serverNow);

  // The answer; `cipher` has the new session key then. Nothing when the client's digest doesn't fit its key.
  std::optional<std::string> exchange(std::string_view body, BodyCipher& cipher);

  const std::string& publicKey() { return ownKeys().publicBlob; }
  // Of the public key; empty unless `sign` was called.
  std::string signature();
  // A new session key for `cipher`, under the client's public key. Nothing when that is no key of the offered type.
  std::optional<std::string> newSessionKey(std::string_view clientKey, BodyCipher& cipher) const;

 private:
  const crypto::KeyPair& ownKeys();  // made when the first client needs them

  std::optional<crypto::KeyPair> keys_, root_;
  SessionParams keysFor_;
};

}  // namespace market
