// The only source of random numbers for keys, texts and codes: the system's own.
#pragma once

#include <string>
#include <string_view>

#include "crypto/bytes.h"

namespace crypto {

inline constexpr std::string_view kLettersAndDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

// Fills the buffer. Safe from any thread. The system's source can't fail on a running system;
// should it fail nevertheless the program ends, because no key may be made from anything else.
void secureRandomBytes(WritableBytes buffer);

// A number from 0 to bound - 1, each equally likely; `bound` is at least 1.
std::uint32_t secureRandomBelow(std::uint32_t bound);

// `length` characters, each drawn from `alphabet`.
std::string secureRandomText(std::size_t length, std::string_view alphabet = kLettersAndDigits);

}  // namespace crypto
