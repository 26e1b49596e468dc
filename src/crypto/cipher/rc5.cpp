#include "crypto/cipher/rc5.h"

#include <algorithm>
#include <bit>
#include <cassert>

#include "crypto/cipher/words.h"
#include "crypto/secret_text.h"

namespace crypto {

std::vector<std::uint32_t> rivestSubkeys(Bytes key, std::size_t count) {
  assert(!key.empty());
  std::vector<std::uint32_t> keyWords((key.size() + 3) / 4);
  for (std::size_t i = 0; i < key.size(); ++i) keyWords[i / 4] |= std::uint32_t(key[i]) << i % 4 * 8;

  std::vector<std::uint32_t> subkeys(count);
  std::uint32_t start = 0xb7e15163;  // e - 2 in binary; the step is the golden ratio - 1
  for (std::uint32_t& subkey : subkeys) {
    subkey = start;
    start += 0x9e3779b9;
  }

  std::uint32_t a = 0, b = 0;
  for (std::size_t step = 0; step < 3 * std::max(count, keyWords.size()); ++step) {
    std::uint32_t& subkey = subkeys[step % count];
    a = subkey = std::rotl(subkey + a + b, 3);
    std::uint32_t& word = keyWords[step % keyWords.size()];
    b = word = std::rotl(word + a + b, int((a + b) & 31));
  }
  wipe({keyWords.data(), keyWords.size() * sizeof keyWords[0]});
  return subkeys;
}

}  // namespace crypto

TRC5::~TRC5() { crypto::wipe({subkeys_.data(), subkeys_.size() * sizeof subkeys_[0]}); }

void TRC5::EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  for (; count > 0; --count, in += 8, out += 8) {
    std::uint32_t a = crypto::loadBig(in) + subkeys_[0], b = crypto::loadBig(in + 4) + subkeys_[1];
    for (std::size_t i = 2; i < subkeys_.size(); i += 2) {
      a = std::rotl(a ^ b, int(b & 31)) + subkeys_[i];
      b = std::rotl(b ^ a, int(a & 31)) + subkeys_[i + 1];
    }
    crypto::storeBig(out, a);
    crypto::storeBig(out + 4, b);
  }
}

void TRC5::DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  for (; count > 0; --count, in += 8, out += 8) {
    std::uint32_t a = crypto::loadBig(in), b = crypto::loadBig(in + 4);
    for (std::size_t i = subkeys_.size(); (i -= 2) > 0;) {
      b = std::rotr(b - subkeys_[i + 1], int(a & 31)) ^ a;
      a = std::rotr(a - subkeys_[i], int(b & 31)) ^ b;
    }
    crypto::storeBig(out, a - subkeys_[0]);
    crypto::storeBig(out + 4, b - subkeys_[1]);
  }
}
