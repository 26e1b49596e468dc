// SM4 (GB/T 32907).
#pragma once

#include <memory>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

struct evp_cipher_ctx_st;

class TSM4 : public TBlockTransformation {
 public:
  // The first 16 bytes of the key, zero-padded.
  explicit TSM4(crypto::Bytes key);
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return 16; }

 private:
  struct Free {
    void operator()(evp_cipher_ctx_st* context) const;
  };
  using Context = std::unique_ptr<evp_cipher_ctx_st, Free>;
  static Context Keyed(const std::uint8_t* key16, bool encrypt);

  Context encrypting_;
  Context decrypting_;
};
