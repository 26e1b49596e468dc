// MD2 (RFC 1319).
#pragma once

#include <array>

#include "crypto/digest/hash_module.h"

class TMD2 : public THashModule {
 public:
  void Update(crypto::Bytes data) override;
  void Final(std::uint8_t* digest) override;
  std::size_t DigestSize() const override { return 16; }

 private:
  using Block = std::array<std::uint8_t, 16>;
  void Process(const Block& block);
  void AddToChecksum(const Block& block);

  Block state_{};
  Block checksum_{};
  Block block_{};  // the tail of the message that doesn't fill a block yet
  std::size_t filled_ = 0;
};
