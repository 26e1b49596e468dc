// Key pairs that outlive the program, so that a connection needn't wait until one is made.
//
// Each is a value "SKEY-type-index" of the section "PKI" in the program's registry, enciphered with Blowfish under a
// random key that this installation made for itself:
//   offset   width   content
//   0        1       1
//   4        4       public-key type, u32
//   8        1       key index
//   16       8       seconds since 1970 when it was made, i64
//   24       1024    public key, filled up with zero bytes
//   1048     3072    private key, filled up with zero bytes
#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "crypto/publickey/key_pair.h"

namespace net {

class KeyCache {
 public:
  // The registry's application key, such as "Company/Product".
  void SetLocalKeyPath(std::string path);

  // The pair of this type and size: the cached one, or a new one, which may take a second. It is good for use even
  // when it couldn't be stored. Nothing for a type or size that the cache doesn't have. Any thread may call.
  std::optional<crypto::KeyPair> LoadCachedSessionKey(uint32_t publicKeyType, uint8_t keyIndex);

 private:
  std::mutex lock_;  // guards what follows, also while a pair is made; taken alone
  std::string path_;
  std::map<std::pair<uint32_t, uint8_t>, crypto::KeyPair> pairs_;
};

}  // namespace net
