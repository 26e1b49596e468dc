// What all block ciphers look like to those who choose one at run time.
#pragma once

#include <cstddef>
#include <cstdint>

class TBlockTransformation {
 public:
  virtual ~TBlockTransformation() = default;

  // Process `count` whole blocks, each for itself. `in` and `out` may be the same memory.
  virtual void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) = 0;
  virtual void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) = 0;

  // Bytes in a block.
  virtual std::size_t BlockSize() const = 0;
};
