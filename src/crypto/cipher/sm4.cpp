#include "crypto/cipher/sm4.h"

#include <openssl/evp.h>

#include <algorithm>
#include <new>

#include "crypto/secret_text.h"

namespace {

// OpenSSL counts in int.
void process(evp_cipher_ctx_st* context, const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  constexpr std::size_t kMost = 1 << 24;
  while (count > 0) {
    const std::size_t now = std::min(count, kMost);
    int written = 0;
    EVP_CipherUpdate(context, out, &written, in, int(now * 16));
    in += now * 16;
    out += now * 16;
    count -= now;
  }
}

}  // namespace

void TSM4::Free::operator()(evp_cipher_ctx_st* context) const { EVP_CIPHER_CTX_free(context); }

TSM4::Context TSM4::Keyed(const std::uint8_t* key16, bool encrypt) {
  Context context(EVP_CIPHER_CTX_new());
  // With SM4 in the library only memory can fail here.
  if (!context || EVP_CipherInit_ex(context.get(), EVP_sm4_ecb(), nullptr, key16, nullptr, encrypt) != 1)
    throw std::bad_alloc();
  EVP_CIPHER_CTX_set_padding(context.get(), 0);
  return context;
}

TSM4::TSM4(crypto::Bytes key) {
  std::uint8_t key16[16] = {};
  std::copy_n(key.data(), std::min<std::size_t>(key.size(), 16), key16);
  encrypting_ = Keyed(key16, true);
  decrypting_ = Keyed(key16, false);
  crypto::wipe(key16);
}

void TSM4::EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  process(encrypting_.get(), in, out, count);
}

void TSM4::DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  process(decrypting_.get(), in, out, count);
}
