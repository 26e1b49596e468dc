// IDEA as published (8 rounds and an output step over four 16-bit words), with one difference that peers
// rely on: the words of a block are taken and stored with the least significant byte first.
#pragma once

#include <array>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

class TIDEA : public TBlockTransformation {
 public:
  // The first 16 bytes of the key, zero-padded.
  explicit TIDEA(crypto::Bytes key);
  ~TIDEA() override;
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return 8; }

 private:
  using Subkeys = std::array<std::uint16_t, 52>;
  static void Process(const Subkeys& subkeys, const std::uint8_t* in, std::uint8_t* out, std::size_t count);

  Subkeys encrypting_;
  Subkeys decrypting_;
};
