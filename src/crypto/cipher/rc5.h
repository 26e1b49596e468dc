// RC5 with 32-bit words as its author published it, except that the words of a block are taken and stored
// with the most significant byte first, as peers do.
#pragma once

#include <vector>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

namespace crypto {

// The subkeys of RC5 and of RC6: `count` words mixed with the key, which has at least one byte.
std::vector<std::uint32_t> rivestSubkeys(Bytes key, std::size_t count);

}  // namespace crypto

class TRC5 : public TBlockTransformation {
 public:
  TRC5(crypto::Bytes key, std::size_t rounds) : subkeys_(crypto::rivestSubkeys(key, 2 * rounds + 2)) {}
  ~TRC5() override;
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return 8; }

 private:
  std::vector<std::uint32_t> subkeys_;
};
