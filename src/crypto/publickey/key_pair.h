// The two halves of a key as the blobs that files and peers know.
#pragma once

#include <string>

#include "crypto/secret_text.h"

namespace crypto {

struct KeyPair {
  std::string publicBlob;
  std::string privateBlob;

  KeyPair() = default;
  KeyPair(std::string publicHalf, std::string privateHalf)
      : publicBlob(std::move(publicHalf)), privateBlob(std::move(privateHalf)) {}
  KeyPair(const KeyPair&) = default;
  KeyPair(KeyPair&&) noexcept = default;
  KeyPair& operator=(const KeyPair&) = default;
  KeyPair& operator=(KeyPair&&) noexcept = default;
  ~KeyPair() { wipe(privateBlob); }
};

}  // namespace crypto
