// A running digest that OpenSSL computes.
#pragma once

#include <memory>

#include "crypto/bytes.h"

struct evp_md_ctx_st;

namespace crypto {

enum class DigestKind { md5, sha1, sha224, sha256, sha384, sha512, sm3 };

class OpenSslDigest {
 public:
  explicit OpenSslDigest(DigestKind kind);
  void restart();
  void update(Bytes data);

  // Writes size() bytes and starts anew.
  void finish(std::uint8_t* digest);
  std::size_t size() const;

 private:
  struct Free {
    void operator()(evp_md_ctx_st* context) const;
  };
  DigestKind kind_;
  std::unique_ptr<evp_md_ctx_st, Free> context_;
};

}  // namespace crypto
