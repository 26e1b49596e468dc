// MD5 and SHA-1 with their 32-bit words in the byte order opposite to the standards, as peers compute them:
// MD5 takes and writes the most significant byte first, SHA-1 the least. Padding and length are the standards'.
#pragma once

#include <array>

#include "crypto/digest/hash_module.h"

namespace crypto {

class ReversedDigest : public THashModule {
 public:
  void Update(Bytes data) override;
  void Final(std::uint8_t* digest) override;
  std::size_t DigestSize() const override { return rules_.words * 4; }

 protected:
  using State = std::array<std::uint32_t, 5>;
  using Block = std::array<std::uint32_t, 16>;

  // What tells the two apart.
  struct Rules {
    bool bigEndian;
    std::size_t words;  // of the state that make the digest
    void (*compress)(State& state, const Block& block);
  };
  explicit ReversedDigest(Rules rules) : rules_(rules) {}

 private:
  static constexpr State kStart = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};
  Block wordsOfBlock() const;

  Rules rules_;
  State state_ = kStart;
  std::array<std::uint8_t, 64> block_{};  // the tail of the message that doesn't fill a block yet
  std::uint64_t length_ = 0;
};

}  // namespace crypto

class TMD5 : public crypto::ReversedDigest {
 public:
  TMD5();
};

class TSHA : public crypto::ReversedDigest {
 public:
  TSHA();
};
