// What all digests look like to those who choose one at run time.
#pragma once

#include "crypto/bytes.h"
#include "crypto/digest/openssl_digest.h"

class THashModule {
 public:
  virtual ~THashModule() = default;

  // TMD2, TMD5 and TSHA add the data to the message; for all others the data is the whole message.
  virtual void Update(crypto::Bytes data) = 0;

  // Writes DigestSize() bytes. The next message begins after it.
  virtual void Final(std::uint8_t* digest) = 0;
  virtual std::size_t DigestSize() const = 0;

  void CalculateDigest(std::uint8_t* digest, crypto::Bytes data) {
    Update(data);
    Final(digest);
  }
};

namespace crypto {

// The published digests: one call of Update hashes one message.
class WholeMessageDigest : public THashModule {
 public:
  explicit WholeMessageDigest(DigestKind kind) : digest_(kind) {}
  void Update(Bytes data) override {
    digest_.restart();
    digest_.update(data);
  }
  void Final(std::uint8_t* digest) override { digest_.finish(digest); }
  std::size_t DigestSize() const override { return digest_.size(); }

 private:
  OpenSslDigest digest_;
};

}  // namespace crypto
