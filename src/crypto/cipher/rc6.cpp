#include "crypto/cipher/rc6.h"

#include <bit>

#include "crypto/cipher/rc5.h"
#include "crypto/cipher/words.h"
#include "crypto/secret_text.h"

using crypto::loadBig;
using crypto::storeBig;

namespace {

std::uint32_t spread(std::uint32_t word) { return std::rotl(word * (2 * word + 1), 5); }

}  // namespace

TRC6::TRC6(crypto::Bytes key, std::size_t rounds) : subkeys_(crypto::rivestSubkeys(key, 2 * rounds + 4)) {}

TRC6::~TRC6() { crypto::wipe({subkeys_.data(), subkeys_.size() * sizeof subkeys_[0]}); }

void TRC6::EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  const std::size_t last = subkeys_.size() - 2;
  for (; count > 0; --count, in += 16, out += 16) {
    std::uint32_t a = loadBig(in), b = loadBig(in + 4) + subkeys_[0], c = loadBig(in + 8),
                  d = loadBig(in + 12) + subkeys_[1];
    for (std::size_t i = 2; i < last; i += 2) {
      const std::uint32_t t = spread(b), u = spread(d);
      const std::uint32_t newD = std::rotl(a ^ t, int(u & 31)) + subkeys_[i];
      a = b;
      b = std::rotl(c ^ u, int(t & 31)) + subkeys_[i + 1];
      c = d;
      d = newD;
    }
    storeBig(out, a + subkeys_[last]);
    storeBig(out + 4, b);
    storeBig(out + 8, c + subkeys_[last + 1]);
    storeBig(out + 12, d);
  }
}

void TRC6::DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  const std::size_t last = subkeys_.size() - 2;
  for (; count > 0; --count, in += 16, out += 16) {
    std::uint32_t a = loadBig(in) - subkeys_[last], b = loadBig(in + 4), c = loadBig(in + 8) - subkeys_[last + 1],
                  d = loadBig(in + 12);
    for (std::size_t i = last; (i -= 2) > 0;) {
      const std::uint32_t t = spread(a), u = spread(c);
      const std::uint32_t newA = std::rotr(d - subkeys_[i], int(u & 31)) ^ t;
      d = c;
      c = std::rotr(b - subkeys_[i + 1], int(t & 31)) ^ u;
      b = a;
      a = newA;
    }
    storeBig(out, a);
    storeBig(out + 4, b - subkeys_[0]);
    storeBig(out + 8, c);
    storeBig(out + 12, d - subkeys_[1]);
  }
}
