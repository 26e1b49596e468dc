#include "crypto/digest/password_key.h"

#include <openssl/evp.h>

namespace crypto {

std::string passwordKey(std::string_view password, Bytes salt, int rounds) {
  std::string key(32, '\0');
  PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), salt.data(), int(salt.size()), rounds, EVP_sha256(),
                    int(key.size()), WritableBytes(key).data());
  return key;
}

}  // namespace crypto
