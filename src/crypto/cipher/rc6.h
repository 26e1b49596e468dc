// RC6 with 32-bit words as its authors published it, except that the words of a block are taken and stored
// with the most significant byte first, as peers do.
#pragma once

#include <vector>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

class TRC6 : public TBlockTransformation {
 public:
  // At least one key byte.
  TRC6(crypto::Bytes key, std::size_t rounds);
  ~TRC6() override;
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return 16; }

 private:
  std::vector<std::uint32_t> subkeys_;
};
