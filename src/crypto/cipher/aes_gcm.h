// AES-256 in Galois mode for what this installation keeps for itself: nobody without the key can read it, and a
// changed byte is noticed.
//
//   12 random bytes | the enciphered text, as long as the plain one | 16 bytes of proof
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace crypto {

inline constexpr std::size_t kAesKeySize = 32;

// `purpose` isn't part of the result; the same one is needed to open it. `key` has kAesKeySize bytes:
// with another length nothing is sealed and the result is empty.
std::string sealWithAes(std::string_view text, std::string_view key, std::string_view purpose = {});
// Nothing for another key or purpose, and for damaged bytes.
std::optional<std::string> openWithAes(std::string_view sealed, std::string_view key, std::string_view purpose = {});

}  // namespace crypto
