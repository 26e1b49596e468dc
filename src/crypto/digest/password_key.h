// A key from a password that somebody chose: PBKDF2-HMAC-SHA256. The rounds make guessing slow.
#pragma once

#include <string>
#include <string_view>

#include "crypto/bytes.h"

namespace crypto {

// 32 bytes.
std::string passwordKey(std::string_view password, Bytes salt, int rounds);

}  // namespace crypto
