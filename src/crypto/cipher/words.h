// Numbers in the byte order that a cipher or digest prescribes.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>

namespace crypto {

// The number whose bytes stand at `bytes`, least (Little) or most (Big) significant byte first.
template <class Word>
Word loadLittle(const std::uint8_t* bytes) {
  Word word;
  std::memcpy(&word, bytes, sizeof word);
  static_assert(std::endian::native == std::endian::little);
  return word;
}

template <class Word>
void storeLittle(std::uint8_t* bytes, Word word) {
  std::memcpy(bytes, &word, sizeof word);
}

inline std::uint32_t loadBig(const std::uint8_t* bytes) { return __builtin_bswap32(loadLittle<std::uint32_t>(bytes)); }
inline void storeBig(std::uint8_t* bytes, std::uint32_t word) { storeLittle(bytes, __builtin_bswap32(word)); }

}  // namespace crypto
