/*
 * Blowfish on blocks of 8 bytes, in place and each block by itself. `SetKey` mixes the key into
 * the subkeys and then lets the cipher replace its own tables; `Encrypt` and `Decrypt` refuse to
 * work until that is done. `TBLOWFIS` offers the same engine through the common block interface.
 */
#include "crypto/cipher/blowfish.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "crypto/cipher/words.h"
#include "crypto/secret_text.h"

using crypto::loadLittle;
using crypto::storeLittle;

namespace {

// 18 subkeys, then four boxes of 256 words, 1042 in all. `SetKey` reads them in this order.
constexpr std::uint32_t kPiDigits[18 + 4 * 256] = {
#include "crypto/cipher/pi_digits.inc"
};

}  // namespace

void CBlowfish::Reset() {
  // Data calls are refused from here on, so nothing is enciphered with the wiped tables. An empty
  // key leaves the object in this state.
  keyed_ = false;
  crypto::wipe({&subkeys_, sizeof subkeys_});
  crypto::wipe({&boxes_, sizeof boxes_});
}

bool CBlowfish::SetKey(crypto::Bytes key) {
  Reset();
  if (key.empty()) return false;
  const std::uint32_t* digits = kPiDigits;
  std::size_t position = 0;
  for (std::uint32_t& subkey : subkeys_) {
    std::uint32_t word = 0;
    // The key repeats until all subkeys are filled, high byte first: the key `abcde` gives `abcd`,
    // `eabc`, `deab`. The 18 words take 72 bytes, so later bytes of a longer key have no effect.
    for (int i = 0; i < 4; ++i) word = word << 8 | key[position++ % key.size()];
    subkey = *digits++ ^ word;
  }
  for (auto& box : boxes_) {
    std::copy_n(digits, box.size(), box.begin());
    digits += box.size();
  }

  // One block runs through all tables without being reset, and each result is stored before the
  // next step uses the tables. The order, subkeys first and then the boxes, is therefore part of
  // the cipher.
  Halves block{0, 0};
  const auto replace = [&](auto& words) {
    for (std::size_t i = 0; i < words.size(); i += 2) {
      block = EncryptHalves(block);
      words[i] = block.left;
      words[i + 1] = block.right;
    }
  };
  replace(subkeys_);
  for (auto& box : boxes_) replace(box);
  keyed_ = true;
  return true;
}

// Each byte of the half picks a word from its own box: 0x01020304 takes entries 1, 2, 3 and 4. The
// sums wrap at 32 bits, as the cipher requires.
std::uint32_t CBlowfish::Mix(std::uint32_t half) const {
  return ((boxes_[0][half >> 24] + boxes_[1][half >> 16 & 255]) ^ boxes_[2][half >> 8 & 255]) + boxes_[3][half & 255];
}

// Each pass does two rounds, so the halves needn't be swapped in between; they are crossed once at
// the end. It doesn't check `keyed_`, because `SetKey` calls it before the key is complete.
CBlowfish::Halves CBlowfish::EncryptHalves(Halves block) const {
  auto [left, right] = block;
  for (int round = 0; round < 16; round += 2) {
    left ^= subkeys_[round];
    right ^= Mix(left) ^ subkeys_[round + 1];
    left ^= Mix(right);
  }
  return {right ^ subkeys_[17], left ^ subkeys_[16]};
}

CBlowfish::Halves CBlowfish::DecryptHalves(Halves block) const {
  auto [left, right] = block;
  // The same steps with the subkeys backwards: 17 down to 2 in the loop, then 1 and 0.
  for (int round = 17; round > 1; round -= 2) {
    left ^= subkeys_[round];
    right ^= Mix(left) ^ subkeys_[round - 1];
    left ^= Mix(right);
  }
  return {right ^ subkeys_[0], left ^ subkeys_[1]};
}

bool CBlowfish::Encrypt(crypto::WritableBytes data) const {
  // A length such as 12 is refused before any byte changes; empty data succeeds.
  if (!keyed_ || data.size() % 8 != 0) return false;
  for (std::uint8_t* at = data.data(); at != data.data() + data.size(); at += 8) {
    // Halves are read and written low byte first, unlike the key words. `Decrypt` must keep the
    // same order, or it couldn't undo this.
    const Halves block = EncryptHalves({loadLittle<std::uint32_t>(at), loadLittle<std::uint32_t>(at + 4)});
    storeLittle(at, block.left);
    storeLittle(at + 4, block.right);
  }
  return true;
}

bool CBlowfish::Decrypt(crypto::WritableBytes data) const {
  if (!keyed_ || data.size() % 8 != 0) return false;
  for (std::uint8_t* at = data.data(); at != data.data() + data.size(); at += 8) {
    const Halves block = DecryptHalves({loadLittle<std::uint32_t>(at), loadLittle<std::uint32_t>(at + 4)});
    storeLittle(at, block.left);
    storeLittle(at + 4, block.right);
  }
  return true;
}

void TBLOWFIS::EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  // The engine works in place, so the blocks are moved to `out` first; `memmove` allows both to be
  // the same memory.
  std::memmove(out, in, count * 8);
  engine_.Encrypt({out, count * 8});
}

void TBLOWFIS::DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  std::memmove(out, in, count * 8);
  engine_.Decrypt({out, count * 8});
}
