// RC2 (RFC 2268).
#pragma once

#include <array>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

class TRC2 : public TBlockTransformation {
 public:
  // 1 to 128 key bytes (what follows is ignored) and 1 to 1024 effective key bits.
  TRC2(crypto::Bytes key, int effectiveBits);
  ~TRC2() override;
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return 8; }

 private:
  std::array<std::uint16_t, 64> key_;
};
