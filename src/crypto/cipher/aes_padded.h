// AES with PKCS#7 padding, for texts in the forms that peers have fixed. Nothing here notices changed bytes: what the
// program keeps for itself is sealed with aes_gcm.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace crypto {

enum class AesForm {
  ecb128,  // a key of 16 bytes, every block by itself
  cbc256,  // a key of 32 bytes, blocks chained from a vector of zeros
};

// Nothing for a key of another length; deciphering also gives nothing when the padding is wrong.
std::optional<std::string> encryptWithAes(AesForm form, std::string_view key, std::string_view text);
std::optional<std::string> decryptWithAes(AesForm form, std::string_view key, std::string_view bytes);

}  // namespace crypto
