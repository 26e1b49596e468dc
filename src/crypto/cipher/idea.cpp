#include "crypto/cipher/idea.h"

#include <algorithm>

#include "crypto/cipher/words.h"
#include "crypto/secret_text.h"

namespace {

// Multiplication modulo 65537, in which 0 stands for 65536.
std::uint16_t multiply(std::uint16_t a, std::uint16_t b) {
  if (a == 0) return std::uint16_t(1 - b);
  if (b == 0) return std::uint16_t(1 - a);
  const std::uint32_t product = std::uint32_t(a) * b;
  const std::uint16_t low = std::uint16_t(product), high = std::uint16_t(product >> 16);
  return std::uint16_t(low - high + (low < high));
}

// The number that `multiply` takes with `a` to 1: a to the power 65535.
std::uint16_t inverse(std::uint16_t a) {
  std::uint16_t result = 1;
  for (int bit = 0; bit < 16; ++bit) {
    result = multiply(result, a);
    a = multiply(a, a);
  }
  return result;
}

std::uint16_t negative(std::uint16_t a) { return std::uint16_t(-a); }

}  // namespace

TIDEA::TIDEA(crypto::Bytes key) {
  std::uint8_t key16[16] = {};
  std::copy_n(key.data(), std::min<std::size_t>(key.size(), 16), key16);

  // Eight words at a time; then the whole key turns left by 25 bits.
  for (std::size_t i = 0; i < 8; ++i) encrypting_[i] = std::uint16_t(key16[2 * i] << 8 | key16[2 * i + 1]);
  for (std::size_t i = 8; i < encrypting_.size(); ++i) {
    const std::size_t row = i / 8 * 8 - 8;
    encrypting_[i] = std::uint16_t(encrypting_[row + (i + 1) % 8] << 9 | encrypting_[row + (i + 2) % 8] >> 7);
  }

  // The rounds backwards with inverse keys. The two middle words change places in all rounds but the outer ones.
  for (std::size_t round = 0; round <= 8; ++round) {
    const std::uint16_t* from = &encrypting_[(8 - round) * 6];
    std::uint16_t* to = &decrypting_[round * 6];
    const bool outer = round == 0 || round == 8;
    to[0] = inverse(from[0]);
    to[1] = negative(from[outer ? 1 : 2]);
    to[2] = negative(from[outer ? 2 : 1]);
    to[3] = inverse(from[3]);
    if (round == 8) break;
    to[4] = from[-2];
    to[5] = from[-1];
  }
  crypto::wipe(key16);
}

TIDEA::~TIDEA() {
  crypto::wipe({&encrypting_, sizeof encrypting_});
  crypto::wipe({&decrypting_, sizeof decrypting_});
}

void TIDEA::EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  Process(encrypting_, in, out, count);
}

void TIDEA::DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  Process(decrypting_, in, out, count);
}

void TIDEA::Process(const Subkeys& subkeys, const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  for (; count > 0; --count, in += 8, out += 8) {
    std::uint16_t a = crypto::loadLittle<std::uint16_t>(in), b = crypto::loadLittle<std::uint16_t>(in + 2),
                  c = crypto::loadLittle<std::uint16_t>(in + 4), d = crypto::loadLittle<std::uint16_t>(in + 6);
    const std::uint16_t* key = subkeys.data();
    for (int round = 0; round < 8; ++round, key += 6) {
      a = multiply(a, key[0]);
      b = std::uint16_t(b + key[1]);
      c = std::uint16_t(c + key[2]);
      d = multiply(d, key[3]);
      const std::uint16_t first = multiply(a ^ c, key[4]);
      const std::uint16_t second = multiply(std::uint16_t((b ^ d) + first), key[5]);
      const std::uint16_t sum = std::uint16_t(first + second);
      a ^= second;
      d ^= sum;
      const std::uint16_t oldB = b;
      b = c ^ second;
      c = oldB ^ sum;
    }
    crypto::storeLittle(out, multiply(a, key[0]));
    crypto::storeLittle(out + 2, std::uint16_t(c + key[1]));
    crypto::storeLittle(out + 4, std::uint16_t(b + key[2]));
    crypto::storeLittle(out + 6, multiply(d, key[3]));
  }
}
