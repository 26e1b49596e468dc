/*
 * Seals a text with AES-256-GCM and opens it again, both through `Run`, which serves for one text.
 * Its constructor sets the key, the nonce and the purpose, `pass` sends the text through, and
 * `proof` reads or sets the tag. Sealing reads the tag after `pass`, opening sets it before. A
 * failure at any step shows in the result of the later ones, so callers check only those.
 */
#include "crypto/cipher/aes_gcm.h"

#include <openssl/evp.h>

#include <memory>

#include "crypto/secure_random.h"

namespace crypto {
namespace {

constexpr std::size_t kNonceSize = 12, kProofSize = 16;

unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* bytesOf(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

class Run {
 public:
  Run(bool seals, std::string_view key, std::string_view nonce, std::string_view purpose) {
    int ignored = 0;
    // The length is checked before OpenSSL gets the pointer, since it reads 32 bytes from it. The
    // purpose goes in without an output buffer, which makes it additional data: the tag covers it,
    // but it isn't enciphered. It has to come before the text.
    m_good = m_context && key.size() == kAesKeySize &&
             EVP_CipherInit_ex(m_context.get(), EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce), seals) == 1 &&
             EVP_CipherUpdate(m_context.get(), nullptr, &ignored, bytesOf(purpose), int(purpose.size())) == 1;
  }
  bool proof(int operation, std::string& proof) {
    return m_good && EVP_CIPHER_CTX_ctrl(m_context.get(), operation, int(kProofSize), proof.data()) == 1;
  }
  bool pass(std::string_view text, std::string& result) {
    int written = 0, last = 0;
    // GCM adds no padding, so the result is as long as the text. When opening, the final call
    // compares the tag; until it succeeds, `result` holds unproven text, which `openWithAes`
    // drops.
    result.assign(text.size(), '\0');
    return m_good &&
           EVP_CipherUpdate(m_context.get(), bytesOf(result), &written, bytesOf(text), int(text.size())) == 1 &&
           EVP_CipherFinal_ex(m_context.get(), bytesOf(result) + written, &last) == 1;
  }

 private:
  struct Free {
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
  };
  std::unique_ptr<EVP_CIPHER_CTX, Free> m_context{EVP_CIPHER_CTX_new()};
  bool m_good = false;
};

}  // namespace

std::string sealWithAes(std::string_view text, std::string_view key, std::string_view purpose) {
  std::string nonce(kNonceSize, '\0'), proof(kProofSize, '\0'), sealed;
  // Each sealing needs a new nonce: using one twice with the same key would break GCM's secrecy
  // and its proof.
  secureRandomBytes(nonce);
  Run run(true, key, nonce, purpose);
  if (!run.pass(text, sealed) || !run.proof(EVP_CTRL_GCM_GET_TAG, proof)) return {};
  return nonce + sealed + proof;
}

std::optional<std::string> openWithAes(std::string_view sealed, std::string_view key, std::string_view purpose) {
  // 28 bytes are the least, and stand for an empty text.
  if (sealed.size() < kNonceSize + kProofSize) return std::nullopt;
  std::string proof(sealed.substr(sealed.size() - kProofSize)), text;
  Run run(false, key, sealed.substr(0, kNonceSize), purpose);
  // Of 40 sealed bytes, 0 to 11 are the nonce, 12 to 23 this body and 24 to 39 the proof.
  const std::string_view body = sealed.substr(kNonceSize, sealed.size() - kNonceSize - kProofSize);
  if (!run.proof(EVP_CTRL_GCM_SET_TAG, proof) || !run.pass(body, text)) return std::nullopt;
  return text;
}

}  // namespace crypto
