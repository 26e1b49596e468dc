/*
 * Enciphers and deciphers whole texts with padded AES in one pass through OpenSSL. Both directions
 * share `passPaddedAes`, so they can't differ in cipher, vector or key check.
 */
#include "crypto/cipher/aes_padded.h"

#include <openssl/evp.h>

#include <memory>

namespace crypto {

static std::optional<std::string> passPaddedAes(AesForm form, std::string_view key, std::string_view input,
                                                bool encrypts) {
  constexpr std::size_t block = 16;
  const EVP_CIPHER* cipher = form == AesForm::ecb128 ? EVP_aes_128_ecb() : EVP_aes_256_cbc();
  const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  // OpenSSL takes the key as a bare pointer and reads as many bytes as the cipher needs, so a
  // shorter key would be read past its end.
  if (!context || key.size() != std::size_t(EVP_CIPHER_key_length(cipher))) return std::nullopt;

  const auto raw = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  const unsigned char vector[block] = {};
  // Padding adds 1 to 16 bytes: a text of 16 bytes becomes 32, hence the spare block.
  std::string output(input.size() + block, '\0');
  auto* const out = reinterpret_cast<unsigned char*>(output.data());
  int written = 0, last = 0;
  // When deciphering, the final call fails for wrong padding and for input that isn't whole
  // blocks.
  if (EVP_CipherInit_ex(context.get(), cipher, nullptr, raw(key), vector, encrypts) != 1 ||
      EVP_CipherUpdate(context.get(), out, &written, raw(input), int(input.size())) != 1 ||
      EVP_CipherFinal_ex(context.get(), out + written, &last) != 1)
    return std::nullopt;
  // Cuts the spare room off. Five bytes encipher to 16, all from the final call; deciphering those
  // gives 0 and then 5.
  output.resize(std::size_t(written + last));
  return output;
}

std::optional<std::string> encryptWithAes(AesForm form, std::string_view key, std::string_view text) {
  return passPaddedAes(form, key, text, true);
}

std::optional<std::string> decryptWithAes(AesForm form, std::string_view key, std::string_view bytes) {
  return passPaddedAes(form, key, bytes, false);
}

}  // namespace crypto
